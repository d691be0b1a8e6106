#include "engine/jni/java_record.h"

namespace kx {

SheetRange ReadRange(const JavaRecord& r) {
    const auto number = [&](const char* field) { return r.get<int32_t>(field); };
    return {{number("nRow1"), number("nCol1"), number("nRow2"), number("nCol2")},
            {number("nLeft"), number("nTop"), number("nRight"), number("nBottom")}};
}

void WriteRange(const JavaRecord& r, const SheetRange& range) {
    r.set("nRow1", range.cells.row1);
    r.set("nCol1", range.cells.column1);
    r.set("nRow2", range.cells.row2);
    r.set("nCol2", range.cells.column2);
    r.set("nLeft", range.place.left);
    r.set("nTop", range.place.top);
    r.set("nRight", range.place.right);
    r.set("nBottom", range.place.bottom);
}

BookclipEvent ReadBookClip(const JavaRecord& record) {
    return {.name = record.get<std::string>("szClipName"), .path = record.get<std::string>("szFilePath")};
}

}  // namespace kx
