// The context in which frames and their parts draw themselves: the painter, and the page's position and scale
// on its bitmap.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "engine/common/geometry.h"

namespace kx {

class CLine;
class CPage;
class RasterPainter;
enum class FlipMode : uint8_t;

struct CDrawParams {
    int32_t dpiX = 300;
    int32_t dpiY = 300;
    int32_t zoom = 100;  // percent
    // Pixels.
    VxPoint pageOrigin;
    VxPoint scroll;

    // A place on the page; without the page's origin, one among pages that all begin at 0.
    VxPoint toView(VxPoint twips, bool withPageOrigin = true) const {
        VxPoint pixels(TwipsToPixels(twips.x, dpiX, zoom), TwipsToPixels(twips.y, dpiY, zoom));
        if (withPageOrigin) pixels += pageOrigin;
        return pixels -= scroll;
    }
    VxRect toView(const VxRect& twips, bool withPageOrigin = true) const {
        return {toView(twips.topLeft(), withPageOrigin),
                toView(VxPoint(twips.right, twips.bottom), withPageOrigin)};
    }
    // The inverse of toView.
    VxPoint toPage(VxPoint pixels) const {
        (pixels += scroll) -= pageOrigin;
        return {PixelsToTwips(pixels.x, dpiX, zoom), PixelsToTwips(pixels.y, dpiY, zoom)};
    }
    VxRect toPage(const VxRect& pixels) const {
        return {toPage(pixels.topLeft()), toPage(VxPoint(pixels.right, pixels.bottom))};
    }
};

// What is drawn besides the document while it is edited on the screen, but not in thumbnails and prints.
struct EditingAids {
    bool guides = false;  // the outlines of empty boxes and of cells without borders, prompts, link markers
    bool memos = false;
    int32_t activeField = 0;  // has a box around it; 0 for none
    int32_t gridMillimetres = 0;
};

// A coloured background for the characters first..last-1 of a line: a search hit, or the composing text of an
// input method.
struct TextHighlight {
    const CLine* line = nullptr;
    int32_t first = 0;
    int32_t last = 0;
    uint32_t color = 0;
    bool isSearchHit = false;  // its text turns white, other text only if it could not be read
};

struct FrameDrawing {
    RasterPainter& painter;
    CDrawParams view;
    EditingAids aids;
    bool showsPictures = true;    // else their outlines
    const CPage* page = nullptr;  // being drawn, also while its master page is drawn
    std::span<const TextHighlight> highlights;
    std::optional<int32_t> buildStep;  // while a slide is built up

    // The clip rectangle, in pixels. Right and bottom are exclusive.
    VxRect getPaintArea() const;
    // Whether a rectangle of pixels intersects the clip rectangle. Otherwise it need not be drawn.
    bool isRectInRepaintArea(const VxRect& pixels) const;
};

// While it lives, the painter rotates and mirrors all figures about their centres.
class TurnedPainter {
public:
    TurnedPainter(RasterPainter& painter, int32_t degrees, bool flipH = false, bool flipV = false);
    ~TurnedPainter();
    TurnedPainter(const TurnedPainter&) = delete;
    TurnedPainter& operator=(const TurnedPainter&) = delete;

private:
    RasterPainter& m_painter;
    int32_t m_rotationBefore;
    FlipMode m_flipBefore;
};

// While it lives, the painter's clip rectangle is reduced to its intersection with a rectangle of pixels.
// When that is empty, the scope is not open and the clip rectangle is unchanged: draw nothing then.
class ClipScope {
public:
    ClipScope(const FrameDrawing& drawing, const VxRect& pixels);
    ~ClipScope();
    ClipScope(const ClipScope&) = delete;
    ClipScope& operator=(const ClipScope&) = delete;

    bool isOpen() const { return m_isOpen; }

private:
    RasterPainter& m_painter;
    VxRect m_before;
    bool m_isOpen;
};

}  // namespace kx
