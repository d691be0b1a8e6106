// The rows, or the columns, that a window shows, and the pixels of each: first the band of headings, then the
// frozen ones, then those that scroll. Requests take effect with the next `layout`. It notifies nobody: the
// caller must repaint the view.
#pragma once

#include <algorithm>
#include <optional>
#include <span>
#include <vector>

#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/cells/runs.h"
#include "engine/sheet/model/page_setup.h"

namespace kx::sheet {

// Inclusive.
struct PixelSpan {
    int32_t start = 0;
    int32_t end = 0;
    friend bool operator==(const PixelSpan&, const PixelSpan&) = default;
};

class xlsScrollAxis {
public:
    enum class Kind : uint8_t { rows, columns };

    struct xlsAxisEntry : PixelSpan {
        int32_t index = 0;
        bool endsSection = false;  // a line follows: a page break, the end of the frozen part or of the axis
    };
    struct Hit {
        int32_t index = 0;
        int32_t fraction = 0;
    };

    // The sheet must outlive the axis, or the next setup.
    void setup(const xlsSheet& sheet, Kind kind, const xlsCharMetrics& metrics);

    // ---- Requests

    int32_t viewOrigin = 0;
    int32_t viewExtent = 0;  // the first pixel behind the window
    int32_t headerPixels = 0;
    bool ignoreBreaks = false;
    bool keepTail = false;  // an index that is cut off at the far end counts as visible

    void setFirstVisible(int32_t index);
    // How many pixels of the first index are scrolled away.
    void setOffset(int32_t pixels) { m_offset = pixels; }
    void showAtEnd(int32_t index) { m_showAtEnd = index; }
    // The part that scrolls still begins with its first index if it did, unless another one is requested.
    void setFrozen(int32_t first, int32_t count);
    void unfreeze() { setFrozen(0, 0); }
    void setMinFirst(int32_t index) { m_minFirst = index; }
    void setMaxIndex(int32_t index) { m_maxIndex = std::min(index, limitIndex()); }
    // Returns whether scrolling is necessary.
    bool ensureVisible(int32_t index);
    // Scrolls towards higher indexes, within the axis. Returns whether anything moved.
    bool scrollBy(int32_t pixels);

    void layout();
    struct Scrolled {
        int32_t delta = 0;  // positive where the cells moved towards higher pixels
        PixelSpan dirty;
    };
    // The same, and returns how the cells have moved; nothing if they have not.
    std::optional<Scrolled> relayout();

    // ---- The last layout

    std::span<const xlsAxisEntry> entries() const { return m_entries; }
    std::span<const xlsAxisEntry> frozenEntries() const { return entries().first(m_frozenEntries); }
    std::span<const xlsAxisEntry> scrolledEntries() const { return entries().subspan(m_frozenEntries); }
    int32_t headerEnd() const { return m_headerEnd; }
    // The last pixel in front of the part that scrolls.
    int32_t contentStart() const { return m_contentStart; }
    int32_t endPixel() const { return m_entries.empty() ? m_headerEnd : m_entries.back().end; }
    int32_t firstLaidOut() const { return m_firstLaidOut; }
    int32_t lastLaidOut() const { return m_lastLaidOut; }
    int32_t lastVisible() const { return m_lastVisible; }
    int32_t appliedOffset() const { return m_appliedOffset; }

    int32_t firstVisible() const { return m_firstVisible; }
    int32_t offset() const { return m_offset; }
    int32_t frozenFirst() const { return m_frozenFirst; }
    int32_t frozenCount() const { return m_frozenCount; }
    int32_t limitIndex() const { return m_runs->lastIndex(); }
    int32_t maxIndex() const { return m_maxIndex; }
    // The range of useful values for the first visible index.
    int32_t firstAfterFrozen() const;
    int32_t maxFirst() const;

    // ---- Queries, also for indexes outside the window

    int32_t sizeInPixels(int32_t index) const { return pixelsOf(m_runs->seek(index)); }
    bool isShown(int32_t index) const { return sizeInPixels(index) > 0; }
    bool anyShown(int32_t first, int32_t last) const { return nextShown(first, last).has_value(); }
    // The first visible one from `from` up to `last`, or down to `first`.
    std::optional<int32_t> nextShown(int32_t from, int32_t last) const;
    std::optional<int32_t> previousShown(int32_t from, int32_t first) const;
    // The first visible index from `from` towards `toward`, else in the other direction; `from` if all are
    // hidden.
    int32_t nearestShown(int32_t from, int32_t toward) const;

    // Nothing for the headings and after the last entry.
    std::optional<int32_t> indexAtPixel(int32_t pixel) const;
    // The fraction is in units of 1/`unit` of the index's size. Without `fromFrozen`, pixels in the frozen
    // part are mapped as if the scrolled part continued beneath it.
    Hit hitTest(int32_t pixel, int32_t unit, bool fromFrozen = true) const;
    PixelSpan pixelSpan(int32_t first, int32_t last) const;
    // The span as if all indexes were laid out from this entry on, in both directions.
    PixelSpan spanFrom(const xlsAxisEntry& entry, int32_t first, int32_t last) const;
    // An invisible end is placed just outside the visible part.
    PixelSpan selectionSpan(int32_t first, int32_t last) const;

private:
    int32_t pixelsOf(const RunFormat& run) const;
    int64_t pixelsBetween(int32_t from, int32_t to) const;
    bool isFrozen(int32_t index) const {
        return index >= m_frozenFirst && index < m_frozenFirst + m_frozenCount;
    }
    int32_t firstThatShowsAtEnd(int32_t last) const;
    int64_t startOf(int32_t index) const;
    Hit locate(int32_t from, int64_t distance) const;
    void layoutFrozen();
    void layoutScrolled();

    const xlsSegmentList* m_runs = nullptr;
    const BreakList* m_breaks = nullptr;
    Kind m_kind = Kind::rows;
    xlsCharMetrics m_metrics;

    int32_t m_firstVisible = 0;
    bool m_isAtStart = false;  // nothing is scrolled away since the last layout
    int32_t m_offset = 0;
    std::optional<int32_t> m_showAtEnd;
    int32_t m_frozenFirst = 0;
    int32_t m_frozenCount = 0;
    int32_t m_minFirst = 0;
    int32_t m_maxIndex = 0;

    std::vector<xlsAxisEntry> m_entries;
    size_t m_frozenEntries = 0;
    int32_t m_headerEnd = -1;
    int32_t m_contentStart = -1;
    int32_t m_firstLaidOut = 0;
    int32_t m_lastLaidOut = 0;
    int32_t m_lastVisible = 0;
    int32_t m_appliedOffset = 0;
};

}  // namespace kx::sheet
