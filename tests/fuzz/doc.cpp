// Any bytes as a Word 97 document.
#include "tests/doc/doc_document.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    kx::ShowAndSaveDoc({data, size});
    return 0;
}
