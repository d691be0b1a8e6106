// A note, or its parts as one text.
#include "tests/fuzz/fuzz_document.h"
#include "tests/fuzz/mutate_parts.h"
#include "tests/note/note_document.h"
#include "tests/support/loose_parts.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    if (text.starts_with("PK")) return kx::FuzzDocument(".tvk", {data, size});
    // BuildNote writes to a path, so the note goes through a scratch file and is read back whole,
    // to reach FuzzDocument as bytes like a ready package.
    const kx::ScratchFile built("-built");
    kx::BuildNote(built.path(), kx::SplitLooseParts(text));
    kx::CFile file(built.path(), kx::FileMode::read);
    return kx::FuzzDocument(".tvk", kx::WholeFile(file).span());
}
