// An mc:AlternateContent among paragraphs or runs may have no fallback, or an empty one. Then nothing of it
// is shown, and a save writes it again.
#pragma once

#include <string>

#include "engine/common/xml/kept_markup.h"
#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/docx_reader/content_control.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

// FollowFallback for a handler that calls TakeUnshown at the end of an "AlternateContent".
inline bool FollowKeptFallback(ElementEvent& event) {
    if (!FollowFallback(event)) return false;
    if (XmlLocalName(event.name) != "AlternateContent") return true;
    KeepMarkup(event.reader);
    return event.wantEnd = true;
}

// Empty when the fallback was shown.
inline std::string TakeUnshown(const ElementEvent& event) {
    const std::string markup = TakeMarkup(event.reader);
    return XmlSource{markup}.child("Fallback").children().empty() ? WithoutNumbers(markup) : std::string();
}

}  // namespace kx::docx
