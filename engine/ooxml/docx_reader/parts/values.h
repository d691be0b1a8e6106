// Shared functions for the property records of a word-processor package.
//
// A record has only the properties of its element: all are optional, so that records can be combined, from
// the document's defaults over its styles to direct formatting. Elements are identified by their local names.
// Lengths are twips.
#pragma once

#include <optional>
#include <tuple>
#include <utility>

#include "engine/common/xml/xml_values.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/text/number_format.h"

namespace kx::docx {

// The maximum size of a page, 22 inches, which is also the limit for all lengths.
constexpr int32_t kLongestLength = 31680;

inline std::optional<int32_t> ReadTwips(const AttributeReader& attributes, std::string_view name,
                                        int32_t lowest = -kLongestLength) {
    return attributes.length(name, LengthUnit::twip, LengthUnit::twip, lowest, kLongestLength);
}

// An element such as w:b without a value means "on".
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

// From the name of a w:numFmt. Unsupported formats become decimal.
NumberFormat DocxNumberFormatCode(std::string_view name);

}  // namespace kx::docx
