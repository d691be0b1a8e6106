/*
 * Turns the line spacing of a file into the rule and value of a paragraph attribute. The height of
 * a single line is found first, from the grid or from the font, and the file's rule is then
 * applied to it. The font's share of this is a percentage, looked up by the name of the typeface.
 */
#include "engine/xwp/text/line_spacing.h"

#include <algorithm>
#include <cmath>

#include "engine/image/font/font_heights.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

namespace {

using Rule = FileLineSpacing::Rule;

// Text occupies as many lines of the grid as it needs.
double gridLineHeight(int32_t fontSize, int32_t pitch) {
    // In a grid of 360, a text of 200 twips needs 257, so one line; a text of 400 needs 514, so
    // two, which are 720 twips.
    constexpr double kRoomForText = 2 / 1.556;
    return (std::floor(fontSize * kRoomForText / pitch) + 1) * pitch;
}

}  // namespace

void convertLineSpacing(const FileLineSpacing& spacing, const LineMeasure& measure, CParaAttr& attr) {
    const Rule rule = spacing.rule;
    const int32_t line = std::abs(spacing.line);
    attr.snapToGrid = spacing.gridPitch > 0;
    const double single = attr.snapToGrid ? gridLineHeight(measure.fontSize, spacing.gridPitch)
                                          : measure.fontSize * measure.naturalPercent / 100;
    // Rounds to a tenth of a percent: 480 twips for a text of 200 become 240.0. The font size must
    // not be 0.
    auto setHeight = [&](double twips) {
        attr.lineRule = LineRule::percent;
        attr.lineValue = std::round(twips * 1000 / measure.fontSize) / 10;
    };

    if (line == 0 || (rule == Rule::atLeast && line <= single)) {
        setHeight(single);
    } else if (rule == Rule::automatic) {
        const double lines = static_cast<double>(line) / kSingleLineSpacing;
        // A line of 360 is 1.5 lines, 480 twips if a single one has 320. On a grid, the height
        // does not fall below what the text needs.
        setHeight(attr.snapToGrid ? std::max(single, lines * spacing.gridPitch) : lines * single);
    } else {
        attr.lineRule = rule == Rule::exact ? LineRule::exact : LineRule::atLeast;
        attr.lineValue = line;
    }
    // Has to come last, since it copies the resulting rule and value beside those of the file.
    attr.importedSpacing = {true, static_cast<uint8_t>(rule), line, attr.lineRule, attr.lineValue};
}

double NaturalLineHeightPercent(const CWpDocument& document, const CCharAttr& attr, FontScript script) {
    const bool isLatin = script == FontScript::latin;
    const FontRecord* font = document.m_FontTable->getFont(isLatin ? attr.fontIdLatin : attr.fontIdFar);
    const std::u16string_view face = font ? font->faceName.view() : std::u16string_view();
    // A missing font or a name that does not begin with a Latin letter is looked up in the far
    // class, even for Latin text.
    const bool hasLatinName = !face.empty() && face.front() < 0x100;
    return FontLineHeightPercent(
        FontNameToNumber(face, isLatin && hasLatinName ? kLatinFontClass : kFarFontClass));
}

}  // namespace kx
