/*
 * Holds the text of a page with its marks and character rectangles, which run parallel to the
 * characters. Text blocks join their paragraphs on request and store them through a single field
 * list that serves reading and writing.
 */
#include "engine/viewer/memo/memo_text.h"

#include <algorithm>

#include "engine/image/font/bidi_text.h"
#include "engine/viewer/memo/memo_fields.h"

namespace kx {

// Existing entries stay; only added characters get a default mark and an empty rectangle.
void MemoText::ensureLayoutArrays() {
    m_Marks.resize(m_Text.size());
    m_CharRects.resize(m_Text.size(), VxRect(0, 0, 0, 0));
}

// The range must lie within the text, as the fill is not checked; MemoPassage::setMarks cuts it to
// each part. The resize comes first because cleared marks are an empty list.
void MemoText::setMarks(size_t first, size_t count, MemoMark mark) {
    m_Marks.resize(m_Text.size());
    std::fill_n(m_Marks.begin() + first, count, mark);
}

MemoParagraph& MemoTextBlock::addParagraph(std::u16string text, uint16_t fontIndex) {
    MemoParagraph& paragraph = m_Paragraphs.emplace_back();
    paragraph.m_Text = std::move(text);
    paragraph.m_nFontIndex = fontIndex;
    return paragraph;
}

size_t MemoTextBlock::getTextLength() const {
    size_t length = 0;
    for (const MemoParagraph& paragraph : m_Paragraphs) length += paragraph.m_Text.size();
    return length;
}

std::u16string MemoTextBlock::getText() const {
    std::u16string text;
    for (const MemoParagraph& paragraph : m_Paragraphs) text += paragraph.m_Text;
    return text;
}

bool MemoTextBlock::hasRightToLeft() const {
    return m_bRightToLeft || std::ranges::any_of(m_Paragraphs, [](const MemoParagraph& one) {
               return ContainsRtl(one.m_Text);
           });
}

void MemoTextBlock::copyLayout(const MemoTextBlock& source) {
    m_Rect = source.m_Rect;
    m_Override = source.m_Override;
    m_Layout = source.m_Layout;
    m_ReflowLines = source.m_ReflowLines;
    m_bOnPaper = source.m_bOnPaper;
}

void MemoTextBlock::exchange(MemoFields& fields) {
    fields(m_Rect, m_Layout.alignment);
    fields.list(m_Paragraphs, fields.count<uint8_t>(m_Paragraphs.size()), [&](MemoParagraph& paragraph) {
        fields(paragraph.m_nFontIndex);
        // The length precedes link and flag, the characters follow them.
        const size_t length = fields.count<uint16_t>(paragraph.m_Text.size());
        fields(paragraph.m_nLink, paragraph.m_nFlag);
        fields.units(paragraph.m_Text, length);
    });
    fields.list(m_Runs, fields.count<uint16_t>(m_Runs.size()),
                [&](MemoLanguageRun& run) { fields(run.m_nLang, run.m_nFirst, run.m_nLast); });
    // The flag is stored inverted. When writing, the value comes back unchanged below; when
    // reading, it is replaced by the stored one.
    bool isLeftOut = !m_bSearched;
    fields(m_bRightToLeft, m_Layout.textState, m_Layout.angle, m_Layout.verticalMode, m_Layout.rotationCentre,
           isLeftOut);
    m_bSearched = !isLeftOut;
}

}  // namespace kx
