// The file of a workbook, read by a reader that passes over some kinds of content.
#pragma once

#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

class PartialWorkbookSource : public WorkbookSource {
public:
    // A sheet read so far has pictures, shapes, charts, conditional formats, data validation or tables that
    // the workbook lacks. Never save over that file.
    bool hasSkippedContent = false;
};

}  // namespace kx::sheet
