// What a user has changed of a file's text: the stretches that go, and what comes in their places.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/office/doc/reader/doc_file.h"
#include "engine/office/doc/writer/writer_state.h"

namespace kx::doc {

struct NewRun {
    std::u16string text;
    std::vector<uint8_t> chpx;
    std::vector<uint8_t> papx;  // of the paragraph that it ends, behind the index of its style; else empty
    std::vector<uint8_t> fld;   // of a field's mark: its entry in the plex
    std::optional<Cp> origin;   // where the file has the same characters with another look
    CpRange copied;             // instead of all this: text of the file as it is there
};

struct TextChange {
    CpRange range;
    bool isBehind = false;  // new text belongs to what is before it, even where a story ends there
    std::vector<NewRun> runs;
};

// In the order of the file. `former` is how the document had the text when it was read, with places in the
// file, and `present` how it has that now. Nothing when other things have come or gone with the text, or what
// has changed cannot be found in the file.
std::optional<std::vector<TextChange>> FindTextChanges(const DocFile& file, DocWriterState& former,
                                                       DocWriterState& present);

}  // namespace kx::doc
