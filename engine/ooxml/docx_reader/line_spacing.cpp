/*
 * Converts line spacing to a percentage of the font's size, or to an exact or least height in
 * twips. The file's rule and value are stored with the result in importedSpacing.
 */
#include "engine/ooxml/docx_reader/line_spacing.h"

#include <algorithm>
#include <cmath>

#include "engine/office/common/line_heights.h"
#include "engine/ooxml/docx_reader/parts/para_props.h"

namespace kx::docx {

namespace {

using SpacingRule = DocxParaProps::SpacingRule;

// Text takes as many lines of the grid as it needs.
double gridLinePitch(const LineMeasure& measure) {
    constexpr double kRoomForText = 2 / 1.556;
    // For a pitch of 360, a font of 240 needs about 308 and gets one grid line; a font of 320
    // needs about 411 and gets two, 720.
    return (std::floor(measure.fontSize * kRoomForText / measure.gridPitch) + 1) * measure.gridPitch;
}

}  // namespace

void convertLineSpacing(const DocxParaProps& props, const LineMeasure& measure, CParaAttr& attr) {
    const SpacingRule rule = props.lineRule.value_or(SpacingRule::automatic);
    const int32_t line = std::abs(props.line.value_or(kSingleLineSpacing));
    attr.snapToGrid = measure.gridPitch > 0 && props.snapToGrid.value_or(true);
    const double single =
        attr.snapToGrid ? gridLinePitch(measure) : measure.fontSize * measure.naturalPercent / 100;
    auto setHeight = [&](double twips) {
        attr.lineRule = LineRule::percent;
        // Rounds to tenths of a percent: 360 twips for a font of 240 give 150. The font size must
        // not be 0.
        attr.lineValue = std::round(twips * 1000 / measure.fontSize) / 10;
    };

    // A least height that a single line already reaches has no effect, so it becomes single
    // spacing.
    if (line == 0 || (rule == SpacingRule::atLeast && line <= single)) {
        setHeight(single);
    } else if (rule == SpacingRule::automatic) {
        const double lines = static_cast<double>(line) / kSingleLineSpacing;
        setHeight(attr.snapToGrid ? std::max(single, lines * measure.gridPitch) : lines * single);
    } else {
        attr.lineRule = rule == SpacingRule::exact ? LineRule::exact : LineRule::atLeast;
        attr.lineValue = line;
    }
    attr.importedSpacing = {true, static_cast<uint8_t>(rule), line, attr.lineRule, attr.lineValue};
}

}  // namespace kx::docx
