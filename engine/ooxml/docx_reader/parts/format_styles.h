// Styles that a save makes only to hold formats. Nobody has chosen them.
#pragma once

#include <string_view>

namespace kx::docx {

// What their names begin with.
inline constexpr std::u16string_view kParagraphFormats = u"ParaAttribute", kTextFormats = u"CharAttribute";

}  // namespace kx::docx
