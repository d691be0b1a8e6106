// The text of a shape of a binary presentation ([MS-PPT] 2.9.76), with its styles, fields and links worked
// in.
#pragma once

#include <optional>
#include <vector>

#include "engine/ppt/read/slide_context.h"

namespace kx::ppt {

struct TextBlock {
    TextType type = TextType::other;
    std::vector<TextParagraph> paragraphs;  // one at least
};

// Nothing for a shape without a text. Formats that are damaged cost no character.
std::optional<TextBlock> readTextBlock(const art::COfficeArtShape& shape, const SlideContext& context);

}  // namespace kx::ppt
