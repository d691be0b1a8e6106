// Sizes, formats and hidden flags of the rows or the columns of a sheet, kept as runs of equal neighbours.
// All sizes are twips. Ranges are inclusive, and cut to the axis.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "engine/sheet/style/xf.h"

namespace kx::sheet {

struct RunFormat {
    int32_t size = 0;  // kept while hidden
    XFIndex xf = kDefaultXF;
    bool usesDefault = true;  // the size follows the default of the list
    bool autoFlag = false;    // the height is fitted to the cells
    bool hidden = false;
    bool collapsed = false;
    uint8_t level = 0;  // in the outline

    int32_t shownSize() const { return hidden ? 0 : size; }
    friend bool operator==(const RunFormat&, const RunFormat&) = default;
};

struct xlsSegment : RunFormat {
    int32_t firstIndex = 0;
    int32_t lastIndex = 0;

    int32_t count() const { return lastIndex + 1 - firstIndex; }
};

class xlsSegmentList {
public:
    static constexpr int32_t kDefaultRowHeight = 300;
    static constexpr int32_t kDefaultColumnWidth = 1080;

    static xlsSegmentList forRows();
    static xlsSegmentList forColumns();
    // Resets the axis to a single run with this default size.
    void init(int32_t defaultSize, bool autoFlag);

    int32_t lastIndex() const { return m_lastIndex; }
    int32_t defaultSize() const { return m_defaultSize; }
    bool autoFlag() const { return m_autoFlag; }
    // The size of the headings before index 0.
    int32_t headerExtent() const { return m_headerExtent; }
    RunFormat defaultFormat() const { return {.size = m_defaultSize, .autoFlag = m_autoFlag}; }

    // They cover the axis without gaps, and no two neighbours are equal. Valid until the next change.
    std::span<const xlsSegment> segments() const { return m_segments; }
    // An index outside gives the nearest run.
    const xlsSegment& seek(int32_t index) const { return m_segments[positionOf(index)]; }
    // 0 while hidden.
    int32_t getSize(int32_t index) const { return seek(index).shownSize(); }
    bool hasHidden(int32_t first, int32_t last) const;
    // The shown sizes of all before this index, which may be one past the last.
    int64_t offsetOf(int32_t index) const;
    // The shown index that covers this offset; the last of the axis beyond its end.
    int32_t indexAt(int64_t offset) const;

    // An automatic default is kDefaultRowHeight, whatever the size.
    void setDefault(int32_t size, bool autoFlag);
    // A size of 0 or less keeps the size that is there.
    void setRange(int32_t first, int32_t last, const RunFormat& format);
    // A size of 0 hides. The whole axis, or `usesDefault`, also sets the default.
    void setSize(int32_t first, int32_t last, int32_t size, bool usesDefault = false, bool autoFlag = false);
    void setHidden(int32_t first, int32_t last, bool hidden);
    void setXF(int32_t first, int32_t last, XFIndex xf);
    void mapXF(int32_t first, int32_t last, const std::function<XFIndex(XFIndex)>& mapper);
    // Calls `change` once for each run's part in the range.
    void change(int32_t first, int32_t last, const std::function<void(RunFormat&)>& change);

    // A source that is shorter repeats. It may be this list, and overlap.
    void copyRuns(int32_t first, int32_t count, const xlsSegmentList& source, int32_t sourceFirst,
                  int32_t sourceCount, const std::function<XFIndex(XFIndex)>& mapper = nullptr);
    // The old place gets the default format.
    void moveRuns(int32_t to, int32_t from, int32_t count);

private:
    xlsSegmentList(int32_t lastIndex, int32_t defaultSize, int32_t headerExtent, bool autoFlag);
    size_t positionOf(int32_t index) const;
    std::vector<xlsSegment> slice(int32_t first, int32_t last) const;
    void replace(std::vector<xlsSegment> runs);
    const std::vector<int64_t>& offsets() const;

    int32_t m_lastIndex;
    int32_t m_defaultSize = 0;
    int32_t m_headerExtent;
    bool m_autoFlag = false;
    std::vector<xlsSegment> m_segments;
    mutable size_t m_cursor = 0;             // the last result: queries are mostly for neighbours
    mutable std::vector<int64_t> m_offsets;  // where each run starts, and the last ends; cut back by a change
};

}  // namespace kx::sheet
