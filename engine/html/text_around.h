// The text that a page is pasted into. What the page does not state, the space between lines and paragraphs
// and the size of letters, is as there.
#pragma once

#include "engine/xwp/model/para_attr.h"

namespace kx::html {

struct TextAround {
    CParaAttr paragraph;
    int32_t letterSize = 0;  // their font is the default one of the document
};

}  // namespace kx::html
