/*
 * Translates between the attributes of frames and the small numbers by which a palette names
 * shapes, ready-made styles and shadow directions. Apart from those for lines and freehand shapes,
 * a number comes from a position in a table, so the order of a table is part of what its codes
 * mean, and 0 says that nothing matches. The functions keep no state. Reading a style back
 * compares attributes that applying it sets, so the two must be changed together.
 */
#include "engine/xwp/object/frame_codes.h"

#include <algorithm>
#include <span>

#include "engine/image/bitmap/rgb.h"
#include "engine/paint/pen_attributes.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"

namespace kx {

// ---- Shapes

namespace {

// The order of entries gives the codes: a new one in the middle would shift those behind it.
constexpr int16_t kLines[] = {32, 32, 32};
constexpr int16_t kBasicShapes[] = {1,  7,  8,  4,  2,  3,  5,  6,  3,  9,   11,  56, 22,
                                    16, 84, 65, 96, 23, 57, 95, 74, 73, 183, 184, 21};
constexpr int16_t kArrows[] = {13,  66,  68, 67, 69, 70, 76, 182, 91, 101, 89, 90, 102, 103,
                               104, 105, 93, 94, 15, 55, 78, 77,  79, 80,  81, 82, 83,  99};
constexpr int16_t kFlowChart[] = {112, 114, 118, 177, 121, 122, 130, 135, 131, 134};
constexpr int16_t kStarsAndBanners[] = {71, 72, 187, 12, 58, 326, 60, 108, 107, 97, 98, 64, 188};
constexpr int16_t kCallouts[] = {61, 62, 63};
// Each page of the palette has a hundred codes.
constexpr std::span<const int16_t> kPalette[] = {{},         kLines,           kBasicShapes, kArrows,
                                                 kFlowChart, kStarsAndBanners, kCallouts};

}  // namespace

// Code 203 is page 2, place 2 from zero: preset 8. A multiple of 100 has place -1, which as size_t
// is beyond every page and so gives nothing, like the empty page 0.
std::optional<int32_t> PresetOfShapeCode(int32_t code) {
    const auto page = static_cast<size_t>(code / 100), place = static_cast<size_t>(code % 100 - 1);
    if (code < 0 || page >= std::size(kPalette) || place >= kPalette[page].size()) return {};
    return kPalette[page][place];
}

int32_t getShapeCode(const CFrame& frame) {
    constexpr int32_t kOvalCode = 209;
    const CPresetShape* shape = frame.m_nType == FrameType::textBox ? frame.m_pShapeAttr.get() : nullptr;
    if (frame.m_nType == FrameType::polygon || (shape && shape->m_nKind == CPresetShape::kFreeform))
        return kFreehandShapeCode;
    if (frame.m_nType == FrameType::line || (shape && shape->isLine())) {
        const CStrokeAttr& line = frame.getDrawObject()->m_Stroke;
        // One for each arrowhead, whichever end it is at: none gives kFirstLineCode, both give
        // that plus 2.
        return kFirstLineCode + (line.start.type != ArrowheadType::none) +
               (line.end.type != ArrowheadType::none);
    }
    if (!shape) return 0;
    // The preset at 206 is in the table again at 209, where the search below would not get, so
    // unequal sides are told apart here.
    if (shape->m_nKind == CPresetShape::kEllipse && frame.getWidth() != frame.getHeight()) return kOvalCode;
    for (size_t page = 0; page < std::size(kPalette); ++page) {
        // The first match wins: preset 13, the first of page 3, gives 100 * 3 + 1 + 0 = 301.
        const auto found = std::ranges::find(kPalette[page], shape->m_nKind);
        if (found != kPalette[page].end())
            return static_cast<int32_t>(100 * page + 1 + (found - kPalette[page].begin()));
    }
    return 0;
}

// ---- Styles

namespace {

// kNoColor stands for a line or fill that is not there, so two styles can be compared as a whole.
struct QuickStyle {
    uint32_t line;
    uint32_t fill;
    bool hasShadow = false;

    friend bool operator==(const QuickStyle&, const QuickStyle&) = default;
};

constexpr uint32_t kGreen = 0x45E0B3, kBlue = 0xE09346, kOrange = 0x009CFF;
// clang-format off
constexpr QuickStyle kQuickStyles[] = {
    {0x006849, kNoColor}, {0x00815B, kGreen},  {kWhite, kGreen},  {0x00543B, kGreen},  {kNoColor, kGreen},  {kNoColor, kGreen, true},
    {0x824100, kNoColor}, {0xB85C00, kBlue},   {kWhite, kBlue},   {0x6D3700, kBlue},   {kNoColor, kBlue},   {kNoColor, kBlue, true},
    {0x003B94, kNoColor}, {0x0052CE, kOrange}, {kWhite, kOrange}, {0x002B6D, kOrange}, {kNoColor, kOrange}, {kNoColor, kOrange, true},
};
// clang-format on

constexpr ShadowDirection kShadows[] = {
    ShadowDirection::none,     ShadowDirection::left,    ShadowDirection::right,
    ShadowDirection::up,       ShadowDirection::down,    ShadowDirection::rightDown,
    ShadowDirection::leftDown, ShadowDirection::rightUp, ShadowDirection::leftUp};
constexpr int32_t kRightDown = 5;

}  // namespace

// An invisible line or fill counts as kNoColor whatever colour it still has. The shadow's
// direction does not matter: no line, a kGreen fill and a shadow give 6.
int32_t getQuickStyleIndex(const CDrawAttr& look) {
    const CStrokeAttr& line = look.m_Stroke;
    if (line.isVisible() && (line.style != kPenSolid || line.kind != 1)) return 0;
    if (look.m_Fill.kind != FillKind::none && look.m_Fill.kind != FillKind::solid) return 0;
    const QuickStyle style{line.isVisible() ? line.color : kNoColor,
                           look.m_Fill.isVisible() ? look.m_Fill.color : kNoColor, look.hasShadow()};
    const auto* found = std::ranges::find(kQuickStyles, style);
    return found == std::end(kQuickStyles) ? 0 : static_cast<int32_t>(found - kQuickStyles) + 1;
}

bool applyQuickStyle(CDrawAttr& look, int32_t index) {
    if (index < 1 || index > std::ssize(kQuickStyles)) return false;
    const QuickStyle& style = kQuickStyles[index - 1];
    const bool hasLine = style.line != kNoColor;
    look.m_Stroke.style = hasLine ? kPenSolid : 0;
    // Becomes 1 with a line, the kind that getQuickStyleIndex asks for.
    look.m_Stroke.kind = hasLine;
    look.m_Stroke.color = hasLine ? style.line : 0;
    look.m_Fill.kind = style.fill != kNoColor ? FillKind::solid : FillKind::none;
    if (style.fill != kNoColor) look.m_Fill.color = style.fill;
    setShadowDirection(look, style.hasShadow ? kRightDown : 0);
    return true;
}

int32_t getShadowDirection(const CDrawAttr& look) {
    if (!look.hasShadow()) return 0;
    const CShapeAttr& shadow = *look.m_Shadow;
    const VxPoint offset = shadow.shadowType == -1 ? shadow.offset : shadow.shadowOffset;
    return static_cast<int32_t>(std::ranges::find(kShadows, DirectionOfVector(offset)) - kShadows);
}

void setShadowDirection(CDrawAttr& look, int32_t code) {
    constexpr int32_t kEmuPerTwip = 635;
    // The old shadow goes first, so code 0 or one out of range leaves none.
    look.m_Shadow.reset();
    if (code < 1 || code >= std::ssize(kShadows)) return;
    CShapeAttr& shadow = look.getShapeAttr();
    shadow.setOffsetByDirection(kShadows[code]);
    // The same offset in the finer unit: 20 twips are 20 * 635 = 12700 EMU.
    shadow.shadowOffset = {shadow.offset.x * kEmuPerTwip, shadow.offset.y * kEmuPerTwip};
}

}  // namespace kx
