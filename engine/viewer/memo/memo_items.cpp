#include "engine/viewer/memo/memo_items.h"

#include <numeric>

#include "engine/viewer/memo/memo_fields.h"

namespace kx {

void MemoPicture::exchange(MemoFields& fields) { fields(rect, picture, link, flipHorizontal, flipVertical); }

void MemoPictureRef::exchange(MemoFields& fields) {
    fields(rect, picture, link);
    if (fields.isReading()) fields(flipHorizontal, flipVertical);
}

void MemoPictureEx::exchange(MemoFields& fields) { fields(rect, valueA, valueB, picture, link); }

void MemoStyledBox::exchange(MemoFields& fields) { fields(rect, style, shape, link, opacity); }

void MemoBox::exchange(MemoFields& fields) { fields(rect, value); }

void MemoLabel::exchange(MemoFields& fields) {
    fields(rect.x, rect.y);
    fields.counted<uint16_t>(text);
}

void MemoReference::exchange(MemoFields& fields) { fields(value); }

void MemoStringBox::exchange(MemoFields& fields) {
    fields(rect, linkKind);
    fields.counted<uint32_t>(text);
}

void MemoTypedBox::exchange(MemoFields& fields) {
    fields(rect, type, flag);
    if (fields.isReading() && type == kParagraphStart && flag != 0) format.emplace();
    if (!format) return;
    fields(format->firstLineIndent, format->leftIndent, format->topInset, format->rightIndent,
           format->bottomInset, format->alignment, format->lineSpacing, format->spaceBefore,
           format->spaceAfter, format->spacingRule);
}

void MemoPolyline::exchangeCounts(MemoFields& fields, size_t polygons) {
    fields.list(pointCounts, polygons, [&](int32_t& count) { count = fields.count<uint16_t>(count); });
}

size_t MemoPolyline::getPointCount() const {
    return std::accumulate(pointCounts.begin(), pointCounts.end(), size_t{0});
}

void MemoPolyline::exchange(MemoFields& fields) {
    fields(rect, style, operation, fillRule);
    exchangeCounts(fields, fields.count<uint16_t>(pointCounts.size()));
    fields.list(points, getPointCount());
    fields(opacity);
}

void MemoPolylineEx::exchange(MemoFields& fields) {
    fields(rect, style, operation, fillRule);
    const size_t polygons = fields.count<uint16_t>(pointCounts.size());
    const size_t extraCount = fields.count<uint16_t>(extra.size());
    if (extraCount > 1) fields.list(extra, extraCount);
    exchangeCounts(fields, polygons);
    fields.list(points, getPointCount());
    fields.list(values, getPointCount());
    fields(opacity);
}

size_t MemoPlacedText::getTextLength() const {
    size_t length = 0;
    for (const MemoPlacedLine& line : lines) length += line.text.size();
    return length;
}

void MemoPlacedText::exchange(MemoFields& fields) {
    auto pair = [&](MemoShortPair& value) { fields(value.first, value.second); };
    fields(rect);
    fields.list(lines, fields.count<uint8_t>(lines.size()), [&](MemoPlacedLine& line) {
        const size_t length = fields.count<uint16_t>(line.text.size());
        fields(line.value);
        fields.units(line.text, length);
        fields.list(line.positionsA, length, pair);
        fields.list(line.positionsB, length, pair);
        fields.list(line.codes, length);
    });
    fields(valueA, valueB);
}

}  // namespace kx
