// A presentation, or only its document stream, whose last record is then its newest edit.
#include "tests/fuzz/fuzz_slides.h"
#include "tests/fuzz/mutate_parts.h"
#include "tests/ppt/ppt_deck.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    constexpr size_t kEditSize = 36;
    if (size < kEditSize) return 0;
    if (kx::IsCompoundSignature({data, 8})) return kx::FuzzSlides(".ppt", {data, size});
    kx::CMemStream file;
    kx::ppt::deck::Streams{{data, data + size}, static_cast<uint32_t>(size - kEditSize)}.writer().write(file);
    return kx::FuzzSlides(".ppt", file.getBuffer());
}
