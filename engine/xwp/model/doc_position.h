// A place in the text that survives a new layout: it counts paragraphs and characters instead of pointing at
// a line. Undo records and commands store one and locate it again later.
#pragma once

#include <cstdint>

#include "engine/xwp/model/location.h"

namespace kx {

enum class FrameType : uint8_t;

struct CDocPosition {
    FrameType frameType{};
    int32_t pageNumber = 0;
    int32_t frameId = 0;
    int32_t noteId = 0;  // the note whose text it is, 0 for ordinary text
    int32_t paraOrdinal = 0;
    int32_t charOffset = 0;  // within the paragraph

    // False when the line is not in the frame's text.
    bool set(CWpDocument* document, const CFrame* frame, CLine* line, int32_t index);
    // The same for locateInReadingOrder: the text of tables counts, too.
    bool setInBody(CWpDocument* document, const CFrame* frame, CLine* line, int32_t index);

    // The place as it is now. When the text has become too short: false, or the end of the text if `lenient`.
    bool locate(CWpDocument& document, CLocation& location, bool lenient = false) const;
    bool locateInReadingOrder(CWpDocument& document, CLocation& location, bool lenient = false) const;

    bool isSameParagraph(const CDocPosition& other) const;

    // Where an edit of n characters at this place lies relative to an earlier one at `other`, in the same
    // paragraph.
    enum class Relation : uint8_t { none, same, behind, within, before };
    Relation relationTo(const CDocPosition& other, int32_t n) const;

    friend bool operator==(const CDocPosition&, const CDocPosition&) = default;
};

}  // namespace kx
