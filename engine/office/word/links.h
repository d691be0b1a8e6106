// Creates the hyperlinks and comments of a document that is being read. Both are fields in its list.
#pragma once

#include <memory>

#include "engine/office/word/shading.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/text/field_list.h"

namespace kx {
class CWpDocument;
}

namespace kx::word {

std::unique_ptr<CHyperlink> MakeLink(LinkType type, const RefString& target);
CHyperlink& AddComment(CWpDocument& document, std::u16string_view text);

// The attributes of an entry in a table of contents, which does not look like a link: it has neither a line
// below it nor the colour of a style for links, but that of its paragraph's style.
CCharAttr LookInContents(const CWpDocument& document, CCharAttr look, int32_t paragraphStyle,
                         Backdrop backdrop);

}  // namespace kx::word
