// Web and mail addresses in plain text. The editor leads there from the text alone (xwp/compose/auto_links),
// while other programs need a link around them.
#pragma once

#include <span>
#include <vector>

#include "engine/xwp/model/text_char.h"
#include "engine/xwp/text/field_list.h"

namespace kx {

struct AddressLink {
    std::span<const CTextChar> text;
    CHyperlink link;
};

// In the order of the text, which must outlive them. None that has a mark within.
std::vector<AddressLink> FindAddressLinks(std::span<const CTextChar> text);

}  // namespace kx
