/*
 * Creates text boxes, shapes and drawings and puts them or copied objects into the document.
 * insertObject picks page, size and place, lets NewFrame build the frame, and passes it to
 * insertFrame, which gives it an id and an anchor and adds it with undo. Pasted objects travel as
 * TextFragments, each an anchor character with the frames that belong to it; they are split into
 * one fragment per object and then added as floating frames or typed in at the caret. Whether the
 * document has running text decides if a floating frame gets an anchor at all.
 */
#include "engine/xwp/object/insert_objects.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <unordered_set>
#include <utility>

#include "engine/common/scoped_value.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/clip/fit_to_place.h"
#include "engine/xwp/clip/legible_text.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/fitted_texts.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/endless_page.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/growing_box.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/object/new_object_place.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/placeholders.h"
#include "engine/xwp/object/touching_objects.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

// ---- Positions

static CPage* CurrentPage(CWpDocument& document) {
    // Without a view there is no current page, so the first one is used.
    return document.m_CmdEngine ? document.m_CmdEngine->getCurrentPage()
                                : document.getActivePages().getPage(1);
}

// Where this is false, AnchorFor returns an invalid place and the frames are added without an
// anchor in the text.
bool hasRunningText(const CWpDocument& document) {
    return !document.m_bSlides && !document.m_bMasterEditing && document.m_nTypeCode != DocumentType::note &&
           !(document.m_bContinuousView && IsWebType(document.m_nTypeCode));
}

bool isWritingInHeader(const CWpDocument& document) {
    const CFrame* text = document.m_Caret->getFrame();
    return text && isInHeader(*text);
}

// Where an object has to end. The paper is saved, and may be narrower than the endless page: what ends with
// its text is seen on both.
static int32_t RightEndOf(const CWpDocument& document, const CPage& page) {
    // On an endless page the end is the left edge of the body plus the text width of the paper; on
    // any other page it is the page's own edge.
    const CPage* paper = getPaperOfEndlessPage(document);
    return paper ? page.getBodyRect().left + paper->m_Setup.getTextWidth(paper->m_Size) : page.m_Size.width;
}

// Strokes of the pen wait for the rest of their sketch (sketches.h).
static void BringOntoPaper(const CWpDocument& document, const CPage& page, CFrame& frame) {
    if (!document.m_bContinuousView || frame.m_nType == FrameType::polygon) return;
    // The frame moves left by what it has too much, but not past the start of the body: one that
    // begins 500 inside and reaches 800 beyond the end moves by 500 only. One that begins left of
    // the body stays.
    const int32_t start = frame.m_rcFrame.left - page.getBodyRect().left,
                  beyond = frame.m_rcFrame.left + frame.getWidth() - RightEndOf(document, page);
    if (beyond > 0)
        frame.moveTo(VxRect(frame.m_rcFrame).offsetBy(-std::clamp(beyond, 0, std::max(start, 0)), 0));
}

// Where a new frame gets its anchor, for which it is prepared. Nowhere without running text.
static CLocation AnchorFor(const CWpDocument& document, const CPage& page, CFrame& frame,
                           const CFrame* partner = nullptr) {
    if (!hasRunningText(document)) return {};
    // This may move the frame, so it has to come before the search for a paragraph near its
    // corner.
    BringOntoPaper(document, page, frame);
    // A new frame with an anchored partner shares its exact text position, so that both stay with
    // the same paragraph.
    const CLocation place = partner && partner->m_pAnchorLine
                                ? CLocation(partner->m_pAnchorLine, partner->m_nAnchorIndex)
                                : findAnchorPlace(page, frame.m_rcFrame.topLeft());
    if (place.isValid()) hangInParagraph(frame, place);
    return place;
}

CFrame& insertFrame(CWpDocument& document, CPage& page, std::unique_ptr<CFrame> frame,
                    const CFrame* partner) {
    // Groups everything below, so that one undo takes it back.
    const UndoGroup step(document);
    // The anchor character refers to the frame by its id, so the id must be there before the
    // character is made. A frame that already has one keeps it.
    if (frame->getId() == 0) giveNewId(document, *frame);
    frame->m_nPosX = frame->m_rcFrame.left;
    frame->m_nPosY = frame->m_rcFrame.top;
    resetEditState(document);
    const CLocation anchor = AnchorFor(document, page, *frame, partner);
    TextFragment object;
    // The id is read here, before the next line gives the frame away.
    object.cells.add(CTextChar::make(frame->getId(), 0, CharKind::anchor, 0));
    object.frames.push_back({std::move(frame), std::nullopt});
    // From here on the document owns the frame, and only the returned reference may be used.
    CFrame& added = addFrame(document, page, std::move(object), UndoType::anchoredInserted, anchor);
    selectFrame(document, added);
    return added;
}

// ---- Drawings

namespace {

std::unique_ptr<CFrame> NewDrawing(FrameType type, const VxRect& rect, const CDrawAttr& look) {
    auto frame = std::make_unique<CFrame>(type);
    // The drawing object exists only after this call, and the attributes below are written into
    // it.
    frame->createContent();
    frame->setRect(rect);
    frame->getDrawObject()->copyAttributes(look);
    frame->getDrawObject()->m_bUprightBox = true;
    return frame;
}

// The cast is unchecked: the type must be the one that belongs to the frame's FrameType.
template <typename Drawing>
Drawing& DrawingOf(const CFrame& frame) {
    return static_cast<Drawing&>(*frame.getDrawObject());
}

// The cubic pieces of a Catmull-Rom spline.
std::vector<VxPoint> SmoothThrough(std::span<const VxPoint> points) {
    // Needs at least one point. The result has the first point and then three for each piece, two
    // control points and an end, so 3 points become 7.
    std::vector<VxPoint> curve{points.front()};
    auto tangent = [&](size_t i) {
        // At the ends the missing neighbour is replaced by the point itself, which halves the
        // tangent there.
        const VxPoint before = points[i == 0 ? 0 : i - 1], after = points[std::min(i + 1, points.size() - 1)];
        return VxPoint((after.x - before.x) / 6, (after.y - before.y) / 6);
    };
    for (size_t i = 1; i < points.size(); ++i) {
        // For (0, 0), (600, 0) and (1200, 600) the tangents at the first two points are (100, 0)
        // and (200, 100), so the first piece has the control points (100, 0) and (400, -100).
        curve.insert(curve.end(),
                     {VxPoint(points[i - 1]) += tangent(i - 1), VxPoint(points[i]) -= tangent(i), points[i]});
    }
    return curve;
}

std::vector<VxPoint> ZigzagIn(const VxRect& rect, bool dipsToBottom) {
    // The division may lose up to 3 twips, so the last point takes the right side itself and not
    // four quarters.
    const int32_t quarter = (rect.right - rect.left) / 4;
    return {{rect.left, rect.bottom},
            {rect.left + quarter, rect.top},
            {rect.left + 2 * quarter, dipsToBottom ? rect.bottom : rect.center().y},
            {rect.left + 3 * quarter, rect.top},
            {rect.right, rect.bottom}};
}

FrameInsets ShapeInsetsOf(DocumentType type) {
    // The insets are those of the file format that the document is saved in; types not listed get
    // the defaults of FrameInsets.
    if (IsSlideType(type)) return {144, 72, 144, 72};
    if (type == DocumentType::doc || type == DocumentType::docx) return {142, 36, 142, 36};
    return type == DocumentType::note ? FrameInsets{113, 36, 113, 36} : FrameInsets{};
}

std::unique_ptr<CFrame> NewTextFrame(CWpDocument& document, CPage& page, const VxRect& rect, int32_t fontSize,
                                     ParaAlign align, uint32_t color) {
    // createTextFrame takes the attributes of its text from the defaults of the pools. They are
    // changed for the length of this function only, and the ScopedValues put them back on return.
    // They need names, since a temporary would be undone at the end of its own statement.
    CCharAttr& letters = document.m_CharAttrPool.m_Default;
    const ScopedValue size(letters.size, fontSize), size2(letters.size2, fontSize);
    const ScopedValue ownColor(letters.textColor, color);
    const ScopedValue alignment(document.m_ParaAttrPool.m_Default.align, align);
    const SlideFont font(document, page);
    std::unique_ptr<CFrame> frame = createTextFrame(document, page, rect);
    frame->m_rcTextInset = ShapeInsetsOf(document.m_nTypeCode);
    frame->m_Fit.mayOverflow = document.m_bSlides;  // as in all shapes of a presentation
    return frame;
}

std::unique_ptr<CFrame> createTextBox(CWpDocument& document, CPage& page, const VxRect& rect) {
    constexpr int32_t kFontSize = 480;
    const ParaAlign align = document.m_bSlides ? ParaAlign::left : ParaAlign::justify;
    std::unique_ptr<CFrame> frame =
        NewTextFrame(document, page, rect, kFontSize, align, NewTextColorOn(document, &page));
    // The box follows its text in height. Its width does so only if insertObject sets autoWidth
    // later.
    frame->m_Fit.rule = Autofit::growFrame;
    if (document.m_bSlides) frame->m_pShapeAttr->m_Stroke.kind = 0;
    return frame;
}

std::unique_ptr<CFrame> createShapeFrame(CWpDocument& document, CPage& page, const VxRect& rect,
                                         const NewObject& object) {
    constexpr int32_t kFontSize = 320;
    std::unique_ptr<CPresetShape> shape = CPresetShape::create(object.preset, rect);
    // There is no shape for an unknown preset, and the null goes up through NewFrame to
    // insertObject, which then inserts nothing.
    if (!shape) return nullptr;
    shape->copyAttributes(object.look);
    shape->m_bUprightBox = true;
    // This must come before the choice of the colour: without a fill the text stands on the page,
    // and its colour has to suit what is behind it there.
    shape->clearFillOfOpenKinds();
    const uint32_t color = shape->m_Fill.isVisible() ? document.m_CharAttrPool.m_Default.textColor
                                                     : NewTextColorOn(document, &page);
    std::unique_ptr<CFrame> frame = NewTextFrame(document, page, rect, kFontSize, ParaAlign::center, color);
    // Sets the rectangle again, so that the text frame agrees with the shape that was built for
    // it.
    frame->setRect(rect);
    frame->m_pShapeAttr = std::move(shape);
    frame->m_nTextAnchor = TextAnchor::middle;
    // The room for text depends on the shape and the anchor, so it is computed after both are set.
    frame->updateTextRect();
    return frame;
}

std::unique_ptr<CFrame> NewFrame(CWpDocument& document, CPage& page, const VxRect& rect,
                                 const NewObject& object) {
    constexpr int32_t kRounding = 20;  // percent
    std::unique_ptr<CFrame> frame;
    switch (object.kind) {
        case ObjectKind::textBox:
            return createTextBox(document, page, rect);
        case ObjectKind::line:
            frame = NewDrawing(FrameType::line, rect, object.look);
            // The end is relative to the frame, so the line runs from its top left to its bottom
            // right corner.
            DrawingOf<CLineObject>(*frame).m_ptEnd = {frame->getWidth(), frame->getHeight()};
            return frame;
        case ObjectKind::rectangle:
        case ObjectKind::roundRectangle:
            frame = NewDrawing(FrameType::rectangle, rect, object.look);
            DrawingOf<CRectObject>(*frame).m_nRounding = object.kind == ObjectKind::rectangle ? 0 : kRounding;
            return frame;
        case ObjectKind::ellipse:
            return NewDrawing(FrameType::ellipse, rect, object.look);
        case ObjectKind::quarterArc:
            return NewDrawing(FrameType::quarterArc, rect, object.look);
        case ObjectKind::angleArc:
            return NewDrawing(FrameType::angleArc, rect, object.look);
        case ObjectKind::polyline:
            return createCurveFrame(ZigzagIn(rect, false), CurveForm::polyline, object.look);
        case ObjectKind::polygon:
            return createCurveFrame(ZigzagIn(rect, false), CurveForm::polygon, object.look);
        case ObjectKind::curve:
            // The curve dips to the bottom in the middle; the freehand form below dips only
            // halfway, but is smoothed in the same way.
            return createCurveFrame(ZigzagIn(rect, true), CurveForm::curve, object.look);
        case ObjectKind::freehand:
            return createCurveFrame(ZigzagIn(rect, false), CurveForm::curve, object.look);
        default:
            return createShapeFrame(document, page, rect, object);
    }
}

VxPoint UsualSize(ObjectKind kind) {
    using enum ObjectKind;
    if (kind == textBox) return {741, 973};
    // Forms made of a zigzag get twice the width, which makes each of their four strokes 720 wide.
    return {kind == polyline || kind == polygon || kind == curve || kind == freehand ? 2880 : 1440, 1440};
}

// Text beyond the page's edge would be invisible, so the box ends there at the latest. If it had no room for
// words then, it begins before that point.
VxPoint FitTextBox(VxPoint size, const CPage& page, VxPoint corner) {
    // With a page height of 15000 and a corner at 14500 only 500 would be left, so the height may
    // still be 973. keepOnPage in insertObject then has to find room for it.
    const int32_t lowest = UsualSize(ObjectKind::textBox).y;
    return {std::min({size.x, page.m_Size.width, std::max(page.m_Size.width - corner.x, kRoomForWords)}),
            std::min({size.y, page.m_Size.height, std::max(page.m_Size.height - corner.y, lowest)})};
}

}  // namespace

std::unique_ptr<CFrame> createCurveFrame(std::span<const VxPoint> points, CurveForm form,
                                         const CDrawAttr& look) {
    // Two points make a straight line, which needs no control points.
    const bool smooth = form == CurveForm::curve && points.size() > 2;
    std::vector<VxPoint> outline = smooth ? SmoothThrough(points) : std::vector(points.begin(), points.end());
    // The control points count as well, so the bounds may be larger than the visible curve.
    const VxRect bounds = BoundingRectOfPoints(outline);
    // The polygon stores its points relative to the frame: with bounds that begin at (500, 300),
    // the point (700, 400) becomes (200, 100).
    for (VxPoint& point : outline) point -= bounds.topLeft();
    std::unique_ptr<CFrame> frame = NewDrawing(FrameType::polygon, bounds, look);
    CPolygonObject& polygon = DrawingOf<CPolygonObject>(*frame);
    polygon.m_Points = std::move(outline);
    polygon.m_bClosed = form == CurveForm::polygon;
    polygon.m_bCurve = smooth;
    // It is drawn like that in any case, but other programs need to be told.
    polygon.m_Stroke.cap = LineCap::round;
    polygon.m_Stroke.join = LineJoin::round;
    // Depends on m_bClosed and so comes after it is set.
    polygon.dropFillIfOpen();
    return frame;
}

CFrame* insertObject(CWpDocument& document, const NewObject& object) {
    if (!IsEditable(document) || !document.m_CmdEngine) return nullptr;
    const CCmdEngine& view = *document.m_CmdEngine;
    // A point beside the pages falls back to the current page, and is then clamped to its edges
    // below.
    CPage* page = object.point ? view.pageAtScreenPoint(*object.point) : nullptr;
    if (!page) page = CurrentPage(document);
    if (!page) return nullptr;

    // A size of 0 by 0 stands for no choice by the caller.
    const bool isUsual = object.size == VxPoint();
    VxPoint size = isUsual ? UsualSize(object.kind) : object.size;
    std::optional<VxPoint> corner;
    if (object.point) {
        const VxPoint place = view.screenToPagePoint(page, *object.point);
        corner = {std::clamp(place.x, 0, page->m_Size.width), std::clamp(place.y, 0, page->m_Size.height)};
    }
    // Without a point the place is not known yet, so the box is measured as if it began at the
    // corner of the page.
    if (object.kind == ObjectKind::textBox) size = FitTextBox(size, *page, corner.value_or(VxPoint()));
    const VxRect rect =
        corner ? VxRect({}, size).offsetByPoint(*corner) : placeNewObject(document, *page, size);
    std::unique_ptr<CFrame> frame = NewFrame(document, *page, keepOnPage(rect, *page), object);
    if (!frame) return nullptr;
    // Set before insertFrame, because the frame is laid out there for the first time.
    frame->m_nEditFlags = kNewFrame;  // from its first layout on
    // A box with a size that was asked for keeps that width, while one of the usual size grows
    // with what is typed.
    if (object.kind == ObjectKind::textBox) frame->m_Fit.autoWidth = isUsual;
    CFrame& added = insertFrame(document, *page, std::move(frame));
    // Only an object placed automatically is remembered, with the corner it really got after
    // insertion.
    if (!corner) document.m_Editor->m_NewObject = {added.getId(), added.m_rcFrame.topLeft()};
    // Replaces the selection made by insertFrame with a caret in the empty box, and needs the
    // first line that the box has by now.
    if (object.kind == ObjectKind::textBox) editTextAt(document, {added.getFirstLine(), 0});
    return &added;
}

// ---- Paste

bool insertIntoNewTextBox(CWpDocument& document, const std::function<bool()>& insert) {
    CPage* page = CurrentPage(document);
    if (!page || !IsEditable(document)) return false;
    // Creating the box, filling it and moving it are one step for undo.
    const UndoGroup step(document);
    // Resizing the page's rectangle about its centre gives a centred one: on a page 12000 wide, a
    // width of 7200 begins at 2400.
    const VxRect rect = rotatedResizeRect(GetPageRect(*page), 0, FrameHandle::none, {7200, 600});
    CFrame& box = insertFrame(document, *page, createTextBox(document, *page, rect));
    editTextAt(document, {box.getFirstLine(), 0});
    if (!insert()) return false;
    // The height is known only after the insertion. On a page 15000 high, a box of 5000 begins at
    // 5000; one taller than the page begins at its top. The page is read from the box, as the
    // insertion may have moved it to another one.
    const int32_t top = std::max((box.m_pPage->m_Size.height - box.getHeight()) / 2, 0);
    moveFrameTo(document, box.m_pPage, box, {box.m_rcFrame.left, top});
    // The offsets to the anchor follow from the rectangle, so they are updated after the move.
    updateAnchorOffsets(box);
    return true;
}

namespace {

// One fragment for each anchor. Frames that are anchored in these frames stay in the document meanwhile.
std::vector<TextFragment> TakeEach(CWpDocument& document, const CTextCharArray& anchors) {
    std::vector<TextFragment> each;
    for (const CTextChar& anchor : anchors) {
        TextFragment& one = each.emplace_back();
        one.cells.add(anchor);
        // Takes the frames for this one anchor out of the document and into the fragment.
        takeObjects(document, one);
        for (auto& held : one.frames) held.belowId.reset();
    }
    return each;
}

std::vector<TextFragment> SplitByAnchor(CWpDocument& document, CPage& page, TextFragment all) {
    // takeObjects can only take what is in the document, so all frames go back there before they
    // are taken out one by one.
    putObjectsBack(document, all, &page);
    return TakeEach(document, all.cells);
}

CFrame& AnchoredFrameOf(const TextFragment& fragment) {
    // The fragment must begin with an anchor whose frame it holds. The result of the search is
    // used without a check for the end.
    const int32_t id = fragment.cells.getAt(0)->code;
    return *std::ranges::find(fragment.frames, id, [](const auto& held) {
                return held.frame->getId();
            })->frame;
}

// As a floating frame near the place that it has.
CFrame& AddPasted(CWpDocument& document, CPage& page, TextFragment anchor) {
    // The reference stays valid when the fragment is moved, because the frame itself is on the
    // heap and only its owner changes.
    CFrame& frame = AnchoredFrameOf(anchor);
    frame.moveTo(placeCopy(document, page, keepOnPage(frame.m_rcFrame, page)));
    // An object copied out of a line becomes a floating one, and its position then counts from the
    // page.
    frame.m_nInlineMode = CFrame::kFloating;
    frame.m_nHorzRelative = HorzRelative::page;
    frame.m_nVertRelative = VertRelative::page;
    // Needs the final rectangle and the new reference points, and so follows both.
    updateAnchorOffsets(frame);
    const CLocation place = AnchorFor(document, page, frame);
    return addFrame(document, page, std::move(anchor), UndoType::objectsPasted, place);
}

// Where they were on a slide, they would hide the text of a letter, and in a header that of each page.
bool PasteIntoText(CWpDocument& document, CPage& page, TextFragment objects) {
    const UndoGroup step(document);
    dropNotes(document, objects);
    // The frames have to be in the document while touching ones are joined to groups. After that,
    // objects.cells is what TakeEach splits, one anchor for each object that is left.
    putObjectsBack(document, objects, &page);
    groupTouchingObjects(document, objects.cells, page.getBodyRect().width());
    for (TextFragment& one : TakeEach(document, objects.cells)) {
        CFrame& frame = AnchoredFrameOf(one);
        // Read before the fragment is given away. The id is the only way to find the frame again
        // after pasteAtCaret.
        const int32_t id = getLastingId(frame);
        frame.m_nInlineMode = CFrame::kInline;
        // A failure ends the paste, and the remaining fragments are dropped.
        if (!pasteAtCaret(document, std::move(one))) return false;
        if (CFrame* added = findLastingFrame(document, id)) fitIntoLine(document, *added);
    }
    return true;
}

// Where it was on a page means nothing on a slide, so it is placed like a new one.
void PlaceOnSlide(CWpDocument& document, CPage& slide, CFrame& picture) {
    const VxPoint size(picture.getWidth(), picture.getHeight());
    if (CFrame* waiting = findPicturePlaceholder(document)) {
        // The picture is fitted into the box of the placeholder, which must be read before the
        // placeholder is deleted.
        picture.setRect(fitIntoBox(waiting->m_rcFrame, size, 1));
        deletePlaceholder(document, *waiting);
    } else {
        picture.setRect(placeNewPicture(document, slide, size));
    }
}

// Like a new one, it takes the place of the text that waits to be written.
void PlaceTableOnSlide(CWpDocument& document, CFrame& table) {
    CFrame* waiting = findWaitingPlaceholder(document);
    if (!waiting) return;
    table.m_nInlineMode = CFrame::kFloating;
    VxRect place = table.m_rcFrame;
    // Only the corner is taken over, and the table keeps its size. Without a waiting placeholder
    // the table is left as it is.
    place.moveTo(waiting->m_rcFrame.topLeft());
    table.moveTo(place);
    deletePlaceholder(document, *waiting);
}

int32_t BottomOfText(const CFrame& text) {
    // Baseline and descent count from the top of the frame. Text without a laid out line has no
    // measurable end, so the frame's own bottom is used.
    const CLine* last = text.getLastLine();
    return last && last->isPlaced() ? text.m_rcFrame.top + last->m_nBaseline + last->m_nDescent
                                    : text.m_rcFrame.bottom;
}

// Where the slide ends for what comes below a text: above its footer, or what else is written there.
int32_t EndBelow(CWpDocument& document, const CFrame& text, int32_t lowest) {
    const VxRect& column = text.m_rcFrame;
    // Starts with the edge of the slide and moves up to the highest text box that begins below the
    // limit and overlaps the column. Empty boxes are ignored.
    int32_t end = text.m_pPage->m_Size.height;
    for (const CFrame& other : text.m_pPage->getDocFrameList(document)) {
        const VxRect& place = other.m_rcFrame;
        if (other.m_pPage == text.m_pPage && other.m_nType == FrameType::textBox && place.top > lowest &&
            place.left < column.right && place.right > column.left && !other.isPlainTextEmpty())
            end = std::min(end, place.top);
    }
    return end;
}

// What a text leaves free of its slide below it, where other texts may stand beside it. If that is less than
// a quarter, its box ends there, and it gets smaller, which brings its last line about there.
VxRect MakeRoomBelow(CWpDocument& document, CFrame& text) {
    const int32_t height = text.m_pPage->m_Size.height;
    // On a slide 8000 high, texts that begin below 6000 count as footers. With one at 7400, the
    // text above may reach down to 5400.
    const int32_t end = EndBelow(document, text, height - height / 4), lowest = end - height / 4;
    // A text that begins in the lower half is left alone, since too little of it would remain.
    if (text.getLastLine() && BottomOfText(text) > lowest && text.m_rcFrame.top < height / 2) {
        FittedTexts texts(document);
        // The text is noted before the change, and fit at the end works from that note.
        texts.note(&text);
        // Undo needs the frame as it was, so it is recorded before the first change.
        recordFrame(document, UndoType::framesChanged, text);
        VxRect box = text.m_rcFrame;
        box.bottom = lowest;
        reshapeFrame(text, box);
        // Set after reshapeFrame, so that the text now adapts to the box and no longer the box to
        // the text.
        text.m_Fit.rule = Autofit::shrinkText;
        text.setEdited(kObjectEdited);
        layOutFrame(document, text);
        texts.fit();
    }
    // At least a fifth of the slide's height is returned even if the text reaches lower: with an
    // end at 7400 and a height of 8000, the room begins at 5800 at the latest.
    return {std::max(text.m_rcFrame.left, 0), std::min(BottomOfText(text), end - height / 5),
            std::min(text.m_rcFrame.right, text.m_pPage->m_Size.width), end};
}

}  // namespace

void pasteObjectsBelow(CWpDocument& document, CFrame& above, std::vector<TextFragment> objects) {
    CPage& page = *above.m_pPage;
    // May shrink the text above, so it runs before anything is placed below it.
    const VxRect room = MakeRoomBelow(document, above);
    const int32_t gap = GetWpDefaults().pasteOffset.x;
    std::vector<TextFragment> each;
    for (TextFragment& fragment : objects) {
        dropNotes(document, fragment);
        // One fragment may hold several anchors, and each of them has to get its own place in the
        // row.
        std::ranges::move(SplitByAnchor(document, page, std::move(fragment)), std::back_inserter(each));
    }
    // Each object gets an equal share: 3 objects in 9000 with a gap of 300 get 2700 each. The
    // inner max avoids a division by 0 for an empty list.
    const int32_t width = room.width() / std::max<int32_t>(std::ssize(each), 1) - gap;
    const VxRect share({}, {std::max(width, gap), room.height()});
    VxPoint corner = room.topLeft();
    int32_t nextRow = corner.y;
    for (TextFragment& one : each) {
        CFrame& frame = AnchoredFrameOf(one);
        VxRect place = frame.m_rcFrame;
        // Only pictures are scaled to their share; other objects keep their size and may need a
        // new row.
        if (frame.m_bPictureFrame) frame.setRect(place = fitIntoBox(share, SizeOf(place), 1));
        // The first object of a row stays even if it is too wide, as a new row would not help it.
        if (corner.x > room.left && corner.x + place.width() > room.right) corner = {room.left, nextRow};
        place.moveTo(corner);
        frame.moveTo(place);
        // placeCopy may have moved the object, so the next corner is taken from the place it
        // really got.
        place = AddPasted(document, page, std::move(one)).m_rcFrame;
        corner.x = place.right + gap;
        nextRow = std::max(nextRow, place.bottom + gap);
    }
}

bool pasteClipFrames(CWpDocument& document, const CClipContent& clip) {
    CPage* page = CurrentPage(document);
    if (!page || !IsEditable(document)) return false;
    CClipContent::Imported copy = clip.importInto(document);
    TextFragment& pasted = copy.text;
    // A clip without frames is not handled here, and the caller learns that from the result.
    if (pasted.frames.empty()) return false;
    takeTextColor(document, pasted, clip.usualTextColor(),
                  document.m_bSlides ? NewTextColorOn(document, page) : 0);
    keepLegible(document, pasted, {clip.colorBehind(), getColorBehind(document, page)});
    // A single inline object goes back into a line of text, at the caret.
    if (pasted.cells.getCount() == 1 && AnchoredFrameOf(pasted).isInline() && !document.m_bSlides)
        return pasteAtCaret(document, std::move(pasted), &clip, copy.firstHead.paraAttr);
    if (!document.m_bSlides && (clip.isFromSlides() || isWritingInHeader(document)))
        return PasteIntoText(document, *page, std::move(pasted));
    dropNotes(document, pasted);
    const CUndoNestedList step(document, UndoType::objectsPasted);
    // A single object from a text document is treated like one inserted by hand, so a table or
    // picture may take over a placeholder.
    if (document.m_bSlides && !clip.isFromSlides() && pasted.cells.getCount() == 1) {
        CFrame& first = AnchoredFrameOf(pasted);
        if (first.getTable()) PlaceTableOnSlide(document, first);
        if (first.m_bPictureFrame) {
            // An inline object would be centred in the view below, which would undo the place it
            // gets here.
            first.m_nInlineMode = CFrame::kFloating;
            PlaceOnSlide(document, *page, first);
        }
    }
    resetEditState(document);
    finishEdit(document);
    // Adding an object may rebuild the pages. So the number is kept and the page is looked up for
    // each object, limited to the last page if there are fewer by then.
    const int32_t pageNumber = page->m_nPageNumber;
    for (TextFragment& one : SplitByAnchor(document, *page, std::move(pasted))) {
        page = document.getActivePages().getPage(std::min(pageNumber, document.getActivePages().getCount()));
        // Its place in a text means nothing here.
        if (CFrame& frame = AnchoredFrameOf(one); frame.isInline())
            frame.moveTo(centreInView(document, *page, {frame.getWidth(), frame.getHeight()}));
        CFrame& added = AddPasted(document, *page, std::move(one));
        // An object from the same document already fits its pages, so only those from elsewhere
        // are adapted.
        if (!clip.isFrom(document)) fitOntoPage(document, added);
        showFrame(document, added);
    }
    return true;
}

void pasteOntoPage(CWpDocument& document, const CClipContent& clip, int32_t pageNumber) {
    CPageList& pages = document.getActivePages();
    // Looked up anew for each use, because adding an object may change the pages. A number beyond
    // the end means the last page.
    const auto findPage = [&] { return pages.getPage(std::min(pageNumber, pages.getCount())); };
    TextFragment pasted = clip.importInto(document).text;
    dropNotes(document, pasted);
    // All objects are split off first and then added one by one, each at the place it had, without
    // being shown in the view.
    for (TextFragment& one : SplitByAnchor(document, *findPage(), std::move(pasted)))
        AddPasted(document, *findPage(), std::move(one));
}

}  // namespace kx
