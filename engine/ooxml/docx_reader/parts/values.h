// What the property records of a word-processor package have in common.
//
// A record holds only what its element says: every property is optional, so that records can be laid over
// each other, from the document's defaults over its styles to direct formatting. Elements are known by their
// local names. Lengths are twips.
#pragma once

#include <optional>
#include <tuple>
#include <utility>

#include "engine/common/xml/xml_values.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/text/number_format.h"

namespace kx::docx {

// No page is larger than 22 inches, so no length that means anything is.
constexpr int32_t kLongestLength = 31680;

inline std::optional<int32_t> ReadTwips(const AttributeReader& attributes, std::string_view name,
                                        int32_t lowest = -kLongestLength) {
    return attributes.length(name, LengthUnit::twip, LengthUnit::twip, lowest, kLongestLength);
}

// An element such as w:b says "on" by being there, unless its value says otherwise.
inline bool ReadOnOff(const AttributeReader& attributes) { return attributes.flag("w:val").value_or(true); }

// Sets each field of `target` that `source` has. Both are tuples of references to optionals.
template <typename Target, typename Source>
void Overlay(const Target& target, const Source& source) {
    [&]<size_t... I>(std::index_sequence<I...>) {
        ((std::get<I>(source) ? void(std::get<I>(target) = std::get<I>(source)) : void()), ...);
    }
    (std::make_index_sequence<std::tuple_size_v<Source>>());
}

// From w:jc. Left and right mean the start and the end of the text.
std::optional<ParaAlign> ReadJustification(const AttributeReader& attributes);

// From the name of a w:numFmt. Those that the model lacks count in digits.
NumberFormat DocxNumberFormatCode(std::string_view name);

}  // namespace kx::docx
