// Gives the runs of kept markup, such as a formula, the formats that its text has got since it was read.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/xwp/model/text_char.h"

namespace kx {
class CWpDocument;
struct CCharAttr;
}  // namespace kx

namespace kx::docx_writer {

// `shown` is the text of the markup in the document, whose characters had the attributes `looks`. A run takes
// the changes of its first character.
std::string WithNewLook(const CWpDocument& document, std::string markup, std::span<const CTextChar> shown,
                        std::span<const int32_t> looks);

// What text with such attributes would look like without a change when its paragraph gets the other style.
std::vector<int32_t> LooksInStyle(CWpDocument& document, std::span<const int32_t> looks,
                                  const CCharAttr& former, const CCharAttr& style);

}  // namespace kx::docx_writer
