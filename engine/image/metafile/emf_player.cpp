/*
 * Plays the records of an enhanced metafile onto a MetafileCanvas. The constructor fits the
 * picture's frame to the target, then play() walks the records and playRecord() offers each to a
 * chain of handlers until one accepts its type. Handlers share the read position m_data, so their
 * reads must follow the field order of the record. Mapping, selected objects, clip and current
 * position live in the canvas, which is how one record affects later ones. Damage found while
 * reading ends that record, and playing continues with the next.
 */
#include "engine/image/metafile/emf_player.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <tuple>
#include <utility>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/metafile/emf_records.h"
#include "engine/image/metafile/metafile_bitmap.h"
#include "engine/image/metafile/metafile_text.h"
#include "engine/paint/tool_selection.h"

namespace kx {

namespace {

using enum EmfRecord::Type;

// ---- Objects that every device has

constexpr uint32_t kStockObject = 0x80000000;
// Takes the number without its kStockObject bit. The object is made afresh for each selection and
// needs no entry among the numbered objects of the file; an unknown number gives an empty object.
MetafileObject StockObject(uint32_t number) {
    enum Number : uint32_t {
        kWhiteBrush = 0,
        kLightGreyBrush = 1,
        kGreyBrush = 2,
        kDarkGreyBrush = 3,
        kBlackBrush = 4,
        kNullBrush = 5,
        kWhitePen = 6,
        kBlackPen = 7,
        kNullPen = 8,
    };
    switch (number) {
        case kWhiteBrush:
            return MetafileBrushObject{.color = 0xFFFFFF};
        case kLightGreyBrush:
            return MetafileBrushObject{.color = 0xC0C0C0};
        case kGreyBrush:
            return MetafileBrushObject{.color = 0x808080};
        case kDarkGreyBrush:
            return MetafileBrushObject{.color = 0x404040};
        case kBlackBrush:
            return MetafileBrushObject{.color = 0};
        case kNullBrush:
            return MetafileBrushObject{.kind = MetafileBrushObject::Kind::hollow};
        case kWhitePen:
            return MetafilePenObject{.color = 0xFFFFFF};
        case kBlackPen:
            // Relies on the defaults of MetafilePenObject being those of a black pen.
            return MetafilePenObject{};
        case kNullPen:
            return MetafilePenObject{.style = kPenNone};
        default:
            return {};
    }
}

class EmfPlayer {
public:
    EmfPlayer(const std::shared_ptr<CStream>& stream, const MetafileHeader& header, MetafileCanvas& canvas);
    void play();

private:
    VxPoint readPoint() {
        // Two declarations fix the order of the reads; as arguments of one call they could be
        // evaluated in either order.
        const int32_t x = m_data.i32(), y = m_data.i32();
        return {x, y};
    }
    // Uses the mapping in force now, so a later mapping record does not move points that were
    // already read.
    VxPoint readPixel() {
        const VxPoint point = readPoint();
        return m_canvas.mapPoint(point.x, point.y);
    }
    VxRect readBox() {
        const VxPoint start = readPoint(), end = readPoint();
        return {start, end};
    }
    std::vector<VxPoint> readPoints(size_t count, bool isShort);

    void playRecord();
    bool changeMapping();
    bool changeState();
    bool changeObjects();
    bool drawShape();
    bool drawPoints();
    bool drawPath();
    bool playEmfBitmapRecord();

    void selectObject(uint32_t number);
    void createExtPen();
    void createFont();
    void createMonoBrush();
    void createDibBrush();
    void drawPolygons(bool isShort, bool isClosed);
    void drawArc(MetafileCanvas::ArcKind kind);
    struct GradientCorner {
        VxPoint place;  // in units
        uint8_t red, green, blue;
        // Packs red into the lowest byte: red 0x10, green 0x20 and blue 0x30 give 0x302010.
        uint32_t color() const { return red | green << 8 | blue << 16; }
    };
    std::vector<GradientCorner> readGradientCorners(size_t count);
    void drawGradient();

    std::vector<VxRect> readRegion();
    void fillRegion();
    CombineMode readCombineMode();
    void selectClipRegion();

    // What drawText needs, whichever record it came from. Both offsets count from the start of the
    // record, type and size included.
    struct Text {
        VxPoint point;
        size_t length = 0;
        size_t offset = 0;  // in the record
        uint32_t options = 0;
        VxRect box{0, 0, 0, 0};
        size_t advances = 0;  // their offset, 0 for none
    };
    Text readText();
    std::vector<int32_t> readAdvances(const Text& text) const;
    void drawText(const Text& text, bool isWide);
    void drawTexts();
    void drawSmallText();

    void blit();
    void stretchDib();
    void setDibPixels();
    void readBitmapParts(MetafileBitmap& bitmap);

    // Stored offsets are followed with separate readers taken from here, so that m_data keeps its
    // place.
    MetafileRecords m_records;
    MetafileCanvas& m_canvas;
    ByteReader m_data;  // the record without its type and size
};

// The frame of the picture fills the target.
EmfPlayer::EmfPlayer(const std::shared_ptr<CStream>& stream, const MetafileHeader& header,
                     MetafileCanvas& canvas)
    : m_records(stream, MetafileRecords::Format::emf), m_canvas(canvas) {
    constexpr double kFrameUnits = 100;  // of a millimetre
    canvas.changeMapping([&](MetafileMapping& mapping) {
        mapping.devicePixelsPerMillimetreX =
            QuotientOrOne(header.devicePixels.width, header.deviceMillimetres.width);
        mapping.devicePixelsPerMillimetreY =
            QuotientOrOne(header.devicePixels.height, header.deviceMillimetres.height);
        // Finds the scale and shift that put the start and end of the frame on those of the
        // target. A frame from 0 to 2000 is 20 mm, at 4 pixels per millimetre 0 to 80; on a target
        // from 10 to 170 that gives scale 2 and shift 10.
        auto axis = [&](int32_t frameStart, int32_t frameEnd, double pixelsPerMillimetre, int32_t start,
                        int32_t end) {
            const double first = frameStart / kFrameUnits * pixelsPerMillimetre,
                         last = frameEnd / kFrameUnits * pixelsPerMillimetre;
            // A frame without extent would divide by zero, so it is just shifted. The subtraction
            // is done in double because the distance between two int32_t values may not fit in
            // one.
            const double scale = first == last ? 1 : (double(end) - start) / (last - first);
            return std::pair(scale, start - first * scale);
        };
        const VxRect& target = canvas.target;
        // Across sets a and tx, down sets d and ty; b and c are left alone, so this step neither
        // turns nor slants the picture.
        std::tie(mapping.device.a, mapping.device.tx) =
            axis(header.frame.left, header.frame.right, mapping.devicePixelsPerMillimetreX, target.left,
                 target.right);
        std::tie(mapping.device.d, mapping.device.ty) =
            axis(header.frame.top, header.frame.bottom, mapping.devicePixelsPerMillimetreY, target.top,
                 target.bottom);
    });
}

void EmfPlayer::play() {
    // The type and the size, four bytes each.
    constexpr size_t kHeader = 8;
    while (m_records.next() && m_records.type() != kEnd) {
        // Each record gets a new reader, so a handler that leaves fields unread, or stops halfway,
        // does not shift the next record.
        m_data = m_records.data();
        m_data.skip(kHeader);
        // Caught inside the loop so that playing goes on. What the record did before the damage
        // stays done, which is why handlers read their fields before they change the canvas where
        // they can.
        try {
            playRecord();
        } catch (const DamagedData&) {
            // A damaged record costs only itself.
        }
    }
}

void EmfPlayer::playRecord() {
    // The first handler that returns true ends the chain. One that returns false must not have
    // read anything, because the next starts at the same place in m_data. A type that none accepts
    // is ignored.
    changeMapping() || changeState() || changeObjects() || drawShape() || drawPoints() || drawPath() ||
        playEmfBitmapRecord();
}

// ---- State

bool EmfPlayer::changeMapping() {
    // Returns true so that a case can end with it. The values are read while the setter is being
    // built, before the canvas is touched, so a record that is too short leaves the mapping as it
    // was.
    auto change = [this](auto set) {
        m_canvas.changeMapping(set);
        return true;
    };
    auto readTransform = [this] {
        auto number = [this] { return std::bit_cast<float>(m_data.u32()); };
        VxMatrix2D transform;
        // The order of this list is the order in the record. The values are 32-bit floats there
        // and are widened here.
        for (double* value :
             {&transform.a, &transform.b, &transform.c, &transform.d, &transform.tx, &transform.ty})
            *value = number();
        return transform;
    };
    switch (m_records.type()) {
        case kSetWindowExtent:
            return change(
                [extent = readPoint()](MetafileMapping& mapping) { mapping.windowExtent = extent; });
        case kSetWindowOrigin:
            return change(
                [origin = readPoint()](MetafileMapping& mapping) { mapping.windowOrigin = origin; });
        case kSetViewportExtent:
            return change(
                [extent = readPoint()](MetafileMapping& mapping) { mapping.viewportExtent = extent; });
        case kSetViewportOrigin:
            return change(
                [origin = readPoint()](MetafileMapping& mapping) { mapping.viewportOrigin = origin; });
        case kSetMapMode:
            return change(
                [mode = m_data.i32()](MetafileMapping& mapping) { mapping.mode = MetafileMapMode{mode}; });
        case kSetWorldTransform:
            return change([world = readTransform()](MetafileMapping& mapping) { mapping.world = world; });
        case kModifyWorldTransform: {
            enum Mode : uint32_t { kIdentity = 1, kLeftMultiply = 2, kRightMultiply = 3, kSet = 4 };
            // The matrix precedes the mode in the record, so it is read first, even for kIdentity,
            // which ignores it.
            const VxMatrix2D transform = readTransform();
            return change([transform, mode = m_data.u32()](MetafileMapping& mapping) {
                // Left and right differ in the order of the arguments to Combine, which matters as
                // soon as rotation or scaling meets a shift. An unknown mode changes nothing.
                if (mode == kIdentity)
                    mapping.world = {};
                else if (mode == kLeftMultiply)
                    mapping.world = Combine(transform, mapping.world);
                else if (mode == kRightMultiply)
                    mapping.world = Combine(mapping.world, transform);
                else if (mode == kSet)
                    mapping.world = transform;
            });
        }
        case kScaleViewportExtent:
        case kScaleWindowExtent: {
            // Each point holds a fraction for one axis, the multiplier in x and the divisor in y.
            // An extent of 100 with (3, 2) becomes 150.
            const VxPoint x = readPoint(), y = readPoint();
            return change([=, isWindow = m_records.type() == kScaleWindowExtent](MetafileMapping& mapping) {
                VxPoint& extent = isWindow ? mapping.windowExtent : mapping.viewportExtent;
                const VxPoint scaled(MulDivRound(extent.x, x.x, x.y), MulDivRound(extent.y, y.x, y.y));
                // If either axis would become 0, both keep their old extent, since no scale can be
                // formed from an extent of 0.
                if (scaled.x != 0 && scaled.y != 0) extent = scaled;
            });
        }
        default:
            return false;
    }
}

bool EmfPlayer::changeState() {
    switch (m_records.type()) {
        case kSetPolygonFillMode:
            m_canvas.setFillMode(m_data.u32());
            return true;
        case kSetArcDirection:
            m_canvas.setArcDirection(m_data.u32());
            return true;
        case kSetRasterOperation:
            m_canvas.setRasterOperation(m_data.u32());
            return true;
        case kSetTextAlign:
            m_canvas.setTextAlign(m_data.u32());
            return true;
        case kSetTextColor:
            m_canvas.setTextColor(m_data.u32());
            return true;
        case kSetBackgroundMode:
            m_canvas.setBackgroundMode(m_data.u32());
            return true;
        case kSetBackgroundColor:
            m_canvas.setBackgroundColor(m_data.u32());
            return true;
        case kIntersectClipRect:
            // The box is mapped now, so the clip stays where it is on the target when the mapping
            // changes later.
            m_canvas.intersectClip(m_canvas.mapBox(readBox()));
            return true;
        case kSelectClipRegion:
            selectClipRegion();
            return true;
        case kExcludeClipRect:
            m_canvas.excludeClip(m_canvas.mapBox(readBox()));
            return true;
        case kSaveState:
            m_canvas.save();
            return true;
        case kRestoreState:
            // Signed, because EMF counts back from the latest saved state with negative numbers:
            // -1 is the last one.
            m_canvas.restore(m_data.i32());
            return true;
        default:
            return false;
    }
}

// ---- Objects

bool EmfPlayer::changeObjects() {
    switch (m_records.type()) {
        case kSelectObject:
            selectObject(m_data.u32());
            return true;
        case kDeleteObject:
            m_canvas.deleteObject(m_data.u32());
            return true;
        case kCreatePen: {
            const uint32_t number = m_data.u32(), style = m_data.u32();
            // The width is stored as a point of which x counts. Both halves must be read to arrive
            // at the colour.
            const int32_t width = readPoint().x;
            m_canvas.replaceObject(number, MetafilePenObject::fromRecord(style, width, m_data.u32()));
            return true;
        }
        case kCreateExtPen:
            createExtPen();
            return true;
        case kCreateBrush: {
            const uint32_t number = m_data.u32(), style = m_data.u32(), color = m_data.u32();
            m_canvas.replaceObject(number, MetafileBrushObject::fromRecord(style, color, m_data.u32()));
            return true;
        }
        case kCreatePalette:
            // The colours are not read, but the number is taken, so that later records which
            // select or delete it find an entry.
            m_canvas.replaceObject(m_data.u32(), MetafileOther{});
            return true;
        case kCreateFont:
            createFont();
            return true;
        case kCreateMonoBrush:
            createMonoBrush();
            return true;
        case kCreateDibBrush:
            createDibBrush();
            return true;
        default:
            return false;
    }
}

void EmfPlayer::selectObject(uint32_t number) {
    // The high bit tells the two kinds of number apart: 0x80000007 is stock object 7, the black
    // pen, while 7 is an object the file created.
    if (number & kStockObject)
        m_canvas.select(StockObject(number & ~kStockObject));
    else
        m_canvas.selectObject(number);
}

void EmfPlayer::createExtPen() {
    constexpr uint32_t kStyleBits = 0xF, kOwnDashes = 7, kMostDashes = 16;
    const uint32_t number = m_data.u32();
    m_data.skip(16);  // places of the brush's bitmap
    const uint32_t style = m_data.u32();
    const int32_t width = m_data.i32();
    m_data.skip(4);  // brush style
    MetafilePenObject pen = MetafilePenObject::fromRecord(style, width, m_data.u32());
    // The low four bits hold the line style; with other styles the dash lengths are not read.
    if ((style & kStyleBits) == kOwnDashes) {
        m_data.skip(4);  // hatch
        // The limit keeps a damaged count from asking for a huge vector; lengths beyond the
        // sixteenth are ignored.
        std::vector<uint32_t> lengths(std::min(m_data.u32(), kMostDashes));
        for (uint32_t& length : lengths) length = m_data.u32();
        pen.setDashes(lengths);
    }
    // Stored last, so damage in the dash list leaves the previous object with this number in
    // place.
    m_canvas.replaceObject(number, pen);
}

void EmfPlayer::createFont() {
    constexpr int32_t kBold = 500;
    const uint32_t number = m_data.u32();
    MetafileFontObject font;
    font.height = m_data.i32();
    font.width = m_data.i32();
    font.angle = m_data.i32();
    // The orientation of the single characters; the angle of the whole line was read just before.
    m_data.skip(4);
    // Weights run from 100 to 900, with 400 regular and 700 bold; 500 itself still counts as not
    // bold.
    font.isBold = m_data.i32() > kBold;
    font.isItalic = m_data.u8();
    font.isUnderlined = m_data.u8();
    font.isStruckOut = m_data.u8();
    font.charset = m_data.u8();
    // Four single bytes: output precision, clipping precision, quality, and pitch with family.
    m_data.skip(4);
    // A name that fills the field has no closing zero, so the count ends the loop as well.
    for (int i = 0; i < 32; ++i) {
        const char16_t unit = m_data.u16();
        if (unit == 0) break;
        font.faceName += unit;
    }
    m_canvas.replaceObject(number, std::move(font));
}

// Patterns have eight rows of eight pixels. A smaller bitmap is repeated, of a larger one only a corner
// counts.
void EmfPlayer::createMonoBrush() {
    constexpr size_t kWidthPlace = 4;
    const uint32_t number = m_data.u32();
    m_data.skip(4);
    MetafileBitmap bitmap;
    readBitmapParts(bitmap);
    // Both readers cover the whole record, because the offsets of header and pixels count from its
    // start.
    ByteReader head = m_records.data(), rows = head;
    head.seek(bitmap.header.offset + kWidthPlace);
    // At least 1, because the doubling loop below would never end with a width of 0, and the row
    // arithmetic would divide by a height of 0.
    const size_t width = std::max(1, head.i32());
    // Held in 64 bits, since the absolute value of the lowest 32-bit number does not fit in 32.
    const int64_t signedHeight = head.i32();  // negative when the top row comes first
    const size_t height = std::max<int64_t>(1, std::abs(signedHeight));
    // Rows are padded to whole 32-bit words: a width of 8 takes 4 bytes, a width of 33 takes 8.
    const size_t rowSize = (width + 31) / 32 * 4;

    MetafileBrushObject brush{.kind = MetafileBrushObject::Kind::pattern};
    for (size_t y = 0; y < brush.bits.size(); ++y) {
        // Row 0 of the brush is the bottom row of the bitmap. With height -8 that is the last one
        // stored, row 7; with height 8 it is the first. The remainder repeats a low bitmap.
        const size_t row = signedHeight < 0 ? height - 1 - y % height : y % height;
        rows.seek(bitmap.pixels.offset + row * rowSize);
        uint8_t& bits = brush.bits[y];
        bits = rows.u8();
        // Clears the padding to the right of the pixels: width 3 gives 0x1FE0, whose low byte 0xE0
        // keeps three bits.
        if (width < 8) bits &= 0xFF00 >> width;
        // Each pass doubles the filled part. Three pixels 101 become 10110100 after the shift by 3
        // and 10110110 after the shift by 6.
        for (size_t filled = width; filled < 8; filled *= 2) bits |= bits >> filled;
    }
    m_canvas.replaceObject(number, std::move(brush));
}

void EmfPlayer::createDibBrush() {
    constexpr uint32_t kPaletteIndices = 1;
    const uint32_t number = m_data.u32(), usage = m_data.u32();
    MetafileBitmap bitmap;
    readBitmapParts(bitmap);
    // Palette indices would need the colours of a palette, which are not kept, so such a brush
    // becomes the default one.
    m_canvas.replaceObject(
        number, usage == kPaletteIndices ? MetafileBrushObject{} : MakeBitmapBrush(m_records, bitmap));
}

// ---- Shapes

std::vector<VxPoint> EmfPlayer::readPoints(size_t count, bool isShort) {
    // Comes before reserve(), so that a count larger than the record can hold is rejected before
    // memory is requested for it.
    m_data.require(count, isShort ? 4 : 8);
    std::vector<VxPoint> points;
    points.reserve(count);
    while (count-- > 0) {
        if (isShort) {
            const int32_t x = m_data.i16(), y = m_data.i16();
            points.push_back(m_canvas.mapPoint(x, y));
        } else {
            points.push_back(readPixel());
        }
    }
    return points;
}

bool EmfPlayer::drawPoints() {
    constexpr size_t kBounds = 16;
    RasterPainter& painter = m_canvas.painter;
    const uint32_t type = m_records.type();
    // Relies on the 16-bit types being numbered in the same order as the 32-bit ones. In EMF the
    // 16-bit polyline is 87 and becomes 87 - 85 + 2 = 4, the 32-bit polyline, so one switch serves
    // both.
    const bool isShort = type >= kPolyBezier16 && type <= kPolyPolygon16;
    const uint32_t shape = isShort ? type - kPolyBezier16 + kPolyBezier : type;
    // Must stay ahead of the skip, because the next handler still needs the record from its first
    // field.
    if (shape < kPolyBezier || shape > kPolyPolygon) return false;
    m_data.skip(kBounds);
    // These two hold a list of counts before their points and so cannot share the reading below.
    if (shape == kPolyPolyline || shape == kPolyPolygon) {
        drawPolygons(isShort, shape == kPolyPolygon);
        return true;
    }
    const std::vector<VxPoint> points = readPoints(m_data.u32(), isShort);
    switch (shape) {
        case kPolyBezier:
            painter.polyBezier(points);
            break;
        case kPolygon:
            painter.drawPolygon(points);
            break;
        case kPolyline:
            painter.strokePolyline(points);
            break;
        case kPolyBezierTo:
            // The two "To" shapes go through the canvas because they start at the current
            // position, which it holds; the others bring all their points with them.
            m_canvas.polyBezierTo(points);
            break;
        case kPolylineTo:
            m_canvas.polylineTo(points);
            break;
    }
    return true;
}

void EmfPlayer::drawPolygons(bool isShort, bool isClosed) {
    const size_t polygons = m_data.u32(), total = m_data.u32();
    // Checks the list of counts before the vector is sized from it.
    m_data.require(polygons, 4);
    std::vector<int32_t> counts(polygons);
    // A negative count becomes an empty polygon; converted to an unsigned size it would be huge.
    for (int32_t& count : counts) count = std::max(0, m_data.i32());
    const std::vector<VxPoint> points = readPoints(total, isShort);
    if (isClosed) {
        // Passed in one call, so that the polygons are filled as one shape and overlaps can become
        // holes.
        m_canvas.painter.drawPolyPolygon(points, counts);
        return;
    }
    std::span<const VxPoint> rest = points;
    for (const int32_t count : counts) {
        // The counts need not add up to the total. Counts of 3 and 5 with 6 points draw 3 and 3,
        // and further polygons are empty.
        const size_t size = std::min<size_t>(count, rest.size());
        m_canvas.painter.strokePolyline(rest.first(size));
        rest = rest.subspan(size);
    }
}

bool EmfPlayer::drawShape() {
    RasterPainter& painter = m_canvas.painter;
    switch (m_records.type()) {
        case kMoveTo:
            // The current position is kept in pixels, so a later change of the mapping does not
            // move it.
            m_canvas.moveTo(readPixel());
            return true;
        case kLineTo:
            m_canvas.lineTo(readPixel());
            return true;
        case kSetPixel: {
            const VxPoint pixel = readPixel();
            painter.setPixel(pixel.x, pixel.y, RgbOf(m_data.u32()));
            return true;
        }
        case kRectangle:
            // Boxes are passed on in units, unlike single points, and the canvas maps them.
            m_canvas.drawRect(readBox());
            return true;
        case kEllipse:
            m_canvas.drawEllipse(readBox());
            return true;
        case kRoundRect: {
            const VxRect box = readBox();
            m_canvas.drawRoundRect(box, readPoint());
            return true;
        }
        case kArc:
            drawArc(MetafileCanvas::ArcKind::arc);
            return true;
        case kArcTo:
            drawArc(MetafileCanvas::ArcKind::arcTo);
            return true;
        case kChord:
            drawArc(MetafileCanvas::ArcKind::chord);
            return true;
        case kPie:
            drawArc(MetafileCanvas::ArcKind::pie);
            return true;
        case kFillRegion:
        case kPaintRegion:
            fillRegion();
            return true;
        case kTextOutBytes:
        case kTextOut: {
            // Bounds of 16 bytes, the graphics mode, and two scales of 4 bytes each.
            constexpr size_t kBeforeText = 28;
            m_data.skip(kBeforeText);
            drawText(readText(), m_records.type() == kTextOut);
            return true;
        }
        case kPolyTextOut:
            drawTexts();
            return true;
        case kSmallTextOut:
            drawSmallText();
            return true;
        case kGradientFill:
            drawGradient();
            return true;
        default:
            return false;
    }
}

void EmfPlayer::drawArc(MetafileCanvas::ArcKind kind) {
    const VxRect box = readBox();
    // These mark the directions in which the arc starts and ends, and are mapped here, while the
    // box stays in units.
    const VxPoint start = readPixel(), end = readPixel();
    m_canvas.drawArc(kind, box, start, end);
}

std::vector<EmfPlayer::GradientCorner> EmfPlayer::readGradientCorners(size_t count) {
    // Two coordinates of 4 bytes and four channels of 2 bytes.
    constexpr size_t kCornerSize = 16, kOpacitySize = 2;
    m_data.require(count, kCornerSize);
    std::vector<GradientCorner> corners;
    for (size_t i = 0; i < count; ++i) {
        GradientCorner corner{.place = readPoint()};
        // Channels have 16 bits with the significant part on top: 0xFF00 becomes 0xFF.
        for (uint8_t* channel : {&corner.red, &corner.green, &corner.blue}) *channel = m_data.u16() >> 8;
        m_data.skip(kOpacitySize);
        corners.push_back(corner);
    }
    return corners;
}

// Triangles are filled with the mean of their colours.
void EmfPlayer::drawGradient() {
    constexpr size_t kBoundsSize = 16, kIndexSize = 4;
    enum Mode : uint32_t { kAcross = 0, kDown = 1, kTriangles = 2 };
    m_data.skip(kBoundsSize);
    const size_t count = m_data.u32(), shapes = m_data.u32();
    const uint32_t mode = m_data.u32();
    // The corners stand before the shapes in the record, so they must be read even if no shape
    // uses them.
    const std::vector<GradientCorner> corners = readGradientCorners(count);
    const auto readCorner = [&] {
        const size_t index = m_data.u32();
        // Ends the record; shapes drawn before the bad index remain.
        if (index >= corners.size()) throw DamagedData("no such corner");
        return corners[index];
    };

    const auto pixelOf = [this](const GradientCorner& corner) {
        return m_canvas.mapPoint(corner.place.x, corner.place.y);
    };

    RasterPainter& painter = m_canvas.painter;
    RasterBrush brush;
    // Declared after the brush, so that the selection ends before the brush is destroyed. The loop
    // below changes this same brush before each fill.
    const BrushSelection selection(painter, brush);
    // A triangle has three indices, 12 bytes; a rectangle has two opposite corners, 8 bytes.
    m_data.require(shapes, (mode == kTriangles ? 3 : 2) * kIndexSize);
    for (size_t i = 0; i < shapes; ++i) {
        const GradientCorner first = readCorner(), second = readCorner();
        if (mode == kTriangles) {
            const GradientCorner third = readCorner();
            const auto mean = [&](uint8_t GradientCorner::*channel) {
                // The sum is computed as int, so three channels of 255 do not overflow: 255, 0 and
                // 0 give 85.
                return static_cast<uint8_t>((first.*channel + second.*channel + third.*channel) / 3);
            };
            brush.setColorRGB(mean(&GradientCorner::red), mean(&GradientCorner::green),
                              mean(&GradientCorner::blue));
            painter.fillPolygon({{pixelOf(first), pixelOf(second), pixelOf(third)}});
            continue;
        }
        m_canvas.drawInBox({first.place, second.place}, [&](const VxRect& at) {
            const bool isDown = mode == kDown;
            // The order of the corners or a mirroring mapping can swap the sides. The direction is
            // then reversed too, so that the first colour stays at the first corner.
            const bool isReversed = isDown ? at.top > at.bottom : at.left > at.right;
            brush.setGradient(isDown ? GradientType::down : GradientType::across, isReversed ? 2 : 1,
                              first.color(), second.color());
            brush.setRotationFlag(true);
            painter.fillRect(at.left, at.top, at.right, at.bottom);
        });
    }
}

// ---- Regions

std::vector<VxRect> EmfPlayer::readRegion() {
    constexpr size_t kBounds = 16;
    // The size of the region's header and its type.
    m_data.skip(8);
    const size_t count = m_data.u32();
    // The byte size of the rectangles, then the bounds of the region; the count read above is what
    // decides.
    m_data.skip(4 + kBounds);
    m_data.require(count, 16);
    std::vector<VxRect> rects;
    while (rects.size() < count) rects.push_back(readBox());
    return rects;
}

void EmfPlayer::fillRegion() {
    constexpr size_t kBoundsAndSize = 20;
    m_data.skip(kBoundsAndSize);
    const bool hasBrush = m_records.type() == kFillRegion;
    const uint32_t brush = hasBrush ? m_data.u32() : 0;
    // Read before save(), so that a damaged region cannot leave a saved state behind.
    const std::vector<VxRect> rects = readRegion();
    m_canvas.save();
    // Chosen between save() and restore(), so the brush of the record does not stay selected.
    // kPaintRegion fills with the current brush instead.
    if (hasBrush) selectObject(brush);
    for (const VxRect& rect : rects) {
        // The rectangles of a filled region are in units and follow the mapping, unlike those of a
        // clip region.
        const VxRect place = m_canvas.mapBox(rect);
        m_canvas.painter.fillRect(place.left, place.top, place.right, place.bottom);
    }
    m_canvas.restore();
}

// Clears the clip region first when the mode is to replace it.
CombineMode EmfPlayer::readCombineMode() {
    enum Mode : uint32_t { kAnd = 1, kOr = 2, kXor = 3, kDifference = 4, kCopy = 5 };
    const uint32_t mode = m_data.u32();
    // Replacing is done in two steps: with the clip cleared, the intersection returned below
    // leaves exactly the new region. Modes that are not listed also intersect.
    if (mode == kCopy) m_canvas.clearClip();
    return mode == kOr           ? CombineMode::unite
           : mode == kXor        ? CombineMode::exclusiveOr
           : mode == kDifference ? CombineMode::subtract
                                 : CombineMode::intersect;
}

void EmfPlayer::selectClipRegion() {
    const bool hasRegion = m_data.u32() > 0;
    // Read before the test for a region: kCopy without a region is how a metafile removes its
    // clip, and the clearing happens in this call.
    const CombineMode mode = readCombineMode();
    if (!hasRegion) return;
    std::vector<VxRect> rects = readRegion();
    // Clip regions are in device units, so window, viewport and world transform do not apply to
    // them.
    for (VxRect& rect : rects) rect = m_canvas.mapDeviceBox(rect);
    m_canvas.selectClipRects(rects, mode);
}

// ---- Paths

bool EmfPlayer::drawPath() {
    RasterPainter& painter = m_canvas.painter;
    switch (m_records.type()) {
        case kBeginPath:
            painter.beginPath();
            // A path can begin with a line from the current position, so the painter is given that
            // point first.
            painter.moveTo(m_canvas.position().x, m_canvas.position().y);
            return true;
        case kEndPath:
            painter.endPath();
            return true;
        case kCloseFigure:
            painter.closeFigure();
            return true;
        case kFillPath:
        case kStrokeAndFillPath:
        case kStrokePath:
            // The filling comes first, so that it does not cover the inner half of the outline.
            if (m_records.type() != kStrokePath) painter.fillPath();
            if (m_records.type() != kFillPath) painter.strokePath();
            return true;
        case kSelectClipPath:
            // The argument is evaluated before the call, so with kCopy the old clip is gone by the
            // time the path is applied.
            m_canvas.selectClipPath(readCombineMode());
            return true;
        case kAbortPath:
            painter.abortPath();
            return true;
        default:
            return false;
    }
}

// ---- Text

EmfPlayer::Text EmfPlayer::readText() {
    Text text;
    text.point = readPoint();
    text.length = m_data.u32();
    text.offset = m_data.u32();
    text.options = m_data.u32();
    text.box = readBox();
    text.advances = m_data.u32();
    return text;
}

std::vector<int32_t> EmfPlayer::readAdvances(const Text& text) const {
    constexpr uint32_t kBothDirections = 0x2000;
    // With this option each character has an advance across and one down, 8 bytes together; the
    // second is skipped.
    const size_t step = text.options & kBothDirections ? 8 : 4;
    const ByteReader record = m_records.data();
    // Dividing the room avoids a product that could overflow. In a record of 100 bytes with
    // advances at 60 there is room for 10 steps of 4; a text of 11 gets none and is still drawn,
    // without given advances.
    if (text.advances == 0 || text.advances > record.size() ||
        text.length > (record.size() - text.advances) / step)
        return {};
    std::vector<int32_t> advances;
    ByteReader values = record.partAt(text.advances, text.length * step);
    while (advances.size() < text.length) {
        advances.push_back(values.i32());
        values.skip(step - 4);
    }
    return advances;
}

void EmfPlayer::drawText(const Text& text, bool isWide) {
    constexpr uint32_t kUpdatePosition = 1;
    // Created before the test for an empty text, because EMF can use such a record just to fill
    // its box.
    const MetafileTextFrame frame(m_canvas, text.options, text.box);
    if (text.length == 0) return;
    // With this alignment bit the record's own point is ignored, and each text continues where the
    // last one ended.
    const bool goesOn = m_canvas.state().textAlign & kUpdatePosition;
    const VxPoint place = goesOn ? m_canvas.position() : m_canvas.mapPoint(text.point.x, text.point.y);
    const std::vector<int32_t> advances = readAdvances(text);
    ByteReader data = m_records.data();
    // Offsets count from the start of the record, so this reader, unlike m_data, has not skipped
    // the type and size.
    data.seek(text.offset);
    int32_t width = 0;
    if (isWide) {
        // Two bytes for each unit, checked before the string grows.
        data.require(text.length, 2);
        std::u16string units;
        for (size_t i = 0; i < text.length; ++i) units += static_cast<char16_t>(data.u16());
        width = drawTextW(m_canvas, place, units, advances);
    } else {
        const std::span<const uint8_t> bytes = data.bytes(text.length);
        width = drawTextA(m_canvas, place, AsText(bytes), advances);
    }
    // Both are in pixels: from (100, 50) a text 30 wide leaves the position at (130, 50).
    if (goesOn) m_canvas.moveTo({place.x + width, place.y});
}

// Here the lengths of the texts are in bytes.
void EmfPlayer::drawTexts() {
    constexpr size_t kBeforeCount = 28;
    m_data.skip(kBeforeCount);
    const size_t count = m_data.u32();
    // The size of what readText reads: a point of 8, length, offset and options of 4 each, a box
    // of 16, and the offset of the advances.
    m_data.require(count, 40);
    for (size_t i = 0; i < count; ++i) {
        Text text = readText();
        // An offset of 0 stands for no advances, so the record's own spacing is not used here.
        text.advances = 0;
        // A UTF-16 unit needs two bytes, so a single byte is drawn as byte text; 10 bytes become 5
        // units.
        const bool isWide = text.length > 1;
        if (isWide) text.length /= 2;
        drawText(text, isWide);
    }
}

void EmfPlayer::drawSmallText() {
    enum Option : uint32_t { kWithoutBox = 0x100, kBytes = 0x200 };
    // The graphics mode and the two scales, 4 bytes each.
    constexpr size_t kModeAndScale = 12;
    // Initializers in braces are evaluated from left to right, so these reads follow the record:
    // point, length, options.
    Text text{.point = readPoint(), .length = m_data.u32(), .options = m_data.u32()};
    m_data.skip(kModeAndScale);
    if (!(text.options & kWithoutBox)) text.box = readBox();
    // The text follows directly, so what has been read so far is its offset: 36 without a box, 52
    // with one.
    text.offset = m_records.data().size() - m_data.left();
    drawText(text, !(text.options & kBytes));
}

// ---- Bitmaps

bool EmfPlayer::playEmfBitmapRecord() {
    constexpr size_t kBounds = 16;
    switch (m_records.type()) {
        case kBitBlit:
        case kStretchBlit:
        case kMaskBlit:
        case kAlphaBlend:
            m_data.skip(kBounds);
            blit();
            return true;
        case kSetDibPixels:
            m_data.skip(kBounds);
            setDibPixels();
            return true;
        case kStretchDib:
            m_data.skip(kBounds);
            stretchDib();
            return true;
        default:
            return false;
    }
}

void EmfPlayer::blit() {
    const VxPoint corner = readPoint(), size = readPoint();
    const uint32_t operation = m_data.u32();
    // Goes through double because the lowest int32_t has no positive counterpart in its own type.
    const auto lengthOf = [](int32_t side) { return ToInt(std::abs(double(side))); };
    // A plain blit stores no source size, so that of the destination serves, without its sign.
    MetafileBitmap bitmap{.sourceCorner = readPoint(), .sourceSize = {lengthOf(size.x), lengthOf(size.y)}};
    // The source's transform of 24 bytes, its background colour and the meaning of its colour
    // table.
    m_data.skip(32);
    readBitmapParts(bitmap);
    // These records have their source size after the parts of the bitmap, so it can replace the
    // assumed one just now.
    if (m_records.type() == kStretchBlit || m_records.type() == kAlphaBlend) {
        const VxPoint sourceSize = readPoint();
        bitmap.sourceSize = {sourceSize.x, sourceSize.y};
    }
    // Here the operation holds the blending instead: 0x01800000 means opacity 0x80 and pixels with
    // their own alpha.
    if (m_records.type() == kAlphaBlend) {
        constexpr uint32_t kPixelsHaveAlpha = 1;
        bitmap.opacity = operation >> 16 & 0xFF;
        bitmap.pixelsHaveOpacity = operation >> 24 == kPixelsHaveAlpha;
    } else {
        bitmap.rasterOperation = operation;
    }
    // The size keeps its sign here, as a negative side means a mirrored picture.
    drawDib(m_canvas, m_records, bitmap, corner, size);
}

void EmfPlayer::stretchDib() {
    const VxPoint corner = readPoint();
    // The source corner of a device-independent bitmap is measured from its lower edge in this
    // record.
    MetafileBitmap bitmap{.sourceCorner = readPoint(), .countsFromBottom = true};
    const VxPoint sourceSize = readPoint();
    bitmap.sourceSize = {sourceSize.x, sourceSize.y};
    readBitmapParts(bitmap);
    // The meaning of the colour table.
    m_data.skip(4);
    bitmap.rasterOperation = m_data.u32();
    // The destination size is the last field, so it is read just before the call, after the raster
    // operation.
    drawDib(m_canvas, m_records, bitmap, corner, readPoint());
}

void EmfPlayer::setDibPixels() {
    const VxPoint corner = readPoint();
    MetafileBitmap bitmap{.sourceCorner = readPoint(), .countsFromBottom = true};
    const VxPoint size = readPoint();
    // Source and destination share one size, so the pixels are not scaled in units; the record has
    // no raster operation, and the default stays.
    bitmap.sourceSize = {size.x, size.y};
    readBitmapParts(bitmap);
    drawDib(m_canvas, m_records, bitmap, corner, size);
}

void EmfPlayer::readBitmapParts(MetafileBitmap& bitmap) {
    // Just notes the places, header before pixels as in the record; the data itself is fetched
    // later through m_records.
    for (MetafileBitmapPart* part : {&bitmap.header, &bitmap.pixels}) {
        part->offset = m_data.u32();
        part->size = m_data.u32();
    }
}

}  // namespace

void playEmf(const std::shared_ptr<CStream>& stream, const MetafileHeader& header, MetafileCanvas& canvas) {
    // The player lives for this one call, but the canvas keeps the mapping, objects and clip the
    // records left in it.
    EmfPlayer(stream, header, canvas).play();
}

}  // namespace kx
