/*
 * Chooses who prints a document by what is open. For text, an open PDF comes first, then a
 * workbook, then the edited document, and last the pages of objects.
 */
#include "tools/inspect/inspect.h"

#include "engine/api/state/globals.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/sheet/frame/frame.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/model/document.h"

namespace kx {

static std::string TextOfPdf() {
    std::string text;
    // Pages are numbered from 1, and their texts follow each other without a separator.
    for (int32_t page = 1; page <= Globals().document.pageCount; ++page) text += GetPdfPageText(page);
    return text;
}

std::string DocumentText(EngineContext& context) {
    if (IsPdfModuleOpen()) return TextOfPdf();
    if (const sheet::xlsFrame* frame = sheet::GetSheetFrame()) return TextOf(frame->getWorkbook());
    return context.isEdited() ? TextOf(TextView(context).document) : TextOfPages(context);
}

std::string DocumentDump(EngineContext& context) {
    if (const sheet::xlsFrame* frame = sheet::GetSheetFrame()) return DumpOf(frame->getWorkbook());
    // What is neither a workbook nor edited has no dump of its own and gives its text.
    return context.isEdited() ? DumpOf(TextView(context).document) : DocumentText(context);
}

}  // namespace kx
