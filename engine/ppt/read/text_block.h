// The text of a shape in a binary presentation ([MS-PPT] 2.9.76), with its styles, fields and links.
#pragma once

#include <optional>
#include <vector>

#include "engine/ppt/read/slide_context.h"

namespace kx::ppt {

struct TextBlock {
    TextType type = TextType::other;
    std::vector<TextParagraph> paragraphs;  // at least one
};

// Nothing for a shape without a text. Damaged formats do not affect the characters.
std::optional<TextBlock> readTextBlock(const art::COfficeArtShape& shape, const SlideContext& context);
// In the master's style for this type.
TextBlock makeEmptyText(TextType type, const SlideContext& context, size_t level = 0);

}  // namespace kx::ppt
