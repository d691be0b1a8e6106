/*
 * Hands the bytes, as a stream in memory, to the workbook run.
 */
#include "tests/fuzz/fuzz_workbook.h"
#include "tests/fuzz/mutate_parts.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return kx::FuzzWorkbook(std::make_shared<kx::CMemStream>(std::span(data, size)));
}
