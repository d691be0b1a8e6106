// The open workbook with its view. The viewer keeps the frame as the document's reader
// (EngineContext::reader): each sheet that has a tab is a page, read from the file when it is first shown or
// when the engine is idle.
#pragma once

#include <functional>
#include <memory>

#include "engine/common/filter_menu.h"
#include "engine/office/workbook_save.h"
#include "engine/sheet/edit/clipboard.h"
#include "engine/sheet/edit/sheet_group.h"
#include "engine/sheet/edit/undo_history.h"
#include "engine/sheet/input/edit_controller.h"
#include "engine/sheet/input/name_box.h"
#include "engine/sheet/input/pointer_input.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/view/sheet_view.h"
#include "engine/viewer/memo/document_reader.h"

namespace kx::sheet {

// What a command answers: one of these, or the code of an EngineError.
enum CommandStatus : int32_t {
    kNothingDone = 0,
    kDone = 1,
    kSavedInPart = 16,  // the file is written, but its format could not hold everything
    kEntryHasBegun = 17,
    kStillReading = 32,  // try again when all sheets are there
    kSheetIsProtected = -5,
    kNothingToSave = -19,
    kEntryStaysOpen = -20,  // it was refused
};

class xlsFrame final : public DocumentReader {
public:
    // Where the next search goes on.
    struct Search {
        int32_t firstTab = -1;  // -1 while none runs
        CellPosition firstMatch;
        RefString text;
    };

    // `path` is empty for a workbook that has no file yet.
    xlsFrame(std::unique_ptr<xlsWorkbook> workbook, std::string path);
    ~xlsFrame() override;

    xlsWorkbook& getWorkbook() const { return *m_workbook; }
    SheetView& view() { return m_view; }
    xlsSheet& getActiveSheet() const { return m_view.getActiveSheet(); }
    xlsSelection& selection() const { return getActiveSheet().window.selection(); }
    // None while objects are selected: the cells that were before are not to be seen then.
    std::span<const xlsCellRange> selectedRanges() const;
    // For the user: an open entry is committed, unless it points at cells of the other sheet.
    void showSheet(xlsSheet& sheet);
    // A window that shrinks, as for a keyboard, keeps the row of the active cell or object in view.
    void resizeView(VxPoint size, int32_t dpi);
    // Keeps the cell being typed into in view.
    void applyZoom(int32_t zoom, VxPoint focus = {});
    int64_t revision() const { return m_revision; }

    // ---- What the user is in the middle of (sheet/input)
    SheetPointer pointer{*this};
    xlsSheetController controller{*this};
    xlsNameBoxView nameBox;
    VxFilterMenus filterMenus;    // of the sheet that is shown
    bool editWasPainted = false;  // the last picture had an open entry
    SheetClipboard clipboard;
    std::optional<xlsCellRange> sortRange;
    Search search;
    bool isShiftHeld = false;  // with the last request
    void resetFind() { search = {}; }
    // Ends a gesture and commits an open entry. Whether none is open afterwards.
    bool finishCellEdit();

    // ---- Tabs count from 0
    int32_t getTabCount() const;
    int32_t getActiveTab() const;
    // Null outside.
    xlsSheet* getSheetOfTab(int32_t tab) const;

    // ---- Changes. The commands are in commands.h.
    xlsSUndoManager history;
    // Off while the app lets the user try formats out: the step before takes those back with it.
    bool recordsSteps = true;
    // The sheets that an edit applies to: the one that is shown, and those selected with it.
    xlsSheetGroup getSheetGroup() const { return selectedSheetsOf(*m_workbook); }
    bool isAnySelectedSheetProtected() const;
    // After the history has added, undone or redone a step.
    void noteStep() { ++m_revision, m_content.lastStep = history.lastStepId(); }
    // For a change that cannot be undone.
    void noteChange() { noteStep(), ++m_content.lastingChanges; }
    // After a step that has done no more than give this cell of the shown sheet a content.
    void noteEntry(CellPosition cell);
    // One step of the history. `apply` tells the record what it is about to change, and answers a
    // CommandStatus; below kDone, or after an exception, all of it is taken back.
    using Change = std::function<int32_t(xlsSSUndoableEdit&)>;
    int32_t record(const Change& apply);
    // The same, unless a sheet is protected.
    int32_t change(const Change& apply);
    // The same for each selected range on each sheet of the group.
    using RangeChange = std::function<void(xlsSheet&, const xlsCellRange&, xlsSSUndoableEdit&)>;
    int32_t changeSelection(const RangeChange& apply);

    // ---- Saving
    const std::string& path() const { return m_path; }
    // Not after undo or redo has brought back what the file has.
    bool isModified() const { return m_content != m_savedContent; }
    // To its own file when the path is empty. The extension picks the format, but a workbook that is saved
    // over its own file keeps the one it has, whatever the name. All sheets must have been read.
    // After kSavedInPart the workbook keeps its file and still counts as changed.
    int32_t save(const std::string& path, bool isTemporary = false);

    int32_t pageCount() override { return getTabCount(); }
    std::unique_ptr<MemoPage> readPage(int32_t page, MemoObject& document) override;
    bool isComplete() override { return m_workbook->allSheetsLoaded(); }
    bool readOn(int32_t page) override;

private:
    // Finding it takes a look at every row, which an entry is not to wait for.
    struct KnownExtent {
        const xlsSheet* sheet = nullptr;
        int64_t revision = 0;
        xlsCellRange cells;
    };

    // Two that are equal stand for the same cells.
    struct Content {
        uint64_t lastStep = 0;
        int64_t lastingChanges = 0;
        friend bool operator==(const Content&, const Content&) = default;
    };

    void loadSheet(xlsSheet& sheet);

    std::unique_ptr<xlsWorkbook> m_workbook;
    SheetView m_view;
    std::string m_path;
    WorkbookFormat m_format;
    int64_t m_revision = 0;
    Content m_content;
    Content m_savedContent;
    KnownExtent m_extent;
};

// Of the open document; null when that is no workbook.
xlsFrame* GetSheetFrame();

}  // namespace kx::sheet
