/*
 * Converts between the borders of files and those of the model. Widths are translated in both
 * directions by one table of compound lines, so the two functions must stay inverse to each other
 * apart from rounding and limits. Paragraph borders are folded from separate sides into one shared
 * line, a set of side bits and a space for each side.
 */
#include "engine/office/word/borders.h"

#include <algorithm>
#include <iterator>
#include <tuple>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/xwp/model/para_attr.h"

namespace kx::word {

namespace {

struct Compound {
    int32_t strokes = 1;    // of the full width, including gaps of that width
    int32_t thinParts = 0;  // twips of thin strokes and gaps
};
// Indexed by the compound kind. Kinds outside the table count as its first entry, a single stroke.
constexpr Compound kCompounds[] = {{}, {}, {3, 0}, {1, 30}, {1, 30}, {1, 60}};

const Compound& CompoundOf(int32_t kind) {
    return kCompounds[kind >= 0 && kind < std::ssize(kCompounds) ? kind : 0];
}

}  // namespace

int32_t BorderWidthOf(int32_t strokeWidth, int32_t compoundKind) {
    const Compound& compound = CompoundOf(compoundKind);
    // A stroke of 4 eighths of a point is 10 twips. Kind 2 makes it 4 * 3 * 20 / 8 = 30, and kind
    // 3 makes it 10 + 30 = 40.
    return MulDivRound(strokeWidth * compound.strokes, 20, 8) + compound.thinParts;
}

int32_t StrokeWidthOf(const CBorderLine& line) {
    constexpr int32_t kThinnest = 2, kWidest = 96;
    const Compound& compound = CompoundOf(line.compoundKind);
    // A line narrower than its thin parts leaves 0 here rather than a negative width, and the
    // clamp then makes it 2. For kind 3, 40 twips leave 10, which is 4 eighths.
    const int32_t strokes = std::max(line.width, compound.thinParts) - compound.thinParts;
    return std::clamp(MulDivRound(strokes, 8, 20 * compound.strokes), kThinnest, kWidest);
}

void Borders::applyOver(const Borders& source) {
    // An invisible border in the source also replaces one here, which is how an inherited border
    // is removed.
    for (auto side : {&Borders::top, &Borders::left, &Borders::bottom, &Borders::right, &Borders::insideH,
                      &Borders::insideV, &Borders::tl2br, &Borders::tr2bl})
        if (source.*side) this->*side = source.*side;
}

CBorderLine ConvertBorder(const Border& border) {
    if (!border.isVisible) return {.color = kNoColor, .dashStyle = 0, .compoundKind = 0, .width = 0};
    return {border.color, border.dashStyle, border.compoundKind, border.width};
}

void ConvertParaBorders(const Borders& borders, ParaBorder& attr) {
    int32_t ignoredSpace = 0;
    bool hasShadow = false;
    const std::tuple<const std::optional<Border>&, ParaBorderSide, int32_t&> sides[] = {
        {borders.insideH, kBorderBetweenParagraphs, ignoredSpace},
        {borders.top, kBorderTop, attr.borderSpaceTop},
        {borders.bottom, kBorderBottom, attr.borderSpaceBottom},
        {borders.left, kBorderLeft, attr.borderSpaceLeft},
        {borders.right, kBorderRight, attr.borderSpaceRight}};
    // The line between paragraphs comes first, so that any visible outer side overwrites its look.
    // Its space has no place in the model and goes to a dummy.
    for (const auto& [border, side, space] : sides) {
        if (!border || !border->isVisible) continue;
        attr.borderSides |= side;
        attr.borderStyle = border->dashStyle;
        attr.borderStyle2 = border->compoundKind;
        attr.borderColor = border->color;
        attr.borderWidth = border->width;
        space = border->space;
        hasShadow |= border->hasShadow;
    }
    // Must follow the loop, since the shared line is known only then. A separate line is stored
    // only if it differs from that one.
    if (attr.borderSides & kBorderBetweenParagraphs)
        if (const CBorderLine between = ConvertBorder(*borders.insideH); between != attr.line())
            attr.betweenLine = between;
    constexpr uint8_t kBox = kBorderTop | kBorderBottom | kBorderLeft | kBorderRight;
    if (hasShadow && (attr.borderSides & kBox) == kBox) attr.borderSides |= kBorderShadow;
}

}  // namespace kx::word
