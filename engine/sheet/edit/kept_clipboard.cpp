#include "engine/sheet/edit/kept_clipboard.h"

#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

constexpr size_t kMostCells = 1 << 16;

struct Kept {
    std::unique_ptr<xlsWorkbook> workbook;
    SheetClipboard clipboard;  // destroyed before the workbook
};

std::unique_ptr<const Kept>& Stored() {
    static auto& kept = *new std::unique_ptr<const Kept>;  // never destroyed: the heap may end before
    return kept;
}

}  // namespace

void KeepClipboard(const SheetClipboard& clipboard, const xlsSheet& sheet) {
    if (clipboard.isEmpty()) return;
    ForgetKeptClipboard();
    if (clipboard.cellCount() > kMostCells) return;
    auto kept = std::make_unique<Kept>();
    kept->workbook = std::make_unique<xlsWorkbook>(sheet.workbook().origin());
    kept->workbook->setupDefaults();
    xlsSheet& home = *kept->workbook->getSheet(0);
    home.setName(RefString(u"\x01"));  // which no formula refers to
    kept->clipboard = clipboard.convertedFor(home, sheet);
    Stored() = std::move(kept);
}

const SheetClipboard* KeptClipboard() { return Stored() ? &Stored()->clipboard : nullptr; }

SheetClipboard KeptClipboardFor(xlsSheet& sheet) {
    return Stored()->clipboard.convertedFor(sheet, *Stored()->workbook->getSheet(0));
}

void ForgetKeptClipboard() { Stored().reset(); }

}  // namespace kx::sheet
