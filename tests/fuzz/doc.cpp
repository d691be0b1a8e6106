/*
 * Hands the fuzzer's bytes to FuzzDocument as a .doc file.
 */
#include "tests/fuzz/fuzz_document.h"
#include "tests/fuzz/mutate_parts.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return kx::FuzzDocument(".doc", {data, size});
}
