/*
 * Finds the part of a preset shape in which text stands, in thousandths of its box. A kind is
 * first looked up in a table of fixed rectangles; if it is not there, the formulas for shapes with
 * adjust values are asked group by group, and the whole box is the answer when none of them knows
 * the kind. Adjust values are brought from 21,600 units to thousandths first, while the defaults
 * in the formulas are thousandths already. The size matters only where a length is measured on the
 * shorter side.
 */
#include "engine/xwp/drawing/preset_text_rects.h"

#include <algorithm>

#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/drawing/outline_geometry.h"

namespace kx {

namespace {

constexpr VxRect kBox(0, 0, 1000, 1000);

struct FixedRect {
    int32_t kind;
    VxRect text;
};

// Adjust values have no effect on these kinds, as the table is searched before any formula. The
// 146 that recurs is the largest upright rectangle in an ellipse: 500 - 500 * cos 45° is about
// 146, and 854 is its mirror.
constexpr FixedRect kFixedRects[] = {
    {msosptEllipse, {146, 146, 854, 854}},
    {msosptDiamond, {250, 250, 750, 750}},
    {msosptRightTriangle, {0, 500, 500, 1000}},
    {msosptStar, {320, 400, 680, 780}},
    {msosptDonut, {146, 146, 854, 854}},
    {msosptPentagon, {162, 181, 837, 1000}},
    {msosptNoSmoking, {146, 146, 854, 854}},
    {msosptWedgeRRectCallout, {82, 82, 917, 917}},
    {msosptWedgeEllipseCallout, {146, 146, 854, 854}},
    {msosptIrregularSeal1, {215, 349, 780, 599}},
    {msosptIrregularSeal2, {250, 366, 680, 741}},
    {msosptLightningBolt, {354, 393, 629, 590}},
    {msosptHeart, {247, 107, 752, 670}},
    {msosptBlockArc, {146, 146, 854, 500}},
    {msosptSmileyFace, {146, 146, 854, 854}},
    {msosptCircularArrow, {146, 146, 854, 854}},
    {msosptUturnArrow, {0, 390, 280, 1000}},
    {msosptFlowChartDecision, {250, 250, 750, 750}},
    {msosptFlowChartInputOutput, {196, 0, 803, 1000}},
    {msosptFlowChartPredefinedProcess, {118, 0, 881, 1000}},
    {msosptFlowChartInternalStorage, {196, 196, 1000, 1000}},
    {msosptFlowChartDocument, {0, 0, 1000, 800}},
    {msosptFlowChartMultidocument, {0, 170, 860, 800}},
    {msosptFlowChartTerminator, {70, 166, 930, 833}},
    {msosptFlowChartPreparation, {236, 0, 763, 1000}},
    {msosptFlowChartManualInput, {0, 196, 1000, 1000}},
    {msosptFlowChartManualOperation, {196, 0, 803, 1000}},
    {msosptFlowChartConnector, {146, 146, 854, 854}},
    {msosptFlowChartPunchedCard, {0, 196, 1000, 1000}},
    {msosptFlowChartPunchedTape, {0, 200, 1000, 800}},
    {msosptFlowChartSummingJunction, {146, 146, 854, 854}},
    {msosptFlowChartOr, {146, 146, 854, 854}},
    {msosptFlowChartCollate, {250, 250, 750, 750}},
    {msosptFlowChartSort, {250, 250, 750, 750}},
    {msosptFlowChartExtract, {250, 500, 750, 1000}},
    {msosptFlowChartMerge, {250, 0, 750, 500}},
    {msosptFlowChartOnlineStorage, {160, 0, 840, 1000}},
    {msosptFlowChartMagneticTape, {146, 146, 854, 854}},
    {msosptFlowChartMagneticDisk, {0, 250, 1000, 875}},
    {msosptFlowChartMagneticDrum, {125, 0, 750, 1000}},
    {msosptFlowChartDisplay, {280, 0, 860, 1000}},
    {msosptFlowChartDelay, {0, 146, 854, 854}},
    {msosptFlowChartAlternateProcess, {50, 50, 950, 950}},
    {msosptFlowChartOffpageConnector, {0, 0, 1000, 500}},
};

VxRect Rect(double left, double top, double right, double bottom) {
    return {ToInt(left), ToInt(top), ToInt(right), ToInt(bottom)};
}
// The same distance from both opposite sides, so the result stays centred: 250 across goes from
// 250 to 750.
VxRect Inset(double across, double down) { return Rect(across, down, 1000 - across, 1000 - down); }

// Within the circle that keeps this distance from the box.
VxRect InCircle(double inset) {
    const VxRect circle = Inset(inset, inset);
    // The two angles are the top left and the bottom right corner of the square in the circle.
    // With an inset of 250 the radius is 250, so the square goes from about 323 to 677.
    return {GetEllipsePointAtAngle(circle, 135), GetEllipsePointAtAngle(circle, 315)};
}

// Holds the input of one query, so that the formulas can be written with short names. It only
// refers to the adjust values and must not outlive them. They are indexed without a check of their
// number, which is why at least three are needed.
class AdjustedShape {
public:
    // Sides below 1 count as 1, since across and down divide by them.
    AdjustedShape(VxPoint size, std::span<const std::optional<int32_t>> adjusts)
        : m_width(std::max(size.x, 1)), m_height(std::max(size.y, 1)), m_adjusts(adjusts) {}

    VxRect getTextRect(int32_t kind) const {
        // Each group returns nothing for a kind that it does not know, and the first rectangle
        // found is taken. A new group has to be added to this list to be asked.
        for (auto family : {&AdjustedShape::basic, &AdjustedShape::arrow, &AdjustedShape::banner}) {
            if (const std::optional<VxRect> rect = (this->*family)(kind)) return *rect;
        }
        return kBox;
    }

private:
    // The adjust values in the box.
    double scaleAdjust(size_t index, double otherwise) const {
        // A value of 5400 gives 250. A value of 0 that is set counts as 0; the default, which is
        // not scaled, is for a missing value only.
        return m_adjusts[index] ? *m_adjusts[index] * 1000.0 / 21600 : otherwise;
    }
    double a1(double otherwise) const { return scaleAdjust(0, otherwise); }
    double a2(double otherwise) const { return scaleAdjust(1, otherwise); }
    double a3(double otherwise) const { return scaleAdjust(2, otherwise); }
    // A length that is measured on the shorter side.
    double across(double length) const { return length * std::min(m_width, m_height) / m_width; }
    // Makes a length equally long in twips on both axes. In a box of 4000 by 2000 a length of 250
    // means 500 twips, which is 125 across but 250 down.
    double down(double length) const { return length * std::min(m_width, m_height) / m_height; }
    VxRect evenInset(double length) const { return Inset(across(length), down(length)); }

    std::optional<VxRect> basic(int32_t kind) const;
    std::optional<VxRect> arrow(int32_t kind) const;
    std::optional<VxRect> banner(int32_t kind) const;
    VxRect wave(bool isDouble) const;

    double m_width;
    double m_height;
    std::span<const std::optional<int32_t>> m_adjusts;
};

std::optional<VxRect> AdjustedShape::basic(int32_t kind) const {
    constexpr double kSixth = 166.666667, kTwelfth = 83.333333;
    switch (kind) {
        case msosptRoundRectangle:
        case msosptBracketPair:
            return evenInset(a1(kSixth) / 2);
        case msosptIsocelesTriangle:
            return Rect(a1(500) / 2, 500, 1000 - a1(500) / 2, 1000);
        case msosptParallelogram:
        case msosptTrapezoid:
            return Inset(a1(250), a1(250));
        case msosptHexagon:
            return Inset(a1(250) / 2, 250);
        case msosptOctagon:
            return evenInset(a1(292.870370) / 2);
        case msosptPlus:
            return evenInset(a1(250));
        case msosptCube:
            // The front face, without the strips of the depth above and on the right. In a box of
            // 4000 by 2000 the default leaves 250 at the top and 125 on the right, both 500 twips.
            return Rect(0, down(a1(250)), 1000 - across(a1(250)), 1000);
        case msosptPlaque:
            return evenInset(a1(kSixth));
        case msosptFoldedCorner:
            // One sixth of the way from the fold to the lower edge: with the fold at 875 this is
            // 875 + 125 / 6, about 896.
            return Rect(0, 0, 1000, (1000 + 5 * a1(875)) / 6);
        case msosptBevel:
            return Inset(a1(125), a1(125));
        case msosptLeftBracket:
            // The side next to the bracket is fixed; the adjust value moves only the top and the
            // bottom, by half of its length.
            return Rect(300, a1(kTwelfth) / 2, 1000, 1000 - a1(kTwelfth) / 2);
        case msosptRightBracket:
            return Rect(0, a1(kTwelfth) / 2, 700, 1000 - a1(kTwelfth) / 2);
        case msosptLeftBrace:
            return Rect(650, a1(kTwelfth) / 2, 1000, 1000 - a1(kTwelfth) / 2);
        case msosptRightBrace:
            return Rect(0, a1(kTwelfth) / 2, 350, 1000 - a1(kTwelfth) / 2);
        case msosptSun:
            return InCircle(a1(250));
        case msosptMoon:
            return Rect(34, 371, a1(500), 629);
        case msosptCan: {
            // This adjust value has a scale of its own instead of that of scaleAdjust: 5400 gives
            // about 126, close to the default. With 125 the text goes from 250 to 875.
            const double lid = m_adjusts[0] ? *m_adjusts[0] / 12700.0 / 3.37 * 1000 : 125;
            return Rect(0, 2 * lid, 1000, 1000 - lid);
        }
        case msosptBracePair: {
            const double brace = across(a1(kTwelfth)) * 254 / 265, corner = down(a1(kTwelfth)) / 2;
            return Rect(1.5 * brace, corner, 1000 - brace / 2, 1000 - corner);
        }
        default:
            return {};
    }
}

std::optional<VxRect> AdjustedShape::arrow(int32_t kind) const {
    constexpr double kShallow = 314.96063, kDeep = 669.291339, kQuarter = 251.968504;
    constexpr double kTwoSevenths = 285.714286, kThreeSevenths = 428.571429, kSixSevenths = 857.142857;
    switch (kind) {
        case msosptArrow:
            // The text reaches halfway from the base of the head to its tip: a base at 750 gives
            // 875. The second value is the distance of the shaft from the upper and lower edge.
            return Rect(0, a2(250), 500 + a1(750) / 2, 1000 - a2(250));
        case msosptLeftArrow:
            return Rect(a1(250) / 2, a2(250), 1000, 1000 - a2(250));
        case msosptDownArrow:
            return Rect(a2(250), 0, 1000 - a2(250), a1(750));
        case msosptUpArrow:
            return Rect(a2(250), a1(250) / 2, 1000 - a2(250), 1000);
        case msosptLeftRightArrow:
            return Inset(a1(200) / 2, 250);
        case msosptUpDownArrow:
            return Inset(a1(250), a2(200) / 2);
        case msosptQuadArrow:
            return Inset(a3(200) / 2, a2(400));
        case msosptLeftArrowCallout:
            // In the callouts the adjust value is the edge of the box part where the arrow begins,
            // so the text keeps out of the arrow.
            return Rect(a1(kShallow), 0, 1000, 1000);
        case msosptRightArrowCallout:
            return Rect(0, 0, a1(kDeep), 1000);
        case msosptUpArrowCallout:
            return Rect(0, a1(kShallow), 1000, 1000);
        case msosptDownArrowCallout:
            return Rect(0, 0, 1000, a1(kDeep));
        case msosptLeftRightArrowCallout:
            return Inset(a1(334.645669), 0);
        case msosptUpDownArrowCallout:
            return Inset(0, a1(kQuarter));
        case msosptQuadArrowCallout:
            return Inset(a1(kQuarter), a1(kQuarter));
        case msosptBentArrow:
            return Rect(575.324074, 140.717593, 500 + a1(700.277778) / 2, 422.152778);
        case msosptStripedRightArrow:
            return Rect(155, a2(240), 500 + a1(760) / 2, 1000 - a2(240));
        case msosptNotchedRightArrow:
            // The right side is 500 + a1 / 2, as in the plain arrow, and the left side is its
            // mirror: about 126 and 874 by default.
            return Inset(500 - a1(748.031496) / 2, a2(236.220472));
        case msosptLeftUpArrow:
            // The shaft that points left. By default it goes from about 143 to 857 across and from
            // 571 to 857 down.
            return Rect(a3(kTwoSevenths) / 2, 1000 + a1(kThreeSevenths) - a2(kSixSevenths), a2(kSixSevenths),
                        a2(kSixSevenths));
        case msosptBentUpArrow:
            return Rect(0, 1000 - 79.0 / 68 * (2 * a2(kSixSevenths) - 1000 - a1(kThreeSevenths)),
                        a2(kSixSevenths), 1000);
        case msosptLeftRightUpArrow:
            // The defaults give 70 to 930 across and about 571 to 857 down.
            return Rect(0.35 * a3(200), a2(400) * 10 / 7, 1000 - 0.35 * a3(200),
                        1000 + (a1(300) - a2(400)) * 10 / 7);
        default:
            return {};
    }
}

std::optional<VxRect> AdjustedShape::banner(int32_t kind) const {
    switch (kind) {
        case msosptRibbon:
            return Rect(a1(240), a2(120), 1000 - a1(240), 1000 - a2(120) / 4);
        case msosptRibbon2:
            // With the default of 880 the text goes from 40 to 840 down.
            return Rect(a1(240), (1000 - a2(880)) / 3, 1000 - a1(240), (4 * a2(880) - 1000) / 3);
        case msosptSeal8:
            return InCircle(a1(140));
        case msosptSeal16:
        case msosptSeal32:
        case msosptSeal24:
            return InCircle(a1(2588 * 1000.0 / 21600));
        case msosptWave:
            return wave(false);
        case msosptDoubleWave:
            return wave(true);
        case msosptVerticalScroll:
            return Rect(a1(120), a1(120), 1000 - a1(120), 1000 - a1(120) / 2);
        case msosptHorizontalScroll:
            return Rect(a1(120), a1(120), 1000 - a1(120) / 2, 1000 - a1(120));
        case msosptSeal4: {
            // Half the side of a square around the middle. Without an adjust value it goes from
            // 420 to 580.
            const double half = m_adjusts[0] ? (18000 + *m_adjusts[0] / 10800.0 * 45500) / 127 : 80;
            return Inset(500 - half, 500 - half);
        }
        default:
            return {};
    }
}

// Between the two bands in which the upper and the lower edge swing.
VxRect AdjustedShape::wave(bool isDouble) const {
    // The clamp keeps the wave's height within the box whatever the document says. An adjust value
    // of 2700 is 125, so the band is 250 high.
    const double swing = 2 * std::clamp(a1((isDouble ? 1382 : 2743) * 1000.0 / 21600), 0.0, 1000.0);
    const int32_t band = ToInt(swing), upperMiddle = band / 2;
    const int32_t lowerTop = isDouble ? ToInt(1000 - swing) : 750, lowerMiddle = (2 * lowerTop + band) / 2;
    const int32_t clearance = isDouble ? band - lowerTop + lowerMiddle : lowerTop - band - upperMiddle;
    // Each side moves inwards from the middle of its band, with whole numbers. For a single wave
    // with 2700 the middles are 125 and 875 and the clearance is 375, which gives 312 to 688. A
    // double wave with 1350 gives 156 to 844.
    return {0, upperMiddle + (2 * band - upperMiddle) / 2, 1000, lowerMiddle - clearance / 2};
}

}  // namespace

VxRect GetPresetTextRect(int32_t kind, VxPoint size, std::span<const std::optional<int32_t>> adjusts) {
    // A kind in the table never reaches the formulas, so a case for it there would have no effect.
    const auto fixed = std::ranges::find(kFixedRects, kind, &FixedRect::kind);
    return fixed != std::end(kFixedRects) ? fixed->text : AdjustedShape(size, adjusts).getTextRect(kind);
}

}  // namespace kx
