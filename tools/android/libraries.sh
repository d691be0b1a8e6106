#!/usr/bin/env bash
# Compiles the libraries that the engine stands on for phones, from Debian's sources: libraries.sh NDK FOLDER.
# Poppler is a library of its own, as on a desktop: what it takes does not count against the app's heap size.
set -euo pipefail
ndk=$1 folder=$2 jobs=${JOBS:-$(nproc)}
tools=$(echo "$ndk"/toolchains/llvm/prebuilt/*/bin)
export CC="$tools/clang --target=aarch64-linux-android28" AR=$tools/llvm-ar RANLIB=$tools/llvm-ranlib CFLAGS='-O2 -fPIC'
export LDFLAGS='-Wl,-z,max-page-size=16384 -Wl,--exclude-libs,ALL'
mkdir -p "$folder/lib/pkgconfig"

. "$(dirname "$0")/../arm_packages.sh"
cd "$apt"
apt-get source -qq zlib libpng1.6 libjpeg-turbo tiff expat freetype openjpeg2 lcms2 openssl poppler
apt-get download -qq libagg-dev

with_cmake() {  # SOURCE OPTION...
    local source=$1
    shift
    cmake -S "$source" -B "$source/build" -G Ninja -DCMAKE_TOOLCHAIN_FILE="$ndk/build/cmake/android.toolchain.cmake" \
        -DANDROID_ABI=arm64-v8a -DANDROID_PLATFORM=android-28 -DANDROID_STL=c++_shared -DCMAKE_FIND_ROOT_PATH="$folder" \
        -DCMAKE_BUILD_TYPE=Release -DCMAKE_INSTALL_PREFIX="$folder" -DCMAKE_INSTALL_LIBDIR:STRING=lib -DBUILD_SHARED_LIBS=OFF "$@"
    ninja -C "$source/build" -j "$jobs" install
}

# Its CMake file always makes a shared library, too, which the NDK's linker refuses.
(cd zlib-* && ./configure --static --prefix="$folder" && make -j "$jobs" install)
with_cmake libpng1.6-* -DPNG_SHARED=OFF -DPNG_TESTS=OFF
with_cmake libjpeg-turbo-* -DENABLE_SHARED=OFF -DWITH_TURBOJPEG=OFF
with_cmake tiff-* -D{jbig,lzma,zstd,webp,lerc,libdeflate,cxx,tiff-tools,tiff-tests,tiff-contrib,tiff-docs}=OFF
sed -i 's/#cmakedefine XML_DTD/#cmakedefine01 XML_DTD/' expat-*/expat/expat_config.h.cmake  # Debian's patches ask for its value
with_cmake expat-*/expat -DEXPAT_SHARED_LIBS=OFF -DEXPAT_BUILD_{TOOLS,EXAMPLES,TESTS,DOCS}=OFF
with_cmake freetype-* -DFT_DISABLE_{BZIP2,HARFBUZZ,BROTLI}=ON -DFT_REQUIRE_{ZLIB,PNG}=ON
with_cmake openjpeg2-* -DBUILD_CODEC=OFF

(cd lcms2-*/src && printf '%s\n' *.c | xargs -P "$jobs" -n 1 $CC $CFLAGS -w -I ../include -c &&
    $AR rcs "$folder/lib/liblcms2.a" ./*.o && cp ../include/*.h "$folder/include")

# Its own target for Android looks for an NDK elsewhere, and its libssl is not needed.
(cd openssl-* && ./Configure linux-aarch64 no-{shared,tests,engine,dso,module,async,cmp,legacy} --prefix="$folder" &&
    make -j "$jobs" build_generated && make -j "$jobs" libcrypto.a &&
    cp libcrypto.a "$folder/lib" && cp -r include/openssl "$folder/include")
printf '%s\n' 'Name: libcrypto' 'Description: OpenSSL' 'Version: 3' "Libs: -L$folder/lib -lcrypto" "Cflags: -I$folder/include" \
    >"$folder/lib/pkgconfig/libcrypto.pc"

# Debian serves no source of it, but its package for the same processor fits.
dpkg-deb -x libagg-dev_*.deb agg
cp agg/usr/lib/aarch64-linux-gnu/libagg_pic.a "$folder/lib/libagg.a"
cp -r agg/usr/include/agg2 "$folder/include"

with_cmake poppler-* -DBUILD_SHARED_LIBS=ON -DENABLE_UNSTABLE_API_ABI_HEADERS=ON -DRUN_GPERF_IF_PRESENT=OFF \
    -DBUILD_MANUAL_TESTS=OFF -DENABLE_{UTILS,CPP,GLIB,QT5,QT6,BOOST,LIBCURL}=OFF -DWITH_{NSS3,Cairo,TIFF}=OFF
