/*
 * Lays out rows or columns along one axis of a window, with an optional frozen part before the
 * scrolled one, and maps between indexes and pixels. After setup, requests such as
 * setFirstVisible, ensureVisible and scrollBy only record the wanted position; layout or relayout
 * adjusts it to what can be shown and builds the entries. Queries work from the last layout, whose
 * first index and offset are kept apart from the requested ones. Entries and spans include their
 * end pixel, and m_headerEnd and m_contentStart are the last pixels before the frozen and the
 * scrolled part.
 */
#include "engine/sheet/layout/scroll_axis.h"

#include <utility>

#include "engine/common/numbers.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

namespace {

// So that the frame of a selection is not drawn at an end that is outside the window.
constexpr int32_t kBeyondEdge = 2;

// Limits the position so that sums cannot overflow.
int32_t ToPixel(int64_t position) {
    // Two such values add up to at most 2^30, which still fits into int32_t.
    return static_cast<int32_t>(std::clamp<int64_t>(position, -(1 << 29), 1 << 29));
}

}  // namespace

// Keeps pointers into the sheet, so the sheet must outlive their use here.
void xlsScrollAxis::setup(const xlsSheet& sheet, Kind kind, const xlsCharMetrics& metrics) {
    m_kind = kind;
    m_runs = kind == Kind::rows ? &sheet.rowRuns : &sheet.colRuns;
    m_breaks = kind == Kind::rows ? &sheet.pageSetup.rowBreaks : &sheet.pageSetup.columnBreaks;
    m_metrics = metrics;
    m_maxIndex = limitIndex();
}

int32_t xlsScrollAxis::pixelsOf(const RunFormat& run) const {
    return m_kind == Kind::rows ? m_metrics.heightInPixels(run.shownSize())
                                : m_metrics.widthInPixels(run.shownSize());
}

// From the start of one index to the start of another; negative where that lies before.
int64_t xlsScrollAxis::pixelsBetween(int32_t from, int32_t to) const {
    // Walks whole runs instead of single indexes. From 3 to 8, with 20 pixels each up to index 5
    // and 10 after it, the result is 3 * 20 + 2 * 10 = 80. `to` may be one past the last index,
    // which gives the distance to the end of the axis.
    if (to < from) return -pixelsBetween(to, from);
    int64_t pixels = 0;
    for (from = std::max(from, 0), to = std::min(to, limitIndex() + 1); from < to;) {
        const xlsSegment& run = m_runs->seek(from);
        int32_t end = std::min(run.lastIndex + 1, to);
        pixels += int64_t{pixelsOf(run)} * (end - from);
        from = end;
    }
    return pixels;
}

// Returns `from` itself if it is shown. Otherwise the search goes on at the next run, as hidden
// indexes are skipped a run at a time.
std::optional<int32_t> xlsScrollAxis::nextShown(int32_t from, int32_t last) const {
    for (from = std::max(from, 0); from <= std::min(last, limitIndex());
         from = m_runs->seek(from).lastIndex + 1) {
        if (isShown(from)) return from;
    }
    return std::nullopt;
}

std::optional<int32_t> xlsScrollAxis::previousShown(int32_t from, int32_t first) const {
    for (from = std::min(from, limitIndex()); from >= std::max(first, 0);
         from = m_runs->seek(from).firstIndex - 1) {
        if (isShown(from)) return from;
    }
    return std::nullopt;
}

// If `from` is hidden, looks first in the direction of `toward`, then in the other. With nothing
// shown on either side, the result is `from`, still hidden.
int32_t xlsScrollAxis::nearestShown(int32_t from, int32_t toward) const {
    std::optional<int32_t> after = nextShown(from, m_maxIndex);
    std::optional<int32_t> before = previousShown(from, firstAfterFrozen());
    return toward < from ? before.value_or(after.value_or(from)) : after.value_or(before.value_or(from));
}

int32_t xlsScrollAxis::firstAfterFrozen() const {
    return std::clamp(m_frozenCount > 0 ? m_frozenFirst + m_frozenCount : m_minFirst, 0, m_maxIndex);
}

// Goes back from `last` while whole indexes fit, and needs the m_contentStart that layoutFrozen
// has set. With 80 pixels of room and 20 for each index, the result is three shown indexes before
// `last`. An index larger than the room is returned itself.
int32_t xlsScrollAxis::firstThatShowsAtEnd(int32_t last) const {
    int32_t first = last;
    int32_t room = viewExtent - m_contentStart - 1 - sizeInPixels(last);
    while (std::optional<int32_t> before = previousShown(first - 1, firstAfterFrozen())) {
        room -= sizeInPixels(*before);
        if (room < 0) break;
        first = *before;
    }
    return first;
}

int32_t xlsScrollAxis::maxFirst() const {
    return firstThatShowsAtEnd(previousShown(m_maxIndex, firstAfterFrozen()).value_or(firstAfterFrozen()));
}

// ---- Requests

void xlsScrollAxis::setFirstVisible(int32_t index) {
    // Also drops a waiting request to show an index at the end. The pixel offset stays, so callers
    // that need another one set it afterwards.
    m_firstVisible = index;
    m_isAtStart = false;
    m_showAtEnd.reset();
}

void xlsScrollAxis::setFrozen(int32_t first, int32_t count) {
    const bool isChanged = first != m_frozenFirst || count != m_frozenCount;
    m_frozenFirst = first;
    m_frozenCount = count;
    // A view at its start stays there when the frozen part changes; any other position is kept
    // until layout limits it.
    if (isChanged && m_isAtStart) m_firstVisible = firstAfterFrozen();
}

// Returns whether a new layout is needed. An index that is cut off at the start becomes the first,
// and one that is cut off at the end is shown at the end. The first index stays where it is even
// if it is larger than the window, since moving it could not show more of its end.
bool xlsScrollAxis::ensureVisible(int32_t index) {
    if (isFrozen(index) || index < firstAfterFrozen()) return false;
    PixelSpan span = pixelSpan(index, index);
    if (index < m_firstLaidOut || span.start <= m_contentStart)
        setFirstVisible(index);
    else if (span.end >= viewExtent && index > m_firstLaidOut)
        showAtEnd(index);
    else
        return false;
    m_offset = 0;
    return true;
}

bool xlsScrollAxis::scrollBy(int32_t pixels) {
    int32_t first = std::clamp(m_firstVisible, firstAfterFrozen(), m_maxIndex);
    // With 20 pixels for each index, scrolling by 10 from index 5 at offset 15 leads to index 6 at
    // offset 5.
    Hit target = locate(first, int64_t{m_offset} + pixels);
    if (target.index < firstAfterFrozen()) target = {firstAfterFrozen(), 0};
    // A position that is already beyond the last full window is kept.
    int32_t highest = std::max(maxFirst(), pixels > 0 ? first : target.index);
    if (target.index >= highest && pixels > 0) target = {highest, highest == first ? m_offset : 0};
    bool moved = pixelsBetween(first, target.index) + target.fraction != m_offset;
    setFirstVisible(target.index);
    m_offset = target.fraction;
    return moved;
}

// ---- Layout

void xlsScrollAxis::layout() {
    // The order matters: the frozen part moves m_contentStart, which decides how much fits when an
    // index is to be shown at the end. Only then is the first index limited and moved off hidden
    // ones, and the offset limited to its size. m_firstLaidOut still holds the previous layout
    // when the search direction is chosen; layoutScrolled overwrites it.
    m_entries.clear();
    m_headerEnd = m_contentStart = viewOrigin - 1 + headerPixels;
    layoutFrozen();
    if (m_showAtEnd)
        setFirstVisible(firstThatShowsAtEnd(std::clamp(*m_showAtEnd, firstAfterFrozen(), m_maxIndex)));
    m_firstVisible = std::clamp(m_firstVisible, firstAfterFrozen(), m_maxIndex);
    m_firstVisible = nearestShown(m_firstVisible, m_firstVisible < m_firstLaidOut ? 0 : m_maxIndex);
    m_offset = std::clamp(m_offset, 0, std::max(sizeInPixels(m_firstVisible) - 1, 0));
    m_isAtStart = m_offset == 0 && !previousShown(m_firstVisible - 1, firstAfterFrozen());
    layoutScrolled();
}

void xlsScrollAxis::layoutFrozen() {
    // Without frozen indexes, `last` lies before the first and the loop does not run. Otherwise
    // each entry moves m_contentStart to its own last pixel, until the window is full.
    int32_t last = m_frozenFirst + m_frozenCount - 1;
    for (auto index = nextShown(m_frozenFirst, last); index && m_contentStart + 1 < viewExtent;
         index = nextShown(*index + 1, last)) {
        int32_t start = m_contentStart + 1;
        m_contentStart += sizeInPixels(*index);
        m_entries.push_back({{start, m_contentStart}, *index});
    }
    if (!m_entries.empty()) m_entries.back().endsSection = true;
    m_frozenEntries = m_entries.size();
}

void xlsScrollAxis::layoutScrolled() {
    m_firstLaidOut = m_lastLaidOut = m_lastVisible = m_firstVisible;
    m_appliedOffset = m_offset;
    if (m_contentStart + 1 >= viewExtent) return;
    // The offset moves the first entry partly in front of the pane, under the frozen part or the
    // headings.
    int32_t start = m_contentStart + 1 - m_offset;
    for (auto index = nextShown(m_firstVisible, m_maxIndex); index && start < viewExtent;) {
        std::optional<int32_t> next = nextShown(*index + 1, m_maxIndex);
        int32_t pageBreak = ignoreBreaks ? -1 : nextBreak(*m_breaks, *index + 1);
        int32_t end = start + sizeInPixels(*index) - 1;
        // Comparing with the next shown index also catches a break at a hidden one: if 8 follows
        // 5, a break at 6 ends the section at 5.
        m_entries.push_back({{start, end}, *index, !next || (pageBreak >= 0 && pageBreak <= *next)});
        m_lastLaidOut = *index;
        // An index that is cut off at the end counts as visible only with keepTail, or if it is
        // the first.
        if (end < viewExtent || keepTail) m_lastVisible = *index;
        start = end + 1;
        index = next;
    }
}

std::optional<xlsScrollAxis::Scrolled> xlsScrollAxis::relayout() {
    // Read before layout overwrites them. The delta is the way the old content moves: from index 5
    // at offset 0 to index 6 at offset 5, with 20 pixels each, it is -25. The span reaches to the
    // farther of the old and new ends, so that pixels left empty are included.
    int32_t oldFirst = m_firstLaidOut;
    int32_t oldOffset = m_appliedOffset;
    int32_t oldEnd = endPixel();
    layout();
    int32_t delta = ToPixel(pixelsBetween(m_firstLaidOut, oldFirst) + oldOffset - m_appliedOffset);
    if (delta == 0) return std::nullopt;
    return Scrolled{delta,
                    {m_contentStart + 1, std::min(std::max(oldEnd, endPixel()) + kBeyondEdge, viewExtent)}};
}

// ---- Queries

// The index at this distance in pixels from the start of `from`, and the remaining pixels within it.
xlsScrollAxis::Hit xlsScrollAxis::locate(int32_t from, int64_t distance) const {
    // Goes back by whole runs until the distance is no longer negative, then forward to the exact
    // index. From 5, in a run of 20 pixels each that starts at 3, a distance of -30 becomes 10
    // from index 3.
    while (distance < 0 && from > 0) {
        const xlsSegment& run = m_runs->seek(from - 1);
        distance += int64_t{pixelsOf(run)} * (from - run.firstIndex);
        from = run.firstIndex;
    }
    if (distance < 0) return {};
    while (from <= limitIndex()) {
        const xlsSegment& run = m_runs->seek(from);
        int32_t size = pixelsOf(run);
        int64_t length = int64_t{size} * (run.lastIndex + 1 - from);
        // A hidden run has length 0 and is passed over here, so the division never has a size of
        // 0.
        if (distance < length)
            return {from + static_cast<int32_t>(distance / size), static_cast<int32_t>(distance % size)};
        distance -= length;
        from = run.lastIndex + 1;
    }
    // Beyond the end, the result is the last index with its full size.
    return {limitIndex(), sizeInPixels(limitIndex())};
}

std::optional<int32_t> xlsScrollAxis::indexAtPixel(int32_t pixel) const {
    if (pixel <= m_headerEnd) return std::nullopt;
    // The pane is chosen first because a scrolled entry may begin under the frozen part. Within
    // it, the first entry whose end is not before the pixel is the one hit.
    std::span<const xlsAxisEntry> pane = pixel <= m_contentStart ? frozenEntries() : scrolledEntries();
    auto found = std::ranges::lower_bound(pane, pixel, {}, &xlsAxisEntry::end);
    return found == pane.end() ? std::nullopt : std::optional(found->index);
}

// Unlike indexAtPixel, this also finds indexes outside the window, as a drag past its edge needs.
// The fraction is scaled to `unit`: 5 of 20 pixels with unit 100 is 25.
xlsScrollAxis::Hit xlsScrollAxis::hitTest(int32_t pixel, int32_t unit, bool fromFrozen) const {
    Hit hit = fromFrozen && m_frozenEntries > 0 && pixel <= m_contentStart
                  ? locate(m_frozenFirst, int64_t{pixel} - m_headerEnd - 1)
                  : locate(m_firstLaidOut, int64_t{pixel} - m_contentStart - 1 + m_appliedOffset);
    return {hit.index, MulDivRound(hit.fraction, unit, sizeInPixels(hit.index))};
}

int64_t xlsScrollAxis::startOf(int32_t index) const {
    if (m_frozenCount > 0 && index < m_frozenFirst + m_frozenCount)
        return m_headerEnd + 1 + pixelsBetween(m_frozenFirst, index);
    // Uses the offset of the last layout, so a scroll request that is not yet laid out does not
    // shift the positions.
    return m_contentStart + 1 - m_appliedOffset + pixelsBetween(m_firstLaidOut, index);
}

PixelSpan xlsScrollAxis::pixelSpan(int32_t first, int32_t last) const {
    if (m_entries.empty()) return {};
    return {ToPixel(startOf(first)), ToPixel(startOf(last) + sizeInPixels(last) - 1)};
}

// Measures from the given entry, so the span continues its pane even for indexes that are laid out
// in the other one.
PixelSpan xlsScrollAxis::spanFrom(const xlsAxisEntry& entry, int32_t first, int32_t last) const {
    int64_t start = entry.start + pixelsBetween(entry.index, first);
    return {ToPixel(start), ToPixel(start + pixelsBetween(first, last + 1) - 1)};
}

PixelSpan xlsScrollAxis::selectionSpan(int32_t first, int32_t last) const {
    if (first == 0 && last == limitIndex()) return {m_headerEnd, endPixel() - 1};
    // Ends outside the window are put 2 pixels beyond the edge of their pane; visible ones keep
    // their exact start or end.
    auto edge = [&](int32_t index, int32_t PixelSpan::*which) {
        if (index < m_frozenFirst && m_frozenCount > 0) return m_headerEnd - kBeyondEdge;
        if (!isFrozen(index) && index < m_firstLaidOut) return m_contentStart - kBeyondEdge;
        if (!isFrozen(index) && index > m_lastLaidOut) return endPixel() + kBeyondEdge;
        return pixelSpan(index, index).*which;
    };
    return {edge(first, &PixelSpan::start), edge(last, &PixelSpan::end)};
}

}  // namespace kx::sheet
