/*
 * Changes the frames selected in a document: deletes, moves, aligns, wraps, resizes, crops and
 * turns them, and chooses the text they are anchored to. Most commands end in
 * changeSelectedFrames, which joins split tables, records the frames and lets ApplyToSelection
 * change them and then lay them out. Moving by drag or arrow key and changing the wrapping do
 * their own recording, in the order their anchors need. Layout and anchor moves can remove or
 * replace frames and pages, so values needed later are saved before, and frames are looked up
 * again by id or through the selection. The selection, the undo history and the note of the newest
 * object in the editor are the shared state.
 */
#include "engine/xwp/object/object_commands.h"

#include <algorithm>
#include <cstdlib>
#include <unordered_map>
#include <vector>

#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/caret_keys.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/fitted_texts.h"
#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/group_geometry.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/layout/frame_fit.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/page/object_place.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/tall_tables.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

// Null when there is nothing to edit.
CFrame* FirstSelected(CWpDocument& document) {
    // A frame that is on no page counts as nothing to edit as well, so callers may use m_pPage of
    // the result without a test.
    CFrame* frame = IsEditable(document) ? document.m_ObjectSelection.getFirstFrame() : nullptr;
    return frame && frame->m_pPage ? frame : nullptr;
}

// Looks at the first frame alone, so a command that begins with this is refused when that one is
// inline, whatever else is selected.
CFrame* FirstFloating(CWpDocument& document) {
    CFrame* frame = FirstSelected(document);
    return frame && !frame->isInline() ? frame : nullptr;
}

// Works in two passes over a copy of the selection. Every change and its anchor offsets are done
// before the first layout, because laying out one frame can move or remove others that still wait
// for their change.
void ApplyToSelection(CWpDocument& document, const std::function<void(CFrame&)>& change) {
    const CFrameRefList frames = document.m_ObjectSelection;
    for (CFrame* frame : frames) {
        change(*frame);
        updateAnchorOffsets(*frame);
    }
    // The layout may remove pages, and replaces the other copies of a header that was changed, including
    // selected frames there.
    const auto isLeft = [&](const CFrame* frame) { return document.m_ObjectSelection.indexOf(frame) >= 0; };
    // The selection is asked again before each call, since each of them may lay out and so drop
    // the frame. The test compares pointers and does not look into the frame, which may be gone by
    // then.
    for (CFrame* frame : frames) {
        if (isLeft(frame)) layOutFrame(document, *frame);
        if (isLeft(frame)) updateAnchorOffsets(*frame);  // it may have been pushed back onto its page
        if (isLeft(frame)) keepTablesDivisible(document, frame);
    }
}

// 0 unless one frame is selected and the user wants the grid.
int32_t GridStep(const CWpDocument& document) {
    // A stored 0 means that no width was chosen, and gives 2 mm.
    constexpr int32_t kUsualMillimetres = 2;
    if (!document.m_CmdEngine || document.m_ObjectSelection.getCount() != 1) return 0;
    const PackedOptions& options = document.m_CmdEngine->m_ViewOptions;
    if (!GetPackedOption(options, PackedOptions::kSnapToGrid)) return 0;
    const int32_t millimetres = GetPackedOption(options, PackedOptions::kGridMillimetres);
    return MillimetresToTwips(millimetres != 0 ? millimetres : kUsualMillimetres);
}

// The paragraph that begins nearest to a point of the page, if possible above it. Null without one.
CLine* FindParagraphBeside(const CPage& page, VxPoint point, bool isTable) {
    // Lines are read downwards, and a later match replaces an earlier one until a line lies below
    // the point. With paragraphs at 1000, 2500 and 4000 and the point at 3000, the result is the
    // one at 2500. The first line of a column never counts as below, so with the point at 500 the
    // one at 1000 is taken. Columns that begin right of the point are tried only while nothing is
    // found. The lines of notes end the search in a column.
    CLine* found = nullptr;
    for (const CFrame& column : *page.m_pColumns) {
        if (found && point.x < column.m_rcFrame.left) break;
        for (CLine* line = column.getFirstLine(); line && line->isPlaced(); line = line->getNextInList()) {
            const bool isBelow = line->getPrevInList() && column.m_rcFrame.top + line->getTop() > point.y;
            if (line->m_nNoteId != 0 || (isBelow && found)) break;
            if (line->m_bParaStart && line->m_Holds.table == isTable && !isBetweenTableParts({line, 0}) &&
                (!isTable || hasPlaceBeforeTable(*line)))
                found = line;
        }
    }
    return found;
}

// Not the first line: other programs may have that on the page before.
CLine* FindLineWithin(const CPage& page) {
    // Takes the line a quarter of the way down, not counting notes and tables: of 8 lines the one
    // with index 2. With one to three lines the index is 0.
    std::vector<CLine*> lines;
    for (CLine* line = page.getFirstLine(); line && line->getPage() == &page; line = line->getNextLine())
        if (line->m_nNoteId == 0 && !line->m_Holds.table) lines.push_back(line);
    return lines.empty() ? nullptr : lines[lines.size() / 4];
}

// Frames anchored elsewhere, or not at all, keep their anchor when they are moved, since the
// search for a paragraph covers just the columns of the page.
bool HangsInBody(const CFrame& frame) {
    return frame.m_pAnchorLine && frame.m_pAnchorLine->getFrame()->m_nType == FrameType::body;
}

// Its offsets are relative to its anchor, so the anchor is moved first.
void MoveFloating(CWpDocument& document, CFrame& frame, int32_t pageNumber, VxPoint topLeft) {
    // A page without text gives no valid place, and the frame then loses its anchor. One that
    // holds notes keeps the old anchor instead, because its notes need a place in the text.
    CPageList& pages = document.getActivePages();
    if (HangsInBody(frame)) {
        const CLocation place = findAnchorPlace(*pages.getPage(pageNumber), topLeft);
        const bool mayMove = place.isValid() || !holdsNotes(document, frame);
        if (place.line != frame.m_pAnchorLine && mayMove) moveAnchor(document, frame, place);
    }
    const int32_t left = frame.m_pPage->m_nPageNumber;
    // An anchored frame is on the page that its anchor gave it, so the wanted number counts only
    // for one without an anchor. It is limited to the page count, as moving the anchor may have
    // removed pages.
    CPage* page = frame.m_pAnchorLine ? frame.m_pPage : pages.getPage(std::min(pageNumber, pages.getCount()));
    recordFrame(document, UndoType::objectsMoved, frame);
    // Marked before the move, while m_pPage still points to the page that the frame leaves.
    frame.m_pPage->setDirty();
    moveFrameTo(document, page, frame, topLeft);
    updateAnchorOffsets(frame);
    // Found out before the layout, which may remove the page. For the same reason the page that
    // was left is looked up by its number afterwards, and may be null.
    const bool changesPage = page->m_nPageNumber != left;
    layOutFrame(document, frame);
    if (changesPage && pages.getPage(left)) relayoutPageBody(document, *pages.getPage(left));
}

}  // namespace

// Tables are joined before the recording, so that the record holds whole tables and not their
// parts. The loop runs over a copy because joining can change the selection. True means that there
// was something to edit, even if `change` left every frame as it was.
bool changeSelectedFrames(CWpDocument& document, UndoType type, const std::function<void(CFrame&)>& change) {
    if (!FirstSelected(document)) return false;
    const UndoGroup step(document);
    for (CFrame* frame : CFrameRefList(document.m_ObjectSelection)) WholeFrame(document, *frame);
    recordFrames(document, type, document.m_ObjectSelection);
    ApplyToSelection(document, change);
    return true;
}

// A table stands in a paragraph of its own, which files do not have.
static void DeleteParagraphOfTable(CWpDocument& document, const CLocation& place) {
    // Deletes the paragraph only if nothing but its mark is left in it: the line begins the
    // paragraph, has one character, and that is a plain break. The mark that ends the text has to
    // stay.
    const CLine& line = *place.line;
    const CTextChar& mark = *line.getFirstChar();
    if (line.m_bParaStart && line.getCharCount() == 1 && IsLineBreakChar(mark) && mark.getSubKind() == 0 &&
        !EndsText(line))
        deleteRange(document, rangeOfLength(place, 1));
}

bool deleteSelectedFrames(CWpDocument& document) {
    const CFrame* first = FirstSelected(document);
    if (!first) return false;
    // Only an inline frame leaves a place in the text for the caret. The place is tracked, as the
    // deletions below change the text around it.
    const TrackedPlace anchor(first->isInline() ? CLocation(first->m_pAnchorLine, first->m_nAnchorIndex)
                                                : CLocation());
    // Read now, because the frame no longer exists after the loop.
    const bool isTable = first->getTable();
    {
        const CUndoNestedList step(document, UndoType::objectsDeleted);
        // Each frame leaves the selection before it is removed, so the loop comes to an end and
        // the selection never holds a deleted frame.
        while (CFrame* frame = document.m_ObjectSelection.getFirstFrame()) {
            document.m_ObjectSelection.remove(frame);
            removeFrame(document, *frame);
        }
        if (anchor.isValid() && isTable) DeleteParagraphOfTable(document, anchor);
    }
    // The caret is set after the undo step is closed, so it is not part of that step.
    if (anchor.isValid()) editTextAt(document, ToEditablePlace(anchor));
    return true;
}

// ---- Place

VxRect GetPageRect(const CPage& page) { return {0, 0, page.m_Size.width, page.m_Size.height}; }

// Tries three things in turn: a paragraph without a table, one with a table, and at last a line
// within text that began on an earlier page. The place is put behind a list label, so that the
// anchor does not come before it. An invalid location means that the page offers nothing.
CLocation findAnchorPlace(const CPage& page, VxPoint corner) {
    CLine* line = FindParagraphBeside(page, corner, false);
    if (!line) line = FindParagraphBeside(page, corner, true);
    if (!line) line = FindLineWithin(page);
    CLocation place(line, 0);
    if (line) skipBulletForward(place);
    return line && !isBetweenTableParts(place) ? place : CLocation();
}

bool moveSelectedFrames(CWpDocument& document, CPage& target, VxPoint offset) {
    const CFrame* first = FirstFloating(document);
    if (!first) return false;
    const VxRect area = GetPageRect(target);
    offset = clampMoveOffset(document.m_ObjectSelection, offset, area);
    // The grid applies to the resulting corner, not to the distance. If a frame at 1000 is to go
    // to 1150 and the grid gives 1200, the offset becomes 200. A step other than 0 means that a
    // single frame is selected, so no distances between frames are upset.
    if (const int32_t step = GridStep(document)) {
        const VxRect snapped =
            snapToGrid(VxRect(first->m_rcFrame).offsetByPoint(offset), step, area.bottomRight());
        offset = snapped.topLeft() -= first->m_rcFrame.topLeft();
    }
    // An offset of zero is still a move if the target is another page.
    if (offset == VxPoint() && first->m_pPage == &target) return false;

    const int32_t page = target.m_nPageNumber;
    // All target corners are worked out before the first move, because moving one frame lays out
    // text and may shift the others.
    std::vector<std::pair<CFrame*, VxPoint>> moves;
    for (CFrame* frame : document.m_ObjectSelection)
        moves.emplace_back(frame, frame->m_rcFrame.topLeft() += offset);
    const CUndoNestedList step(document, UndoType::objectsMoved);
    for (const auto& [frame, place] : moves) {
        // The page count is read anew for each frame, as the move before may have removed pages at
        // the end.
        MoveFloating(document, *frame, std::min(page, document.getActivePages().getCount()), place);
    }
    return true;
}

void nudgeSelectedFrames(CWpDocument& document, Key key) {
    const CFrame* first = FirstFloating(document);
    if (!first || !document.m_CmdEngine) return;
    // Differences of comparisons give -1, 0 or 1 for each direction. Any other key gives no
    // offset, and the function returns before it touches the history.
    const VxPoint pixels((key == Key::right) - (key == Key::left), (key == Key::down) - (key == Key::up));
    const VxPoint offset =
        clampMoveOffset(document.m_ObjectSelection, document.m_CmdEngine->screenToLength(pixels),
                        GetPageRect(*first->m_pPage));
    if (offset == VxPoint()) return;
    CUndoManager* history = GetHistory(document);
    // The frames of the last nudge are remembered by id. A press continues the same undo step if
    // the same ids are selected in the same order and the provisional record is still open;
    // otherwise a new record is made before the move.
    std::vector<int32_t> ids;
    for (const CFrame* frame : document.m_ObjectSelection) ids.push_back(frame->getId());
    // The record of the first key press has the frames before all moves.
    const bool goesOn =
        std::exchange(document.m_Editor->m_NudgedFrames, ids) == ids && history && history->isProvisional();
    if (history && !goesOn)
        history->addProvisional(UndoType::objectsMoved, snapshotFrames(document, document.m_ObjectSelection));
    // Called directly and not through changeSelectedFrames, which would make a record for every
    // key press.
    ApplyToSelection(document,
                     [&](CFrame& frame) { moveFrameBy(document, frame.m_pPage, frame, offset.x, offset.y); });
}

bool moveInlineFrame(CWpDocument& document, const CLocation& target) {
    CFrame* frame = FirstSelected(document);
    CLocation place = ToEditablePlace(target);
    if (!frame || !frame->m_pAnchorLine || !place.isValid() || isBetweenTableParts(place)) return false;
    const CFrame* holder = place.line->getFrame();
    // A frame cannot be anchored in its own text or in that of a frame it holds, as it would then
    // contain itself.
    if (holder == frame || std::ranges::count(frame->getHeldFrames(document), holder) > 0) return false;
    const bool isOwnText = holder->m_nType == FrameType::body && place.line->m_nNoteId == 0;
    // Tables and frames with notes may stand only in the document's main text, not in a note or in
    // the text of another kind of frame.
    if (!isOwnText && (frame->getTable() || holdsNotes(document, *frame))) return false;
    skipBulletForward(place);
    const UndoGroup step(document);
    // Moving the anchor may replace the frame, so it is found again by its id, and may be missing.
    const int32_t id = frame->getId();
    moveAnchor(document, *frame, place);
    frame = document.findFrameById(id);
    // Only a table cell makes the object fit. It is recorded first because fitIntoLine does not
    // record.
    if (frame && frame->m_pAnchorLine->getFrame()->m_pCell) {
        recordFrame(document, UndoType::objectsMoved, *frame);
        fitIntoLine(document, *frame);
    }
    return true;
}

void anchorBesideText(CWpDocument& document, CFrame& frame) {
    // Saved before the anchor moves, since that can shift the frame. The frame is put back to this
    // corner, and its offsets are then computed anew from the new column and paragraph.
    const VxPoint topLeft = frame.m_rcFrame.topLeft();
    const CLocation place = findAnchorPlace(*frame.m_pPage, topLeft);
    if (!place.isValid()) return;
    moveAnchor(document, frame, place);
    recordFrame(document, UndoType::objectsMoved, frame);
    frame.m_nHorzRelative = HorzRelative::column;
    frame.m_nVertRelative = VertRelative::paragraph;
    moveFrameTo(document, frame.m_pPage, frame, topLeft);
    updateAnchorOffsets(frame);
    layOutFrame(document, frame);
}

bool alignSelection(CWpDocument& document, ObjectAlignment alignment) {
    using enum ObjectAlignment;
    const CFrame* first = FirstFloating(document);
    if (!first || alignment < left || alignment > spreadDown) return false;
    // Relies on the order of the enumerators: the first three are across, the next three down, and
    // the two spreads come last.
    const bool isAcross = alignment <= right || alignment == spreadAcross;
    // Twice the aligned position, so that a centre is an integer.
    auto placeOf = [&](const VxRect& rect) {
        const int32_t start = isAcross ? rect.left : rect.top, end = isAcross ? rect.right : rect.bottom;
        return alignment == left || alignment == top       ? 2 * start
               : alignment == right || alignment == bottom ? 2 * end
                                                           : start + end;
    };
    std::vector<const CFrame*> frames(document.m_ObjectSelection.begin(), document.m_ObjectSelection.end());
    // The reference for a single frame: the whole slide, or the text area of a page. For several
    // frames it is the first one selected.
    const VxRect page = document.m_bSlides ? GetPageRect(*first->m_pPage) : first->m_pPage->getBodyRect();
    int32_t from = placeOf(frames.size() == 1 ? page : first->m_rcFrame), to = from;
    // Spreading leaves the two outermost centres in place, so it needs a third frame between them.
    // Equal centres keep the order of the selection.
    if (alignment >= spreadAcross) {
        if (frames.size() < 3) return false;
        std::ranges::stable_sort(frames, {}, [&](const CFrame* frame) { return placeOf(frame->m_rcFrame); });
        from = placeOf(frames.front()->m_rcFrame);
        to = placeOf(frames.back()->m_rcFrame);
    }
    // At least 1, as a single frame would otherwise cause a division by zero.
    const auto gaps = std::max(static_cast<int32_t>(frames.size()) - 1, 1);
    return changeSelectedFrames(document, UndoType::objectsAligned, [&](CFrame& frame) {
        const auto rank = static_cast<int32_t>(std::ranges::find(frames, &frame) - frames.begin());
        // Without spreading, `from` equals `to` and the rank has no effect. With doubled centres
        // 1000, 1400 and 3000 the middle frame has rank 1 of 2 gaps, so its goal is 2000 and it
        // moves by (2000 - 1400) / 2 = 300 twips.
        const int32_t shift = (from + MulDivRound(to - from, rank, gaps) - placeOf(frame.m_rcFrame)) / 2;
        moveFrameBy(document, frame.m_pPage, frame, isAcross ? shift : 0, isAcross ? 0 : shift);
    });
}

// The flag for behind the text counts only for a floating frame that text does not wrap around.
TextWrap GetFrameWrapMode(const CFrame& frame) {
    if (frame.isInline()) return TextWrap::inLine;
    if (frame.m_nWrapMode == WrapMode::square) return TextWrap::square;
    if (frame.m_nWrapMode == WrapMode::topAndBottom) return TextWrap::topAndBottom;
    return frame.m_bBehindText ? TextWrap::behindText : TextWrap::beforeText;
}

// One that nobody has moved since belongs to the text where the user wrote before. What has been sized hangs
// in that paragraph like all that floats, at its beginning.
static CLocation PlaceOfNewObject(const CWpDocument& document, const CFrame& frame) {
    // The id and the corner must both match the note made for the new object; a moved object has
    // another corner and gets no place from here.
    const NewObjectPlace& made = document.m_Editor->m_NewObject;
    if (document.m_bSlides || made.frame != frame.getId() || made.corner != frame.m_rcFrame.topLeft())
        return {};
    CLocation place = ToEditablePlace(document.m_Caret->getLocation());
    if (place.isValid() && made.isSized) place.moveToParaStart();
    if (!place.isValid() || isBetweenTableParts(place) || place.line->getPage() != frame.m_pPage) return {};
    const CFrame* holder = place.line->getFrame();
    // The caret may be in the object's own text, which cannot hold its anchor.
    const bool isInside = holder == &frame || std::ranges::count(frame.getHeldFrames(document), holder) > 0;
    return isInside ? CLocation() : place;
}

// Text that comes beside an object keeps clear of it. Office files have no distances in a line.
static FrameInsets DistancesFor(const CFrame& frame, TextWrap wrap) {
    // A frame that had text beside or above it keeps its distances, even if they are all 0. One
    // that was inline or had no wrapping gets the usual 180 twips on two sides, unless it already
    // has some of its own.
    constexpr FrameInsets kUsual{180, 0, 180, 0};  // twips, as office programs have it
    if (wrap == TextWrap::inLine) return {};
    const bool hadTextBeside = !frame.isInline() && frame.m_nWrapMode != WrapMode::none;
    return hadTextBeside || frame.m_rcWrapDist != FrameInsets() ? frame.m_rcWrapDist : kUsual;
}

bool setFrameWrapMode(CWpDocument& document, TextWrap wrap) {
    CFrame* frame = FirstSelected(document);
    if (!frame || wrap < TextWrap::beforeText || wrap > TextWrap::behindText ||
        wrap == GetFrameWrapMode(*frame))
        return false;
    const UndoGroup step(document);
    frame = &WholeFrame(document, *frame);
    if (wrap == TextWrap::inLine) {
        CLocation place = PlaceOfNewObject(document, *frame);
        // An object that already has an anchor becomes inline there. Only one without an anchor
        // needs a search.
        if (!place.isValid() && !frame->m_pAnchorLine) {
            place = findAnchorPlace(*frame->m_pPage, frame->m_rcFrame.topLeft());
            if (!place.isValid()) return false;
        }
        if (place.isValid()) moveAnchor(document, *frame, place);
    }
    // The frame goes to the front of its list, and the order is recorded before that.
    if (wrap == TextWrap::behindText) {
        recordFrameOrder(document, UndoType::wrapping, *frame->m_pPage);
        CFrameList& frames = *frame->getOwnerList();
        frames.prepend(frames.unlink(*frame));
    }
    recordFrame(document, UndoType::wrapping, *frame);
    const bool wasInline = frame->isInline();
    const VxPoint place = frame->m_rcFrame.topLeft();
    const CPage* page = frame->m_pPage;
    if (wasInline) {
        frame->m_nHorzRelative = HorzRelative::column;
        frame->m_nVertRelative = VertRelative::paragraph;
    }
    // Has to come before the next lines, because the distances depend on the old inline and wrap
    // modes.
    frame->m_rcWrapDist = DistancesFor(*frame, wrap);
    frame->m_nInlineMode = wrap == TextWrap::inLine ? CFrame::kInline : CFrame::kFloating;
    frame->m_bBehindText = wrap == TextWrap::behindText;
    frame->m_nWrapMode = wrap == TextWrap::square         ? WrapMode::square
                         : wrap == TextWrap::topAndBottom ? WrapMode::topAndBottom
                                                          : WrapMode::none;
    updateAnchorOffsets(*frame);
    layOutFrame(document, *frame);
    // The layout may have replaced or removed the frame, so it is taken from the selection again.
    frame = document.m_ObjectSelection.getFirstFrame();
    if (frame && wasInline && frame->m_pPage == page && frame->m_rcFrame.topLeft() != place) {
        // Its line has become lower, and the text begins elsewhere.
        moveFrameTo(document, frame->m_pPage, *frame, place);
        updateAnchorOffsets(*frame);
        layOutFrame(document, *frame);
    }
    // Has an effect only if the frame is now inline.
    if (frame) fitIntoLine(document, *frame);
    keepTablesDivisible(document, document.m_ObjectSelection.getFirstFrame());
    return true;
}

// ---- Size and angle

VxRect GetResizedRect(const CFrame& frame, VxPoint modelSize, VxPoint size, FrameHandle fixed) {
    // The width of an upright stroke tells nothing about the strokes beside it.
    constexpr int32_t kThin = 100;
    // A side equal to the model's gets exactly the wanted length, so the model itself has no
    // rounding. Others are scaled: 3000 beside a model of 2000 that becomes 2500 gives 3750. If
    // the model's side is below 100 twips, a different side stays as it is.
    auto scale = [](int32_t own, int32_t model, int32_t wanted) {
        if (own == model) return wanted;
        return std::abs(model) < kThin ? own : MulDivRound(own, wanted, model);
    };
    VxPoint own(scale(frame.getWidth(), modelSize.x, size.x), scale(frame.getHeight(), modelSize.y, size.y));
    // A table keeps at least 214 twips for each row and column, so three columns are never
    // narrower than 642.
    if (const CTable* table = frame.getTable()) {
        constexpr int32_t kSmallestCell = 214;
        int32_t rows = 0, columns = 0;
        table->getDimensions(rows, columns);
        own = {std::max(own.x, kSmallestCell * columns), std::max(own.y, kSmallestCell * rows)};
    }
    return rotatedResizeRect(frame.m_rcFrame, getSeenAngle(frame), fixed, own);
}

bool resizeSelectedFrames(CWpDocument& document, const CFrame& model, VxPoint size, FrameHandle fixed) {
    // Copied, because the model is usually one of the selected frames and changes its size in the
    // loop.
    const VxPoint modelSize(model.getWidth(), model.getHeight());
    if (size == modelSize || !model.canResize()) return false;
    const int32_t step = GridStep(document);
    const UndoGroup group(document);
    // The texts are noted before the change and fitted after it, within the same undo step.
    FittedTexts texts(document);
    for (const CFrame* frame : document.m_ObjectSelection) texts.note(frame);
    const bool isChanged = changeSelectedFrames(document, UndoType::framesChanged, [&](CFrame& frame) {
        if (!frame.canResize()) return;
        NewObjectPlace& made = document.m_Editor->m_NewObject;
        // Tested before the new shape moves the corner. The note then gets the new corner and is
        // marked as sized, so that setFrameWrapMode still knows the object as new.
        const bool isWhereMade = made.frame == frame.getId() && made.corner == frame.m_rcFrame.topLeft();
        VxRect rect = GetResizedRect(frame, modelSize, size, fixed);
        if (step != 0)
            rect = snapToGrid(rect, step, GetPageRect(*frame.m_pPage).bottomRight(), OppositeHandle(fixed));
        // Tables take their size through their rows and columns, and skip the aspect ratio and the
        // note below.
        if (CTable* table = frame.getTable()) return scaleTable(document, *table, rect);
        reshapeFrame(frame, rect);
        if (isWhereMade) made = {frame.getId(), frame.m_rcFrame.topLeft(), true};
        if (frame.getWidth() > 0) frame.setAspectRatio(float(frame.getHeight()) / float(frame.getWidth()));
    });
    texts.fit();
    return isChanged;
}

// How far a table may reach beyond its text: into the margin, where no other column begins.
static int32_t RoomBeyondText(const CLine& line) {
    // With a page of 12240 and text from 1440 to 10800, both margins are 1440 and the table may
    // use half of one, 720, or kTableBeyondText if that is more. A column wholly to the left or
    // right limits it to kTableBeyondText.
    const CFrame& text = *line.getFrame();
    if (text.m_nType != FrameType::body || !line.getPage()) return 0;
    const CPage& page = *line.getPage();
    const VxRect& own = text.m_rcFrame;
    const bool isBesideOther = std::ranges::any_of(*page.m_pColumns, [&](const CFrame& column) {
        return column.m_rcFrame.left >= own.right || column.m_rcFrame.right <= own.left;
    });
    const int32_t margin = std::min(own.left, page.m_Size.width - own.right);
    return isBesideOther ? kTableBeyondText : std::max(margin / 2, kTableBeyondText);
}

// In its proportions, around its upper left corner.
static void Narrow(CWpDocument& document, CFrame& object, int32_t length, int32_t room) {
    // `length` is the extent as seen, which for a turned object is not its width. Both sides
    // shrink by the same factor, and the seen extent with them: 4000 by 2000 turned by 90 degrees
    // is seen 2000 wide, and for a room of 1000 becomes 2000 by 1000. No side goes below 1.
    if (length <= room) return;
    const auto scaled = [&](int32_t side) { return std::max(MulDivRound(side, room, length), 1); };
    reshapeFrame(object, rotatedResizeRect(object.m_rcFrame, 0, FrameHandle::topLeft,
                                           {scaled(object.getWidth()), scaled(object.getHeight())}));
    layOutFrame(document, object);
}

void fitIntoLine(CWpDocument& document, CFrame& object) {
    const CLine* line = object.isInline() ? object.m_pAnchorLine : nullptr;
    if (!line || !line->getFrame()) return;
    const int32_t room = getLineIndentAndWidth(document, *line->getFrame(), *line).width;
    if (CTable* table = object.getTable()) {
        // A table may reach a little beyond the text, but once it exceeds that it is fitted to the
        // line alone, without the extra room.
        if (object.getWidth() > room + RoomBeyondText(*line)) fitTableWidth(document, *table, room);
        return;
    }
    const VxRect seen = GetRotatedBounds(object.m_rcFrame, getSeenAngle(object));
    // Lines of vertical text run down the page, so there the seen height has to fit.
    Narrow(document, object, line->getFrame()->m_bVerticalText ? seen.height() : seen.width(), room);
}

void fitOntoPage(CWpDocument& document, CFrame& object) {
    const int32_t room = object.m_pPage->m_Size.width;
    if (CTable* table = object.getTable(); table && object.getWidth() > room)
        fitTableWidth(document, *table, room);
    else if (!table)
        Narrow(document, object, GetRotatedBounds(object.m_rcFrame, getSeenAngle(object)).width(), room);
}

// One that has become smaller around its centre may begin beside other text.
static void HangBesideNearestText(CWpDocument& document) {
    // Only frames whose height is measured from a paragraph of the main text are concerned. The
    // corner stays where it is; just the anchor changes.
    for (CFrame* frame : CFrameRefList(document.m_ObjectSelection)) {
        if (frame->isInline() || !HangsInBody(*frame) || frame->m_nVertRelative != VertRelative::paragraph)
            continue;
        const VxPoint corner = frame->m_rcFrame.topLeft();
        const CLocation nearest = findAnchorPlace(*frame->m_pPage, corner);
        if (nearest.line && nearest.line != frame->m_pAnchorLine)
            MoveFloating(document, *frame, frame->m_pPage->m_nPageNumber, corner);
    }
}

bool setSelectedFrameSize(CWpDocument& document, int32_t width, int32_t height) {
    const CFrame* frame = FirstSelected(document);
    if (!frame) return false;
    const VxPoint size(width < 0 ? frame->getWidth() : width, height < 0 ? frame->getHeight() : height);
    const UndoGroup step(document);
    // Kept by id and not by pointer, as resizing may replace frames. Inline frames are left out,
    // and later get a way of zero.
    std::unordered_map<int32_t, VxPoint> centres;
    for (const CFrame* each : document.m_ObjectSelection)
        if (!each->isInline()) centres[each->getId()] = each->m_rcFrame.center();
    if (!resizeSelectedFrames(document, *frame, size,
                              frame->isInline() ? FrameHandle::topLeft : FrameHandle::none))
        return false;
    // The height of a text box may be that of its text.
    const auto wayToCentre = [&](const CFrame* each) {
        const auto centre = centres.find(each->getId());
        return centre == centres.end() ? VxPoint() : VxPoint(centre->second) -= each->m_rcFrame.center();
    };
    // A difference of 1 comes from halving odd lengths and is ignored.
    const auto isOff = [&](const CFrame* each) { return std::abs(wayToCentre(each).y) > 1; };
    // With a grid, the snapped position stands, as centring again would take the frame off the
    // grid.
    if (GridStep(document) == 0 && std::ranges::any_of(document.m_ObjectSelection, isOff))
        ApplyToSelection(document, [&](CFrame& each) {
            const VxPoint way = wayToCentre(&each);
            moveFrameBy(document, each.m_pPage, each, way.x, way.y);
        });
    HangBesideNearestText(document);
    return true;
}

bool cropSelectedPicture(CWpDocument& document, const VxRect& rect) {
    // The first selected frame has to be a picture, and it alone is cropped, though the other
    // selected frames are recorded and laid out too.
    CPictureFrame* picture = AsPictureFrame(FirstSelected(document));
    return picture && changeSelectedFrames(document, UndoType::pictureAttr, [&](CFrame& frame) {
               if (&frame == picture) picture->setRect(picture->cropTo(rect));
           });
}

bool rotateFrame(CWpDocument& document, int32_t byDegrees) {
    // The remainder keeps its sign: 450 becomes 90, -450 becomes -90, and 720 becomes 0, which
    // changes nothing and makes no undo step.
    byDegrees %= 360;
    if (byDegrees == 0 || std::ranges::none_of(document.m_ObjectSelection, &CFrame::canRotate)) return false;
    return changeSelectedFrames(document, UndoType::rotation, [&](CFrame& frame) {
        if (frame.canRotate()) turnFrame(frame, byDegrees);
    });
}

}  // namespace kx
