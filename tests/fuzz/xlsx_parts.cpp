// The parts of an XLSX package as plain text, so that changes reach the readers and not only the archive.
#include "tests/fuzz/fuzz_workbook.h"
#include "tests/workbook/package_text.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        kx::FuzzWorkbook(kx::PackageOfText({reinterpret_cast<const char*>(data), size}));
    } catch (const kx::EngineError&) {
    }
    return 0;
}
