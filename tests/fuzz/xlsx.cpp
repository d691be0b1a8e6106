// A package, or its parts as one text.
#include "tests/fuzz/fuzz_workbook.h"
#include "tests/fuzz/mutate_parts.h"
#include "tests/workbook/package_text.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    // Text without the PK of a ZIP archive becomes a package first, so both ways end in the same
    // workbook run.
    if (!text.starts_with("PK")) return kx::FuzzWorkbook(kx::PackageOfText(text));
    return kx::FuzzWorkbook(std::make_shared<kx::CMemStream>(std::span(data, size)));
}
