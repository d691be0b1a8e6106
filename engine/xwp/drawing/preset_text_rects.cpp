#include "engine/xwp/drawing/preset_text_rects.h"

#include <algorithm>

#include "engine/xwp/drawing/outline_geometry.h"

namespace kx {

namespace {

constexpr VxRect kBox(0, 0, 1000, 1000);

struct FixedRect {
    int32_t kind;
    VxRect text;
};

constexpr FixedRect kFixedRects[] = {
    {3, {146, 146, 854, 854}},      // ellipse
    {4, {250, 250, 750, 750}},      // diamond
    {6, {0, 500, 500, 1000}},       // right triangle
    {12, {320, 400, 680, 780}},     // star
    {23, {146, 146, 854, 854}},     // donut
    {56, {162, 181, 837, 1000}},    // pentagon
    {57, {146, 146, 854, 854}},     // no smoking
    {62, {82, 82, 917, 917}},       // wedge rounded rectangle callout
    {63, {146, 146, 854, 854}},     // wedge ellipse callout
    {71, {215, 349, 780, 599}},     // irregular seal 1
    {72, {250, 366, 680, 741}},     // irregular seal 2
    {73, {354, 393, 629, 590}},     // lightning bolt
    {74, {247, 107, 752, 670}},     // heart
    {95, {146, 146, 854, 500}},     // block arc
    {96, {146, 146, 854, 854}},     // smiley face
    {99, {146, 146, 854, 854}},     // circular arrow
    {101, {0, 390, 280, 1000}},     // U-turn arrow
    {110, {250, 250, 750, 750}},    // flowchart decision
    {111, {196, 0, 803, 1000}},     // flowchart input-output
    {112, {118, 0, 881, 1000}},     // flowchart predefined process
    {113, {196, 196, 1000, 1000}},  // flowchart internal storage
    {114, {0, 0, 1000, 800}},       // flowchart document
    {115, {0, 170, 860, 800}},      // flowchart multidocument
    {116, {70, 166, 930, 833}},     // flowchart terminator
    {117, {236, 0, 763, 1000}},     // flowchart preparation
    {118, {0, 196, 1000, 1000}},    // flowchart manual input
    {119, {196, 0, 803, 1000}},     // flowchart manual operation
    {120, {146, 146, 854, 854}},    // flowchart connector
    {121, {0, 196, 1000, 1000}},    // flowchart punched card
    {122, {0, 200, 1000, 800}},     // flowchart punched tape
    {123, {146, 146, 854, 854}},    // flowchart summing junction
    {124, {146, 146, 854, 854}},    // flowchart or
    {125, {250, 250, 750, 750}},    // flowchart collate
    {126, {250, 250, 750, 750}},    // flowchart sort
    {127, {250, 500, 750, 1000}},   // flowchart extract
    {128, {250, 0, 750, 500}},      // flowchart merge
    {130, {160, 0, 840, 1000}},     // flowchart online storage
    {131, {146, 146, 854, 854}},    // flowchart magnetic tape
    {132, {0, 250, 1000, 875}},     // flowchart magnetic disk
    {133, {125, 0, 750, 1000}},     // flowchart magnetic drum
    {134, {280, 0, 860, 1000}},     // flowchart display
    {135, {0, 146, 854, 854}},      // flowchart delay
    {176, {50, 50, 950, 950}},      // flowchart alternate process
    {177, {0, 0, 1000, 500}},       // flowchart off-page connector
};

VxRect Rect(double left, double top, double right, double bottom) {
    return {ToInt(left), ToInt(top), ToInt(right), ToInt(bottom)};
}
VxRect Inset(double across, double down) { return Rect(across, down, 1000 - across, 1000 - down); }

// Within the circle that keeps this distance from the box.
VxRect InCircle(double inset) {
    const VxRect circle = Inset(inset, inset);
    return {GetEllipsePointAtAngle(circle, 135), GetEllipsePointAtAngle(circle, 315)};
}

class AdjustedShape {
public:
    AdjustedShape(VxPoint size, std::span<const std::optional<int32_t>> adjusts)
        : m_width(std::max(size.x, 1)), m_height(std::max(size.y, 1)), m_adjusts(adjusts) {}

    VxRect getTextRect(int32_t kind) const {
        for (auto family : {&AdjustedShape::basic, &AdjustedShape::arrow, &AdjustedShape::banner}) {
            if (const std::optional<VxRect> rect = (this->*family)(kind)) return *rect;
        }
        return kBox;
    }

private:
    // The adjust values in the box.
    double scaled(size_t index, double otherwise) const {
        return m_adjusts[index] ? *m_adjusts[index] * 1000.0 / 21600 : otherwise;
    }
    double a1(double otherwise) const { return scaled(0, otherwise); }
    double a2(double otherwise) const { return scaled(1, otherwise); }
    double a3(double otherwise) const { return scaled(2, otherwise); }
    // A length that is measured on the shorter side.
    double across(double length) const { return length * std::min(m_width, m_height) / m_width; }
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

// clang-format off
std::optional<VxRect> AdjustedShape::basic(int32_t kind) const {
    constexpr double kSixth = 166.666667, kTwelfth = 83.333333;
    switch (kind) {
        case 2:    // rounded rectangle
        case 185:  return evenInset(a1(kSixth) / 2);                                    // bracket pair
        case 5:    return Rect(a1(500) / 2, 500, 1000 - a1(500) / 2, 1000);             // isosceles triangle
        case 7:    // parallelogram
        case 8:    return Inset(a1(250), a1(250));                                      // trapezoid
        case 9:    return Inset(a1(250) / 2, 250);                                      // hexagon
        case 10:   return evenInset(a1(292.870370) / 2);                                // octagon
        case 11:   return evenInset(a1(250));                                           // plus
        case 16:   return Rect(0, down(a1(250)), 1000 - across(a1(250)), 1000);         // cube
        case 21:   return evenInset(a1(kSixth));                                        // plaque
        case 65:   return Rect(0, 0, 1000, (1000 + 5 * a1(875)) / 6);                   // folded corner
        case 84:   return Inset(a1(125), a1(125));                                      // bevel
        case 85:   return Rect(300, a1(kTwelfth) / 2, 1000, 1000 - a1(kTwelfth) / 2);   // left bracket
        case 86:   return Rect(0, a1(kTwelfth) / 2, 700, 1000 - a1(kTwelfth) / 2);      // right bracket
        case 87:   return Rect(650, a1(kTwelfth) / 2, 1000, 1000 - a1(kTwelfth) / 2);   // left brace
        case 88:   return Rect(0, a1(kTwelfth) / 2, 350, 1000 - a1(kTwelfth) / 2);      // right brace
        case 183:  return InCircle(a1(250));                                            // sun
        case 184:  return Rect(34, 371, a1(500), 629);                                  // moon
        case 22: {  // can
            const double lid = m_adjusts[0] ? *m_adjusts[0] / 12700.0 / 3.37 * 1000 : 125;
            return Rect(0, 2 * lid, 1000, 1000 - lid);
        }
        case 186: {  // brace pair
            const double brace = across(a1(kTwelfth)) * 254 / 265, corner = down(a1(kTwelfth)) / 2;
            return Rect(1.5 * brace, corner, 1000 - brace / 2, 1000 - corner);
        }
        default:   return {};
    }
}

std::optional<VxRect> AdjustedShape::arrow(int32_t kind) const {
    constexpr double kShallow = 314.96063, kDeep = 669.291339, kQuarter = 251.968504;
    constexpr double kTwoSevenths = 285.714286, kThreeSevenths = 428.571429, kSixSevenths = 857.142857;
    switch (kind) {
        case 13:   return Rect(0, a2(250), 500 + a1(750) / 2, 1000 - a2(250));          // right
        case 66:   return Rect(a1(250) / 2, a2(250), 1000, 1000 - a2(250));             // left
        case 67:   return Rect(a2(250), 0, 1000 - a2(250), a1(750));                    // down
        case 68:   return Rect(a2(250), a1(250) / 2, 1000 - a2(250), 1000);             // up
        case 69:   return Inset(a1(200) / 2, 250);                                      // left and right
        case 70:   return Inset(a1(250), a2(200) / 2);                                  // up and down
        case 76:   return Inset(a3(200) / 2, a2(400));                                  // all four ways
        case 77:   return Rect(a1(kShallow), 0, 1000, 1000);                            // left callout
        case 78:   return Rect(0, 0, a1(kDeep), 1000);                                  // right callout
        case 79:   return Rect(0, a1(kShallow), 1000, 1000);                            // up callout
        case 80:   return Rect(0, 0, 1000, a1(kDeep));                                  // down callout
        case 81:   return Inset(a1(334.645669), 0);                                     // left-right callout
        case 82:   return Inset(0, a1(kQuarter));                                       // up-down callout
        case 83:   return Inset(a1(kQuarter), a1(kQuarter));                            // four-way callout
        case 91:   return Rect(575.324074, 140.717593, 500 + a1(700.277778) / 2, 422.152778);  // bent
        case 93:   return Rect(155, a2(240), 500 + a1(760) / 2, 1000 - a2(240));        // striped
        case 94:   return Inset(500 - a1(748.031496) / 2, a2(236.220472));              // notched
        case 89:   // left and up
            return Rect(a3(kTwoSevenths) / 2, 1000 + a1(kThreeSevenths) - a2(kSixSevenths), a2(kSixSevenths),
                        a2(kSixSevenths));
        case 90:   // bent up
            return Rect(0, 1000 - 79.0 / 68 * (2 * a2(kSixSevenths) - 1000 - a1(kThreeSevenths)),
                        a2(kSixSevenths), 1000);
        case 182:  // left, right and up
            return Rect(0.35 * a3(200), a2(400) * 10 / 7, 1000 - 0.35 * a3(200),
                        1000 + (a1(300) - a2(400)) * 10 / 7);
        default:   return {};
    }
}

std::optional<VxRect> AdjustedShape::banner(int32_t kind) const {
    switch (kind) {
        case 53:   return Rect(a1(240), a2(120), 1000 - a1(240), 1000 - a2(120) / 4);   // ribbon
        case 54:   return Rect(a1(240), (1000 - a2(880)) / 3, 1000 - a1(240), (4 * a2(880) - 1000) / 3);
        case 58:   return InCircle(a1(140));                                            // seal of 8
        case 59:   // of 16
        case 60:   // of 32
        case 92:   return InCircle(a1(2588 * 1000.0 / 21600));                          // of 24
        case 64:   return wave(false);
        case 188:  return wave(true);
        case 97:   return Rect(a1(120), a1(120), 1000 - a1(120), 1000 - a1(120) / 2);   // vertical scroll
        case 98:   return Rect(a1(120), a1(120), 1000 - a1(120) / 2, 1000 - a1(120));   // horizontal scroll
        case 187: {  // seal of 4
            const double half = m_adjusts[0] ? (18000 + *m_adjusts[0] / 10800.0 * 45500) / 127 : 80;
            return Inset(500 - half, 500 - half);
        }
        default:   return {};
    }
}
// clang-format on

// Between the two bands in which the upper and the lower edge swing.
VxRect AdjustedShape::wave(bool isDouble) const {
    const double swing = 2 * std::clamp(a1((isDouble ? 1382 : 2743) * 1000.0 / 21600), 0.0, 1000.0);
    const int32_t band = ToInt(swing), upperMiddle = band / 2;
    const int32_t lowerTop = isDouble ? ToInt(1000 - swing) : 750, lowerMiddle = (2 * lowerTop + band) / 2;
    const int32_t clearance = isDouble ? band - lowerTop + lowerMiddle : lowerTop - band - upperMiddle;
    return {0, upperMiddle + (2 * band - upperMiddle) / 2, 1000, lowerMiddle - clearance / 2};
}

}  // namespace

VxRect GetPresetTextRect(int32_t kind, VxPoint size, std::span<const std::optional<int32_t>> adjusts) {
    const auto fixed = std::ranges::find(kFixedRects, kind, &FixedRect::kind);
    return fixed != std::end(kFixedRects) ? fixed->text : AdjustedShape(size, adjusts).getTextRect(kind);
}

}  // namespace kx
