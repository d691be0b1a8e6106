// Any bytes as the parts of a word-processor package.
#include "tests/docx/loose_parts.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    kx::ShowLooseParts({reinterpret_cast<const char*>(data), size});
    return 0;
}
