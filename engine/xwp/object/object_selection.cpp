/*
 * Finds the object that a finger means and keeps the list of selected frames. A tap enters through
 * tapObjects: objectFrameAtScreenPoint walks the page's frames in list order, where later ones lie
 * higher, and hitFrame and the finger tests decide which one is meant. IsForText may then leave
 * the tap to the caret; otherwise selectFrame puts the frame into the selection. Points arrive as
 * view pixels and are converted to the page before a frame is tested. The handle and selection
 * queries read the same list and convert the point with the page of each selected frame.
 */
#include "engine/xwp/object/object_selection.h"

#include <algorithm>
#include <vector>

#include "engine/common/finger_reach.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/note_object_types.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/layout/caret_geometry.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/line_touch.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

// The list is not cleared here: whatever finishEdit leaves in it stays selected beside the new
// frame. The index test keeps a frame from standing in it twice.
void selectFrame(CWpDocument& document, CFrame& frame) {
    finishEdit(document);
    if (document.m_ObjectSelection.indexOf(&frame) < 0) document.m_ObjectSelection.append(&frame);
    if (document.m_CmdEngine) document.m_CmdEngine->returnToFocus();
    invalidateFrame(document, &frame);
}

void addToSelection(CWpDocument& document, CFrame& frame) {
    const CFrameList* list = frame.getOwnerList();
    // A frame with another owner list, such as a member of a group, is passed over silently.
    const bool isObject = list == &document.m_Frames || list == &document.m_MasterFrames;
    if (isObject && document.m_ObjectSelection.indexOf(&frame) < 0) document.m_ObjectSelection.append(&frame);
}

void showFrame(CWpDocument& document, CFrame& frame) {
    addToSelection(document, frame);
    if (document.m_CmdEngine && frame.m_pPage) revealPart(document, *frame.m_pPage, frame.m_rcFrame);
}

namespace {

// The margin widens the box on opposite sides alike, so the centre of the plain rectangle remains
// the pivot of the rotation. A negative margin narrows the box.
bool IsInBox(const CFrame& frame, VxPoint point, int32_t margin) {
    VxRect box = frame.m_rcFrame;
    box.inflate(margin, margin);
    return IsPointInRotatedRect(point, box, getSeenAngle(frame), frame.m_rcFrame.center());
}

// Has the same size on the screen at every zoom.
int32_t TouchTolerance(const CCmdEngine& view) {
    constexpr int32_t kAtFullSize = 150;
    // The zoom is in percent: this gives 150 twips at 100, 75 at 200 and 300 at 50. The lower
    // limit of 1 prevents a division by zero.
    return kAtFullSize * 100 / std::max(view.getZoom(), 1);
}

bool IsOnText(CWpDocument& document, VxPoint inView, VxPoint onPage) {
    constexpr int32_t kBeyondLineEnd = 800;
    const CLocation place = locateTextInView(document, inView);
    // A line with a single character counts as empty, so it does not hide an object from the
    // finger.
    if (!place.isValid() || place.line->getCharCount() <= 1) return false;
    std::optional<VxRect> text = getCharRangeRect(document, *place.line, -1, -1);
    if (text) text->right += kBeyondLineEnd;
    return text && text->containsPoint(onPage);
}

// Also an empty one, which is for writing.
bool IsOnCell(CWpDocument& document, VxPoint inView, VxPoint onPage) {
    const CLocation place = locateTextInView(document, inView);
    const CFrame* frame = place.isValid() ? place.line->getFrame() : nullptr;
    // Finding a line does not prove that the finger is on its cell, so the rectangle must contain
    // the point as well.
    return frame && frame->m_nType == FrameType::cell && frame->m_rcFrame.containsPoint(onPage);
}

bool IsForText(const CWpDocument& document, CFrame& frame, VxPoint onPage) {
    // The rim of a text frame selects it, and its inside takes the caret. The rim is at most a
    // quarter of each side, so that small frames keep an inside: at full zoom, one of 400 by 1000
    // twips gets a rim of 100 and keeps 200 by 800 for text.
    const int32_t border =
        std::min({TouchTolerance(*document.m_CmdEngine), frame.getWidth() / 4, frame.getHeight() / 4});
    if (!takesCaret(frame) || !IsInBox(frame, onPage, -border)) return false;
    // An empty frame without a placeholder or note type takes the caret only once it is selected
    // or already has it. A first tap therefore selects it, and a second one writes in it.
    return !frame.isPlainTextEmpty() || frame.m_nPlaceholderType >= 0 || frame.m_nNoteObjType != 0 ||
           document.m_Caret->getFrame() == &frame || document.m_ObjectSelection.indexOf(&frame) >= 0;
}

// Whether the point is on the frame itself, and not only so near that a finger may mean it.
bool IsUnder(const CFrame& frame, VxPoint point, int32_t lineReach) {
    // A group is only under the finger where one of its members is; the gaps between them do not
    // count.
    if (const CFrameList* members = frame.getChildren()) {
        return std::any_of(members->begin(), members->end(),
                           [&](const CFrame& member) { return IsUnder(member, point, lineReach); });
    }
    // No further test is needed for a table, as hitFrame has already limited the point to the
    // strip beside its rows.
    if (frame.getTable()) return true;
    const bool isDrawing = IsDrawingFrame(frame.m_nType) || isLineOrStroke(frame);
    return isNearDrawing(frame, point, isDrawing ? lineReach : 0);
}

VxRect BoundsOf(const CFrame& frame) { return GetRotatedBounds(frame.m_rcFrame, frame.getRotation()); }

// The cells of a table are for writing, whatever lies below it.
bool HidesFromFinger(const CWpDocument& document, const CFrame& frame, const CFrame* below, VxPoint point) {
    // An object that the table itself holds is not hidden by it.
    return below && frame.getTable() && frame.m_rcFrame.containsPoint(point) &&
           std::ranges::count(frame.getHeldFrames(document), below) == 0;
}

bool IsThin(const CFrame& frame) { return frame.m_nType == FrameType::polygon || isLineOrStroke(frame); }

// Where a tap can only select objects.
bool PicksObjects(const CWpDocument& document) {
    return document.m_CmdEngine->m_bNoTapCaret ||
           (document.m_Editor && document.m_Editor->m_Pen.mode == PenMode::selectStrokes);
}

}  // namespace

bool hitFrame(const CFrame& frame, VxPoint point, int32_t tolerance) {
    constexpr int32_t kReach = 300, kFingerReach = 500;
    // This cheap test also limits the reach of lines below: however near the line is, a point more
    // than 300 twips, or the tolerance if larger, outside the box is no hit.
    if (!frame.m_bVisible || !IsInBox(frame, point, std::max(kReach, tolerance))) return false;
    if (const CFrameList* members = frame.getChildren()) {
        return std::any_of(members->begin(), members->end(),
                           [&](const CFrame& member) { return hitFrame(member, point, tolerance); });
    }
    // A table is taken beside its rows. The lines above and below it begin there, too.
    if (frame.getTable()) {
        const VxRect& table = frame.m_rcFrame;
        // With a tolerance of 150 and a left edge at 1000, the strip begins at 850 and ends just
        // before 1000. Points on the cells are no hit.
        return point.x < table.left && point.y >= table.top && point.y < table.bottom &&
               IsInBox(frame, point, tolerance);
    }
    if (isLineOrStroke(frame)) return isNearDrawing(frame, point, kFingerReach);
    if (IsDrawingFrame(frame.m_nType) && !frame.m_bPictureFrame)
        return frame.hitTest(point.x, point.y, tolerance);
    // No tolerance for inline objects, so that the text beside them can be tapped.
    return IsInBox(frame, point, frame.isInline() ? 0 : tolerance);
}

CFrame* objectFrameAtScreenPoint(CWpDocument& document, VxPoint point) {
    enum Layer { kNone, kBehindText, kInText, kBeforeText };
    const CCmdEngine& view = *document.m_CmdEngine;
    CPage* page = view.pageAtScreenPoint(point);
    if (!page) return nullptr;
    const VxPoint onPage = view.screenToPagePoint(page, point);
    // At full zoom these are 150 and 500 twips, at double zoom 75 and 250.
    const int32_t tolerance = TouchTolerance(view), fingerReach = tolerance * 10 / 3;
    CFrame* found = nullptr;
    Layer foundIn = kNone;
    bool isOnFound = false;
    for (CFrame& frame : page->getDocFrameList(document)) {
        if (frame.m_pPage != page || !isFramePlaced(frame)) continue;
        const Layer layer = frame.isInline() ? kInText : frame.m_bBehindText ? kBehindText : kBeforeText;
        // A table over the object found so far takes the finger away from it. The search then
        // starts afresh, and the table itself can still be hit below.
        if (layer >= foundIn && HidesFromFinger(document, frame, found, onPage)) {
            found = nullptr;
            foundIn = kNone;
            isOnFound = false;
        }
        if (!hitFrame(frame, onPage, tolerance) || !isNearDrawing(frame, onPage, fingerReach) ||
            !isWithinReach(frame, onPage))
            continue;
        // An object anchored in the text of the found one, such as a picture in a text box, wins
        // over it even if its own layer is lower.
        const bool isWithinFound = found && frame.m_pAnchorLine && frame.m_pAnchorLine->getFrame() == found;
        if (layer < foundIn && !isWithinFound) continue;
        // Half the tolerance makes being on a thin line stricter than being near it. The result
        // settles both the contest with the frame found before and the one with the text.
        const bool isOnFrame = IsUnder(frame, onPage, tolerance / 2);
        // The finger means the object that it is on, not a later one beside it. A small one that lies on that
        // is easily missed, but not among the strokes of a sketch.
        const bool isBeside =
            found && ((IsThin(*found) && IsThin(frame)) || !BoundsOf(*found).contains(BoundsOf(frame)));
        if (isOnFound && !isOnFrame && isBeside) continue;
        found = &frame;
        // The higher layer is kept, so an inline picture in a floating box still counts as before
        // the text and is not given up to text as one behind it would be.
        foundIn = std::max(layer, foundIn);
        isOnFound = isOnFrame;
    }
    // Text or a cell under the finger wins over an object that was only nearly hit, but not where
    // taps pick objects.
    const bool isMissed = found && !PicksObjects(document) && !isOnFound;
    const bool isForText = ((foundIn == kBehindText || isMissed) && IsOnText(document, point, onPage)) ||
                           (isMissed && IsOnCell(document, point, onPage));
    return isForText ? nullptr : found;
}

CFrame* selectedFrameAtPoint(CWpDocument& document, VxPoint point) {
    constexpr int32_t kMargin = 60;
    // The first match in the order of selection is returned, not the topmost. The box test also
    // accepts points in the gaps of a group, which hitFrame alone would refuse.
    for (CFrame* frame : document.m_ObjectSelection) {
        const VxPoint onPage = document.m_CmdEngine->screenToPagePoint(frame->m_pPage, point);
        if (IsInBox(*frame, onPage, kMargin) || hitFrame(*frame, onPage, kMargin)) return frame;
    }
    return nullptr;
}

bool isOnSelectionOnly(CWpDocument& document, VxPoint point) {
    const CPage* page = document.m_CmdEngine->pageAtScreenPoint(point);
    if (!page) return true;
    const VxPoint onPage = document.m_CmdEngine->screenToPagePoint(page, point);
    CFrame* object = objectFrameAtScreenPoint(document, point);
    if (object && document.m_ObjectSelection.indexOf(object) >= 0) return true;
    // An unselected object counts as something else, unless its text would take the tap. In that
    // case the tests for text below decide.
    if (object && !IsForText(document, *object, onPage)) return false;
    if (!document.m_Caret->hasSelection())
        return !IsOnText(document, point, onPage) && !IsOnCell(document, point, onPage);
    const CLocation place = locateTextInView(document, point);
    const CRange selected = document.m_Caret->getRange();
    const bool isBefore = place.isValid() && IsPositionBefore(place, selected.start);
    const bool isBehind = place.isValid() && IsPositionBefore(selected.end, place);
    // Also reached without a valid location: with no text near the point, there is nothing but the
    // selection.
    if (!isBefore && !isBehind) return true;
    const CLine* beside = isBefore ? selected.start.line : selected.end.line;
    // Past the end of a selected line, or before its start, there is only room around the
    // selection, as long as no word is hit.
    return place.line == beside && !isOnWord(document, point);
}

HandleInfo getHandleInfo(CWpDocument& document, VxPoint point) {
    constexpr int32_t kTolerance = 26, kRotateDistance = 55;  // pixels
    const CCmdEngine& view = *document.m_CmdEngine;
    for (CFrame* frame : document.m_ObjectSelection) {
        // Both distances are converted from pixels to page lengths, so handles are equally easy to
        // grab at every zoom.
        const FrameHandle handle = frame->hitHandle(view.screenToPagePoint(frame->m_pPage, point),
                                                    view.screenToLength({FingerReach(kTolerance), 0}).x,
                                                    view.screenToLength({FingerReach(kRotateDistance), 0}).x);
        if (handle != FrameHandle::none) return {frame, handle};
    }
    return {};
}

// Of two pictures that only overlap, none lies on the other.
static bool LiesOn(const CFrame& upper, const CFrame& lower) {
    const VxRect above = BoundsOf(upper), below = BoundsOf(lower);
    return upper.m_bPictureFrame && lower.m_bPictureFrame ? below.contains(above) : above.intersects(below);
}

// In notes, tapping a picture raises it above the others, with what lies on it. This cannot be undone, but is
// saved.
static void RaiseNotePicture(CWpDocument& document, CFrame& frame) {
    if (document.m_nTypeCode != DocumentType::note || !frame.m_bPictureFrame ||
        frame.m_nNoteObjType == kFixedOrderObject || !IsEditable(document))
        return;
    // Grows during the walk, so whatever lies on a raised frame is raised with it, and so on up
    // the pile.
    std::vector<CFrame*> raised{&frame};
    bool isCovered = false;
    for (CFrame* above = frame.getNextInList(); above; above = above->getNextInList()) {
        if (above->m_pPage != frame.m_pPage || above->isInline()) continue;
        if (std::ranges::any_of(raised, [&](const CFrame* lower) { return LiesOn(*above, *lower); }))
            raised.push_back(above);
        else
            isCovered = isCovered || BoundsOf(*above).intersects(BoundsOf(frame));
    }
    // Without an overlapping frame that stays behind, the order makes no difference, and the
    // document is not marked as changed.
    if (!isCovered) return;
    SetDocModified(document);
    CFrameList& frames = *frame.getOwnerList();
    // Appending in list order keeps the pile in order. If B lies on picture P, and C merely
    // overlaps P, then A, P, B, C becomes A, C, P, B.
    for (CFrame* each : raised) frames.append(frames.unlink(*each));
}

bool tapObjects(CWpDocument& document, VxPoint point) {
    const CCmdEngine& view = *document.m_CmdEngine;
    CFrame* frame = document.m_bViewOnly ? nullptr : objectFrameAtScreenPoint(document, point);
    // Where taps set no caret, a tap beside all objects still counts as handled.
    if (!frame) return view.m_bNoTapCaret;
    CFrameSelection& selection = document.m_ObjectSelection;
    if (!view.m_bNoTapCaret) {
        if (IsForText(document, *frame, view.screenToPagePoint(frame->m_pPage, point))) return false;
    } else if (selection.indexOf(frame) >= 0) {
        // In this mode a second tap takes the frame out of the selection again.
        selection.remove(frame);
        invalidateFrame(document, frame);
        return true;
    } else if (const CFrame* first = selection.getFirstFrame()) {
        // Several frames can only be selected if they are floating frames of one page.
        if (first->m_pPage != frame->m_pPage || first->isInline() || frame->isInline()) selection.clear();
    }
    selectFrame(document, *frame);
    document.m_Editor->m_nTappedFrame = frame->getId();
    RaiseNotePicture(document, *frame);
    return true;
}

}  // namespace kx
