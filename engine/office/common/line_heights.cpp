/*
 * Converts line spacing between the model and office files and estimates heights and widths before
 * layout. Readers go through ImportLineSpacingExtra, which gives what a rule adds to a text
 * height, and ImportLineHeight builds the height of a whole line on it. Writers call
 * GetFileLineSpacing, which prefers the values kept from the file while the paragraph's spacing
 * still equals what was imported.
 */
#include "engine/office/common/line_heights.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/image/font/text_measure.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

namespace {

std::u16string_view FaceOf(const CWpDocument& document, int32_t fontId) {
    const FontRecord* font = document.m_FontTable->getFont(fontId);
    return font ? font->faceName.view() : std::u16string_view();
}

}  // namespace

double ImportLineSpacingExtra(LineRule rule, double value, int32_t height) {
    switch (rule) {
        case LineRule::percent:
            return ToInt(height * value / 100 + 0.5 - height);
        case LineRule::exact:
            // Can be negative: 200 for a height of 240 gives -40, where atLeast gives 0.
            return value - height;
        case LineRule::atLeast:
            return std::max(value - height, 0.0);
        case LineRule::add:
            break;
    }
    return 0;
}

double ParaImportSpacingExtra(const CWpDocument& document, int32_t paraAttrIndex, int32_t height) {
    const CParaAttr& attr = document.m_ParaAttrPool.get(paraAttrIndex);
    return ImportLineSpacingExtra(attr.lineRule, attr.lineValue, height);
}

bool IsSpacedAsInFile(const CParaAttr& paragraph) {
    const ImportedSpacing& imported = paragraph.importedSpacing;
    return imported.present && imported.lineRule == paragraph.lineRule &&
           imported.lineValue == paragraph.lineValue;
}

FileLineSpacing GetFileLineSpacing(const CWpDocument& document, const CParaAttr& paragraph,
                                   const CCharAttr& largest, FontScript script) {
    using Rule = FileLineSpacing::Rule;
    const ImportedSpacing& imported = paragraph.importedSpacing;
    // The file's own numbers go back unchanged, so no rounding is added by reading and writing.
    if (IsSpacedAsInFile(paragraph)) return {static_cast<Rule>(imported.rule), imported.value, 0};
    const double value = paragraph.lineValue;
    switch (paragraph.lineRule) {
        case LineRule::percent: {
            // The model's percentage is of the text size, a file's of the font's natural line: 180
            // where that is 120 makes 1.5 lines.
            const double lines = value / NaturalLineHeightPercent(document, largest, script);
            const int32_t line = ToInt(std::round(lines * kSingleLineSpacing));
            // A result of 0 would be no line at all, so it becomes a single one.
            return {Rule::automatic, line > 0 ? line : kSingleLineSpacing, 0};
        }
        case LineRule::add:
            return {Rule::atLeast, ToInt(largest.size + value), 0};
        case LineRule::exact:
            return {Rule::exact, ToInt(value), 0};
        case LineRule::atLeast:
            break;
    }
    return {Rule::atLeast, ToInt(value), 0};
}

int32_t ImportLineHeight(const CWpDocument& document, const CLine& line, int32_t paraAttrIndex,
                         const CTextChar& reference) {
    const CParaAttr& paragraph = document.m_ParaAttrPool.get(paraAttrIndex);
    const int32_t size = document.getCharAttr(reference).size;
    // With an exact rule the size cancels out, leaving the exact value and the two spaces.
    int32_t height = ToInt(ParaImportSpacingExtra(document, paraAttrIndex, size) + size +
                           paragraph.spaceBefore + paragraph.spaceAfter);
    for (const CTextChar& cell : line.m_Chars) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        // An inline frame competes with the sum, spaces included, and is not added to it.
        if (frame && frame->isInline()) height = std::max(height, frame->getHeight());
    }
    return height;
}

int32_t MeasureCharWidth(const CWpDocument& document, char16_t code, const CCharAttr& attr) {
    if (code == kParagraphMark || code == kLineBreak || code == u'\r' || attr.size == 0) return 0;
    CTextMeasure measure;
    measure.setDeviceMetrics(MappingMode::twips, 100, 96, 96);
    measure.setFaceName(FaceOf(document, code > 0xFF ? attr.fontIdFar : attr.fontIdLatin));
    measure.setFont(attr.size);
    return measure.getCharWidth(code);
}

}  // namespace kx
