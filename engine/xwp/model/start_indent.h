// The indent on the side where the lines of a paragraph begin, which is the right one in Arabic and Hebrew.
#pragma once

#include "engine/xwp/model/para_attr.h"

namespace kx {

inline int32_t& StartIndentOf(CParaAttr& attr) {
    return attr.rightToLeft ? attr.rightIndent : attr.leftIndent;
}
inline int32_t StartIndentOf(const CParaAttr& attr) {
    return attr.rightToLeft ? attr.rightIndent : attr.leftIndent;
}

}  // namespace kx
