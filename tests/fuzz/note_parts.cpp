// Any bytes as the parts of a note, which is read, laid out, drawn and saved. What was saved must open.
#include <unistd.h>

#include "engine/common/errors.h"
#include "tests/note/note_document.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace kx;
    static const std::string path = "/dev/shm/fuzz" + std::to_string(getpid()) + ".tvk";
    BuildNote(path, SplitNoteParts({reinterpret_cast<const char*>(data), size}));
    bool isSaved = false;
    try {
        const auto note = DocumentOpenByType(path, DocumentType::note, "");
        loadMorePages(*note, 1);
        loadMorePages(*note, 8);
        if (isLayoutFinished(*note)) SaveAnew(*note, path), isSaved = true;
    } catch (const EngineError&) {
    }
    if (isSaved) OpenWhole(path);
    unlink(path.c_str());
    return 0;
}
