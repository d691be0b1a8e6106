#include "engine/common/stream/stream.h"
#include "tests/fuzz/fuzz_workbook.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    kx::FuzzWorkbook(std::make_shared<kx::CMemStream>(std::span(data, size)));
    return 0;
}
