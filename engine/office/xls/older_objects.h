// Reads the drawing objects of the older version, which does not use OfficeArt: their data is in the Obj
// record and the record after it.
#pragma once

#include "engine/office/xls/record_stream.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::xls {

// Reads eight numbers from the first column on, which are the same in both versions.
sheet::xlsClientAnchor ReadClientAnchor(ByteReader& bytes);
// Sets the alignment and rotation of a text.
void decodeTextAlign(sheet::ShapeText& text, uint16_t options, uint16_t rotation);
// [MS-XLS] 2.5.272 TxORuns.
void ReadTextRuns(ByteReader bytes, sheet::ShapeText& text);

// Whether the current Obj record is of the older form, which some programs write into files of the newer
// version.
bool IsOlderObject(const BiffRecordStream& records);

struct OlderObject {
    sheet::ObjectType type = sheet::ObjectType::group;
    sheet::ShapeAnchor anchor;
    // Null for groups, whose members are read separately, for charts, and for unsupported objects.
    std::unique_ptr<sheet::xlsShapeBase> shape;
};
// Reads from the start of the record. Throws DamagedData if it is too short.
OlderObject ReadOlderObject(BiffRecordStream& records, sheet::xlsSheet& sheet);

}  // namespace kx::xls
