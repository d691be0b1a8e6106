/*
 * Brings the tiles of one page that lie in a window up to date. RenderTiles takes these tiles from
 * the cache and hands them to TilePainter::draw one by one, stopping at the first failure. draw
 * works out which parts are missing, drawPart paints each into a bitmap of its own and puts it
 * into the tile, and only then does the tile's up-to-date rectangle grow. When memory is short,
 * drawing ahead of the screen gives up, while drawing the screen itself frees other tiles and
 * tries once more.
 */
#include "engine/viewer/view/tile_render.h"

#include <algorithm>
#include <array>
#include <optional>

#include "engine/api/state/globals.h"
#include "engine/common/memory/heap.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/platform.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/viewer/draw/page_paint.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/grid_place.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/transforms.h"

namespace kx {

namespace {

PagePainterReplacement::Painter pagePainter = PaintPageContent;

// A page that takes longer than this is shown while it is being drawn; milliseconds.
constexpr uint32_t kShowUnfinishedAfter = 500;

// Sets the state for the app's timer that a page is being drawn, until it is destroyed.
class ShownDrawing {
public:
    ShownDrawing() {
        Globals().drawing = {
            .inProgress = true, .startTick = BGetTickCount(), .period = kShowUnfinishedAfter};
    }
    ~ShownDrawing() { Globals().drawing = {.done = true}; }
    // A copy's destructor would report the drawing as done while it is still going on.
    ShownDrawing(const ShownDrawing&) = delete;
    ShownDrawing& operator=(const ShownDrawing&) = delete;
};

// Leaves some memory for pages, their pictures and thumbnails.
bool HasMemoryForTile(const VxRect& screen) {
    // A screen of 1000 by 2000 pixels needs 32,000,000 free bytes. The product starts with a
    // size_t, so it is not computed in 32-bit integers where size_t is wider.
    constexpr size_t kBytesPerPixel = 16;
    const VxPoint size = SizeOf(screen);
    return EngineHeapFreeBytes() >= kBytesPerPixel * size.x * size.y;
}

// Creates a bitmap for a part of the view, with width and height swapped if the view is rotated by a quarter
// turn.
bool CreateTurned(EngineBitmap& picture, VxPoint size, int32_t angle) {
    if (IsOnItsSide(angle)) std::swap(size.x, size.y);
    if (!picture.create(size.x, size.y)) return false;
    picture.fill(PaperColor());
    return true;
}

class TilePainter {
public:
    TilePainter(const PageView& view, PageTileCache& tiles, const TileRequest& request)
        : m_view(view), m_tiles(tiles), m_request(request) {}

    // False when memory is short.
    bool draw(PageTile& tile);

private:
    bool isAhead() const { return m_request.window != m_request.screen; }
    VxRect wantedPart(const PageTile& tile) const;
    bool makeRoom();
    bool drawPart(PageTile& tile, const VxRect& part);
    EngineBitmap paintPage(const VxRect& part) const;

    const PageView& m_view;
    PageTileCache& m_tiles;
    const TileRequest& m_request;
};

// The overlap is taken in screen coordinates and moved back to the page. With the page's left edge
// at -200 and its size that of the grid, a tile at 0 to 400 lies at -200 to 200; a window that
// starts at 0 leaves 0 to 200, which is 200 to 400 on the page.
VxRect TilePainter::wantedPart(const PageTile& tile) const {
    if (m_request.wholeTiles) return tile.rect;
    VxRect part = Overlap(m_tiles.placeOf(tile.rect, m_request.page), m_request.window);
    return part.offsetBy(-m_request.page.left, -m_request.page.top);
}

bool TilePainter::draw(PageTile& tile) {
    VxRect wanted = wantedPart(tile);
    if (tile.drawn.contains(wanted)) return true;
    if (isAhead() && !makeRoom()) return false;
    // `drawn` can hold only one rectangle, so it grows to one that encloses the old and the new
    // part. With columns 0 to 100 drawn and 50 to 150 wanted, it becomes 0 to 150, and only 100 to
    // 150 is painted.
    if (HasInside(tile.drawn)) wanted.unite(tile.drawn);
    for (const VxRect& part : Outside(wanted, tile.drawn)) {
        if (HasInside(part) && !drawPart(tile, part)) return false;
    }
    // Set only after the last part succeeded. After a failure halfway, the next call paints the
    // finished parts again.
    tile.drawn = wanted;
    return true;
}

bool TilePainter::makeRoom() {
    if (HasMemoryForTile(m_request.screen)) return true;
    m_tiles.releasePlaceholders(m_request.page, m_request.screen);
    return HasMemoryForTile(m_request.screen);
}

// The tile keeps its old picture until the part is complete.
bool TilePainter::drawPart(PageTile& tile, const VxRect& part) {
    std::optional<HeadroomUsed> headroom;
    EngineBitmap picture = paintPage(part);
    if (!picture.hasPixels()) {
        if (isAhead()) return false;
        headroom.emplace();  // beside a text that fills the memory
        m_tiles.releaseOutside(m_request.page, m_request.window);
        // A picture with no up-to-date part is only a placeholder, so its memory can go to the
        // second attempt.
        if (!HasInside(tile.drawn)) tile.discard();
        picture = paintPage(part);
        if (!picture.hasPixels()) return false;
    }
    // The bitmap from the painter is taken to be rotated like the view already, so a whole tile
    // just takes it over together with that angle.
    if (part == tile.rect) {
        tile.picture = std::move(picture);
        tile.angle = m_view.rotation;
        return true;
    }
    if (!tile.picture.hasPixels()) {
        if (!CreateTurned(tile.picture, SizeOf(tile.rect), m_view.rotation)) return false;
        tile.angle = m_view.rotation;
    }
    // The part is copied in at its rotated position, so an older picture must have the same angle
    // first.
    tile.rotateTo(m_view.rotation);
    if (!tile.picture.hasPixels()) return false;
    const VxPoint size = SizeOf(tile.rect);
    VxRect place = part;
    place.offset(-tile.rect.left, -tile.rect.top);
    place = RotateRectForView(place, m_view.rotation, {size.x, size.y});
    tile.picture.copyFrom(place.left, place.top, picture, 0, 0, picture.width(), picture.height());
    return true;
}

// Returns an empty bitmap if memory is short.
EngineBitmap TilePainter::paintPage(const VxRect& part) const {
    EngineBitmap picture;
    if (!picture.create(part.right - part.left, part.bottom - part.top)) return picture;
    picture.fill(PaperColor());
    // The scroll position is changed in a copy, so that the part's top left corner lands at the
    // origin of the bitmap and the caller's view stays as it is.
    PageView view = m_view;
    view.scroll = part.topLeft();
    if (IsSingleCanvasView(view)) PlaceGridAt(view, part.topLeft());
    pagePainter(view, picture);
    return picture;
}

// Tiles in the scroll direction come first.
void SortByTravel(std::vector<PageTile*>& tiles, VxPoint travel) {
    const auto place = [travel](const PageTile* tile) {
        // Rows count before columns, and a positive direction negates the key: when travelling
        // down, tops 0, 400 and 800 become 0, -400 and -800, so 800 comes first. The order decides
        // which tiles are done if memory runs out.
        return std::array{travel.y > 0 ? -tile->rect.top : tile->rect.top,
                          travel.x > 0 ? -tile->rect.left : tile->rect.left};
    };
    std::ranges::sort(tiles, {}, place);
}

}  // namespace

bool RenderTiles(const PageView& view, PageTileCache& tiles, const TileRequest& request) {
    const ShownDrawing shown;
    TilePainter painter(view, tiles, request);
    std::vector<PageTile*> wanted = tiles.tilesIn(request.page, request.window);
    if (request.window != request.screen) SortByTravel(wanted, request.travel);
    return std::ranges::all_of(wanted, [&](PageTile* tile) { return painter.draw(*tile); });
}

// Each object restores the painter it found, so nested replacements must be destroyed in reverse
// order.
PagePainterReplacement::PagePainterReplacement(Painter painter)
    : m_before(std::exchange(pagePainter, std::move(painter))) {}
PagePainterReplacement::~PagePainterReplacement() { pagePainter = std::move(m_before); }

}  // namespace kx
