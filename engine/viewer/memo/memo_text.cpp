#include "engine/viewer/memo/memo_text.h"

#include <algorithm>

#include "engine/image/font/bidi_text.h"
#include "engine/viewer/memo/memo_fields.h"

namespace kx {

void MemoText::ensureLayoutArrays() {
    marks.resize(text.size());
    charRects.resize(text.size(), VxRect(0, 0, 0, 0));
}

void MemoText::setMarks(size_t first, size_t count, MemoMark mark) {
    marks.resize(text.size());
    std::fill_n(marks.begin() + first, count, mark);
}

size_t MemoTextBlock::getTextLength() const {
    size_t length = 0;
    for (const MemoParagraph& paragraph : paragraphs) length += paragraph.text.size();
    return length;
}

std::u16string MemoTextBlock::getText() const {
    std::u16string text;
    for (const MemoParagraph& paragraph : paragraphs) text += paragraph.text;
    return text;
}

bool MemoTextBlock::hasRightToLeft() {
    constexpr uint16_t kArabic = 1;
    if (!rightToLeft)
        return std::any_of(languages.begin(), languages.end(),
                           [](const auto& run) { return IsRtlLanguage(run.language); });
    if (languages.empty()) languages.push_back({kArabic, 0, static_cast<uint16_t>(getTextLength() - 1)});
    return true;
}

void MemoTextBlock::copyLayout(const MemoTextBlock& source) {
    rect = source.rect;
    m_override = source.m_override;
    layout = source.layout;
    reflowLines = source.reflowLines;
}

void MemoTextBlock::exchange(MemoFields& fields) {
    fields(rect, layout.alignment);
    fields.list(paragraphs, fields.count<uint8_t>(paragraphs.size()), [&](MemoParagraph& paragraph) {
        fields(paragraph.fontIndex);
        const size_t length = fields.count<uint16_t>(paragraph.text.size());
        fields(paragraph.link, paragraph.flag);
        fields.units(paragraph.text, length);
    });
    fields.list(languages, fields.count<uint16_t>(languages.size()),
                [&](MemoLanguageRun& run) { fields(run.language, run.first, run.last); });
    bool isLeftOut = !isSearched;
    fields(rightToLeft, layout.textState, layout.angle, layout.verticalMode, layout.rotationCentre,
           isLeftOut);
    isSearched = !isLeftOut;
}

}  // namespace kx
