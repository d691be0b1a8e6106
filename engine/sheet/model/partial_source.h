// The file of a workbook, read by a reader that passes over some kinds of content.
#pragma once

#include <filesystem>

#include "engine/common/text/utf8.h"
#include "engine/common/text/utf8_text.h"
#include "engine/office/storage/document_properties.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

class PartialWorkbookSource : public WorkbookSource {
public:
    // What has been read so far has content that no save would keep. Never save over that file.
    bool hasSkippedContent = false;
    // Of a protected package; a saved one gets it again.
    std::u16string password;

    // What the file says of itself, for a save in another format.
    virtual DocumentProperties properties() const = 0;
    // A save takes over for the copy what the workbook has no place for, if the format allows that.
    virtual void sheetWasCopied(const xlsSheet& /*original*/, xlsSheet& /*copy*/) {}
};

inline bool IsFileOf(const xlsWorkbook& workbook, const Utf8Text& path) {
    std::error_code missing;
    return std::filesystem::equivalent(Utf16ToUtf8(workbook.name()), path.str(), missing);
}

}  // namespace kx::sheet
