// Any bytes as the parts of a presentation, which is shown, edited and saved.
#include "tests/pptx/loose_deck.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    kx::pptx::ShowLooseDeck({reinterpret_cast<const char*>(data), size});
    kx::pptx::SaveLooseDeck({reinterpret_cast<const char*>(data), size});
    return 0;
}
