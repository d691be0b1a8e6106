/*
 * Reduces a pattern code with its two colours to what the model can paint. The constructor looks
 * the code up in a table and settles the colours, the pattern number and whether anything is
 * painted; both applyShading methods then only copy this result to a paragraph or a cell, and
 * leave the target untouched if it is clear.
 */
#include "engine/office/word/shading.h"

#include "engine/image/bitmap/pixel_color.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/table/table_build.h"

namespace kx::word {

namespace {

struct Pattern {
    uint8_t number;  // 0 for none
    int16_t ink;     // thousandths of the area
};

// By Ipat.
// clang-format off
constexpr Pattern kPatterns[] = {
    {}, {}, {1, 50}, {2, 100}, {3, 200}, {4, 250}, {5, 300}, {6, 400}, {7, 500}, {26, 600}, {8, 700}, {27, 750},
    {28, 800}, {29, 900},
    {10, 500}, {11, 500}, {39, 500}, {40, 500}, {14, 500}, {15, 500},
    {16, 250}, {17, 250}, {18, 250}, {19, 250}, {20, 250}, {21, 250},
    {}, {}, {}, {}, {}, {}, {}, {}, {},
    {1, 25}, {2, 75}, {2, 125}, {2, 150}, {2, 175}, {3, 225}, {4, 275}, {5, 325}, {5, 350}, {5, 375}, {6, 425},
    {6, 450}, {6, 475}, {7, 525}, {7, 550}, {26, 575}, {26, 625}, {26, 650}, {8, 675}, {8, 725}, {27, 775},
    {28, 825}, {29, 850}, {29, 875}, {29, 925}, {29, 950}, {29, 975}, {29, 970}};
// clang-format on
constexpr uint16_t kFirstHatching = 14, kLastHatching = 25;

// Adding 500 rounds to the nearest value: black ink at 50 thousandths on white gives (255 * 950 +
// 500) / 1000 = 242 in each channel.
uint32_t Mix(uint32_t ink, uint32_t paper, int32_t thousandths) {
    auto mix = [&](uint8_t (*channel)(uint32_t)) {
        return static_cast<uint8_t>(
            (channel(ink) * thousandths + channel(paper) * (1000 - thousandths) + 500) / 1000);
    };
    return MakeColor(mix(RedOf), mix(GreenOf), mix(BlueOf));
}

}  // namespace

Shading::Shading(uint16_t ipat, std::optional<uint32_t> ink, std::optional<uint32_t> fill) {
    backColor = fill.value_or(backColor);
    // Codes beyond the table count as having no pattern, like the empty entries in it, so they
    // show just the fill.
    const Pattern known = ipat < std::size(kPatterns) ? kPatterns[ipat] : Pattern{};
    if (known.number != 0) {
        shadingColour = Mix(ink.value_or(0), backColor, known.ink);
        // With automatic ink a shade of dots becomes a flat colour, the average. Hatchings (14 to
        // 25) keep their lines, in black.
        const bool isGrey = !ink && (ipat < kFirstHatching || ipat > kLastHatching);
        color = isGrey ? shadingColour : ink.value_or(0);
        if (!isGrey) pattern = known.number;
    } else {
        color = shadingColour = ipat == ipatSolid ? ink.value_or(0) : backColor;
        // Code 0 paints only if it has a fill; ipatNil paints nothing even with one.
        isClear = ipat == ipatNil || (ipat != ipatSolid && !fill);
    }
}

void Shading::applyShading(ParaShading& paragraph) const {
    if (isClear) return;
    paragraph.shadePattern = pattern.value_or(paragraph.shadePattern);
    paragraph.shadeColor = color;
    paragraph.shadeBackColor = backColor;
}

void Shading::applyShading(CFrame& cell) const {
    if (isClear) return;
    // The plain colour comes first. A pattern then changes the kind of that fill and adds the
    // colour behind it.
    setCellShading(cell, color);
    if (!pattern) return;
    CFillAttr& fill = cell.m_pShapeAttr->m_Fill;
    fill.kind = FillKind::pattern;
    fill.pattern = *pattern;
    fill.backColor = backColor;
}

}  // namespace kx::word
