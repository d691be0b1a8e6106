#!/usr/bin/env bash
# Packs FOLDER/kxengine.aar from the engine's library in there, which keeps its debug information, and checks that phones
# load it and that an app compiles against it: archive.sh FOLDER_OF_TOOLS FOLDER LIBRARY...
set -euo pipefail
tools=$1 folder=$(realpath "$2")
shift 2
cd "$(dirname "$0")/../../host"
new=$(mktemp -d)
trap 'rm -rf "$new"' EXIT
archive=$new/archive libraries=$new/archive/jni/arm64-v8a
mkdir -p "$libraries"

for library in "$folder/libkxengine.so" "$@" "$tools/../sysroot/usr/lib/aarch64-linux-android/libc++_shared.so"; do
    "$tools/llvm-strip" --strip-unneeded -o "$libraries/${library##*/}" "$library"
done

java=(javac -Xlint:all,-serial,-options -Werror -encoding UTF-8)
"${java[@]}" -d "$new/phone" android/graphics/*.java
"${java[@]}" --release 8 -cp "$new/phone" -d "$new/engine" com/zephalind/kxengine/*.java
jar --create --file "$archive/classes.jar" -C "$new/engine" .
"${java[@]}" -cp "$new/phone:$archive/classes.jar" -d "$new/app" example/Tasks.java

cat >"$archive/AndroidManifest.xml" <<END
<manifest xmlns:android="http://schemas.android.com/apk/res/android" package="com.zephalind.kxengine">
    <uses-sdk android:minSdkVersion="28" />
</manifest>
END
# The library finds the classes and their methods by name.
echo '-keep class com.zephalind.kxengine.** { *; }' >"$archive/proguard.txt"

# ---- What a phone's linker asks for

fail() { echo "$*" >&2; exit 1; }
for library in "$libraries"/*; do
    name=${library##*/}
    headers=$("$tools/llvm-readelf" --dynamic-table --program-headers --wide "$library")
    grep -q TEXTREL <<<"$headers" && fail "$name has text relocations"
    grep -E '^ *LOAD ' <<<"$headers" | grep -qvE ' 0x(4000|10000) *$' && fail "$name is not aligned to 16 KB"
    for needed in $(sed -n 's/.*(NEEDED).*\[\(.*\)\]/\1/p' <<<"$headers"); do
        [[ -f $libraries/$needed || $needed =~ ^lib(c|m|dl|log|jnigraphics)\.so$ ]] || fail "$name needs $needed, which apps may not load"
    done
done
# The limit of memory: heap_account.h. What the engine's own code takes and gives back has to be counted alike.
symbols=$("$tools/llvm-nm" --dynamic --undefined-only "$libraries/libkxengine.so")
grep -q ' _Znwm$' <<<"$symbols" || fail "libkxengine.so has a C++ library of its own, whose memory would count twice"
grep -E ' _ZNK?St6__ndk112basic_string' <<<"$symbols" && fail "libkxengine.so uses strings whose memory would not count"

rm -f "$folder/kxengine.aar"
jar --create --no-manifest --file "$folder/kxengine.aar" -C "$archive" .
