// Any text as what another program has put on the clipboard, as what is typed, and as what is replaced. Undo
// leaves no cell behind.
#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/cell_entry.h"
#include "engine/sheet/edit/find_replace.h"
#include "engine/sheet/frame/commands.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace kx::sheet;
    auto workbook = std::make_unique<xlsWorkbook>();
    workbook->setupDefaults();
    xlsFrame frame(std::move(workbook), FileVersion());
    const std::string text(reinterpret_cast<const char*>(data), size);
    const kx::RefString line = kx::Utf8ToRefString(text.substr(0, text.find('\n')));

    paste(frame, text, CopyMode::everything);
    frame.change([&](xlsSSUndoableEdit& edit) {
        enterCellText(frame.getActiveSheet(), {1, 0}, line.view(), edit);
        xlsFindContext(kx::RefString(line.view().substr(0, 3)), {.inEntries = true})
            .replaceAll(frame.getActiveSheet(), "1", edit);
        return kDone;
    });
    fillCells(frame, {0, 0, 1, 1}, {2, 0, 5, 1}, false);
    toggleAutoFilter(frame);
    sendFilterCommand(frame, {0, true, "Descending"});

    while (frame.history.editToUndo()) undo(frame);
    if (!frame.getActiveSheet().cells.isBlockEmpty(xlsCellRange::wholeSheet())) __builtin_trap();
    return 0;
}
