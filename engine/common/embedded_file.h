// Files that the build puts into the library's read-only data.
//
//     KX_EMBED_FILE(kx_letters, "/build/letters.zip");       // outside all namespaces; the name is global
//     const std::span<const uint8_t> letters(kx_letters, kx_letters_end);
//
// The object file must depend on the embedded one (OBJECT_DEPENDS in CMakeLists.txt).
#pragma once

#include <cstdint>

// clang-format off
#define KX_EMBED_FILE(name, path)                    \
    asm(".pushsection .rodata\n"                     \
        ".globl  " #name ", " #name "_end\n"         \
        ".hidden " #name ", " #name "_end\n"         \
        #name ": .incbin \"" path "\"\n"             \
        #name "_end:\n"                              \
        ".popsection\n");                            \
    extern "C" [[gnu::visibility("hidden")]] const uint8_t name[], name##_end[]
// clang-format on
