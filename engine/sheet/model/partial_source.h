// The source file of a workbook whose reader skips some kinds of content.
#pragma once

#include <filesystem>

#include "engine/common/text/utf8.h"
#include "engine/common/text/utf8_text.h"
#include "engine/office/storage/document_properties.h"
#include "engine/sheet/model/source_cells.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

class PartialWorkbookSource : public WorkbookSource {
public:
    explicit PartialWorkbookSource(xlsWorkbook& workbook) : cells(workbook) {}

    SourceCells cells;
    // The file has content that a save would lose, in the parts read so far. Never overwrite such a file.
    bool hasSkippedContent = false;
    // It has some that only a save in the same format takes over: controls, macros, pivot tables.
    bool hasContentOfItsFormat = false;
    // The password of a protected package. The workbook must be saved with it again.
    std::u16string password;

    // Title, author and the like, for saving in another format.
    virtual DocumentProperties properties() const = 0;
    // A save takes over for the copy what the workbook has no place for, if the format allows that.
    virtual void sheetWasCopied(const xlsSheet& /*original*/, xlsSheet& /*copy*/) {}
};

// The file holds more than the workbook, which is known only once all sheets are loaded.
inline bool IsReadInPart(const xlsWorkbook& workbook) {
    const auto* source = dynamic_cast<const PartialWorkbookSource*>(workbook.source());
    return workbook.wasCutOnReading || (source && source->hasSkippedContent);
}

// Whether the sheet, or the one that it is a copy of, was read from the workbook's file.
inline bool IsOfFile(const xlsSheet& sheet) {
    const auto* source = dynamic_cast<const PartialWorkbookSource*>(sheet.workbook().source());
    return source && source->cells.find(sheet);
}

inline bool IsFileOf(const xlsWorkbook& workbook, const Utf8Text& path) {
    std::error_code missing;
    return std::filesystem::equivalent(Utf16ToUtf8(workbook.name()), path.str(), missing);
}

}  // namespace kx::sheet
