/*
 * Replays a WMF stream record by record onto a MetafileCanvas. The constructor maps the bounds
 * from the header to the target of the canvas, then play() loads each record into m_data and
 * playRecord() offers it to five handlers until one knows its type. The handlers share m_data as a
 * moving cursor, so the order of their reads is the layout of the record and can't be rearranged.
 * Window origin and extent are kept in the player and pushed into the mapping of the canvas; pens,
 * brushes, fonts, clip and position live in the canvas.
 */
#include "engine/image/metafile/wmf_player.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/code_page.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/metafile/metafile_bitmap.h"
#include "engine/image/metafile/metafile_text.h"

namespace kx {

namespace {

// A record starts with its size in 4 bytes and its function in 2. Offsets into a whole record,
// such as kBitmap and kEarlyBitmap below, include these 6 bytes.
constexpr size_t kParameters = 6;  // where they begin in each record

// Plays one stream once. It holds the canvas by reference, so the canvas must outlive it.
class WmfPlayer {
public:
    WmfPlayer(const std::shared_ptr<CStream>& stream, const MetafileHeader& header, MetafileCanvas& canvas);
    void play();

private:
    // Records have the last coordinate first.
    VxPoint readPoint() {
        // The declarators are evaluated from left to right, so y is taken first. The words 10, 20
        // give x = 20, y = 10. Reading both as arguments of one call would leave their order open.
        const int32_t y = m_data.i16(), x = m_data.i16();
        return {x, y};
    }
    // For the callers that need pixels at once, such as positions and the ends of arcs. It uses
    // the mapping in force when the record is played.
    VxPoint readPixel() {
        const VxPoint point = readPoint();
        return m_canvas.mapPoint(point.x, point.y);
    }
    // Stays in logical units, unlike readPixel(). The words 40, 30, 20, 10 give the end (30, 40)
    // and then the start (10, 20).
    VxRect readBox() {
        const VxPoint end = readPoint(), start = readPoint();
        return {start, end};
    }
    // By a fraction for each direction.
    VxPoint readScaled(VxPoint extent);
    std::vector<VxPoint> readPoints(size_t count);

    void playRecord();
    bool changeState();
    bool changeObjects();
    bool drawShape();
    bool drawText();
    bool drawBitmap();

    void setMapMode(int32_t mode);
    void setWindow(VxPoint origin, VxPoint extent);
    void createFont();
    void drawArc(MetafileCanvas::ArcKind kind);
    void drawPolygons();
    void textOut();
    void extTextOut();
    void drawTextAt(VxPoint point, std::string_view text, std::span<const int32_t> advances);
    void dibBlit();
    void playWmfDibRecord(bool hasColorUsage);

    // Kept beside m_data because the bitmap functions take the whole record and find the bitmap by
    // its offset from the start of it.
    MetafileRecords m_records;
    MetafileCanvas& m_canvas;
    // Set anew for every record, so a handler may leave parameters unread without harm to the next
    // one.
    ByteReader m_data;  // the parameters of the record
    // Origin and extent are remembered here because a record changes just one of them, and
    // setWindow() needs both.
    VxPoint m_windowOrigin;
    VxPoint m_windowExtent;
    // Follows the last map mode. It affects only the sign of the height that setWindow() hands to
    // the canvas, not m_windowExtent itself.
    bool m_growsUpwards = false;
    bool m_hasTextPlace = false;  // the last record that changed the position did nothing else
};

WmfPlayer::WmfPlayer(const std::shared_ptr<CStream>& stream, const MetafileHeader& header,
                     MetafileCanvas& canvas)
    : m_records(stream, MetafileRecords::Format::wmf),
      m_canvas(canvas),
      m_windowOrigin(header.bounds.topLeft()),
      m_windowExtent(header.bounds.right - header.bounds.left, header.bounds.bottom - header.bounds.top) {
    const VxRect& target = canvas.target;
    // Anisotropic mapping scales x and y independently, so the window is stretched over the whole
    // target. The viewport is set here, and setWindow() below supplies the other half.
    canvas.changeMapping([&](MetafileMapping& mapping) {
        mapping.mode = MetafileMapMode::anisotropic;
        mapping.viewportOrigin = target.topLeft();
        mapping.viewportExtent = {target.right - target.left, target.bottom - target.top};
    });
    setWindow(m_windowOrigin, m_windowExtent);
}

void WmfPlayer::play() {
    // Above all the functions in WmfFunction, the highest of which is 0x0F43. A larger type ends
    // the playing, just as the end record does.
    constexpr uint32_t kFirstUnknown = 0x1000;
    while (m_records.next() && m_records.type() != kWmfEnd && m_records.type() < kFirstUnknown) {
        m_data = m_records.data();
        m_data.skip(kParameters);
        // Inside the loop, so that playing goes on with the next record. What the damaged one had
        // already changed or drawn stays.
        try {
            playRecord();
        } catch (const DamagedData&) {
            // A damaged record costs only itself.
        }
    }
}

void WmfPlayer::playRecord() {
    // The || stops at the first handler that returns true. No type is handled by two of them, and
    // one that none knows falls through without a parameter being read.
    changeState() || changeObjects() || drawShape() || drawText() || drawBitmap();
}

// ---- State

// The window always fills the picture, whatever its units are.
void WmfPlayer::setWindow(VxPoint origin, VxPoint extent) {
    m_windowOrigin = origin;
    // An extent of 0 gives no scale to map by, so the previous extent stays in force. The new
    // origin is still taken.
    if (extent.x != 0 && extent.y != 0) m_windowExtent = extent;
    m_canvas.changeMapping([&](MetafileMapping& mapping) {
        mapping.windowOrigin = m_windowOrigin;
        mapping.windowExtent = m_windowExtent;
        // A negative height against a positive viewport turns the y axis over. Both 500 and -500
        // become -500, so applying it repeatedly does no harm.
        if (m_growsUpwards) mapping.windowExtent.y = -std::abs(m_windowExtent.y);
    });
}

void WmfPlayer::setMapMode(int32_t mode) {
    // In the modes from lowMetric to twips y grows upwards. Only that is taken from the mode; the
    // mapping itself stays anisotropic. The test relies on these modes being consecutive in
    // MetafileMapMode.
    m_growsUpwards = mode >= static_cast<int32_t>(MetafileMapMode::lowMetric) &&
                     mode <= static_cast<int32_t>(MetafileMapMode::twips);
    // The window is unchanged, but the sign of its height has to be applied again.
    setWindow(m_windowOrigin, m_windowExtent);
}

VxPoint WmfPlayer::readScaled(VxPoint extent) {
    // The divisor precedes the factor, and y precedes x. With an extent of 1000 by 600, the words
    // 2, 1, 4, 3 give y = 600 * 1 / 2 = 300 and x = 1000 * 3 / 4 = 750. Both callers ignore a
    // result with a 0 in it.
    const int32_t yDivisor = m_data.i16(), yFactor = m_data.i16(), xDivisor = m_data.i16(),
                  xFactor = m_data.i16();
    return {MulDivRound(extent.x, xFactor, xDivisor), MulDivRound(extent.y, yFactor, yDivisor)};
}

bool WmfPlayer::changeState() {
    switch (m_records.type()) {
        case kWmfSaveState:
            m_canvas.save();
            return true;
        case kWmfRestoreState:
            // Signed, because WMF also counts saved states backwards from the present one: -1 is
            // the last saved.
            m_canvas.restore(m_data.i16());
            return true;
        case kWmfSetMapMode:
            setMapMode(m_data.u16());
            return true;
        case kWmfSetWindowOrigin:
            setWindow(readPoint(), m_windowExtent);
            return true;
        case kWmfSetWindowExtent:
            setWindow(m_windowOrigin, readPoint());
            return true;
        case kWmfOffsetWindowOrigin: {
            VxPoint origin = readPoint();
            // The record holds a distance, not a place: (5, -5) moves an origin of (10, 20) to
            // (15, 15).
            setWindow(origin += m_windowOrigin, m_windowExtent);
            return true;
        }
        case kWmfScaleWindowExtent:
            setWindow(m_windowOrigin, readScaled(m_windowExtent));
            return true;
        case kWmfScaleViewportExtent: {
            const VxRect& target = m_canvas.target;
            // The fraction is taken of the full target and not of the present viewport, so a
            // second such record replaces the first. Window scalings, in contrast, build on each
            // other.
            const VxPoint extent = readScaled({target.right - target.left, target.bottom - target.top});
            if (extent.x != 0 && extent.y != 0)
                m_canvas.changeMapping([&](MetafileMapping& mapping) { mapping.viewportExtent = extent; });
            return true;
        }
        case kWmfSetRasterOperation:
            m_canvas.setRasterOperation(m_data.u16());
            return true;
        case kWmfSetPolygonFillMode:
            m_canvas.setFillMode(m_data.u16());
            return true;
        case kWmfSetTextAlign:
            m_canvas.setTextAlign(m_data.u16());
            return true;
        case kWmfSetTextColor:
            m_canvas.setTextColor(m_data.u32());
            return true;
        case kWmfSetBackgroundMode:
            m_canvas.setBackgroundMode(m_data.u16());
            return true;
        case kWmfSetBackgroundColor:
            m_canvas.setBackgroundColor(m_data.u32());
            return true;
        case kWmfIntersectClipRect:
            m_canvas.intersectClip(m_canvas.mapBox(readBox()));
            return true;
        case kWmfExcludeClipRect:
            m_canvas.excludeClip(m_canvas.mapBox(readBox()));
            return true;
        case kWmfSelectClipRegion:
            // Regions are kept only as placeholders, so there is no shape to clip to. The number
            // of the region is left unread.
            m_canvas.clearClip();
            return true;
        default:
            return false;
    }
}

// ---- Objects

bool WmfPlayer::changeObjects() {
    // Records refer to objects by number, and the numbers come from the order of creation and
    // deletion. Each create record must therefore add exactly one object, or later selections
    // would hit the wrong one.
    switch (m_records.type()) {
        case kWmfCreatePen: {
            const uint32_t style = m_data.u16();
            const int32_t width = m_data.i16();
            // The width is stored as a point, of which only x counts. Its y is skipped to reach
            // the color.
            m_data.skip(2);
            m_canvas.addObject(MetafilePenObject::fromRecord(style, width, m_data.u32()));
            return true;
        }
        case kWmfCreateBrush: {
            const uint32_t style = m_data.u16(), color = m_data.u32(), hatch = m_data.u16();
            m_canvas.addObject(MetafileBrushObject::fromRecord(style, color, hatch));
            return true;
        }
        case kWmfCreateDibPatternBrush: {
            // The 6 bytes before the parameters, then 2 for the style and 2 for the color usage.
            constexpr size_t kBitmap = 10;
            m_canvas.addObject(MakeBitmapBrush(m_records, {.header = {.offset = kBitmap}}));
            return true;
        }
        case kWmfCreateFont:
            createFont();
            return true;
        // Objects that are never drawn with still take a number.
        case kWmfCreatePalette:
        case kWmfCreatePatternBrush:
        case kWmfCreateRegion:
            m_canvas.addObject(MetafileOther{});
            return true;
        case kWmfSelectObject:
            m_canvas.selectObject(m_data.u16());
            return true;
        case kWmfDeleteObject:
            m_canvas.deleteObject(m_data.u16());
            return true;
        default:
            return false;
    }
}

void WmfPlayer::createFont() {
    // Weights run from 100 to 900, with 400 for normal and 700 for bold. 500 itself is not yet
    // bold here.
    constexpr int32_t kBold = 500;
    MetafileFontObject font;
    font.height = m_data.i16();
    font.width = m_data.i16();
    font.angle = m_data.i16();
    // The orientation of the single characters; the angle of the line was read just before.
    m_data.skip(2);
    font.isBold = m_data.i16() > kBold;
    font.isItalic = m_data.u8();
    font.isUnderlined = m_data.u8();
    font.isStruckOut = m_data.u8();
    font.charset = m_data.u8();
    // Output precision, clip precision, quality and pitch, a byte each.
    m_data.skip(4);
    // The name has at most 32 bytes, but a record may end sooner. It's cut at the first zero;
    // without one, all the bytes are the name.
    const std::span<const uint8_t> face = m_data.bytes(std::min<size_t>(m_data.left(), 32));
    font.faceName = DecodeCodePageOrUtf8(AsText(face.first(std::ranges::find(face, 0) - face.begin())));
    m_canvas.addObject(std::move(font));
}

// ---- Shapes

std::vector<VxPoint> WmfPlayer::readPoints(size_t count) {
    // Each point takes 4 bytes. Checked before memory is reserved, because the count comes from
    // the file.
    m_data.require(count, 4);
    std::vector<VxPoint> points;
    points.reserve(count);
    while (count-- > 0) {
        // Lists of points have x first, unlike the single points that readPoint() reads.
        const int32_t x = m_data.i16(), y = m_data.i16();
        points.push_back(m_canvas.mapPoint(x, y));
    }
    return points;
}

bool WmfPlayer::drawShape() {
    RasterPainter& painter = m_canvas.painter;
    switch (m_records.type()) {
        case kWmfMoveTo:
            m_canvas.moveTo(readPixel());
            // Lets a text at (0, 0) that follows be drawn at this position; see drawTextAt(). A
            // line clears it again, since its end isn't meant as a place for text.
            m_hasTextPlace = true;
            return true;
        case kWmfLineTo:
            m_canvas.lineTo(readPixel());
            m_hasTextPlace = false;
            return true;
        case kWmfRectangle:
            m_canvas.drawRect(readBox());
            return true;
        case kWmfEllipse:
            m_canvas.drawEllipse(readBox());
            return true;
        case kWmfRoundRect: {
            // The corner precedes the box, so it's read in a statement of its own.
            const VxPoint corner = readPoint();
            m_canvas.drawRoundRect(readBox(), corner);
            return true;
        }
        case kWmfArc:
            drawArc(MetafileCanvas::ArcKind::arc);
            return true;
        case kWmfChord:
            drawArc(MetafileCanvas::ArcKind::chord);
            return true;
        case kWmfPie:
            drawArc(MetafileCanvas::ArcKind::pie);
            return true;
        case kWmfPolygon:
            // The painter works in pixels, and readPoints() has already mapped the points. The
            // canvas functions above take the box in logical units.
            painter.drawPolygon(readPoints(m_data.u16()));
            return true;
        case kWmfPolyline:
            painter.strokePolyline(readPoints(m_data.u16()));
            return true;
        case kWmfPolyPolygon:
            drawPolygons();
            return true;
        case kWmfSetPixel: {
            const uint32_t color = m_data.u32();
            const VxPoint pixel = readPixel();
            painter.setPixel(pixel.x, pixel.y, RgbOf(color));
            return true;
        }
        default:
            return false;
    }
}

void WmfPlayer::drawArc(MetafileCanvas::ArcKind kind) {
    // End, start and box follow each other in the record. Only the two points are mapped here; the
    // box is passed on in logical units.
    const VxPoint end = readPixel(), start = readPixel();
    m_canvas.drawArc(kind, readBox(), start, end);
}

void WmfPlayer::drawPolygons() {
    std::vector<int32_t> counts(m_data.u16());
    size_t total = 0;
    // Stores each count and adds it to the total. All counts precede all points: for 3 and 4, one
    // list of 7 points follows, which the painter divides by the counts.
    for (int32_t& count : counts) total += count = m_data.u16();
    m_canvas.painter.drawPolyPolygon(readPoints(total), counts);
}

// ---- Text

bool WmfPlayer::drawText() {
    if (m_records.type() == kWmfTextOut)
        textOut();
    else if (m_records.type() == kWmfExtTextOut)
        extTextOut();
    else
        return false;
    return true;
}

// Texts often begin where the one before ended. Some programs move to the place of a text, and then write it
// at (0, 0) without saying so.
void WmfPlayer::drawTextAt(VxPoint point, std::string_view text, std::span<const int32_t> advances) {
    constexpr uint32_t kUpdatePosition = 1;
    // The text continues at the current position if the alignment says so, or if the position was
    // just set and the text gives (0, 0). A real (0, 0) without such a move is mapped like any
    // other point.
    const bool goesOn =
        (m_canvas.state().textAlign & kUpdatePosition) || (m_hasTextPlace && point == VxPoint(0, 0));
    const VxPoint place = goesOn ? m_canvas.position() : m_canvas.mapPoint(point.x, point.y);
    const int32_t width = drawTextA(m_canvas, place, text, advances);
    if (goesOn)
        m_canvas.moveTo({place.x + width, place.y});
    else
        m_hasTextPlace = false;
}

void WmfPlayer::textOut() {
    const size_t length = m_data.u16();
    const std::string_view text = AsText(m_data.bytes(length));
    // Texts are padded to whole words: one of 5 bytes has 1 more before the point.
    m_data.skip(length % 2);
    drawTextAt(readPoint(), text, {});
}

void WmfPlayer::extTextOut() {
    const VxPoint point = readPoint();
    const size_t length = m_data.u16();
    const uint32_t options = m_data.u16();
    VxRect box(0, 0, 0, 0);
    // The box is in the record only with one of these options. Reading it otherwise would swallow
    // the start of the text. Its sides come in the usual order, not last first.
    if (options & (MetafileTextFrame::kFilled | MetafileTextFrame::kClipped))
        for (int32_t* side : {&box.left, &box.top, &box.right, &box.bottom}) *side = m_data.i16();
    // Made before the text is drawn, and lives until the method ends.
    const MetafileTextFrame frame(m_canvas, options, box);
    const std::string_view text = AsText(m_data.bytes(length));
    // The padding may be missing when the text ends the record.
    if (m_data.left() > 0) m_data.skip(length % 2);
    std::vector<int32_t> advances;
    // Advances are optional and used only if there is one for each byte of text. With 5 bytes of
    // text, 10 bytes left give 5 advances, while 8 give none.
    if (m_data.left() / 2 >= length)
        for (size_t i = 0; i < length; ++i) advances.push_back(m_data.i16());
    if (length > 0) drawTextAt(point, text, advances);
}

// ---- Bitmaps

bool WmfPlayer::drawBitmap() {
    switch (m_records.type()) {
        case kWmfPatternBlit: {
            // No bitmap offset is set; the record has just an operation, a size and a corner. The
            // size comes first and is therefore read before the call.
            const MetafileBitmap none{.rasterOperation = m_data.u32()};
            const VxPoint size = readPoint();
            drawDib(m_canvas, m_records, none, readPoint(), size);
            return true;
        }
        case kWmfDibBlit:
            dibBlit();
            return true;
        case kWmfDibStretchBlit:
            playWmfDibRecord(false);
            return true;
        case kWmfStretchDib:
            playWmfDibRecord(true);
            return true;
        default:
            return false;
    }
}

void WmfPlayer::dibBlit() {
    // 6 bytes before the parameters, 4 for the operation, 4 for the source corner, 2 unused, 4 for
    // the size and 4 for the corner. With a bitmap the unused word is absent, and the bitmap
    // begins at 22.
    constexpr size_t kSizeWithoutBitmap = 24;
    const bool hasBitmap = m_records.size() > kSizeWithoutBitmap;
    MetafileBitmap bitmap{.rasterOperation = m_data.u32()};
    bitmap.sourceCorner = readPoint();
    if (!hasBitmap) m_data.skip(2);
    const VxPoint size = readPoint(), corner = readPoint();
    if (hasBitmap) bitmap.header.offset = m_data.position();
    // This record can't stretch, so the source is as large as the destination.
    bitmap.sourceSize = {size.x, size.y};
    drawDib(m_canvas, m_records, bitmap, corner, size);
}

void WmfPlayer::playWmfDibRecord(bool hasColorUsage) {
    // Some programs leave the word out.
    constexpr size_t kEarlyBitmap = 26;
    constexpr uint32_t kHeaderSize = 40;
    // Without the word the bitmap begins at 6 + 4 + 4 * 4 = 26, with it at 28. A 40 at 26 is the
    // size field of a bitmap header, so the word is absent and the record is then read just like
    // kWmfDibStretchBlit.
    if (hasColorUsage && m_records.data().partAt(kEarlyBitmap, 4).u32() == kHeaderSize) hasColorUsage = false;
    MetafileBitmap bitmap{.countsFromBottom = hasColorUsage, .rasterOperation = m_data.u32()};
    if (hasColorUsage) m_data.skip(2);
    const VxPoint sourceSize = readPoint();
    bitmap.sourceSize = {sourceSize.x, sourceSize.y};
    bitmap.sourceCorner = readPoint();
    const VxPoint size = readPoint(), corner = readPoint();
    // 26 or 28, counted from the start of the record, because m_data began there.
    bitmap.header.offset = m_data.position();
    drawDib(m_canvas, m_records, bitmap, corner, size);
}

}  // namespace

void playWmf(const std::shared_ptr<CStream>& stream, const MetafileHeader& header, MetafileCanvas& canvas) {
    WmfPlayer(stream, header, canvas).play();
}

}  // namespace kx
