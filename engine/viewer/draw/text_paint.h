// Draws the text blocks of a page, with the marks of search and selection.
//
// What it draws it also notes in the page: where each character is now, for those who select text or look
// for links, and where the current match is.
#pragma once

#include "engine/viewer/draw/page_canvas.h"

namespace kx {

class MemoPage;
struct MemoTextBlock;

void DrawTextBlock(PageCanvas& canvas, MemoTextBlock& block);
// What is marked of the page's overlay text.
void DrawOverlayMarks(PageCanvas& canvas, const MemoPage& page);
// Only notes where the characters are.
void MeasureTextBlock(const PageView& view, MemoTextBlock& block);
// The same for all text of the page. A thumbnail of the page may have been drawn last, and its places are
// not exact.
void MeasurePageText(const PageView& view, MemoPage& page);

}  // namespace kx
