// The indents by the direction of a paragraph.
#pragma once

#include "engine/xwp/model/para_attr.h"

namespace kx {

// The one where the lines begin: the right one in Arabic and Hebrew.
inline int32_t& StartIndentOf(CParaAttr& attr) {
    return attr.rightToLeft ? attr.rightIndent : attr.leftIndent;
}
inline int32_t StartIndentOf(const CParaAttr& attr) {
    return attr.rightToLeft ? attr.rightIndent : attr.leftIndent;
}
// The one where they end.
inline int32_t& EndIndentOf(CParaAttr& attr) { return attr.rightToLeft ? attr.leftIndent : attr.rightIndent; }
inline int32_t EndIndentOf(const CParaAttr& attr) {
    return attr.rightToLeft ? attr.leftIndent : attr.rightIndent;
}

}  // namespace kx
