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
// end, where TakeMarkup returns the markup; except within an element whose markup is being kept already.
inline void KeepChange(ElementEvent& event) {
    event.wantEnd = KeepMarkup(event.reader);
    event.skip = !event.wantEnd;
    event.target = nullptr;
}

}  // namespace kx::docx
