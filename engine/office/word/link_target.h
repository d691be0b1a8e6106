// Where the link of a HYPERLINK field leads.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/office/word/links.h"

namespace kx::word {

struct LinkTarget {
    LinkType type;
    std::u16string address;
    std::u16string tip;
    std::u16string frame;  // where it opens

    std::unique_ptr<CHyperlink> createHyperlink() const { return MakeLink(type, RefString(address)); }
};

// To another document, to a place in it, or to one in the same document. Nothing if both are empty.
std::optional<LinkTarget> MakeLinkTarget(std::u16string address, std::u16string place);
// From the instruction of a HYPERLINK or INCLUDEPICTURE field. Nothing without an address.
std::optional<LinkTarget> ParseLinkTarget(std::u16string_view instruction);

}  // namespace kx::word
