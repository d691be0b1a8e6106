/*
 * Hands the fuzzer's bytes to FuzzPicture as a JPEG picture.
 */
#include "tests/fuzz/fuzz_picture.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return kx::FuzzPicture(kx::kFormatJpeg, data, size);
}
