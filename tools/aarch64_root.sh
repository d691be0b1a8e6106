#!/usr/bin/env bash
# Unpacks Debian's libraries for the processor of phones into a folder, beside which the machine's own stay as
# they are: tools/aarch64_root.sh FOLDER. The compiler and the emulator are packages of the machine itself:
# g++-aarch64-linux-gnu and qemu-user-static. See aarch64.cmake.
set -euo pipefail
root=$(realpath -m "$1")
mkdir -p "$root"
. "$(dirname "$0")/arm_packages.sh"
apt-get install -qq --download-only --no-install-recommends libc6-dev libstdc++-12-dev zlib1g-dev libpng-dev \
    libjpeg-dev libtiff-dev libexpat1-dev libfreetype-dev libagg-dev libssl-dev libicu72 libpoppler-private-dev \
    libgtest-dev libgmock-dev libbenchmark-dev openjdk-17-jre-headless >/dev/null
for package in "$apt"/archives/*.deb; do dpkg-deb -x "$package" "$root"; done

# Links from the root of the file system would leave the folder.
find "$root" -type l -lname '/*' | while read -r link; do
    ln -sfn "$(realpath -m --relative-to="$(dirname "$link")" "$root$(readlink "$link")")" "$link"
done
