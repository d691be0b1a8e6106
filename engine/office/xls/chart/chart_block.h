// A record of a chart substream with the records between the Begin and End after it. A missing record is an
// empty block, and a field beyond the end of a record is 0, since records of the older version are shorter.
#pragma once

#include <ranges>
#include <vector>

#include "engine/office/xls/chart/chart_records.h"
#include "engine/office/xls/record_stream.h"

namespace kx::xls {

struct ChartBlock {
    ChartRecordId id = ChartRecordId::None;
    std::vector<uint8_t> bytes;
    std::vector<ChartBlock> children;

    // Reads from after the BOF to the EOF.
    static ChartBlock readSubstream(BiffRecordStream& records);

    explicit operator bool() const { return id != ChartRecordId::None; }
    // The first child of that kind, or an empty block.
    const ChartBlock& operator[](ChartRecordId child) const;
    auto all(ChartRecordId child) const {
        return children | std::views::filter([child](const ChartBlock& each) { return each.id == child; });
    }
    // The children after this one, up to the next one of its kind: the formats of an AxisLine, the cells of
    // an SIIndex.
    std::span<const ChartBlock> behind(const ChartBlock& child) const;
    bool containsAnywhere(ChartRecordId wanted) const;
    // A setting in the CrtMlFrt records among the children.
    std::optional<double> tokenValue(chart_codes::TokenTag wanted) const;

    // ---- Fields, by their offsets
    uint8_t u8(size_t at) const { return has(at, 1) ? from(at).u8() : 0; }
    uint16_t u16(size_t at) const { return has(at, 2) ? from(at).u16() : 0; }
    int16_t i16(size_t at) const { return static_cast<int16_t>(u16(at)); }
    int32_t i32(size_t at) const { return has(at, 4) ? from(at).i32() : 0; }
    // 0 if it is not a finite number.
    double f64(size_t at) const;
    bool bit(size_t at, int32_t index) const { return u16(at) >> index & 1; }
    // A text of `count` characters. The count is stored before `at`.
    RefString text(size_t at, size_t count, const BiffRecordStream& records) const;
    bool has(size_t at, size_t size) const { return at + size <= bytes.size(); }
    std::span<const uint8_t> rest(size_t at) const {
        return std::span(bytes).subspan(std::min(at, bytes.size()));
    }

private:
    ByteReader from(size_t at) const { return ByteReader(rest(at)); }
};

const ChartBlock& FindRecord(std::span<const ChartBlock> blocks, ChartRecordId wanted);

}  // namespace kx::xls
