/*
 * Stores the formats of the rows or columns of a sheet as a sorted list of runs that covers the
 * whole axis, and converts between indexes and offsets. Edits of a range go through change, which
 * copies the affected part, edits the copy and hands it to replace; copyRuns builds its runs
 * itself and calls replace directly. Lookups share a cursor, and offsets are summed up on demand,
 * so replace must bring both back in line with the new runs.
 */
#include "engine/sheet/model/cells/runs.h"

#include <algorithm>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

namespace {

constexpr int32_t kColumnHeadingsHeight = 500;
constexpr int32_t kRowHeadingsWidth = 600;

// Drops a run without lines, so that callers may pass a part that turns out to be empty.
void AppendRun(std::vector<xlsSegment>& runs, const xlsSegment& run) {
    if (run.count() <= 0) return;
    if (!runs.empty() && static_cast<const RunFormat&>(runs.back()) == run)
        runs.back().lastIndex = run.lastIndex;
    else
        runs.push_back(run);
}

}  // namespace

xlsSegmentList xlsSegmentList::forRows() {
    return {kLastRow, kDefaultRowHeight, kColumnHeadingsHeight, true};
}

xlsSegmentList xlsSegmentList::forColumns() {
    return {kLastColumn, kDefaultColumnWidth, kRowHeadingsWidth, false};
}

xlsSegmentList::xlsSegmentList(int32_t lastIndex, int32_t defaultSize, int32_t headerExtent, bool autoFlag)
    : m_lastIndex(lastIndex), m_headerExtent(headerExtent) {
    init(defaultSize, autoFlag);
}

void xlsSegmentList::init(int32_t defaultSize, bool autoFlag) {
    m_defaultSize = defaultSize;
    m_autoFlag = autoFlag;
    // defaultFormat reads the two members set above, so they must come first.
    m_segments = {{defaultFormat(), 0, m_lastIndex}};
    m_cursor = 0;
    m_offsets.clear();
}

size_t xlsSegmentList::positionOf(int32_t index) const {
    index = std::clamp(index, 0, m_lastIndex);
    const xlsSegment& last = m_segments[m_cursor];
    // The clamped index lies on the axis, so a run follows here and the cursor can step on without
    // a search.
    if (index == last.lastIndex + 1) return ++m_cursor;
    if (index < last.firstIndex || index > last.lastIndex)
        m_cursor =
            std::ranges::lower_bound(m_segments, index, {}, &xlsSegment::lastIndex) - m_segments.begin();
    return m_cursor;
}

// Has one entry more than there are runs. Entries already there are kept and the missing ones
// added: ten lines of 300 followed by ten hidden ones give 0, 3000, 3000.
const std::vector<int64_t>& xlsSegmentList::offsets() const {
    if (m_offsets.empty()) m_offsets.push_back(0);
    while (m_offsets.size() <= m_segments.size()) {
        const xlsSegment& run = m_segments[m_offsets.size() - 1];
        m_offsets.push_back(m_offsets.back() + int64_t{run.shownSize()} * run.count());
    }
    return m_offsets;
}

bool xlsSegmentList::hasHidden(int32_t first, int32_t last) const {
    for (int32_t index = first; index <= std::min(last, m_lastIndex); index = seek(index).lastIndex + 1) {
        if (getSize(index) == 0) return true;
    }
    return false;
}

int64_t xlsSegmentList::offsetOf(int32_t index) const {
    index = std::clamp(index, 0, m_lastIndex + 1);
    // One past the last index gives the last run, whose full count then leads to the end of the
    // axis.
    size_t position = positionOf(index);
    const xlsSegment& run = m_segments[position];
    return offsets()[position] + int64_t{run.shownSize()} * (index - run.firstIndex);
}

int32_t xlsSegmentList::indexAt(int64_t offset) const {
    offset = std::max<int64_t>(offset, 0);
    const std::vector<int64_t>& starts = offsets();
    if (offset >= starts.back()) return m_lastIndex;
    size_t position = std::ranges::upper_bound(starts, offset) - starts.begin() - 1;
    const xlsSegment& run = m_segments[position];
    return run.firstIndex + static_cast<int32_t>((offset - starts[position]) / run.size);
}

std::vector<xlsSegment> xlsSegmentList::slice(int32_t first, int32_t last) const {
    first = std::max(first, 0);
    last = std::min(last, m_lastIndex);
    if (first > last) return {};
    auto begin = m_segments.begin() + positionOf(first);
    std::vector<xlsSegment> runs(begin, m_segments.begin() + positionOf(last) + 1);
    runs.front().firstIndex = first;
    runs.back().lastIndex = last;
    return runs;
}

// The runs must follow each other without gaps. Equal runs beside them are joined with them.
void xlsSegmentList::replace(std::vector<xlsSegment> runs) {
    if (runs.empty()) return;
    // One more line on each side is looked up, so that equal neighbours can be joined. At the ends
    // of the axis the index is clamped, and the part outside has no lines and is dropped by
    // AppendRun.
    size_t begin = positionOf(runs.front().firstIndex - 1);
    size_t end = positionOf(runs.back().lastIndex + 1) + 1;
    std::vector<xlsSegment> joined;
    AppendRun(joined, {m_segments[begin], m_segments[begin].firstIndex, runs.front().firstIndex - 1});
    for (const xlsSegment& run : runs) AppendRun(joined, run);
    AppendRun(joined, {m_segments[end - 1], runs.back().lastIndex + 1, m_segments[end - 1].lastIndex});

    size_t common = std::min(joined.size(), end - begin);
    auto behind = std::copy_n(joined.begin(), common, m_segments.begin() + begin);
    behind = m_segments.erase(behind, m_segments.begin() + end);
    m_segments.insert(behind, joined.begin() + common, joined.end());
    m_cursor = begin;
    // Runs from `begin` on may have changed, but not where the first of them starts, so `begin` +
    // 1 entries stay valid.
    m_offsets.resize(std::min(m_offsets.size(), begin + 1));
}

void xlsSegmentList::change(int32_t first, int32_t last, const std::function<void(RunFormat&)>& change) {
    std::vector<xlsSegment> runs = slice(first, last);
    for (xlsSegment& run : runs) change(run);
    replace(std::move(runs));
}

void xlsSegmentList::setDefault(int32_t size, bool autoFlag) {
    if (!autoFlag && size < 0) return;
    m_defaultSize = autoFlag ? kDefaultRowHeight : size;
    m_autoFlag = autoFlag;
    // Lines with a size of their own are left alone. Under an automatic default the others keep
    // their present size and just get the flag.
    change(0, m_lastIndex, [&](RunFormat& run) {
        if (!run.usesDefault) return;
        run.autoFlag = autoFlag;
        if (!autoFlag) run.size = size;
    });
}

void xlsSegmentList::setRange(int32_t first, int32_t last, const RunFormat& format) {
    change(first, last, [&](RunFormat& run) {
        int32_t size = format.size > 0 ? format.size : run.size;
        run = format;
        run.size = size;
    });
}

void xlsSegmentList::setSize(int32_t first, int32_t last, int32_t size, bool usesDefault, bool autoFlag) {
    usesDefault |= first <= 0 && last >= m_lastIndex;
    // The default comes first, since it changes lines across the axis; the range then gets its own
    // values. Hiding leaves the default alone, and a negative size changes the flags but not the
    // size.
    if (usesDefault && size > 0) setDefault(size, autoFlag);
    change(first, last, [&](RunFormat& run) {
        if (size > 0) run.size = size;
        run.hidden = size == 0;
        run.usesDefault = usesDefault;
        run.autoFlag = autoFlag;
    });
}

void xlsSegmentList::setHidden(int32_t first, int32_t last, bool hidden) {
    change(first, last, [&](RunFormat& run) {
        run.hidden = hidden;
        // A line shown again with a stored size of 0 would still take no space, so it gets the
        // default.
        if (hidden || run.size > 0) return;
        run.size = m_defaultSize;
        run.usesDefault = true;
        run.autoFlag = m_autoFlag;
    });
}

void xlsSegmentList::setXF(int32_t first, int32_t last, XFIndex xf) {
    change(first, last, [&](RunFormat& run) { run.xf = xf; });
}

void xlsSegmentList::mapXF(int32_t first, int32_t last, const std::function<XFIndex(XFIndex)>& mapper) {
    change(first, last, [&](RunFormat& run) { run.xf = mapper(run.xf); });
}

void xlsSegmentList::copyRuns(int32_t first, int32_t count, const xlsSegmentList& source, int32_t sourceFirst,
                              int32_t sourceCount, const std::function<XFIndex(XFIndex)>& mapper) {
    std::vector<xlsSegment> pattern = source.slice(sourceFirst, sourceFirst + sourceCount - 1);
    if (pattern.empty() || first < 0) return;
    for (xlsSegment& run : pattern) run.xf = mapper ? mapper(run.xf) : run.xf;

    int32_t last = std::min(first + count - 1, m_lastIndex);
    std::vector<xlsSegment> runs;
    for (size_t i = 0; first <= last; first = runs.back().lastIndex + 1, ++i) {
        const xlsSegment& run = pattern[i % pattern.size()];
        AppendRun(runs, {run, first, std::min(first + run.count() - 1, last)});
    }
    replace(std::move(runs));
}

void xlsSegmentList::moveRuns(int32_t to, int32_t from, int32_t count) {
    // Read after the old place is cleared, so that the two places may overlap.
    xlsSegmentList before = *this;
    setRange(from, from + count - 1, defaultFormat());
    copyRuns(to, std::min(count, m_lastIndex + 1 - from), before, from, count);
}

}  // namespace kx::sheet
