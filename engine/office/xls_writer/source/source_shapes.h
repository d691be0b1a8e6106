// The drawing of a sheet in the original XLS file, divided into its top-level shapes and groups. Unchanged
// ones are copied to the saved file, including content that the workbook does not support, such as form
// controls, embedded objects, macros and links.
#pragma once

#include <algorithm>
#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "engine/office/xls/list_purpose.h"
#include "engine/office/xls_writer/source/kept_records.h"
#include "engine/office/xls_writer/source/source_formula.h"
#include "engine/sheet/layout/anchor.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::xls {

// The number of shape ids in a cluster, which belongs to one drawing.
constexpr uint32_t kIdsPerCluster = 1024;

class SourceShape {
public:
    // Records of the workbook stream, and their position among the shape's own bytes.
    struct Insertion {
        size_t position;
        std::vector<RawRecord> records;
    };

    // `art` is an OfficeArtSpContainer, or an OfficeArtSpgrContainer with all members of the group. Throws
    // DamagedData.
    SourceShape(std::span<const uint8_t> art, std::vector<Insertion> insertions);

    std::span<const uint8_t> art() const { return m_art; }
    const std::vector<Insertion>& insertions() const { return m_insertions; }

    // Its shape id, and those of all shapes in the group.
    uint32_t id() const { return m_ids.front(); }
    const std::vector<uint32_t>& allIds() const { return m_ids; }

    // The data of the Obj records ([MS-XLS] 2.4.181). For a group, the first one is its own.
    struct Object {
        sheet::ObjectType type;
        uint16_t id;
        bool isMadeByApplication;
        ListPurpose list;
    };
    std::vector<Object> objects() const;
    // The text of the first TxO record.
    std::u16string text() const;

    // Nothing for a shape without an anchor.
    std::optional<sheet::xlsClientAnchor> anchor() const;
    void setAnchor(const sheet::xlsClientAnchor& anchor);
    // Whether it keeps its position when its cells move.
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
    std::vector<size_t> m_properties;  // the positions of all properties, in all property tables
    size_t m_corners = 0;              // the position of the anchor's corners; 0 for none
};

// Reads from after the BOF record up to and including the EOF record.
std::vector<RawRecord> ReadRawSubstream(BiffRecordStream& records);
// Updates the formulas in a record of an object or a chart. Throws DamagedData.
void UpdateFormulas(RawRecord& record, const SourceFormulas& formulas, const sheet::SourceSheet& sheet);

struct SourceShapes {
    SourceShapes() = default;
    // Reads from after the BOF record of the sheet to its EOF. Throws DamagedData.
    explicit SourceShapes(BiffRecordStream& sheet);

    uint32_t drawing = 0;  // its number in the file; 0 where there is none
    std::vector<SourceShape> shapes;
    std::vector<uint8_t> connections;  // the OfficeArtSolverContainer
};

}  // namespace kx::xls
