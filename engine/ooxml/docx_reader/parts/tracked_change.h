// The elements of tracked changes (ECMA-376 17.13.5). Text that has moved counts as deleted here and inserted
// there.
#pragma once

#include "engine/common/xml/xml_values.h"
#include "engine/office/word/file_marks.h"

namespace kx::docx {

inline word::TrackedChange ReadTrackedChange(const ElementEvent& event) {
    const AttributeReader attributes(event);
    const std::string_view name = XmlLocalName(event.name);
    return {name == "del" || name == "moveFrom", attributes.wideText("w:author"),
            attributes.wideText("w:date")};
}

}  // namespace kx::docx
