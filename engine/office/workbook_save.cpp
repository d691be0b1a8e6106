/*
 * Writes a workbook as XLS, XLSX or text and keeps track of whether something would be lost.
 * Saving to a path starts with PrepareSave, which recalculates and throws if the target is the
 * workbook's own file and that file holds more than was read. With another target WorkbookSave
 * still writes and reports the loss by returning false, while WorkbookReplace throws for it.
 */
#include "engine/office/workbook_save.h"

#include "engine/api/protocol/app_codes.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/file_versions.h"
#include "engine/common/text/utf8.h"
#include "engine/office/xls_writer/xls_writer.h"
#include "engine/ooxml/package/whole_package.h"
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"
#include "engine/ooxml/xlsx_writer/xlsx_writer.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"

namespace kx {

using namespace sheet;

namespace {

bool FileHoldsMore(const xlsWorkbook& workbook) {
    if (IsReadInPart(workbook) || IsDocumentOverwritten()) return true;
    // The cast gives null for a workbook that does not come from an XLSX package, and then there
    // is no package to check.
    const auto* file = dynamic_cast<const xlsx::XlsxWorkbook*>(workbook.source());
    return file && !IsWhole(*file->package);
}

bool LosesContentOfItsFormat(const xlsWorkbook& workbook, WorkbookFormat format) {
    const auto* source = dynamic_cast<const PartialWorkbookSource*>(workbook.source());
    const bool isXlsx = workbook.origin() == xlsWorkbook::Origin::xlsx;
    // Such content counts as lost only when the format changes: from XLS to XLSX it does, from XLS
    // to XLS it does not.
    return source && source->hasContentOfItsFormat && isXlsx != (format == WorkbookFormat::xlsx);
}

[[noreturn]] void RefuseLoss(int32_t code = kErrorCannotWriteFile) {
    throw EngineError(code, "the file holds content that was not read");
}

// False when the workbook's file holds more than the workbook.
bool PrepareSave(xlsWorkbook& workbook, const Utf8Text& target) {
    workbook.recalculateForSave();
    const bool isWhole = !FileHoldsMore(workbook);
    if (!isWhole && IsFileOf(workbook, target))
        RefuseLoss(IsDocumentOverwritten() ? kErrorCannotWriteFile : kErrorReadInPart);
    return isWhole;
}

}  // namespace

bool WorkbookSave(xlsWorkbook& workbook, const Utf8Text& target, WorkbookFormat format) {
    const bool isWhole = PrepareSave(workbook, target);
    const auto save = format == WorkbookFormat::xls ? xls::XlsFileSave : xlsx::XlsxFileSave;
    // The save comes first in the condition, so the file is written even if the workbook is not
    // whole. IsDocumentOverwritten is asked again because its answer may have changed since
    // PrepareSave.
    return save(workbook, target) && isWhole && !IsDocumentOverwritten() &&
           !LosesContentOfItsFormat(workbook, format);
}

void WorkbookReplace(xlsWorkbook& workbook, CStream& target) {
    const auto write =
        workbook.origin() == xlsWorkbook::Origin::xlsx ? xlsx::XlsxFileWrite : xls::XlsFileWrite;
    // The check comes after the writing, so the stream may already hold data when this throws.
    if (!write(workbook, target) || FileHoldsMore(workbook)) RefuseLoss();
}

void SaveSheetAsText(xlsSheet& sheet, const Utf8Text& target, bool raw) {
    // The result is not needed here; the call serves to recalculate and to protect the workbook's
    // own file.
    PrepareSave(sheet.workbook(), target);
    const std::string text =
        Utf16ToUtf8(getRangeText(sheet, xlsCellRange::wholeSheet(), {.raw = raw, .lineEnd = u"\r\n"}));
    // The text is complete before the replacement begins, so a failure while building it does not
    // touch the target.
    FileReplacement replacement(target);
    replacement.file().write(text.data(), text.size());
    replacement.commit();
}

}  // namespace kx
