// What all handlers of OOXML parts do alike when they pass elements on.
#pragma once

#include "engine/common/xml/element_handler.h"

namespace kx {

// Makes `handler` the one that gets the children of the element that starts, with fresh state words. It must
// stay where it is until that element ends.
template <typename Handler>
Handler& HandChildrenTo(Handler& handler, ElementEvent& event) {
    event.target = &handler;
    event.data1 = event.data2 = 0;
    return handler;
}

// Newer markup comes wrapped in mc:AlternateContent, together with a fallback for older readers (ECMA-376
// Part 3, 7.5). True for the wrapper's own elements: the fallback's children then reach the handler as if the
// wrapper were not there.
inline bool FollowFallback(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "Choice") event.skip = true;
    return name == "Choice" || name == "AlternateContent" || name == "Fallback";
}

}  // namespace kx
