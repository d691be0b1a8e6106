/*
 * Keeps a page as a grid of bitmaps and puts them on the screen, scaled and rotated as needed.
 * Tile rectangles and their `drawn` parts are in pixels of the unrotated page at the grid's size;
 * placeOf converts them to where the page lies now. When the grid changes, relayout fills the new
 * tiles from the old pictures, and `drawn` records what is already final. isComplete checks this
 * against a window, paint shows what there is, and the release methods drop tiles by what the
 * window covers.
 */
#include "engine/viewer/view/tile_cache.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/transforms.h"

namespace kx {

uint32_t PaperColor() {
    constexpr uint32_t kWhite = 0xFFFFFF;
    const EngineContext* context = GetEngineContext();
    const bool isAppsText = GetFileFormat() == FileFormat::epub || Status().open.isReflowSource() ||
                            (context && context->hasFlag(PageView::kTextFit));
    return isAppsText ? Globals().textBackgroundColor : kWhite;
}

// ---- One tile

namespace {

// Converts a rectangle of the unrotated view to the rotated target.
VxRect OnTurnedTarget(const EngineBitmap& target, const VxRect& part, int32_t angle) {
    ViewSize view{target.width(), target.height()};
    // The rectangle is in the unrotated view, so its size is needed: a target of 800 x 600 at 90
    // degrees belongs to a view of 600 x 800.
    if (IsOnItsSide(angle)) std::swap(view.width, view.height);
    return RotateRectForView(part, angle, view);
}

}  // namespace

void PageTile::discard() {
    picture.releasePixels();
    angle = 0;
    markNotReady();
}

void PageTile::rotateTo(int32_t newAngle) {
    if (!picture.hasPixels() || angle == newAngle) return;
    // Adding 360 keeps the turn from being negative: from 270 to 0 it is 90. If it fails, the tile
    // is emptied rather than shown the wrong way round.
    if (picture.rotateInPlace((newAngle - angle + 360) % 360))
        angle = newAngle;
    else
        discard();
}

void PageTile::paint(EngineBitmap& target, const VxRect& place, int32_t targetAngle) {
    rotateTo(targetAngle);
    if (!picture.hasPixels()) return;
    const VxRect onTarget = OnTurnedTarget(target, place, targetAngle);
    if (SizeOf(onTarget) == VxPoint(picture.width(), picture.height())) {
        target.copyFrom(onTarget.left, onTarget.top, picture, 0, 0, picture.width(), picture.height());
    } else {
        target.drawScaledFrom(onTarget, picture, {0, 0, target.width(), target.height()});
    }
}

// ---- The grid

namespace {

// The boundaries of the tiles along one side of the page. Only the first and the last tile may be narrower
// than the others.
std::vector<int32_t> TileEdges(int32_t length, int32_t tile, int32_t first) {
    // A length of 1000 with tiles of 256 and a first one of 100 gives 0, 100, 356, 612, 868, 1000.
    // `edge` has 64 bits, so that the last addition cannot overflow.
    std::vector<int32_t> edges{0};
    for (int64_t edge = first > 0 ? first : tile; edge < length; edge += tile)
        edges.push_back(static_cast<int32_t>(edge));
    edges.push_back(length);
    return edges;
}

// The size of the first tile, so that a tile boundary is at the edge of the screen.
int32_t FirstTile(int32_t scrolledOff, int32_t length, int32_t tile) {
    // With 600 pixels scrolled off and tiles of 256, the first one is 88 wide, and the edges 88,
    // 344, 600 meet the edge of the screen. 0 makes TileEdges begin with a full tile.
    return scrolledOff > 0 && tile < length ? scrolledOff % tile : 0;
}

}  // namespace

PageTileCache::PageTileCache(const Grid& grid, VxPoint firstTile) : m_grid(grid) {
    constexpr int64_t kMostTiles = 100'000;  // a damaged page can claim any size

    // A refused grid keeps its measures but has no tiles; paint then fills the whole page with the
    // paper color.
    if (grid.tileSize.x < 1 || grid.tileSize.y < 1 || grid.pageSize.x < 1 || grid.pageSize.y < 1) return;
    const int64_t columnCount = grid.pageSize.x / grid.tileSize.x + 1;
    const int64_t rowCount = grid.pageSize.y / grid.tileSize.y + 1;
    if (columnCount * rowCount > kMostTiles) return;
    const auto columns = TileEdges(grid.pageSize.x, grid.tileSize.x, firstTile.x);
    const auto rows = TileEdges(grid.pageSize.y, grid.tileSize.y, firstTile.y);
    for (size_t row = 1; row < rows.size(); ++row) {
        for (size_t column = 1; column < columns.size(); ++column) {
            m_tiles.push_back({.rect = {columns[column - 1], rows[row - 1], columns[column], rows[row]}});
        }
    }
}

PageTileCache PageTileCache::fromPageImage(EngineBitmap image, int32_t zoom) {
    const VxPoint size(image.width(), image.height());
    // The grid takes the size of the image, so one tile covers it, and isComplete rejects the
    // picture for a page of another size.
    PageTileCache cache({zoom, size, size}, {});
    if (!cache.m_tiles.empty()) cache.m_tiles.front().picture = std::move(image);
    return cache;
}

namespace {

// Adds `more` to `drawn` only if their union is a rectangle.
void JoinDrawn(VxRect& drawn, const VxRect& more) {
    if (!HasInside(more)) return;
    if (!HasInside(drawn)) {
        drawn = more;
        return;
    }
    VxRect both = drawn;
    both.unite(more);
    const auto area = [](const VxRect& r) { return int64_t{r.right - r.left} * (r.bottom - r.top); };
    // Adding the areas works because the tiles of one grid do not overlap. {0, 0, 100, 50} and {0,
    // 50, 100, 100} have 5000 each and their union 10000, so they join; pieces that touch only at
    // a corner do not. A part left out just does not count as drawn.
    if (area(both) == area(drawn) + area(more)) drawn = both;
}

// Fills a new tile with the pictures of the old ones. Returns false if memory is short.
bool StandIn(PageTile& tile, PageTileCache& before, const PageTileCache::Grid& grid) {
    const VxRect page(0, 0, grid.pageSize.x, grid.pageSize.y);
    std::vector<PageTile*> old = before.tilesIn(page, tile.rect);
    std::erase_if(old, [](const PageTile* t) { return !t->picture.hasPixels(); });
    if (old.empty()) return true;
    if (!tile.picture.create(SizeOf(tile.rect).x, SizeOf(tile.rect).y)) return false;
    tile.picture.fill(PaperColor());
    // Only pictures of the same zoom and page size can count as drawn; scaled ones remain
    // placeholders.
    const bool isSameSize = before.grid().zoom == grid.zoom && before.grid().pageSize == grid.pageSize;
    const RoughScaling rough;  // until the tile is drawn
    for (PageTile* t : old) {
        VxRect place = before.placeOf(t->rect, page);
        t->paint(tile.picture, place.offsetBy(-tile.rect.left, -tile.rect.top), 0);
        // The pixels are checked again because painting at angle 0 turns the old tile back, and
        // empties it if that fails.
        if (isSameSize && t->picture.hasPixels()) JoinDrawn(tile.drawn, Overlap(t->drawn, tile.rect));
    }
    return true;
}

}  // namespace

void PageTileCache::relayout(const Grid& grid, const VxRect& page, const VxRect& screen, const VxRect& kept) {
    if (grid == m_grid) return;
    PageTileCache before = std::move(*this);
    *this = PageTileCache(grid, {FirstTile(screen.left - page.left, grid.pageSize.x, grid.tileSize.x),
                                 FirstTile(screen.top - page.top, grid.pageSize.y, grid.tileSize.y)});
    // Frees the old pictures outside `kept` before memory for new ones is taken.
    before.releaseOutside(page, kept);
    for (PageTile* tile : tilesIn(page, kept)) {
        // If memory runs short, the remaining tiles stay empty, and paint shows paper there.
        if (!StandIn(*tile, before, grid)) return;
    }
}

// ---- The tiles of a page

bool PageTileCache::hasPictures() const {
    return std::ranges::any_of(m_tiles, [](const PageTile& tile) { return tile.picture.hasPixels(); });
}

size_t PageTileCache::bitmapBytes() const {
    size_t bytes = 0;
    for (const PageTile& tile : m_tiles) bytes += tile.picture.getDibSize();
    return bytes;
}

void PageTileCache::markNotReady() {
    for (PageTile& tile : m_tiles) tile.markNotReady();
}

// Adjacent tiles share their edges at every size.
VxRect PageTileCache::placeOf(const VxRect& part, const VxRect& page) const {
    const VxPoint size = SizeOf(page);
    const auto scale = [](int32_t value, int32_t to, int32_t from) {
        // Edges are scaled, not widths, so that neighbours round alike: for a page of 1000 shown
        // at 333, the edge at 256 falls on 85 for both. `from` is not 0 for a tile, because only
        // pages of at least 1 pixel have tiles.
        return to == from ? value : static_cast<int32_t>(int64_t{value} * to / from);
    };
    return {page.left + scale(part.left, size.x, m_grid.pageSize.x),
            page.top + scale(part.top, size.y, m_grid.pageSize.y),
            page.left + scale(part.right, size.x, m_grid.pageSize.x),
            page.top + scale(part.bottom, size.y, m_grid.pageSize.y)};
}

std::vector<PageTile*> PageTileCache::tilesIn(const VxRect& page, const VxRect& window) {
    // The pointers lead into m_tiles, so they must not be used after relayout has replaced it.
    std::vector<PageTile*> tiles;
    for (PageTile& tile : m_tiles) {
        if (HasInside(Overlap(placeOf(tile.rect, page), window))) tiles.push_back(&tile);
    }
    return tiles;
}

bool PageTileCache::isComplete(const VxRect& page, const VxRect& window) const {
    if (!HasInside(Overlap(page, window))) return true;
    if (SizeOf(page) != m_grid.pageSize) return false;
    return std::ranges::all_of(m_tiles, [&](const PageTile& tile) {
        const VxRect wanted = Overlap(placeOf(tile.rect, page), window);
        return !HasInside(wanted) || placeOf(tile.drawn, page).contains(wanted);
    });
}

void PageTileCache::releaseOutside(const VxRect& page, const VxRect& window) {
    // A page wholly outside the window keeps its tiles here, unlike in releasePlaceholders.
    if (!HasInside(Overlap(page, window))) return;
    for (PageTile& tile : m_tiles) {
        if (!HasInside(Overlap(placeOf(tile.rect, page), window))) tile.discard();
    }
}

void PageTileCache::releasePlaceholders(const VxRect& page, const VxRect& window) {
    const bool isPageSeen = HasInside(Overlap(page, window));
    for (PageTile& tile : m_tiles) {
        const bool isSeen = HasInside(Overlap(placeOf(tile.rect, page), window));
        // A page out of sight loses all its tiles. If the page is visible, only hidden tiles that
        // are not fully drawn go; finished ones stay for scrolling back.
        if (!isPageSeen || (!isSeen && tile.drawn != tile.rect)) tile.discard();
    }
}

void PageTileCache::paint(EngineBitmap& screen, const VxRect& page, int32_t angle) {
    if (!screen.hasPixels()) return;
    const VxRect bounds(0, 0, screen.width(), screen.height());
    const auto clear = [&](const VxRect& part) {
        const VxRect seen = Overlap(OnTurnedTarget(screen, part, angle), bounds);
        if (!HasInside(seen)) return;
        DibFillRect(*screen.pixels(), seen.left, seen.top, seen.right - seen.left, seen.bottom - seen.top,
                    PaperColor(), 255);
    };
    if (m_tiles.empty()) return clear(page);
    for (PageTile& tile : m_tiles) {
        const VxRect place = placeOf(tile.rect, page);
        if (!HasInside(Overlap(OnTurnedTarget(screen, place, angle), bounds))) continue;
        tile.paint(screen, place, angle);
        // Tested after painting, because a tile can lose its picture in a failed rotation.
        if (!tile.picture.hasPixels()) clear(place);
    }
}

}  // namespace kx
