/*
 * Hands the fuzzer's bytes to FuzzDocument as an .html file.
 */
#include "tests/fuzz/fuzz_document.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return kx::FuzzDocument(".html", {data, size});
}
