/*
 * Keeps an open workbook together with its view, selection, history and file, and leads changes,
 * reading and saving through them. A command reaches record through change, which tests
 * protection; record runs it with a new edit, takes a refused or failed change back, and keeps a
 * successful one as a step of the history. Changes and saves run inside ratherThanHistory, which
 * frees bitmaps or old steps and tries again when memory runs out. Sheets are read when they are
 * needed: the active one while the frame is built, the others for a page or one at a time by
 * readOn. The functions at the end make a frame for an existing file or for a new workbook.
 */
#include "engine/sheet/frame/frame.h"

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"
#include "engine/office/workbook_file.h"
#include "engine/sheet/frame/sheet_page.h"
#include "engine/sheet/frame/sheet_reader.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/shapes/blip_list.h"
#include "engine/sheet/shapes/shape_base.h"
#include "engine/sheet/view/sheet_painter.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/open/classify.h"
#include "engine/viewer/view/context.h"

namespace kx::sheet {

namespace {

constexpr size_t kSmallHistory = 128 << 10;  // to drop less of it would not help

// A damaged or too large sheet shows the part that could be read.
void ReadSheet(xlsWorkbook& workbook, const xlsSheet& sheet) {
    // The sheet must be loaded first, as the formulas may read its cells.
    workbook.ensureSheetLoaded(sheet.index());
    workbook.recalculateIfAutomatic();
}

// Makes the active sheet visible if all sheets of the workbook are hidden.
xlsSheet& RevealActiveSheet(xlsWorkbook& workbook) {
    // The stored index may name no sheet, and then the first one is taken. The workbook must have
    // at least one.
    xlsSheet* active = workbook.getSheet(workbook.window.activeSheet);
    xlsSheet& sheet = active ? *active : *workbook.sheets().front();
    sheet.visibility = SheetVisibility::visible;
    ReadSheet(workbook, sheet);
    return sheet;
}

// The nearest one, as the user may go there first. Null when all are loaded.
xlsSheet* NextUnloadedSheet(const xlsSheet& active) {
    xlsSheet* next = nullptr;
    const auto distanceOf = [&](const xlsSheet& sheet) { return std::abs(sheet.index() - active.index()); };
    for (const auto& sheet : active.workbook().sheets()) {
        // Of two sheets at the same distance the later one wins, because of the <=. With sheet 3
        // active and 2 and 4 not loaded, 4 is next.
        if (!sheet->isLoaded && (!next || distanceOf(*sheet) <= distanceOf(*next))) next = sheet.get();
    }
    return next;
}

void ScrollRowToMiddle(SheetView& view, int32_t row) {
    const xlsSheetLayout& layout = view.getLayout();
    view.setScrollPosition({row, layout.columns.firstVisible()});
    // The row is at the top now, so this is the space left below it. In a view 600 high, with
    // content from 20 and a row of 20, it is 560, and the view goes back by 280. A row taller than
    // the view stays at the top.
    const int32_t room = view.size().y - layout.rows.contentStart() - layout.rows.sizeInPixels(row);
    if (room > 0) view.scrollByPixels({0, -room / 2});
}

}  // namespace

// Members are initialised in the order of their declaration, so m_workbook has to be declared
// before m_view and m_format, which read it.
xlsFrame::xlsFrame(std::unique_ptr<xlsWorkbook> workbook, FileVersion file)
    : m_workbook(std::move(workbook)),
      m_view(RevealActiveSheet(*m_workbook)),
      m_file(std::move(file)),
      m_format(m_workbook->origin() == xlsWorkbook::Origin::xlsx ? WorkbookFormat::xlsx
                                                                 : WorkbookFormat::xls) {}

xlsFrame::~xlsFrame() {
    clipboard.releaseClipboardState();
    history.discardAll();
    PendingNotifications& pending = Globals().notifications;
    // Another frame may have put its own menus there in the meantime, and those must stay.
    if (pending.filterMenus != &filterMenus) return;
    pending.filterMenus = nullptr;
    pending.formulaRanges.clear();
}

void xlsFrame::showSheet(xlsSheet& other) {
    if (&other == &getActiveSheet()) return;
    pointer.cancel();
    if (controller.isEditing()) controller.takeField();
    controller.beforeSelecting();
    // The range was found on the sheet that is being left and means nothing on the other.
    sortRange.reset();
    m_view.setActiveSheet(other);
}

// Empty while objects are selected or a chart sheet is shown. Commands rely on this to tell
// whether there are cells to work on.
std::vector<xlsCellRange> xlsFrame::selectedRanges() const {
    std::vector<xlsCellRange> ranges;
    if (!selection().shapes().empty() || getActiveSheet().sheetKind == SheetKind::chartSheet) return ranges;
    for (const xlsCellRange& range : selection().ranges())
        ranges.push_back(shownRangeOf(getActiveSheet(), range));
    return ranges;
}

bool xlsFrame::finishCellEdit() {
    pointer.cancel();
    if (controller.isEditing()) controller.takeField();
    return controller.endEdit();
}

void xlsFrame::resizeView(VxPoint size, int32_t dpi) {
    const VxPoint before = m_view.size();
    if (size == before) return m_view.resize(size, dpi);
    pointer.cancel();
    m_view.resize(size, dpi);
    // The user's place is followed only if the view lost space or an entry is open. Otherwise a
    // larger view would scroll for no reason.
    const bool isSmaller = size.x < before.x || size.y < before.y;
    if (!isSmaller && !controller.isEditing()) return;
    const CellPosition cell = selection().shapes().empty() ? selection().activeCell()
                                                           : selection().shapes().front()->anchor.topLeft();
    // A row that is now below the view goes to the middle instead of the lower edge. The call
    // after it then has little more to do than bring the column into sight.
    if (cell.row > m_view.getLayout().rows.lastVisible()) ScrollRowToMiddle(m_view, cell.row);
    m_view.ensureCellVisible(cell);
}

void xlsFrame::applyZoom(int32_t zoom, VxPoint focus) {
    if (zoom == m_view.zoom()) return;
    pointer.cancel();
    m_view.setZoom(zoom, focus);
    if (controller.isEditing()) m_view.ensureCellVisible(selection().activeCell());
}

// Null when no document is open or when the open one is not a workbook, so callers have to test
// it.
xlsFrame* GetSheetFrame() {
    const EngineContext* context = GetEngineContext();
    return context ? dynamic_cast<xlsFrame*>(context->reader.get()) : nullptr;
}

// ---- Tabs

int32_t xlsFrame::getTabCount() const { return static_cast<int32_t>(m_workbook->visibleSheets().size()); }

// Tabs count visible sheets from 0. If sheets 0, 2 and 3 are visible and 2 is active, the result
// is 1.
int32_t xlsFrame::getActiveTab() const {
    const std::vector<int32_t> tabs = m_workbook->visibleSheets();
    return static_cast<int32_t>(std::ranges::find(tabs, getActiveSheet().index()) - tabs.begin());
}

xlsSheet* xlsFrame::getSheetOfTab(int32_t tab) const {
    const std::vector<int32_t> tabs = m_workbook->visibleSheets();
    return tab >= 0 && tab < std::ssize(tabs) ? m_workbook->getSheet(tabs[tab]) : nullptr;
}

// ---- Reading

void xlsFrame::loadSheet(xlsSheet& sheet) {
    if (!sheet.isLoaded) ReadSheet(*m_workbook, sheet);
}

std::unique_ptr<MemoPage> xlsFrame::readPage(int32_t page, MemoObject&) {
    // Pages count from 1 and tabs from 0.
    xlsSheet* wanted = getSheetOfTab(page - 1);
    if (!wanted) throw DamagedData("no such sheet");
    loadSheet(*wanted);
    // The extent is measured again only for another sheet or after a change. A sheet that could
    // not be loaded fully is stored as null, which matches no sheet, so the next call measures it
    // anew.
    if (m_extent.sheet != wanted || m_extent.revision != m_revision)
        m_extent = {wanted->isLoaded ? wanted : nullptr, m_revision, getUsedExtent(*wanted)};
    return ConvertSheetToPageObjects(*wanted, m_extent.cells, page);
}

// Reads one sheet per call. False means that none was left or that the sheet could not be loaded.
bool xlsFrame::readOn(int32_t) {
    xlsSheet* next = NextUnloadedSheet(getActiveSheet());
    if (next) loadSheet(*next);
    return next && next->isLoaded;
}

bool xlsFrame::makeRoom() { return releaseBitmaps(*m_workbook); }

bool xlsFrame::isReadInPart() { return IsReadInPart(*m_workbook); }

// ---- Changes

bool xlsFrame::isAnySelectedSheetProtected() const {
    return isViewOnly || std::ranges::any_of(getSheetGroup(), &xlsSheet::protectedFlag);
}

void xlsFrame::noteEntry(CellPosition cell) {
    // If the stored extent was valid just before this entry, it is widened by the one cell instead
    // of being measured again. It can only grow here, so an emptied cell does not shrink it.
    if (m_extent.sheet == &getActiveSheet() && m_extent.revision == m_revision - 1)
        m_extent = {&getActiveSheet(), m_revision, m_extent.cells.united(xlsCellRange(cell))};
}

int32_t xlsFrame::change(const Change& apply) {
    return isAnySelectedSheetProtected() ? kSheetIsProtected : record(apply);
}

// The copies in the history may need several times the memory of the workbook. Half of them go at a time,
// because the work may take long.
bool xlsFrame::dropSteps() {
    const size_t taken = history.takenBytes();
    if (taken < kSmallHistory) return false;
    // From 1 MB, for example, steps are dropped until at most 512 KB are taken or no more can go.
    while (history.takenBytes() > taken / 2 && history.dropFurthest()) {
    }
    if (history.takenBytes() <= taken / 2) return true;
    // A preview can be taken back only while the history has the step before it.
    if (!history.editToUndo() || !recordsSteps) return false;
    history.discardAll();
    return true;
}

// Work starts from the beginning at each try, so it must leave nothing half done when it throws.
template <typename Work>
int32_t xlsFrame::ratherThanHistory(Work work) {
    for (;;) {
        try {
            return work();
        } catch (const std::exception& error) {
            // Bitmaps go first, since they can be made again, and steps of the history only when
            // no bitmap could be released. Other errors, or a lack of memory that neither can
            // help, go on to the caller.
            if (ErrorCodeOf(error) != kErrorOutOfMemory || (!makeRoom() && !dropSteps())) throw;
            NoteCaughtError("pictures on the screen or steps of the history are dropped");
        }
    }
}

// Between the limit and the ceiling, which caches cannot use, the workbook must find room to be painted.
void xlsFrame::limitHistory() {
    const HeapAccount& heap = g_HeapAccount;
    // With a limit of 200 MB and a ceiling of 300 MB, steps are dropped while less than 50 MB are
    // free below the ceiling.
    while (heap.roomBelow(heap.ceiling) < (heap.ceiling - heap.limit) / 2 &&
           history.takenBytes() >= kSmallHistory && history.dropFurthest()) {
    }
}

// Unlike change, this does not look at the protection of sheets, only at whether the workbook may
// be changed at all.
int32_t xlsFrame::record(const Change& apply) {
    if (isViewOnly) return kSheetIsProtected;
    // A search or a save must not see a half-finished change.
    const NoYield noYield;
    // If memory runs out, only the change fails.
    const SpareEngine spare;
    std::unique_ptr<xlsSSUndoableEdit> edit;
    xlsSelection& selected = selection();
    // Copied because undoing and clearing change the selection, which rollBack then sets up again
    // from this list.
    const std::vector<xlsShapeBase*> objects(selected.shapes().begin(), selected.shapes().end());
    const auto rollBack = [&] {
        if (edit->isEmpty()) return;
        const BoundsLifted lifted;
        edit->undo();
        selected.clearShapes();
        for (xlsShapeBase* object : objects) selected.addShape(*object);
    };
    const int32_t status = ratherThanHistory([&] {
        edit = std::make_unique<xlsSSUndoableEdit>(getActiveSheet());
        try {
            return apply(*edit);
        } catch (...) {
            // Must happen before the error leaves, because ratherThanHistory may run the change a
            // second time and needs the workbook as it was.
            rollBack();
            throw;
        }
    });
    // Lets a command return a refusal at any point, even after it has written cells.
    if (status < kDone) {
        rollBack();
    } else if (!edit->isEmpty()) {
        const BoundsLifted lifted;
        edit->finish();
        if (recordsSteps) {
            history.addEdit(std::move(edit));
            noteStep();
        } else {
            // The change stays but becomes no step. The steps to redo were made for the earlier
            // contents and would no longer fit.
            history.dropRedo();
            noteChange();
        }
    }
    limitHistory();
    return status;
}

// For work that belongs to no edit. Nothing takes it back, and it may run more than once if memory
// runs out.
void xlsFrame::followUp(const std::function<void()>& work) {
    ratherThanHistory([&] {
        work();
        return kDone;
    });
}

int32_t xlsFrame::changeSelection(const RangeChange& apply) {
    // Taken before the change starts, since apply may alter the selection. The ranges of the
    // active sheet are used at the same place in each sheet of the group.
    const std::vector<xlsCellRange> ranges = selectedRanges();
    return change([&](xlsSSUndoableEdit& edit) {
        for (xlsSheet* each : getSheetGroup()) {
            for (const xlsCellRange& range : ranges) apply(*each, range, edit);
        }
        return ranges.empty() ? kNothingDone : kDone;
    });
}

// ---- Saving

xlsFrame::CellEntry xlsFrame::openEntry() const {
    if (!controller.hasChanges()) return {};
    const xlsCellEditState& edit = *controller.editState();
    return {&edit.sheet, edit.cell, RefString(controller.field().getText())};
}

int32_t xlsFrame::save(const std::string& path, bool isTemporary) {
    std::string target = path.empty() ? m_file.path() : path;
    if (target.empty()) return kErrorUnknownFileKind;
    // True if the target already has the current contents. Only a save without a path ends here;
    // with a path it goes on to test whether another program has changed the file.
    const bool isStored = !isModified() && target == m_file.path() && FileExists(target);
    if (path.empty() && isStored) return kNothingToSave;

    WorkbookFormat format = m_format;
    if (target != m_file.path()) {
        constexpr std::pair<std::string_view, WorkbookFormat> kFormats[] = {
            {".xls", WorkbookFormat::xls},
            {".xlt", WorkbookFormat::xls},
            {".xlsx", WorkbookFormat::xlsx},
            {".xltx", WorkbookFormat::xlsx},
        };
        // Only a new path can change the format. An unknown extension stays and gets the right one
        // after it, so "list.txt" becomes "list.txt.xlsx" for an xlsx workbook.
        const auto* known = std::ranges::find(kFormats, GetExtensionLower(target),
                                              &std::pair<std::string_view, WorkbookFormat>::first);
        if (known != std::end(kFormats))
            format = known->second;
        else
            target += format == WorkbookFormat::xlsx ? ".xlsx" : ".xls";
    }
    // Both are taken before the write, so that what is later noted as saved is what the write
    // began with.
    const Content content = m_content;
    const CellEntry entry = openEntry();
    try {
        // As for text documents: nothing of this workbook would be lost, but something of the other
        // program's.
        if (isStored && !m_file.isOnDisk())
            throw EngineError(kErrorCannotWriteFile, "another program has changed the file");
        const int32_t status = ratherThanHistory(
            [&] { return WorkbookSave(*m_workbook, target, format) ? kDone : kSavedInPart; });
        // After a partial save the file version and the saved contents stay as they were, so the
        // workbook does not pass for saved.
        if (status != kDone) return status;
    } catch (const EngineError& error) {
        // A cancelled job has to end in the caller, while other engine errors become the returned
        // status.
        if (error.code() == kJobCancelled) throw;
        NoteCaughtError("save");
        return error.code();
    }
    // A temporary copy elsewhere does not become the workbook's file. One written over the file
    // itself does change it on disk, so its version must be taken again.
    if (!isTemporary || target == m_file.path()) m_file = FileVersion(target);
    if (!isTemporary) {
        m_format = format;
        m_savedContent = content;
        m_savedEntry = entry;
    }
    return kDone;
}

}  // namespace kx::sheet

namespace kx {

std::unique_ptr<DocumentReader> OpenSheetReader(const DocumentFile& file, MemoObject& document) {
    // Noted before the file is read, so that a change made by another program during the reading
    // can still be noticed.
    FileVersion version(file.path);
    auto workbook = WorkbookOpen(file.path);
    const bool isXlsx = workbook->origin() == sheet::xlsWorkbook::Origin::xlsx;
    auto frame = std::make_unique<sheet::xlsFrame>(std::move(workbook), std::move(version));
    if (Globals().document.modifyOnOpen) frame->noteChange();
    document.m_Header.m_nDocKind = isXlsx ? DocumentType::xlsx : DocumentType::xls;
    document.m_Header.m_nFirstPage = frame->getActiveTab();
    return frame;
}

std::unique_ptr<DocumentReader> NewWorkbook(MemoObject& document) {
    using Origin = sheet::xlsWorkbook::Origin;
    constexpr int32_t kNewSheets = 3;
    // The caller must have set the kind in the header. Anything but xlsx gives an xls workbook. It
    // has no file yet, so a first save needs a path.
    const bool isXlsx = document.m_Header.m_nDocKind == DocumentType::xlsx;
    auto workbook = std::make_unique<sheet::xlsWorkbook>(isXlsx ? Origin::xlsx : Origin::xls);
    workbook->setupDefaults();
    workbook->setSheetCount(kNewSheets);
    return std::make_unique<sheet::xlsFrame>(std::move(workbook), FileVersion());
}

}  // namespace kx
