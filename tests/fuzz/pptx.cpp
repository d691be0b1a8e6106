// A package, or its parts as one text.
#include "tests/fuzz/fuzz_slides.h"
#include "tests/fuzz/mutate_parts.h"
#include "tests/pptx/pptx_deck.h"
#include "tests/support/loose_parts.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    // PK begins a ZIP archive. Other text is split into parts, and the deck built from them goes
    // through the same run.
    if (text.starts_with("PK")) return kx::FuzzSlides(".pptx", {data, size});
    return kx::FuzzSlides(".pptx", kx::WholeFile(*kx::pptx::BuildDeck(kx::SplitLooseParts(text))).span());
}
