/*
 * Draws list bullets as pictures or as vector shapes instead of letters. The numbering level of a
 * line supplies the picture, if it has one, while a table maps character codes to shapes with
 * their sizes. `IsDrawnAsShape` decides whether a code is drawn from that table. The functions
 * that size and draw a shape look the code up again without a test, so they may only be called for
 * a code that the table has.
 */
#include "engine/xwp/draw/bullet_shape.h"

#include <algorithm>

#include "engine/common/text/scripts.h"
#include "engine/image/codec/picture_paint.h"
#include "engine/shape/geometry/shape_draw.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/drawing/image_pool.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"

namespace kx {

namespace {

// The kinds are those of shape/preset/preset_bullets.cpp.
enum BulletKind : uint8_t {
    kDisc = 1,
    kRing = 2,
    kDiamond = 3,
    kFourDiamonds = 4,
    kSquare = 5,
    kHollowSquare = 6,
    kArrowHead = 7,
    kCheckMark = 8,
    kDash = 9,
    kLargeSquare = 13,
};

struct Bullet {
    int32_t code;
    BulletKind kind;
    double size;  // of the height of a capital
};

constexpr Bullet kBullets[] = {
    {0x2022, kDisc, 0.296},    {u'l', kDisc, 0.703},         {0x25CF, kDisc, 0.5},
    {0x25CB, kRing, 0.703},    {u'u', kDiamond, 1.0},        {u'v', kFourDiamonds, 0.785},
    {0xA7, kSquare, 0.37},     {u'n', kSquare, 0.7},         {0x25A3, kSquare, 0.5},
    {0x25AA, kSquare, 0.37},   {0x25A1, kHollowSquare, 0.9}, {0x25A0, kLargeSquare, 0.9},
    {0xD8, kArrowHead, 0.777}, {0xFC, kCheckMark, 0.814},    {u'-', kDash, 0.36},
    {0x2013, kDash, 0.7},
};

const Bullet* FindBullet(int32_t code) {
    // The symbol area is taken off first, so a code is found whether or not it was stored with it.
    const auto found = std::ranges::find(kBullets, WithoutSymbolArea(code), &Bullet::code);
    return found == std::end(kBullets) ? nullptr : found;
}

bool IsSymbolFont(const RefString& name) {
    constexpr const char* kNames[] = {"Wingdings", "Wingdings 2", "Wingdings 3", "Webdings", "Symbol"};
    return std::ranges::any_of(kNames, [&](const char* symbols) { return name.compareNoCase(symbols) == 0; });
}

// Bullet ids count from 1, so id 3 is entry 2 of the numbering. Null if the list or its level is
// not there.
const CNumberingLevel* FindLevel(const CWpDocument& document, const CLine& line) {
    const CNumberingDef* list =
        document.m_Numbering ? document.m_Numbering->getAt(line.m_nBulletId - 1) : nullptr;
    return list ? list->getLevel(line.m_nLevel) : nullptr;
}

}  // namespace

CPictureData* FindBulletPicture(const CWpDocument& document, const CLine& line) {
    const CNumberingLevel* level = FindLevel(document, line);
    return level && level->bulletPicture ? level->bulletPicture->m_pPicture.get() : nullptr;
}

// With a font size of 200 the height is 160. A picture of 400 by 200 gets a width of 320, and one
// of 1000 by 100 is squeezed from 1600 to 480. One whose size cannot be read gets a square.
VxPoint GetBulletPictureSize(CPictureData& picture, int32_t fontSize) {
    constexpr int32_t kHeightPercent = 80, kWidest = 3;  // times its height
    const int32_t height = fontSize * kHeightPercent / 100;
    ImageInfo info;
    if (!picture.getImageInfo(info) || info.width <= 0 || info.height <= 0) return {height, height};
    return {std::min(MulDivRound(height, info.width, info.height), height * kWidest), height};
}

void DrawBulletPicture(const FrameDrawing& drawing, const VxRect& pixels, int32_t degrees,
                       CPictureData& picture) {
    // Not used by name: it turns the painter for as long as it exists, so it must be created
    // before the drawing and outlive it.
    const TurnedPainter turned(drawing.painter, degrees);
    DrawPagePicture(drawing.painter, picture.bitmap, pixels, {});
}

bool IsDrawnAsShape(const CWpDocument& document, const CLine& line, const CCharAttr& attr, int32_t code) {
    const CNumberingLevel* level = FindLevel(document, line);
    if (!level || level->format != NumberFormat::bullet || !FindBullet(code)) return false;
    const FontRecord* font = document.m_FontTable->getFont(attr.fontIdLatin);
    // These fonts have their own signs for such codes, so the bullet stays a letter. A font that
    // is not found does not prevent a shape.
    if (font && IsSymbolFont(font->faceName)) return false;
    return FindBullet(code)->kind != kDash;
}

// The size in the table is a share of the height of a capital, which is 0.865 of the font size. At
// 240 a capital is about 208 high, so the disc for 0x25CF, with 0.5, is about 104.
int32_t GetBulletShapeSize(int32_t code, int32_t fontSize) {
    constexpr double kCapitalHeight = 0.865;
    return ToInt(ToInt(fontSize * kCapitalHeight) * FindBullet(code)->size);
}

void DrawBulletShape(const FrameDrawing& drawing, const VxRect& pixels, int32_t degrees, int32_t code,
                     uint32_t color) {
    constexpr int32_t kAnySize = 1000;
    const BulletKind kind = FindBullet(code)->kind;
    ShapeItem shape(kBulletType);
    shape.geometry.setBulletKind(kind);
    shape.setBox({0, 0, kAnySize, kAnySize});
    shape.rotation = degrees;
    if (kind == kRing || kind == kHollowSquare) {
        shape.line = {.style = kPenSolid, .kind = 1, .color = color, .width = 10};
    } else {
        shape.fill = {.type = ShapeFill::Type::solid, .color = color};
    }
    DrawShape(drawing.painter, shape, {pixels, drawing.view.dpiX, drawing.view.zoom});
}

}  // namespace kx
