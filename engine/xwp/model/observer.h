// The interface through which the model reaches the undo history, the layout and the view, which depend on
// it. The model notifies the document's observer of changes, and asks it the few things that only the editor
// knows.
#pragma once

#include <cstdint>
#include <exception>
#include <memory>
#include <optional>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CLine;
class CLocation;
class CPage;
class CPageList;
class CTable;
class CTableCell;
class CWpDocument;

class DocumentObserver {
public:
    virtual ~DocumentObserver();

    // ---- The undo history. Nothing is recorded without one, during an import, or while a step is undone.
    virtual void onInserted(CLine& line, int32_t index, int32_t count) = 0;
    // True when the history has taken the characters out of the line; else they are still there.
    virtual bool takeDeleted(CLine& line, int32_t index, int32_t count) = 0;
    virtual void beforeFormatChange(CLine& first, CLine& last) = 0;
    // An edit was not recorded, so that the records of the history no longer fit the text.
    virtual void onUnrecordedEdit() = 0;
    // While this is on, all edits are undone in one step. Returns whether it was on before.
    virtual bool setGrouping(bool on) = 0;

    // ---- Layout
    // Composes the text from `first` on, up to `last` or as far as anything changes.
    virtual void reflow(CLine* first, CLine* last = nullptr) = 0;
    // Composes the page's lines that have no place yet. False in a document without a view.
    virtual bool layOutPage(CPage& page) = 0;

    // ---- The view
    virtual void onPagesRenumbered(const CPageList& pages, int32_t fromPage) = 0;
    virtual void onFrameUnanchored(const CFrame& frame, CLine& line) = 0;

    // A layout changed this part of the page.
    virtual void onLaidOut(CPage& /*page*/, const VxRect& /*changed*/) {}
    // The layout is about to destroy a piece of a cell or a part of a table; its content is in the other.
    virtual void onCellJoined(const CTableCell& /*gone*/, CTableCell& /*into*/) {}
    virtual void onTablePartJoined(const CTable& /*gone*/, CTable& /*into*/) {}

    // ---- Queries that only the editor can answer
    // The line with the caret, and its frame; null without a caret.
    virtual CLine* caretLine() = 0;
    virtual CFrame* caretFrame() = 0;
    // The angle of a text box that is upright while it is edited; nothing for any other frame.
    virtual std::optional<int32_t> angleOfUprightBox(int32_t frameId) = 0;
    // That of the current table cell; null when no cell is selected.
    virtual CFrame* currentCellFrame() = 0;
    // The character attributes of what is typed next; nothing unless there is a plain caret.
    virtual std::optional<int32_t> typingAttr() = 0;
    // The place in the text under a point of the page, in twips. False where there is no text.
    virtual bool locateText(CPage& page, VxPoint point, CLocation& location) = 0;
    // The place of a footnote among those of its page, from 1; nothing in a document without a view.
    virtual std::optional<int32_t> footnoteNumberOnPage(int32_t number) = 0;
    // Some kinds of note objects keep their size or angle.
    virtual bool isResizeAllowed(int32_t noteObjType) = 0;
    virtual bool isRotateAllowed(int32_t noteObjType) = 0;
    virtual bool offersRotationHandle() = 0;
};

// The observer that each document starts with (edit/editor_observer.cpp).
std::unique_ptr<DocumentObserver> MakeDocumentObserver(CWpDocument& document);

// All edits during its life are undone in one step. An exception that ends it may have cut an edit short, so
// the history is dropped then.
class UndoGroup {
public:
    explicit UndoGroup(CWpDocument& document);
    ~UndoGroup();
    UndoGroup(const UndoGroup&) = delete;
    UndoGroup& operator=(const UndoGroup&) = delete;

private:
    DocumentObserver& m_observer;
    bool m_wasGrouping;
    int m_exceptions = std::uncaught_exceptions();
};

}  // namespace kx
