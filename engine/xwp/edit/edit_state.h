// The state of the editor: editing text, working with objects, or in the middle of a gesture. Commands use
// the functions here to start from and return to a defined state.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/cells/table_touch.h"
#include "engine/xwp/model/doc_position.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/object/pen.h"
#include "engine/xwp/text/range.h"

namespace kx {

class CClipContent;
class CFindEngine;
class CWpDocument;
class FittedTexts;
struct EditPreview;
struct FrameDrag;

// The running operation.
enum class EditOperation : uint8_t {
    none = 0,
    moveFrames = 6,
    resizeFrame = 7,
    dragText = 8,
    draw = 9,  // an object, or a pen stroke
    scroll = 10,
    dragCaret = 12,
    dragSelection = 13,  // by one of its handles
    selectCells = 14,
    rotateFrame = 18,
    dragTable = 19,
};

// The meaning of touches and keys.
enum class EditSubState : uint8_t { objects = 0, text = 1, penStroke = 13 };

// The formats that the format painter has copied: indexes in the document's pools and its numbering table.
struct FormatCopy {
    int32_t charAttr = 0;
    std::optional<int32_t> paraAttr;  // none when it was taken from a selection
    int32_t bulletId = 0;
    uint8_t listLevel = 0;
};

// What the view shows: the points of a finger mean something only there.
struct TouchedView {
    VxPoint size;
    VxPoint scroll;
    int32_t zoom = 0;

    friend bool operator==(const TouchedView&, const TouchedView&) = default;
};

// The finger, in pixels of the view.
struct PointerState {
    bool isDown = false;
    bool hasMoved = false;  // too far for a tap
    bool isTap = true;      // when it is lifted without having moved
    VxPoint down;
    VxPoint last;
    VxPoint reach;         // from the finger to the dragged position
    VxPoint glide;         // how far the view goes on at each step, once the finger has left it
    double glideStep = 0;  // the part of the present one that is done
    TouchedView view;      // after the last step of the touch or the glide; any other one ends it
};

// The word under a finger that rested on it, before it went on to select more.
struct PressedWord {
    explicit PressedWord(const CRange& word) : start(word.start), end(word.end) {}

    TrackedPlace start, end;
};

// Where the caret was before the editor itself moved it, and where it has been since.
struct CaretDetour {
    std::optional<CDocPosition> before;
    std::optional<CDocPosition> after;
};

// A new object, and where the editor itself has put it.
struct NewObjectPlace {
    int32_t frame = 0;
    VxPoint corner;
    bool isSized = false;  // by the user, since then
};

// A slide's text when somebody first wrote there (fitted_texts.h): it may be as high, in heights of its
// frame, and reach as far beyond its slide, in twips, before it is shown smaller than with this scale.
struct FullText {
    double height = 0;
    int64_t beyond = 0;
    int32_t scale = 0;
    bool isUnbroken = false;  // its lines may go beyond the sides of the frame
};

// Lines of one paragraph that must be laid out.
struct ChangedLines {
    ChangedLines(CLine& first, CLine& last) : first({&first, 0}), last({&last, 0}) {}

    TrackedPlace first, last;
};

// Where something was cut last: what followed it is behind this place.
struct CutText {
    TrackedPlace place;
    std::weak_ptr<const CClipContent> clip;
    bool wereLastRows = false;  // of their table: what was above them is at this place
};

struct EditorState {
    EditorState();
    ~EditorState();
    EditorState(const EditorState&) = delete;
    EditorState& operator=(const EditorState&) = delete;

    EditOperation m_nEditState = EditOperation::none;
    EditOperation m_nPrevEditState = EditOperation::none;
    EditSubState m_nEditSubState = EditSubState::objects;
    void setEditState(EditOperation operation) {
        m_nPrevEditState = m_nEditState;
        m_nEditState = operation;
    }

    PointerState m_Pointer;
    std::optional<PressedWord> m_PressedWord;
    TrackedPlace m_DropTarget;  // of dragged text
    std::unique_ptr<FrameDrag> m_pFrameDrag;
    std::optional<TableDrag> m_TableDrag;
    std::unique_ptr<EditPreview> m_pPreview;
    // Lives as long as the document. Copied text recognises by it where it comes from.
    const std::shared_ptr<const char> m_DocumentLife = std::make_shared<const char>();
    CutText m_CutText;
    std::vector<int32_t> m_NudgedFrames;  // the ids of those that an arrow key moved last
    int32_t m_nTappedFrame = 0;           // the id of the one that a finger selected last
    NewObjectPlace m_NewObject;
    std::map<int32_t, FullText> m_FullTexts;  // by the ids of their frames
    FittedTexts* m_pFittedTexts = nullptr;    // those of the running step
    PenState m_Pen;
    std::optional<FormatCopy> m_FormCopy;
    // The frames of the tables that layOutCellsTogether will lay out; nothing while it does not run.
    std::optional<std::vector<int32_t>> m_ChangedTableParts;
    // The lines that layOutTextTogether will lay out; nothing while it does not run.
    std::optional<std::deque<ChangedLines>> m_ChangedLines;
    std::unique_ptr<CFindEngine> m_pFindEngine;
    bool m_bSearchStartsOver = false;  // the last one has reached the end of the text
    bool m_bShowsHits = false;         // all of them are highlighted
    CaretDetour m_ReplacedAll;         // until the search ends
    TrackedPlace m_MemoPlace;          // where the search for the next memo starts
    bool m_bShowsMemos = false;
};

// Creates the caret, history and edit state of a document, if they do not exist. Editing needs these, and the
// view (CCmdEngine).
void attachEditor(CWpDocument& document);
// Neither read-only nor only viewed.
bool IsEditable(const CWpDocument& document);
TouchedView getTouchedView(const CWpDocument& document);

// Leaves the caret, the text selection, the selected cells and the selected frames.
void clearSelection(CWpDocument& document);
// Ends the running operation for editing text; the second also puts the caret back on the current page.
void resetEditState(CWpDocument& document);
void returnToText(CWpDocument& document);
// Ends it for handling objects.
void finishEdit(CWpDocument& document);
void leaveCaretMode(CWpDocument& document);
// Starts editing text at a place, and scrolls to it.
void editTextAt(CWpDocument& document, const CLocation& place);
// Ends the selection if its page is no longer visible.
void endEditWhenCaretHidden(CWpDocument& document);

// ---- Undo or redo one step or all. A step that fails clears the history. False when there is nothing to do.
bool undo(CWpDocument& document, bool all = false);
bool redo(CWpDocument& document, bool all = false);
// Reverts the edits after a record of the history (CUndoManager::takeBack).
bool takeBackEdits(CWpDocument& document, uint64_t lastRecord);
// Reverts a format that was only a preview.
bool discardLastFormatChange(CWpDocument& document);

}  // namespace kx
