/*
 * Prepares text blocks for drawing: ReorderTextBlock builds a copy in visual order, while
 * ComposeTextBlock changes the block itself.
 */
#include "engine/viewer/memo/block_scripts.h"

#include <algorithm>

#include "engine/common/text/composed_letters.h"
#include "engine/image/font/bidi_text.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

std::vector<size_t> ReorderTextBlock(const MemoTextBlock& block, MemoTextBlock& drawn) {
    std::vector<size_t> positions;
    if (block.getTextLength() == 0 || !block.hasRightToLeft()) return positions;

    std::vector<std::u16string_view> pieces;
    std::vector<uint8_t> marks;
    for (const MemoParagraph& paragraph : block.m_Paragraphs) {
        pieces.push_back(paragraph.m_Text);
        // Collected over all paragraphs, so that an index here equals a position in the block.
        // With paragraphs of 3 and 4 characters, position 5 is the third character of the second.
        for (size_t i = 0; i < paragraph.m_Text.size(); ++i) marks.push_back(paragraph.getMark(i));
    }
    for (DrawnRun& run : ReorderLine(pieces, block.m_bRightToLeft)) {
        // Each run becomes a paragraph of its own, with the font and link of the paragraph it came
        // from.
        MemoParagraph& paragraph =
            drawn.addParagraph(std::move(run.text), block.m_Paragraphs[run.piece].m_nFontIndex);
        paragraph.m_nLink = block.m_Paragraphs[run.piece].m_nLink;
        for (size_t position : run.positions) paragraph.m_Marks.push_back(marks[position]);
        positions.insert(positions.end(), run.positions.begin(), run.positions.end());
    }
    drawn.copyLayout(block);
    return positions;
}

void ComposeTextBlock(MemoTextBlock& block) {
    for (MemoParagraph& paragraph : block.m_Paragraphs) ComposeLetters(paragraph.m_Text, paragraph.m_Marks);
}

}  // namespace kx
