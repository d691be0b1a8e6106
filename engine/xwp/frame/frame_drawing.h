// What frames and their parts need to draw themselves: the painter, and how the page lies on its bitmap.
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
    // The way back.
    VxPoint toPage(VxPoint pixels) const {
        (pixels += scroll) -= pageOrigin;
        return {PixelsToTwips(pixels.x, dpiX, zoom), PixelsToTwips(pixels.y, dpiY, zoom)};
    }
    VxRect toPage(const VxRect& pixels) const {
        return {toPage(pixels.topLeft()), toPage(VxPoint(pixels.right, pixels.bottom))};
    }
};

// What the screen shows besides the document itself. Paper and thumbnails get none of it.
struct EditingAids {
    bool guides = false;  // the outlines of empty boxes and of cells without borders, prompts, link markers
    bool memos = false;
    int32_t activeField = 0;  // has a box around it; 0 for none
    int32_t gridMillimetres = 0;
};

// Characters first..last-1 of a line on a colour: a hit of a search, or what an input method composes.
struct TextHighlight {
    const CLine* line = nullptr;
    int32_t first = 0;
    int32_t last = 0;
    uint32_t color = 0;
    bool isSearchHit = false;  // its text turns white
};

struct FrameDrawing {
    RasterPainter& painter;
    CDrawParams view;
    EditingAids aids;
    bool showsPictures = true;    // else their outlines
    const CPage* page = nullptr;  // that is drawn, also while its master is
    std::span<const TextHighlight> highlights;
    std::optional<int32_t> buildStep;  // while a slide is built up

    // What the painter can change, in pixels; it ends before its right and bottom.
    VxRect getPaintArea() const;
    // Whether any of a rectangle of pixels lies there. What does not need not be drawn.
    bool isRectInRepaintArea(const VxRect& pixels) const;
};

// Has the painter turn and mirror all figures about their centres, for as long as this lives.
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

// Narrows what the painter can change to a rectangle of pixels, for as long as this lives. Draw only while it
// is open: when nothing is left, the painter stays as it was.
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
