// The drawing objects of the older version, which knows no OfficeArt: all that is said of one is in its
// Obj record, and in the record behind that.
#pragma once

#include "engine/office/xls/record_stream.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::xls {

// From the first column on; both versions have these eight numbers.
sheet::xlsClientAnchor ReadClientAnchor(ByteReader& bytes);
// From the options and the rotation of a text.
void decodeTextAlign(sheet::ShapeText& text, uint16_t options, uint16_t rotation);
// [MS-XLS] 2.5.272 TxORuns.
void ReadTextRuns(ByteReader bytes, sheet::ShapeText& text);

struct OlderObject {
    sheet::ObjectType type = sheet::ObjectType::group;
    sheet::ShapeAnchor anchor;
    // Null for groups, whose members stand for themselves, for charts, and for what cannot be read.
    std::unique_ptr<sheet::xlsShapeBase> shape;
};
// From the start of the record. Throws DamagedData where it ends early.
OlderObject ReadOlderObject(BiffRecordStream& records, sheet::xlsSheet& sheet);

}  // namespace kx::xls
