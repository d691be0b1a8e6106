// What a user has changed of a file's text: the stretches that go, and what comes in their places; and what
// has come or gone with it.
#pragma once

#include <map>
#include <optional>
#include <set>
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
    uint32_t shape = 0;         // of the sign of a shape: its ShapeNumber
    Cp present = 0;             // where the document has its first character
    std::optional<Cp> origin;   // where the file has the same characters with another look
    CpRange copied;             // instead of all this: text of the file as it is there
};

struct TextChange {
    TextPart part = TextPart::main;
    CpRange range;
    bool isBehind = false;  // new text belongs to what is before it, even where a story ends there
    std::vector<NewRun> runs;
};

// Before or behind a character of the document.
struct TextPlace {
    TextPart part = TextPart::main;
    Cp character = 0;
    std::optional<Cp> inFile;  // where the file has that character; nothing for a new one
    bool isBehind = false;
    uint32_t newShape = 0;  // in whose NewShapeText it is
};

struct NewBookmark {
    std::u16string name;
    TextPlace start;
    TextPlace end;
};

struct TextChanges {
    std::vector<TextChange> changes;  // in the order of the file
    // The entries of their plexes.
    std::set<size_t> goneFootnotes;
    std::set<size_t> goneEndnotes;
    std::set<size_t> goneComments;
    std::map<size_t, TextPlace> movedComments;  // where their stretches of the text begin now
    std::set<uint32_t> goneShapes;
    std::set<std::u16string> goneBookmarks;
    std::vector<NewBookmark> newBookmarks;
};

// `former` is how the document had the text when it was read, with places in the file, and `present` how it
// has that now. Nothing when what has changed cannot be found in the file, or other things than shapes and
// bookmarks have come with new text. `former` loses the stories that are gone.
std::optional<TextChanges> FindTextChanges(const DocFile& file, DocWriterState& former,
                                           const DocWriterState& present);

}  // namespace kx::doc
