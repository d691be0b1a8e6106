// Draws whatever the bytes say: any shape, pen, brush, path and picture, at any coordinates.
#include <array>
#include <vector>

#include "engine/common/stream/byte_reader.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/paint/clip_region.h"
#include "engine/paint/raster_painter.h"

namespace {

using namespace kx;

// Plays the bytes as a series of drawing calls on a page of 96 by 64 pixels. The constructor joins
// the painter to the page, the pen and the brush; play then takes one step after another until the
// bytes are used up. What a step sets in the pen, the brush, the clip, the path or the painter's
// state stays for the steps behind it, so a failure may need the whole series to show again.
class Player {
public:
    explicit Player(ByteReader bytes) : m_bytes(bytes) {
        m_page.create(96, 64);
        // The painter gets the addresses of members, so a player must stay where it was built.
        m_painter.attachBitmap(&m_page);
        m_painter.selectPen(&m_pen);
        m_painter.selectBrush(&m_brush);
        // One picture for each of four depths, of a size that is no multiple of 8. Steps that
        // choose with l & 3 rely on there being at least four.
        for (int32_t bits : {1, 4, 8, 16}) m_pictures.push_back(DibCreateEngine(19, 13, bits));
        // The mask has the same 19 by 13 pixels as the pictures that it is used with.
        m_mask = DibCreateMask(19, 13, MaskFill::opaque);
    }

    void play() {
        while (!m_bytes.atEnd()) step();
    }

private:
    // Mostly on the page, sometimes anywhere.
    int32_t number() {
        // One byte gives -127 to 127. The value -128 is kept as a sign that a full 32-bit number
        // follows, so huge coordinates cost five bytes and small ones a single byte.
        int8_t value = m_bytes.i8();
        return value == -128 ? m_bytes.i32() : value;
    }
    // Seven times a short number reaches from -889 to 889, more than two full turns either way.
    float angle() { return static_cast<float>(number()) * 7; }
    std::vector<VxPoint> points() {
        // Between 0 and 15 points, so empty lists and single points are drawn too.
        std::vector<VxPoint> list(m_bytes.u8() % 16);
        for (VxPoint& point : list) point = {number(), number()};
        return list;
    }
    const PixelBlock& picture() { return *m_pictures[m_bytes.u8() % m_pictures.size()]; }

    void step() {
        // One byte chooses among the 48 cases below, so the modulus has to grow with them.
        uint8_t operation = m_bytes.u8() % 48;
        // These four are read before the choice, whether the case uses them or not. A step thus
        // takes at least five bytes, and cases that need more read them later.
        int32_t l = number(), t = number(), r = number(), b = number();
        RasterPainter& p = m_painter;
        switch (operation) {
            case 0:
                return p.drawRect(l, t, r, b);
            case 1:
                return p.fillRect(l, t, r, b);
            case 2:
                return p.drawRoundRect(l, t, r, b, number(), number());
            case 3:
                return p.drawEllipse(l, t, r, b);
            case 4:
                return p.drawChord(l, t, r, b, angle(), angle());
            case 5:
                return p.drawPie(l, t, r, b, angle(), angle());
            case 6:
                return p.arcTo(l, t, r, b, angle(), angle());
            case 7:
                return p.arc(l, t, r, b, angle(), angle());
            case 8:
                return p.drawLine(l, t, r, b);
            case 9:
                return void(p.strokePolyline(points()));
            case 10:
                return void(p.polylineTo(points()));
            case 11:
                return void(p.drawPolygon(points()));
            case 12:
                return void(p.fillPolygon(points()));
            case 13:
                // The two numbers beside the points are l and t as read, with no tie to how many
                // points there are.
                return void(p.drawPolyPolygon(points(), std::array{l, t}));
            case 14:
                return void(p.fillPolyPolygon(points(), std::array{l, t}));
            case 15:
                return void(p.drawPolyBezier(points()));
            case 16:
                return void(p.polyBezierTo(points()));
            case 17:
                return p.beginPath(l > 0);
            case 18:
                return p.endPath();
            case 19:
                return p.closeFigure();
            case 20:
                return p.addFigureFlag(static_cast<uint8_t>(l));
            case 21:
                return void(p.fillPath());
            case 22:
                return void(p.strokePath());
            case 23:
                return void(p.selectClipPath(CombineMode{static_cast<uint8_t>(l & 7)}));
            case 24:
                return p.resetClipRegion();
            case 25:
                return p.setClipRect({l, t, r, b});
            case 26:
                return p.intersectClipRect(l, t, r, b);
            case 27:
                return p.setFirstPaintRect({l, t, r, b});
            case 28:
                return p.setSecondPaintRect({l, t, r, b});
            case 29:
                return p.setFillBounds(l, t, r, b);
            case 30:
                return p.clearFillBounds();
            case 31:
                return void(p.state.rotation = l);
            case 32:
                return void(p.state.flip = FlipMode{static_cast<uint8_t>(l & 3)});
            case 33:
                return void(p.state.opacity = static_cast<uint8_t>(l));
            case 34:
                return void(p.setDrawMode(DrawMode{l & 15}));
            case 35:
                return m_pen.setAll(l & 15, t & 0x3FFF, static_cast<uint32_t>(r));
            case 36:
                return m_pen.setLineKind(LineKind{static_cast<uint8_t>(l & 7)});
            case 37:
                // The mask comes before the remainder because l may be negative: -1 becomes 255
                // and gives 0, where -1 % 3 would be -1.
                m_pen.cap = LineCap{static_cast<uint8_t>((l & 0xFF) % 3)};
                m_pen.join = LineJoin{static_cast<uint8_t>((t & 0xFF) % 5)};
                m_pen.start = {ArrowheadType{static_cast<uint8_t>(r & 7)}, static_cast<uint8_t>(b & 15)};
                m_pen.end = m_pen.start;
                return;
            case 38:
                return m_brush.setGradient(GradientType{static_cast<uint8_t>(l & 7)},
                                           static_cast<uint8_t>(t & 7), static_cast<uint32_t>(r),
                                           static_cast<uint32_t>(b));
            case 39:
                return void(m_brush.setPatternBitmap(m_pictures[size_t(l & 3)], t, r));
            case 40:
                return void(m_brush.setImageBrush(m_pictures[size_t(l & 3)], nullptr, t & 1, r,
                                                  static_cast<uint32_t>(b)));
            case 41:
                return m_brush.setRotationFlag(l & 1);
            case 42:
                return m_brush.setColor(static_cast<uint32_t>(l));
            case 43:
                return void(
                    p.stretchDIB(l, t, r, b, picture(), number(), number(), number(), number(), number()));
            case 44:
                return void(
                    p.bitBltDIB(l, t, picture(), number(), number(), r, b, -1, kSourceCopy, m_mask.get()));
            case 45:
                // The source is the page that is being painted on, so the two areas may overlap.
                return void(p.bitBlt(l, t, m_page, number(), number(), r, b));
            case 46:
                p.imageProjection.reset();
                if (l & 1)
                    p.imageProjection =
                        ImageProjection{Tilt{double(t), double(r), double(b), double(number())}};
                return;
            case 47: {
                VxRect part(l, t, r, b);
                return p.drawTransformedBitmap(picture(), &part, number());
            }
        }
    }

    ByteReader m_bytes;
    EngineBitmap m_page;
    RasterPen m_pen;
    RasterBrush m_brush;
    std::vector<PixelBlockPtr> m_pictures;
    PixelBlockPtr m_mask;
    // Declared last and so destroyed first, while the page, pen and brush that it points to still
    // exist.
    RasterPainter m_painter;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        // Damaged data in the middle of a step is a normal end of a run. Exceptions of unrelated
        // types are not caught and count as a failure.
        Player(ByteReader(data, size)).play();
    } catch (const kx::DamagedData&) {
    }
    return 0;
}
