// The drawings of the sheets: their drawing objects, the boxes of comments and the buttons of a filter. Each
// is a shape of [MS-ODRAW] followed by its Obj record, and by a TxO record where it has text.
#pragma once

#include <vector>

#include "engine/office/art/blip_store_writer.h"
#include "engine/office/xls_writer/record_writer.h"
#include "engine/sheet/model/sheet.h"

namespace kx::xls {

struct SaveState;

// One for each of its columns that the format has.
int32_t FilterButtonCountOf(const sheet::xlsAutoFilter& filter);

class ObjectWriter {
public:
    explicit ObjectWriter(SaveState& save) : m_save(save) {}

    void writeSheet(BiffRecordWriter& records, const sheet::xlsSheet& sheet);
    // After all sheets: which of them has which shape ids, and their pictures.
    void writeDrawingGroup(BiffRecordWriter& records);

private:
    class SheetDrawing;
    // Shape ids are handed out in clusters, each to one drawing.
    struct Cluster {
        uint32_t drawing;
        uint32_t idsUsed;
    };
    uint32_t nextShapeId();
    void writeBlipStore(CStream& out);

    SaveState& m_save;
    std::vector<Cluster> m_clusters;
    uint32_t m_drawingCount = 0;
    CMemStream m_blips;
    art::BlipStoreWriter m_pictures{m_blips};
};

}  // namespace kx::xls
