// The element without its children, as markup with which a save can write it again.
#pragma once

#include <string>

#include "engine/common/xml/element_handler.h"
#include "engine/common/xml/xml_source.h"
#include "engine/common/xml/xml_writer.h"

namespace kx::docx {

inline std::string EmptyElement(const ElementEvent& event) {
    return ElementText([&](XmlElementNode& root) {
        XmlElementNode& element = root.addChildElement(event.name);
        for (const XmlAttribute attribute : event.attributes)
            element.addAttribute(attribute.name, std::string(attribute.value));
    });
}

}  // namespace kx::docx
