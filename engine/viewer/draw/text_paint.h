// Draws the text blocks of a page, with the highlights of search and selection.
//
// Drawing also stores positions in the page: of each character, for selection and links, and of the current
// match.
#pragma once

#include "engine/viewer/draw/page_canvas.h"

namespace kx {

class MemoPage;
struct MemoTextBlock;

void DrawTextBlock(PageCanvas& canvas, MemoTextBlock& block);
// Draws the highlights of the page's overlay text.
void DrawOverlayMarks(PageCanvas& canvas, const MemoPage& page);
// Only stores the positions of the characters, without drawing.
void MeasureTextBlock(const PageView& view, MemoTextBlock& block);
// The same for all text of the page. Needed because the page may have been drawn last as a thumbnail, whose
// positions are not exact.
void MeasurePageText(const PageView& view, MemoPage& page);

}  // namespace kx
