#include "engine/ppt/display/text_fit.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/ppt/display/text_height.h"
#include "engine/ppt/model/shape.h"

namespace kx::ppt {

namespace {

constexpr int32_t kWhole = 1000;

// The sizes become whole points.
ShapeTextFormat Scaled(ShapeTextFormat text, int32_t thousandths) {
    constexpr int32_t kPoint = 20, kReduction = 10;  // percent of a line
    text.fittedScale = thousandths;
    for (TextParagraph& paragraph : text.paragraphs) {
        if (paragraph.lineSpacing.unit == TextSpacing::Unit::percent)
            paragraph.lineSpacing.value = std::max(paragraph.lineSpacing.value - kReduction, 1);
        for (TextRun& run : paragraph.runs)
            run.format.size =
                std::max(MulDivRound(run.format.size, thousandths, kWhole * kPoint), 1) * kPoint;
    }
    return text;
}

void ShrinkTextToFit(ShapeTextFormat& text, VxPoint box) {
    constexpr int32_t kLargest = 925, kSmallest = 250, kStep = 75;  // thousandths
    // Fonts that replace missing ones may be a little higher.
    constexpr double kTolerance = 1.05;
    const auto fits = [&](const ShapeTextFormat& tried) {
        return TextHeight(tried, box.x) <= box.y * kTolerance;
    };
    text.fittedScale = kWhole;
    if (text.flow != ShapeTextFormat::Flow::horizontal || fits(text)) return;
    const ShapeTextFormat whole = text;
    for (int32_t scale = kLargest; scale >= kSmallest; scale -= kStep) {
        text = Scaled(whole, scale);
        if (fits(text)) return;
    }
}

// Only at its bottom: what stands above a slide is mostly empty lines that move a text down.
bool LeavesSlide(const ShapeTextFormat& text, const VxRect& box, int32_t slideHeight) {
    using enum ShapeTextFormat::Anchor;
    const int32_t surplus = TextHeight(text, box.right - box.left) - (box.bottom - box.top);
    const int32_t below = text.anchor == top ? surplus : text.anchor == middle ? surplus / 2 : 0;
    return box.bottom + below > slideHeight;
}

}  // namespace

void FitTexts(std::vector<SlideShape>& shapes, int32_t slideHeight) {
    for (SlideShape& shape : shapes) {
        FitTexts(shape.members, slideHeight);
        if (!shape.text || !shape.text->staysOnSlide) continue;
        const VxRect box = shape.textRect();
        const VxPoint room(box.right - box.left, box.bottom - box.top);
        if (LeavesSlide(*shape.text, box, slideHeight)) ShrinkTextToFit(*shape.text, room);
    }
}

}  // namespace kx::ppt
