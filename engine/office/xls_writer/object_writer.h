// The drawing objects without which an XLS file cannot have comments or a filter: the boxes of the one and
// the buttons of the other. Each is a shape of [MS-ODRAW] followed by its Obj record.
#pragma once

#include <vector>

#include "engine/office/xls_writer/record_writer.h"
#include "engine/sheet/model/sheet.h"

namespace kx::xls {

// One for each of its columns that the format has.
int32_t FilterButtonCountOf(const sheet::xlsAutoFilter& filter);

class ObjectWriter {
public:
    void writeSheet(BiffRecordWriter& records, const sheet::xlsSheet& sheet);
    // After all sheets: which of them has which shape ids.
    void writeDrawingGroup(BiffRecordWriter& records) const;

private:
    // Shape ids are handed out in clusters, each to one drawing.
    struct Cluster {
        uint32_t drawing;
        uint32_t idsUsed;
    };
    uint32_t nextShapeId();

    std::vector<Cluster> m_clusters;
    uint32_t m_drawingCount = 0;
};

}  // namespace kx::xls
