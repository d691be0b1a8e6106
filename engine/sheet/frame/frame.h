// The open workbook with its view. The viewer stores the frame as the document's reader
// (EngineContext::reader): each sheet with a tab is a page, loaded from the file when it is first shown or
// while the engine is idle.
#pragma once

#include <functional>
#include <memory>

#include "engine/common/filter_menu.h"
#include "engine/office/storage/file_copy.h"
#include "engine/office/workbook_save.h"
#include "engine/sheet/edit/auto_sum.h"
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

// The result of a command: one of these, or the code of an EngineError.
enum CommandStatus : int32_t {
    kNothingDone = 0,
    kDone = 1,
    kSavedInPart = 16,  // the file is written, but not with all contents
    kEntryHasBegun = 17,
    kStillReading = 32,  // retry when all sheets are loaded
    kSheetIsProtected = -5,
    kNothingToSave = -19,
    kEntryStaysOpen = -20,  // it was refused
};

class xlsFrame final : public DocumentReader {
public:
    // A cell, and its text as it is edited.
    struct CellEntry {
        const xlsSheet* sheet = nullptr;
        CellPosition cell;
        RefString text;
        friend bool operator==(const CellEntry&, const CellEntry&) = default;
    };
    // The position of the current search, and what it has replaced one by one.
    struct Search {
        int32_t firstTab = -1;  // -1 while none runs
        CellPosition firstMatch;
        std::pair<int32_t, CellPosition> last{-1, {}};  // tab and cell of the last match that was shown
        RefString text;
        RefString replacement;
        std::vector<CellEntry> replaced;
    };
    // What the last AutoSum has written for a selection of several cells.
    struct TotalsOfSelection {
        const xlsSheet* sheet = nullptr;
        AutoSumPlan plan;
    };

    // `file` is that of no file for a new workbook.
    xlsFrame(std::unique_ptr<xlsWorkbook> workbook, FileVersion file);
    ~xlsFrame() override;

    xlsWorkbook& getWorkbook() const { return *m_workbook; }
    SheetView& view() { return m_view; }
    xlsSheet& getActiveSheet() const { return m_view.getActiveSheet(); }
    xlsSelection& selection() const { return getActiveSheet().window.selection(); }
    // With all of the merged blocks that they meet, as they are shown. Empty while no selected cells are
    // shown: on the tab of a chart, and while objects are selected.
    std::vector<xlsCellRange> selectedRanges() const;
    // Shows another sheet on a user action: commits an open entry, unless it is selecting cells for its
    // formula.
    void showSheet(xlsSheet& sheet);
    // When the window has got smaller, for a keyboard for example, the active cell or object is in view.
    void resizeView(VxPoint size, int32_t dpi);
    // Keeps the cell of an open entry visible.
    void applyZoom(int32_t zoom, VxPoint focus = {});
    int64_t revision() const { return m_revision; }

    // ---- User input (sheet/input)
    SheetPointer pointer{*this};
    xlsSheetController controller{*this};
    xlsNameBoxView nameBox;
    VxFilterMenus filterMenus;    // of the active sheet
    bool editWasPainted = false;  // the last painted view had an open entry
    SheetClipboard clipboard;
    std::optional<xlsCellRange> sortRange;
    Search search;
    TotalsOfSelection lastTotals;
    bool isShiftHeld = false;  // in the last request
    void resetFind() { search = {}; }
    // Cancels a gesture and commits an open entry. Returns whether no entry is open afterwards.
    bool finishCellEdit();

    // ---- Tabs count from 0
    int32_t getTabCount() const;
    int32_t getActiveTab() const;
    // Null for an invalid tab.
    xlsSheet* getSheetOfTab(int32_t tab) const;

    // ---- Changes. The commands are in commands.h.
    xlsSUndoManager history;
    // False while the user previews formats in the app: these changes are undone together with the previous
    // step.
    bool recordsSteps = true;
    // Nothing can be changed or selected for a change; the app turns this on and off.
    bool isViewOnly = false;
    // The sheets that an edit applies to: the active one, and those selected with it.
    xlsSheetGroup getSheetGroup() const { return selectedSheetsOf(*m_workbook); }
    // All count as protected while the workbook is only viewed.
    bool isAnySelectedSheetProtected() const;
    // Must be called after the history has added, undone or redone a step.
    void noteStep() { ++m_revision, m_content.lastStep = history.lastStepId(); }
    // Must be called after a change that cannot be undone.
    void noteChange() { noteStep(), ++m_content.lastingChanges; }
    // The same as noteStep for a step that only set the content of this cell of the active sheet.
    void noteEntry(CellPosition cell);
    // Records one undo step. `apply` must register what it will change in the edit, and returns a
    // CommandStatus; if that is below kDone, or on an exception, all changes are rolled back. It is
    // called again after it has run out of memory.
    using Change = std::function<int32_t(xlsSSUndoableEdit&)>;
    int32_t record(const Change& apply);
    // Does what a change calls for, at the cost of older steps while memory runs out.
    void followUp(const std::function<void()>& work);
    // The same, but refused if a selected sheet is protected.
    int32_t change(const Change& apply);
    // The same for each selected range on each sheet of the group.
    using RangeChange = std::function<void(xlsSheet&, const xlsCellRange&, xlsSSUndoableEdit&)>;
    int32_t changeSelection(const RangeChange& apply);

    // ---- Saving
    const std::string& path() const { return m_file.path(); }
    // False if undo or redo has restored the saved content. An open entry belongs to it.
    bool isModified() const { return m_content != m_savedContent || openEntry() != m_savedEntry; }
    // An empty path means the workbook's own file. That one stays as it is if another program has changed it
    // and the workbook is not modified. The format is determined by the extension, but a workbook saved to
    // its own file keeps its format, and one saved without an extension that is known gets that of its
    // format. All sheets must have been loaded. After kSavedInPart the workbook keeps its old path and still
    // counts as modified.
    int32_t save(const std::string& path, bool isTemporary = false);

    int32_t pageCount() override { return getTabCount(); }
    std::unique_ptr<MemoPage> readPage(int32_t page, MemoObject& document) override;
    bool isComplete() override { return m_workbook->allSheetsLoaded(); }
    bool readOn(int32_t page) override;
    bool makeRoom() override;
    bool isReadInPart() override;

private:
    // Caches the used range, because computing it needs every row, which is too slow after each entry.
    struct KnownExtent {
        const xlsSheet* sheet = nullptr;
        int64_t revision = 0;
        xlsCellRange cells;
    };

    // Identifies a state of the contents: equal values mean equal contents.
    struct Content {
        uint64_t lastStep = 0;
        int64_t lastingChanges = 0;
        friend bool operator==(const Content&, const Content&) = default;
    };

    CellEntry openEntry() const;  // that of no sheet without changes
    void loadSheet(xlsSheet& sheet);
    bool dropSteps();
    // While memory runs out, drops what pictures take for the screen, then steps of the history, and does the
    // work again.
    template <typename Work>
    int32_t ratherThanHistory(Work work);
    void limitHistory();

    std::unique_ptr<xlsWorkbook> m_workbook;
    SheetView m_view;
    FileVersion m_file;
    WorkbookFormat m_format;
    int64_t m_revision = 0;
    Content m_content;
    Content m_savedContent;
    CellEntry m_savedEntry;
    KnownExtent m_extent;
};

// The frame of the open document; null if that is no workbook.
xlsFrame* GetSheetFrame();

}  // namespace kx::sheet
