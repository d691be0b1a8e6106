// Passes the model's notifications on to the layout, and to those parts of the editor that the document has.

#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/layout/repaint.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/undo/format_records.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

// Looks up caret, history, cell selection and view in the document at each call, because they may
// be created after the observer. Without a view, questions about places on the page get an empty
// or false answer, while those about resizing and rotating get a yes.
class EditorObserver final : public DocumentObserver {
public:
    explicit EditorObserver(CWpDocument& document) : m_document(document) {}

    void onInserted(CLine& line, int32_t index, int32_t count) override {
        // The range ends behind the last new character: three characters inserted at index 5 are
        // recorded as 5 to 8.
        recordInsertion(m_document, {{&line, index}, {&line, index + count}}, UndoType::textInserted);
    }
    bool takeDeleted(CLine& line, int32_t index, int32_t count) override {
        return cutIntoRecord(m_document, line, index, count);
    }
    void beforeFormatChange(CLine& first, CLine& last) override {
        // Holds the paragraph and the character records together as one step, so that a single
        // undo brings back both.
        const UndoGroup step(m_document);
        recordParagraphs(m_document, UndoType::paraFormat, first, last);
        // Whole lines are recorded, from the start of the first to the end of the last, whatever
        // part of them is about to change.
        recordCharFormats(m_document, {{&first, 0}, {&last, last.getCharCount()}}, false);
    }
    // Older records describe the text as it was before this edit. Applied afterwards they would
    // hit the wrong places, so the history is emptied.
    void onUnrecordedEdit() override {
        if (CUndoManager* undo = GetHistory(m_document)) undo->clear();
    }
    bool setGrouping(bool on) override { return m_document.m_Undo && m_document.m_Undo->setGrouping(on); }

    void reflow(CLine* first, CLine* last) override { reflowFrom(m_document, first, last); }
    bool layOutPage(CPage& page) override {
        if (view()) relayoutPageBody(m_document, page);
        // Tells whether there is a view to lay out for, not whether the layout changed anything.
        return view() != nullptr;
    }

    void onPagesRenumbered(const CPageList& pages, int32_t fromPage) override {
        if (!view()) return;
        // Positions come first, since the extent of the document depends on where its pages lie.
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

    CLine* caretLine() override { return m_document.m_Caret ? m_document.m_Caret->getLine() : nullptr; }
    CFrame* caretFrame() override { return m_document.m_Caret ? m_document.m_Caret->getFrame() : nullptr; }
    std::optional<int32_t> angleOfUprightBox(int32_t frameId) override {
        return m_document.m_Caret ? m_document.m_Caret->angleOfUprightBox(frameId) : std::nullopt;
    }
    CFrame* currentCellFrame() override {
        const CTableSelection* selection = m_document.m_TableSelection.get();
        const CTableCell* cell = selection ? selection->getCurrentCell() : nullptr;
        return cell ? cell->getFrame() : nullptr;
    }
    // Empty unless the mode is a plain caret: with a selection, or without a caret, there is no
    // format waiting for the next typed character.
    std::optional<int32_t> typingAttr() override {
        const CCaret* caret = m_document.m_Caret.get();
        if (!caret || caret->getMode() != CaretMode::caret) return {};
        return caret->internTypingAttr();
    }
    bool locateText(CPage& page, VxPoint point, CLocation& location) override {
        // Without a view the call is skipped, and `location` keeps its value.
        return view() && locateTextOnPage(page, point, location);
    }
    // Empty means that there is no view to number the pages for, which the caller can tell apart
    // from a number.
    std::optional<int32_t> footnoteNumberOnPage(int32_t number) override {
        if (!view()) return {};
        return getFootnoteNumberOnPage(m_document, number);
    }
    bool isResizeAllowed(int32_t noteObjType) override {
        // A document without a view has nothing that could forbid this, so the answer is yes. The
        // two functions below follow the same rule.
        return !view() || view()->isResizeAllowed(noteObjType);
    }
    bool isRotateAllowed(int32_t noteObjType) override {
        return !view() || view()->isRotateAllowed(noteObjType);
    }
    bool offersRotationHandle() override { return !view() || view()->offersRotationHandle(); }

private:
    CCmdEngine* view() const { return m_document.m_CmdEngine.get(); }

    // Not owned: the document must outlive its observer.
    CWpDocument& m_document;
};

}  // namespace

// The class stays private to this place; the caller owns the observer and knows it only through
// the DocumentObserver interface.
std::unique_ptr<DocumentObserver> MakeDocumentObserver(CWpDocument& document) {
    return std::make_unique<EditorObserver>(document);
}

}  // namespace kx
