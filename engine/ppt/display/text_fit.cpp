/*
 * Walks the shapes and their members, picks the texts that may shrink, and replaces them by scaled
 * copies. A scale that a text already carries is applied without measuring; otherwise TextHeight
 * lays the text out anew for each scale tried. The scale is stored in the text, so a second pass
 * would shrink a reduced text again.
 */
#include "engine/ppt/display/text_fit.h"

#include <algorithm>

#include "engine/ppt/display/text_height.h"
#include "engine/ppt/model/shape.h"
#include "engine/xwp/text/text_scale.h"

namespace kx::ppt {

namespace {

// Needs the unscaled text, whose sizes are kept in ownSize. Line spacing of 100 percent becomes 90
// unless the fitting is always.
ShapeTextFormat Scaled(ShapeTextFormat text, int32_t scale) {
    // Percent of a line. The editor leaves these as they are.
    const int32_t reduction = text.fitting == ShapeTextFormat::Fitting::always ? 0 : 10;
    text.fittedScale = scale;
    text.autofit = ShapeTextFormat::Autofit::shrinkText;
    for (TextParagraph& paragraph : text.paragraphs) {
        if (paragraph.lineSpacing.unit == TextSpacing::Unit::percent)
            paragraph.lineSpacing.value = std::max(paragraph.lineSpacing.value - reduction, 1);
        for (TextRun& run : paragraph.runs) {
            run.format.ownSize = run.format.size;
            run.format.size = ScaledTextSize(run.format.size, scale);
        }
    }
    return text;
}

void ShrinkTextToFit(ShapeTextFormat& text, VxPoint box) {
    if (text.fittedScale != 0) {
        if (text.fittedScale != kWholeText) text = Scaled(text, text.fittedScale);
        return;
    }
    const auto fits = [&](const ShapeTextFormat& tried) {
        return TextHeight(tried, box.x) <= box.y * kTextFitTolerance;
    };
    text.fittedScale = kWholeText;
    if (text.flow != ShapeTextFormat::Flow::horizontal || fits(text)) return;
    const ShapeTextFormat whole = text;
    // Each try starts from the whole text, or the reductions would add up. If no scale fits, the
    // last one tried stays.
    for (const int32_t scale : kTextScales) {
        if (scale == kWholeText) continue;
        text = Scaled(whole, scale);
        if (fits(text)) return;
    }
}

// Only at its bottom: what stands above a slide is mostly empty lines that move a text down.
bool LeavesSlide(const ShapeTextFormat& text, const VxRect& box, int32_t slideHeight) {
    using enum ShapeTextFormat::Anchor;
    // With a surplus of 400, a text at the top ends 400 below its box, one in the middle 200.
    const int32_t surplus = TextHeight(text, box.right - box.left) - (box.bottom - box.top);
    const int32_t below = text.anchor == top ? surplus : text.anchor == middle ? surplus / 2 : 0;
    return box.bottom + below > slideHeight;
}

}  // namespace

void FitTexts(std::vector<SlideShape>& shapes, int32_t slideHeight) {
    for (SlideShape& shape : shapes) {
        FitTexts(shape.members, slideHeight);
        if (!shape.text || shape.text->fitting == ShapeTextFormat::Fitting::none) continue;
        const VxRect box = shape.textRect();
        const VxPoint room(box.right - box.left, box.bottom - box.top);
        if (shape.text->fitting == ShapeTextFormat::Fitting::always || shape.text->fittedScale != 0 ||
            LeavesSlide(*shape.text, box, slideHeight))
            ShrinkTextToFit(*shape.text, room);
    }
}

}  // namespace kx::ppt
