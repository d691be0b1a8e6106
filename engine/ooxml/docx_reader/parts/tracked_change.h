// The elements of tracked changes (ECMA-376 17.13.5). Moved text is a deletion at the old position and an
// insertion at the new one.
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

// The former properties of a tracked change of formatting.
struct FormerProps {
    word::ChangeAuthor changedBy;
    std::string markup;
};

// To be called at the start of an element with a tracked change of properties. The same handler then gets its
// end, where TakeMarkup returns the markup.
inline void KeepChange(ElementEvent& event) {
    KeepMarkup(event.reader);
    event.wantEnd = true;
    event.skip = false;
    event.target = nullptr;
}

}  // namespace kx::docx
