// White text from a dark slide, page, cell or paragraph would not be seen on white paper, where it is pasted
// in black. Nor would black text be seen on a dark slide: text boxes and tables take the colour of text
// there.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CPage;
class CWpDocument;
struct TextFragment;

// Whether white text would not be seen there: in a paragraph, in a frame, or on a page beside its frames.
bool isOnWhite(const CWpDocument& document, const CLine& paragraph);
bool isOnWhite(const CWpDocument& document, const CFrame& text);
bool isWhitePage(const CWpDocument& document, CPage* page);

// Makes white text black, unless it, its paragraph or its frame is filled. The text begins in a paragraph
// with this attribute.
void darkenWhiteText(CWpDocument& document, TextFragment& text, int32_t paraAttr);

// For objects that come from a place where text is usually of the colour `from`. What has another one, or is
// filled, keeps that.
void takeTextColor(CWpDocument& document, TextFragment& objects, uint32_t from, uint32_t to);

}  // namespace kx
