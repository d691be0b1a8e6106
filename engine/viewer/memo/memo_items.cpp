/*
 * Moves each simple item between memory and its record. One exchange serves both reading and
 * writing, so the order of its arguments is the stored layout. A list's count passes before the
 * list, which is then sized by that count and not by a length of its own.
 */
#include "engine/viewer/memo/memo_items.h"

#include <numeric>

#include "engine/viewer/memo/memo_fields.h"

namespace kx {

void MemoPicture::exchange(MemoFields& fields) {
    fields(m_Rect, m_nPicture, m_nLink, m_bFlipHorizontal, m_bFlipVertical);
}

void MemoPictureRef::exchange(MemoFields& fields) {
    fields(m_Rect, m_nPicture, m_nLink);
    // Writing stops after the link, so flips set in memory do not reach the record.
    if (fields.isReading()) fields(m_bFlipHorizontal, m_bFlipVertical);
}

void MemoPictureEx::exchange(MemoFields& fields) {
    fields(m_Rect, m_nValueA, m_nValueB, m_nPicture, m_nLink);
}

void MemoStyledBox::exchange(MemoFields& fields) { fields(m_Rect, m_nStyle, m_nShape, m_nLink, m_nOpacity); }

void MemoBox::exchange(MemoFields& fields) { fields(m_Rect, m_nValue); }

void MemoLabel::exchange(MemoFields& fields) {
    fields(m_Rect.x, m_Rect.y);
    fields.counted<uint16_t>(m_Text);
}

void MemoReference::exchange(MemoFields& fields) { fields(m_nValue); }

void MemoStringBox::exchange(MemoFields& fields) {
    fields(m_Rect, m_nLinkKind);
    fields.counted<uint32_t>(m_Text);
}

void MemoTypedBox::exchange(MemoFields& fields) {
    fields(m_Rect, m_nType, m_nFlag);
    // The format must exist before its fields can be read into it. Writing goes by m_Format alone,
    // so set it only with type 4 and a nonzero flag; otherwise reading will not take those fields.
    if (fields.isReading() && m_nType == kParagraphStart && m_nFlag != 0) m_Format.emplace();
    if (!m_Format) return;
    fields(m_Format->firstLineIndent, m_Format->leftIndent, m_Format->topInset, m_Format->rightIndent,
           m_Format->bottomInset, m_Format->alignment, m_Format->lineSpacing, m_Format->spaceBefore,
           m_Format->spaceAfter, m_Format->spacingRule);
}

void MemoPolyline::exchangeCounts(MemoFields& fields, size_t polygons) {
    fields.list(m_Counts, polygons, [&](int32_t& count) { count = fields.count<uint16_t>(count); });
}

size_t MemoPolyline::getPointCount() const {
    return std::accumulate(m_Counts.begin(), m_Counts.end(), size_t{0});
}

void MemoPolyline::exchange(MemoFields& fields) {
    fields(m_Rect, m_nStyle, m_nOperation, m_nFillRule);
    // The counts must come before the points, because getPointCount sums them: polygons of 4 and 3
    // points give 7.
    exchangeCounts(fields, fields.count<uint16_t>(m_Counts.size()));
    fields.list(m_Points, getPointCount());
    fields(m_nOpacity);
}

void MemoPolylineEx::exchange(MemoFields& fields) {
    fields(m_Rect, m_nStyle, m_nOperation, m_nFillRule);
    const size_t polygons = fields.count<uint16_t>(m_Counts.size());
    const size_t extraCount = fields.count<uint16_t>(m_Extra.size());
    // A count of 1 is still stored, but no value follows it. Both directions test the same count
    // and stay in step.
    if (extraCount > 1) fields.list(m_Extra, extraCount);
    exchangeCounts(fields, polygons);
    fields.list(m_Points, getPointCount());
    fields.list(m_Values, getPointCount());
    fields(m_nOpacity);
}

size_t MemoPlacedText::getTextLength() const {
    size_t length = 0;
    for (const MemoPlacedLine& line : m_Lines) length += line.m_Text.size();
    return length;
}

void MemoPlacedText::exchange(MemoFields& fields) {
    auto pair = [&](MemoShortPair& value) { fields(value.first, value.second); };
    fields(m_Rect);
    fields.list(m_Lines, fields.count<uint8_t>(m_Lines.size()), [&](MemoPlacedLine& line) {
        // One length serves the text and the three arrays, so all four need equally many entries
        // when written.
        const size_t length = fields.count<uint16_t>(line.m_Text.size());
        fields(line.m_nValue);
        fields.units(line.m_Text, length);
        fields.list(line.m_PosA, length, pair);
        fields.list(line.m_PosB, length, pair);
        fields.list(line.m_Codes, length);
    });
    fields(m_nValueA, m_nValueB);
}

}  // namespace kx
