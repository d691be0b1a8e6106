// The plain figures, and brackets.
#include "engine/sheet/shapes/outlines/outline_box.h"

namespace kx::sheet {

namespace {

constexpr int32_t kRightBracket = 86, kRightBrace = 88;

void Rectangle(OutlineBox& box) { box.polygon({{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}}); }

void Ellipse(OutlineBox& box) {
    box.addPath().ellipse({});
    box.text = BoxEllipse().inscribed();
}

// With corners of these radii: the left ones from the top down, the right ones up again.
ShapePath& LeftCorners(ShapePath& path, double u, double v) {
    return path.arc({0, 0, 2 * u, 2 * v}, 90, 180).arc({0, 1000 - 2 * v, 2 * u, 2 * v}, 180, 270);
}

ShapePath& RightCorners(ShapePath& path, double u, double v) {
    return path.arc({1000 - 2 * u, 1000 - 2 * v, 2 * u, 2 * v}, 270, 0)
        .arc({1000 - 2 * u, 0, 2 * u, 2 * v}, 0, 90);
}

ShapePath& LeftBrace(ShapePath& path, double u, double v, double middle) {
    return path.arc({u, 0, 2 * u, 2 * v}, 90, 180)
        .clockwise({-u, middle - 2 * v, 2 * u, 2 * v}, 0, 270)
        .clockwise({-u, middle, 2 * u, 2 * v}, 90, 0)
        .arc({u, 1000 - 2 * v, 2 * u, 2 * v}, 180, 270);
}

ShapePath& RightBrace(ShapePath& path, double u, double v) {
    return path.arc({1000 - 3 * u, 1000 - 2 * v, 2 * u, 2 * v}, 270, 0)
        .clockwise({1000 - u, 500, 2 * u, 2 * v}, 180, 90)
        .clockwise({1000 - u, 500 - 2 * v, 2 * u, 2 * v}, 270, 180)
        .arc({1000 - 3 * u, 0, 2 * u, 2 * v}, 0, 90);
}

void Bracket(OutlineBox& box) {
    const double a = box.adjust(1, 83.33);
    LeftCorners(box.addFill(), 1000, a);
    LeftCorners(box.addLine(), 1000, a);
    box.text = {300, a / 2, 1000, 1000 - a / 2};
    if (box.type == kRightBracket) box.mirrorX();
}

void Brace(OutlineBox& box) {
    const double a1 = box.adjust(1, 83.33), a2 = box.adjust(2, 500);
    LeftBrace(box.addFill(), 500, a1, a2);
    LeftBrace(box.addLine(), 500, a1, a2);
    box.text = {650, a1 / 2, 1000, 1000 - a1 / 2};
    if (box.type == kRightBrace) box.mirrorX();
}

// clang-format off
constexpr OutlineEntry kEntries[] = {
{1, Rectangle},
{202, Rectangle},
{3, Ellipse},
{85, Bracket}, {86, Bracket},
{87, Brace}, {88, Brace},
{4, [](OutlineBox& box) {  // diamond
    box.polygon({{500, 0}, {1000, 500}, {500, 1000}, {0, 500}});
    box.text = {250, 250, 750, 750};
}},
{5, [](OutlineBox& box) {  // isocelesTriangle
    const double a = box.adjust(1, 500);
    box.polygon({{a, 0}, {1000, 1000}, {0, 1000}});
    box.text = {a / 2, 500, 1000 - a / 2, 1000};
}},
{6, [](OutlineBox& box) {  // rightTriangle
    box.polygon({{0, 0}, {1000, 1000}, {0, 1000}});
    box.text = {0, 500, 500, 1000};
}},
{7, [](OutlineBox& box) {  // parallelogram
    const double a = box.adjust(1, 250);
    box.polygon({{a, 0}, {1000, 0}, {1000 - a, 1000}, {0, 1000}});
    box.text = {a, a, 1000 - a, 1000 - a};
}},
{8, [](OutlineBox& box) {  // trapezoid
    const double a = box.adjust(1, 250);
    box.polygon({{0, 0}, {1000, 0}, {1000 - a, 1000}, {a, 1000}});
    box.text = {a, a, 1000 - a, 1000 - a};
}},
{9, [](OutlineBox& box) {  // hexagon
    const double a = box.adjust(1, 250);
    box.polygon({{a, 0}, {1000 - a, 0}, {1000, 500}, {1000 - a, 1000}, {a, 1000}, {0, 500}});
    box.text = {a / 2, 250, 1000 - a / 2, 750};
}},
{10, [](OutlineBox& box) {  // octagon
    const auto [u, v] = box.evenInsets(box.adjust(1, 292.87));
    box.polygon({{u, 0}, {1000 - u, 0}, {1000, v}, {1000, 1000 - v}, {1000 - u, 1000}, {u, 1000},
                 {0, 1000 - v}, {0, v}});
    box.text = {u / 2, v / 2, 1000 - u / 2, 1000 - v / 2};
}},
{11, [](OutlineBox& box) {  // plus
    const auto [u, v] = box.evenInsets(box.adjust(1, 250));
    box.polygon({{u, 0}, {1000 - u, 0}, {1000 - u, v}, {1000, v}, {1000, 1000 - v}, {1000 - u, 1000 - v},
                 {1000 - u, 1000}, {u, 1000}, {u, 1000 - v}, {0, 1000 - v}, {0, v}, {u, v}});
    box.text = {u, v, 1000 - u, 1000 - v};
}},
{12, [](OutlineBox& box) {  // star
    box.polygon({{500, 0}, {620, 400}, {1000, 400}, {680, 640}, {820, 1000}, {500, 780}, {180, 1000},
                 {320, 640}, {0, 400}, {380, 400}});
    box.text = {320, 400, 680, 780};
}},
{15, [](OutlineBox& box) {  // homePlate
    const double a = box.adjust(1, 750);
    box.polygon({{0, 0}, {a, 0}, {1000, 500}, {a, 1000}, {0, 1000}});
}},
{55, [](OutlineBox& box) {  // chevron
    const double a = box.adjust(1, 748.03);
    box.polygon({{0, 0}, {a, 0}, {1000, 500}, {a, 1000}, {0, 1000}, {1000 - a, 500}});
}},
{56, [](OutlineBox& box) {  // pentagon
    box.polygon({{500, 0}, {1000, 363.3}, {837.6, 1000}, {162.4, 1000}, {0, 363.3}});
    box.text = {162.4, 181.65, 837.6, 1000};
}},
{2, [](OutlineBox& box) {  // roundRectangle
    const auto [u, v] = box.evenInsets(box.adjust(1, 166.67));
    RightCorners(LeftCorners(box.addPath(), u, v), u, v);
    box.text = {u / 2, v / 2, 1000 - u / 2, 1000 - v / 2};
}},
{21, [](OutlineBox& box) {  // plaque
    const auto [u, v] = box.evenInsets(box.adjust(1, 166.67));
    box.addPath().arc({-u, -v, 2 * u, 2 * v}, 270, 0).arc({1000 - u, -v, 2 * u, 2 * v}, 180, 270)
        .arc({1000 - u, 1000 - v, 2 * u, 2 * v}, 90, 180).arc({-u, 1000 - v, 2 * u, 2 * v}, 0, 90);
    box.text = {u, v, 1000 - u, 1000 - v};
}},
{185, [](OutlineBox& box) {  // bracketPair
    const auto [u, v] = box.evenInsets(box.adjust(1, 166.67));
    RightCorners(LeftCorners(box.addFill(), u, v), u, v);
    LeftCorners(box.addLine(), u, v);
    RightCorners(box.addLine(), u, v);
    box.text = {u / 2, v / 2, 1000 - u / 2, 1000 - v / 2};
}},
{186, [](OutlineBox& box) {  // bracePair
    auto [u, v] = box.evenInsets(box.adjust(1, 83.33));
    u *= 0.9585;
    RightBrace(LeftBrace(box.addFill(), u, v, 500), u, v);
    LeftBrace(box.addLine(), u, v, 500);
    RightBrace(box.addLine(), u, v);
    box.text = {1.5 * u, v / 2, 1000 - 1.5 * u, 1000 - v / 2};
}},
};
// clang-format on

}  // namespace

constinit const std::span<const OutlineEntry> kBasicOutlines = kEntries;

}  // namespace kx::sheet
