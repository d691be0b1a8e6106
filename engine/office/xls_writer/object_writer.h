// Writes the drawings of the sheets: drawing objects, the boxes of comments and the buttons of a filter. Each
// is a shape of [MS-ODRAW] followed by its Obj record, and by a TxO record if it has text.
#pragma once

#include <vector>

#include "engine/common/stream/file.h"
#include "engine/office/art/blip_store_writer.h"
#include "engine/office/xls_writer/record_writer.h"
#include "engine/office/xls_writer/source/source_shapes.h"
#include "engine/sheet/model/sheet.h"

namespace kx::xls {

struct SaveState;

// The number of filter buttons: one for each column of the filter that the format supports.
int32_t FilterButtonCountOf(const sheet::xlsAutoFilter& filter);

class ObjectWriter {
public:
    // Continues the shape ids and drawing numbers of the workbook's original file.
    explicit ObjectWriter(SaveState& save);

    void writeSheet(BiffRecordWriter& records, const sheet::xlsSheet& sheet);
    // To be called after all sheets: writes the allocation of shape ids, and the pictures.
    void writeDrawingGroup(BiffRecordWriter& records);

private:
    class SheetDrawing;
    // Shape ids are allocated in clusters, each for one drawing.
    struct Cluster {
        uint32_t drawing;
        uint32_t idsUsed;
    };
    uint32_t nextShapeId();
    uint32_t copyPicture(uint32_t number);
    void writeBlipStore(CStream& out);

    SaveState& m_save;
    std::vector<Cluster> m_clusters;
    uint32_t m_drawing = 0;
    uint32_t m_lastDrawing = 0;
    uint32_t m_drawingCount = 0;
    uint32_t m_shapeCount = 0;
    CFile m_blips = CFile::temporary();
    art::BlipStoreWriter m_pictures{m_blips};
};

}  // namespace kx::xls
