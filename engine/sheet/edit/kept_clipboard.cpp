#include "engine/sheet/edit/kept_clipboard.h"

#include "engine/sheet/model/cells/stored_formula.h"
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

std::string& StoredText() {
    static auto& text = *new std::string;
    return text;
}

// Their definitions stay texts: most cells that they name are not there. Those that were copied are on
// `home`.
void CopyNames(const SheetClipboard& clipboard, const xlsWorkbook& from, int32_t owner,
               const xlsSheet& home) {
    const auto follow = [&](TextReference& reference) {
        const xlsSheet* sheet = reference.isElsewhere ? nullptr : from.findSheet(reference.sheet);
        if (sheet && clipboard.hasCells(*sheet, reference.cells.range)) reference.sheet = home.name().view();
    };
    for (int32_t index = 0; index < from.getNameCount(); ++index) {
        const xlsDefinedName& name = *from.getName(index);
        if (name.getSheet() != owner || name.builtInCode()) continue;
        xlsDefinedName& copy = home.workbook().appendName();
        copy.setNameText(name.getNameText());
        copy.formulaText = RewriteReferences(name.getFormulaText().view(), follow);
    }
}

}  // namespace

void KeepClipboard(const SheetClipboard& clipboard, const xlsSheet& sheet) {
    if (clipboard.isEmpty() || (clipboard.isConverted() && Stored())) return;
    ForgetKeptClipboard();
    if (clipboard.cellCount() > kMostCells) {
        StoredText() = clipboard.lastCopiedText();
        return;
    }
    auto kept = std::make_unique<Kept>();
    kept->workbook = std::make_unique<xlsWorkbook>(sheet.workbook().origin());
    kept->workbook->setupDefaults();
    kept->workbook->palette = sheet.workbook().palette;  // charts take the colours of its theme
    xlsSheet& home = *kept->workbook->getSheet(0);
    home.setName(RefString(u"\x01"));  // which no formula refers to
    // A name of this sheet comes before one of the workbook.
    for (const int32_t owner : {sheet.index() + 1, xlsDefinedName::kWholeWorkbook})
        CopyNames(clipboard, sheet.workbook(), owner, home);
    kept->clipboard = clipboard.convertedFor(home, sheet);
    Stored() = std::move(kept);
}

const SheetClipboard* KeptClipboard() { return Stored() ? &Stored()->clipboard : nullptr; }

SheetClipboard KeptClipboardFor(xlsSheet& sheet) {
    return Stored()->clipboard.convertedFor(sheet, *Stored()->workbook->getSheet(0));
}

const std::string& KeptText() { return StoredText(); }

void ForgetKeptClipboard() {
    Stored().reset();
    std::string().swap(StoredText());
}

}  // namespace kx::sheet
