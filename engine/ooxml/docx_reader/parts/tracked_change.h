// The elements of tracked changes (ECMA-376 17.13.5). Text that has moved counts as deleted here and inserted
// there.
#pragma once

#include "engine/common/xml/kept_markup.h"
#include "engine/common/xml/xml_values.h"
#include "engine/office/word/file_marks.h"

namespace kx::docx {

inline word::TrackedChange ReadTrackedChange(const ElementEvent& event) {
    const AttributeReader attributes(event);
    const std::string_view name = XmlLocalName(event.name);
    return {{attributes.wideText("w:author"), attributes.wideText("w:date")},
            name == "del" || name == "moveFrom"};
}

// Of properties that somebody has changed.
struct FormerProps {
    word::ChangeAuthor changedBy;
    std::string markup;
};

// At the start of the element that tells of a change of properties. Its end then comes to the same handler,
// where TakeMarkup gives it; but not within an element that is kept as a whole.
inline void KeepChange(ElementEvent& event) {
    event.wantEnd = KeepMarkup(event.reader);
    event.skip = !event.wantEnd;
    event.target = nullptr;
}

}  // namespace kx::docx
