// The character that fills the gap of a tab or a tab stop (w:leader, ECMA-376 17.18.72); 0 for none.
#pragma once

#include <cstdint>

#include "engine/common/xml/xml_values.h"

namespace kx::docx {

inline int32_t ReadTabLeader(const AttributeReader& attributes) {
    static constexpr Named<int32_t> kLeaders[] = {
        {"dot", '.'}, {"heavy", '_'}, {"hyphen", '-'}, {"underscore", '_'}, {"middleDot", u'·'}};
    return attributes.choice("w:leader", kLeaders).value_or(0);
}

}  // namespace kx::docx
