/*
 * Turns a shape number, a frame rectangle and adjust values into a preset shape, and works out
 * where its text may stand. Creation translates the number, stores the flips and then computes the
 * text rectangle, which is kept in thousandths of the box, so it can be turned into insets for any
 * frame size. That rectangle is a stored result: after a change of size, kind or adjust values it
 * stays as it was until rebuildGeometry runs again. The outline itself is neither computed nor
 * drawn here.
 */
#include "engine/xwp/drawing/preset_shape.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/shape/effect3d/shape_solid.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/drawing/preset_text_rects.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"

namespace kx {

namespace {

// The app numbers the shapes in the order of its gallery, from here on.
constexpr int32_t kFirstGalleryNumber = 10216;
// The position is the gallery number less 10216, the value is the kind: 10216 gives 1, 10218 gives
// 8, and 10339 is the last. The order must stay as it is, or stored numbers would turn into other
// shapes.
constexpr uint8_t kGallery[] = {
    1,   7,   8,   4,   2,   10,  5,   6,   3,   9,   11,  56,  22,  16,  84,  65,  96,  23,  57,  95,  74,
    73,  183, 184, 19,  185, 186, 21,  85,  86,  87,  88,  13,  66,  68,  67,  69,  70,  76,  182, 91,  101,
    89,  90,  102, 103, 104, 105, 93,  94,  15,  55,  78,  77,  79,  80,  81,  82,  83,  99,  109, 176, 110,
    111, 112, 113, 114, 115, 116, 117, 118, 119, 120, 177, 121, 122, 123, 124, 125, 126, 127, 128, 130, 135,
    131, 132, 133, 134, 71,  72,  187, 12,  58,  59,  92,  60,  54,  53,  108, 107, 97,  98,  64,  188, 61,
    62,  63,  106, 180, 47,  48,  49,  179, 44,  45,  46,  178, 41,  42,  43,  181, 50,  51,  52};
static_assert(std::size(kGallery) == 124);

bool IsBetween(int32_t kind, int32_t first, int32_t last) { return first <= kind && kind <= last; }

// Also refuses three numbers that are shape types but have no form to draw; create then makes a
// plain box of them.
bool IsKnownKind(int32_t kind) {
    constexpr int32_t kWithoutForm[] = {msosptNotPrimitive, msosptTextOctagon, kConnectionType};
    return IsShapeType(kind) && std::ranges::find(kWithoutForm, kind) == std::end(kWithoutForm);
}

}  // namespace

std::unique_ptr<CPresetShape> CPresetShape::create(int32_t kind, const VxRect& rect, bool flipV, bool flipH) {
    // This must come before the table is read, as it is the only bound on the index: 10340 and
    // above return null. Numbers between the kinds and the gallery go on and end as a plain box.
    if (kind >= kFirstGalleryNumber + std::ssize(kGallery)) return nullptr;
    if (kind >= kFirstGalleryNumber) kind = kGallery[kind - kFirstGalleryNumber];
    auto shape = std::make_unique<CPresetShape>(IsKnownKind(kind) ? Kind{kind} : kPlainBox);
    shape->m_bFlipV = flipV;
    shape->m_bFlipH = flipH;
    shape->rebuildGeometry(rect);
    return shape;
}

std::unique_ptr<CDrawObject> CPresetShape::clone() const { return std::make_unique<CPresetShape>(*this); }

void CPresetShape::setAdjustByPropertyId(int32_t propertyId, int32_t value) {
    constexpr int32_t kFirstProperty = 327;
    // Ten values fit, so 327 to 336 are taken; 330 sets the fourth. The text rectangle does not
    // follow by itself.
    if (propertyId >= kFirstProperty && propertyId - kFirstProperty < std::ssize(m_AdjustValues))
        m_AdjustValues[propertyId - kFirstProperty] = value;
}

void CPresetShape::rebuildGeometry(const VxRect& rect) {
    const VxPoint size(WrapSub(rect.right, rect.left), WrapSub(rect.bottom, rect.top));
    // The fallback for DrawingML shapes: it stays when the frame has no width or height, or when
    // the outline gives an empty text rectangle.
    m_rcText = m_rcExtent;
    if (!m_bOoxmlAdjusts) {
        m_rcText = GetPresetTextRect(m_nKind, size, m_AdjustValues);
    } else if (size.x > 0 && size.y > 0) {
        // DrawingML defines the text's place with the outline.
        const ShapeRect text = toShapeItem(rect).geometry.outline().text;
        if (text.left < text.right && text.top < text.bottom) {
            const auto inBox = [](double twips, int32_t side) {
                // From twips to thousandths of the side: 720 in a width of 2880 gives 250. The
                // side is above 0 here, as tested before.
                return ToInt(RoundHalfAwayD(twips * 1000 / side));
            };
            m_rcText = {inBox(text.left, size.x), inBox(text.top, size.y), inBox(text.right, size.x),
                        inBox(text.bottom, size.y)};
        }
    }
}

FrameInsets CPresetShape::getTextInsets(int32_t width, int32_t height) const {
    // The larger of the extent and 1 keeps an empty extent from dividing by zero. With a width of
    // 2000 and a text rectangle from 250 to 750 the scale is 2, so the left inset is 500 and the
    // right one is 2000 - 1500 = 500.
    const double scaleX = 1.0 * width / std::max(m_rcExtent.right - m_rcExtent.left, 1);
    const double scaleY = 1.0 * height / std::max(m_rcExtent.bottom - m_rcExtent.top, 1);
    return {ToInt((m_rcText.left - m_rcExtent.left) * scaleX),
            ToInt((m_rcText.top - m_rcExtent.top) * scaleY),
            WrapSub(width, ToInt((m_rcText.right - m_rcExtent.left) * scaleX)),
            WrapSub(height, ToInt((m_rcText.bottom - m_rcExtent.top) * scaleY))};
}

bool CPresetShape::is3D() const { return m_Object3D && IsSolid(*m_Object3D); }

bool CPresetShape::isTextEffect() const { return IsTextEffectShapeType(m_nKind); }

bool CPresetShape::isLine() const { return IsLineType(m_nKind); }

bool CPresetShape::hasEnds() const {
    // An outline of the document's own counts whatever the kind is. The ranges include both limits
    // and rest on the order of Office's numbers.
    return !std::holds_alternative<std::monostate>(m_Geometry) || IsBetween(m_nKind, msosptArc, msosptLine) ||
           IsBetween(m_nKind, msosptStraightConnector1, msosptAccentBorderCallout3) ||
           IsBetween(m_nKind, msosptLeftBracket, msosptRightBrace) ||
           IsBetween(m_nKind, msosptCallout90, msosptAccentBorderCallout90);
}

void CPresetShape::clearFillOfOpenKinds() {
    if (m_nKind == msosptArc || IsBracketType(m_nKind)) m_Fill.setColor(kNoColor);
}

void CPresetShape::setLine(uint32_t color, uint8_t lineKind, int32_t width) {
    if (color == 0 && lineKind == 0 && width == -1) {
        m_Stroke.color = 0;
        m_Stroke.kind = 0;
        m_Stroke.width = 0;
        return;
    }
    if (color != 0) m_Stroke.color = color;
    if (lineKind != 0) m_Stroke.kind = lineKind;
    if (width != -1) m_Stroke.width = width;
    // From here on a line is wanted, so what would leave it without a colour, style or width is
    // replaced: no colour becomes 0, a style or width of 0 becomes 1.
    if (m_Stroke.color == kNoColor) m_Stroke.color = 0;
    if (m_Stroke.style == 0) m_Stroke.style = m_Stroke.kind = 1;
    if (m_Stroke.width == 0) m_Stroke.width = 1;
}

bool CPresetShape::hitTest(int32_t x, int32_t y, const CFrame& frame) const {
    // The whole frame counts, not the outline, so a click in an empty corner of an ellipse hits
    // too. The rectangle is turned about its own centre by the angle at which it is seen.
    return IsPointInRotatedRect({x, y}, frame.m_rcFrame, getSeenAngle(frame), frame.m_rcFrame.center());
}

}  // namespace kx
