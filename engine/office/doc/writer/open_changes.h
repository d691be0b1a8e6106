// The tracked changes that a text is in while it is written, and the looks that the model does not know.
// Marks in the text, which came with the document's file, tell of both (word::FileMarks).
#pragma once

#include <vector>

#include "engine/office/doc/writer/writer_state.h"

namespace kx::word {
struct FileMark;
}

namespace kx::doc {

// The modifiers for what such a mark tells.
PropertyBuffer EncodeChange(DocWriterState& state, const word::FileMark& mark);

class OpenChanges {
public:
    OpenChanges(DocWriterState& state, PartText& text) : m_state(state), m_text(text) {}

    void begin(int32_t id);
    // Ignores one that is not open.
    void end(int32_t id);
    void endAll();

    // The modifiers of an attribute, in a paragraph of this style, with the looks (look_markup.h).
    PropertyBuffer lookOf(int32_t attrIndex, uint16_t istd) const;

private:
    const word::FileMark& markOf(int32_t id) const;

    DocWriterState& m_state;
    PartText& m_text;
    std::vector<int32_t> m_open;  // ids of word::FileMarks
};

}  // namespace kx::doc
