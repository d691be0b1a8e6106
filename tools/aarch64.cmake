# Builds for the processor of phones, with Debian's cross compiler; programs then run under its emulator:
#
#   tools/aarch64_root.sh /opt/aarch64
#   cmake -S . -B build-aarch64 -G Ninja -DCMAKE_TOOLCHAIN_FILE=tools/aarch64.cmake -DAARCH64_ROOT=/opt/aarch64
#   ninja -C build-aarch64 test_xwp && qemu-aarch64-static -L /opt/aarch64 build-aarch64/test_xwp
set(CMAKE_SYSTEM_NAME Linux)
set(CMAKE_SYSTEM_PROCESSOR aarch64)
set(CMAKE_C_COMPILER aarch64-linux-gnu-gcc)
set(CMAKE_CXX_COMPILER aarch64-linux-gnu-g++)
# This compiler cannot see that AGG's ellipses set each point, and tells of an old change to its ABI.
set(CMAKE_CXX_FLAGS_INIT "-Wno-error=maybe-uninitialized -Wno-psabi")
set(CMAKE_SYSROOT ${AARCH64_ROOT})
set(CMAKE_CROSSCOMPILING_EMULATOR qemu-aarch64-static -L ${AARCH64_ROOT})
list(APPEND CMAKE_TRY_COMPILE_PLATFORM_VARIABLES AARCH64_ROOT)

set(CMAKE_FIND_ROOT_PATH ${AARCH64_ROOT})
set(CMAKE_FIND_ROOT_PATH_MODE_PROGRAM NEVER)
set(CMAKE_FIND_ROOT_PATH_MODE_LIBRARY ONLY)
set(ENV{PKG_CONFIG_LIBDIR} ${AARCH64_ROOT}/usr/lib/aarch64-linux-gnu/pkgconfig:${AARCH64_ROOT}/usr/share/pkgconfig)
set(ENV{PKG_CONFIG_SYSROOT_DIR} ${AARCH64_ROOT})
# CMake looks for a machine of its own processor only.
file(GLOB_RECURSE JAVA_JVM_LIBRARY ${AARCH64_ROOT}/usr/lib/jvm/*/libjvm.so)
