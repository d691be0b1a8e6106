// The placeholders of masters, layouts and the notes master in a new package, as XML. Their ids count from 2.
#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "engine/common/geometry.h"
#include "engine/xwp/model/slide_info.h"

namespace kx::pptx {

// Every master has the first eleven, in this order.
enum class LayoutKind : uint8_t {
    titleSlide,
    titleAndContent,
    sectionHeader,
    twoContents,
    comparison,
    titleOnly,
    blank,
    contentWithCaption,
    pictureWithCaption,
    verticalText,
    verticalTitleAndText,
    custom,
};
constexpr uint32_t kLastPlaceholderId = 9;

// For slides of this size, in twips.
std::string LayoutPlaceholders(LayoutKind kind, VxPoint slideSize);
// Without those that the master has already.
std::string MasterPlaceholders(VxPoint slideSize, const std::set<PlaceholderType>& existing);
std::string NotesMasterPlaceholders();

}  // namespace kx::pptx
