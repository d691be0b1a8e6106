// The file of a workbook, read by a reader that passes over some kinds of content.
#pragma once

#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

class PartialWorkbookSource : public WorkbookSource {
public:
    // What has been read so far has macros, controls, conditional formats, data validation, tables or the
    // like, which the workbook lacks. Never save over that file.
    bool hasSkippedContent = false;
    // Of a protected package; a saved one gets it again.
    std::u16string password;
};

}  // namespace kx::sheet
