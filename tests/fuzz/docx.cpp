// A package, or its parts as one text.
#include "tests/docx/docx_document.h"
#include "tests/fuzz/fuzz_document.h"
#include "tests/fuzz/mutate_parts.h"
#include "tests/support/loose_parts.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    if (text.starts_with("PK")) return kx::FuzzDocument(".docx", {data, size});
    // Text that is no zip archive is split into parts and built into a package. The temporary that
    // holds its bytes lives until FuzzDocument returns.
    return kx::FuzzDocument(".docx", kx::WholeFile(*kx::BuildDocx(kx::SplitLooseParts(text))).span());
}
