// The drawing of a sheet in the XLS file, taken apart into its outermost shapes and groups: those that nobody
// has changed since are saved as they are, and with them what the workbook has no place for, such as form
// controls, embedded objects, macros and links.
#pragma once

#include <algorithm>
#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "engine/office/xls_writer/source/kept_records.h"
#include "engine/office/xls_writer/source/source_formula.h"
#include "engine/sheet/layout/anchor.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::xls {

// Of shape ids: each cluster of them belongs to one drawing.
constexpr uint32_t kIdsPerCluster = 1024;

class SourceShape {
public:
    // Records of the workbook stream, and how much of the shape's own bytes comes before them.
    struct Insertion {
        size_t position;
        std::vector<RawRecord> records;
    };

    // `art` is an OfficeArtSpContainer, or an OfficeArtSpgrContainer with all that the group holds. Throws
    // DamagedData.
    SourceShape(std::span<const uint8_t> art, std::vector<Insertion> insertions);

    std::span<const uint8_t> art() const { return m_art; }
    const std::vector<Insertion>& insertions() const { return m_insertions; }

    // By which the drawing knows it; and those of all that lie in the group.
    uint32_t id() const { return m_ids.front(); }
    const std::vector<uint32_t>& allIds() const { return m_ids; }

    // Of the Obj records ([MS-XLS] 2.4.181): those of a group begin with its own.
    struct Object {
        sheet::ObjectType type;
        uint16_t id;
        bool isMadeByApplication;
    };
    std::vector<Object> objects() const;
    // Of the first TxO record.
    std::u16string text() const;

    // Nothing for a shape without a place.
    std::optional<sheet::xlsClientAnchor> anchor() const;
    void setAnchor(const sheet::xlsClientAnchor& anchor);
    // It stays where it is, whatever its cells do.
    bool isFree() const { return m_corners > 0 && Bit(m_art[m_corners - sizeof(uint16_t)], 0); }
    // Throws DamagedData.
    void updateFormulas(const SourceFormulas& formulas, const sheet::SourceSheet& sheet);
    // Pictures count from 1.
    void renumberPictures(const std::function<uint32_t(uint32_t)>& newNumberOf);
    void addColorsTo(std::set<sheet::ColorValue>& colors) const;

private:
    void readArt(ByteReader records, size_t start, int depth);

    std::vector<uint8_t> m_art;
    std::vector<Insertion> m_insertions;
    std::vector<uint32_t> m_ids;
    std::vector<size_t> m_properties;  // where each begins, in all property tables
    size_t m_corners = 0;              // where those of the anchor are; 0 for none
};

// From behind the BOF record to the EOF record, which is the last.
std::vector<RawRecord> ReadRawSubstream(BiffRecordStream& records);
// In an object or a chart. Throws DamagedData.
void UpdateFormulas(RawRecord& record, const SourceFormulas& formulas, const sheet::SourceSheet& sheet);

struct SourceShapes {
    SourceShapes() = default;
    // From behind the BOF record of the sheet to its EOF. Throws DamagedData.
    explicit SourceShapes(BiffRecordStream& sheet);

    uint32_t drawing = 0;  // its number in the file; 0 where there is none
    std::vector<SourceShape> shapes;
    std::vector<uint8_t> connections;  // the OfficeArtSolverContainer
};

}  // namespace kx::xls
