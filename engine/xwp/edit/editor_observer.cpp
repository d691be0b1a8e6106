// Passes the model's notifications on to the layout, and to those parts of the editor that the document has.

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/undo_manager.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/layout/repaint.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_selection.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

class EditorObserver final : public DocumentObserver {
public:
    explicit EditorObserver(CWpDocument& document) : m_document(document) {}

    void onInserted(CLine& line, int32_t index, int32_t count) override {
        if (CUndoManager* undo = history()) undo->recordInsert(line.getFrame(), line, index, count);
    }
    bool takeDeleted(CLine& line, int32_t index, int32_t count) override {
        return history() && history()->recordDeletion(line.getFrame(), line, index, count);
    }
    void beforeFormatChange(CLine& first, CLine& last) override {
        if (CUndoManager* undo = history()) undo->recordFormats(first, last);
    }
    void onUnrecordedEdit() override {
        if (CUndoManager* undo = history()) undo->clear(true);
    }
    bool setGrouping(bool on) override { return m_document.m_Undo && m_document.m_Undo->setGrouping(on); }

    void reflow(CLine* first, CLine* last) override { reflowFrom(m_document, first, last); }
    bool layOutPage(CPage& page) override {
        if (view()) view()->layoutPage(page);
        return view() != nullptr;
    }

    void onModified() override {
        if (view()) view()->getReleaseList().releaseAll();
    }
    void onPagesRenumbered(const CPageList& pages, int32_t fromPage) override {
        if (!view()) return;
        view()->updatePagePositions(pages, fromPage);
        view()->updateDocumentExtent();
    }
    void onFrameUnanchored(const CFrame& frame, CLine& line) override {
        if (!view()) return;
        invalidateLines(m_document, line, &line);
        invalidateFrame(m_document, &frame);
    }
    void onLaidOut(CPage& page, const VxRect& changed) override {
        invalidatePageRect(m_document, &page, changed);
    }
    void forgetStoredLocation() override {
        if (view()) view()->resetStoredLocation();
    }

    CFrame* caretFrame() override { return m_document.m_Caret ? m_document.m_Caret->getFrame() : nullptr; }
    CFrame* currentCellFrame() override {
        const CTableSelection* selection = m_document.m_TableSelection.get();
        const CTableCell* cell = selection ? selection->getCurrentCell() : nullptr;
        return cell ? cell->getFrame() : nullptr;
    }
    std::optional<int32_t> typingAttr() override {
        const CCaret* caret = m_document.m_Caret.get();
        if (!caret || caret->getMode() != CaretMode::caret) return {};
        return caret->getTypingAttr();
    }
    bool locateText(CPage& page, VxPoint point, CLocation& location) override {
        return view() && view()->locateTextOnPage(page, point, location);
    }
    std::optional<int32_t> footnoteNumberOnPage(int32_t number) override {
        if (!view()) return {};
        return view()->footnoteNumberOnPage(number);
    }
    bool isResizeLocked(int32_t noteObjType) override {
        return view() && view()->isResizeLocked(noteObjType);
    }
    bool isRotationLocked(int32_t noteObjType) override {
        return view() && view()->isRotationLocked(noteObjType);
    }
    bool offersRotationHandle() override { return !view() || view()->offersRotationHandle(); }

private:
    CCmdEngine* view() const { return m_document.m_CmdEngine.get(); }
    CUndoManager* history() const {
        return m_document.m_Undo && m_document.m_Undo->isRecording() ? m_document.m_Undo.get() : nullptr;
    }

    CWpDocument& m_document;
};

}  // namespace

std::unique_ptr<DocumentObserver> MakeDocumentObserver(CWpDocument& document) {
    return std::make_unique<EditorObserver>(document);
}

}  // namespace kx
