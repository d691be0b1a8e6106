/*
 * Puts pictures on pages, exchanges those of existing frames, and sets the picture layers of a
 * page. New pictures get their natural size from NaturalSize and go to Place, which chooses
 * between a waiting placeholder, the header line and a free spot on the page. Replacements are
 * built as a new frame that copies the old one; Exchange records the old state, swaps the frame
 * through PutInPlace and lays it out again. Page layers are swapped by ExchangeLayer, which hands
 * back the old layer, so that the same swap can also undo the change.
 */
#include "engine/xwp/object/pictures.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/drawing/picture_data.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/endless_page.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/new_object_place.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/placeholders.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

// In twips; nothing for an invalid picture.
std::optional<VxPoint> NaturalSize(CPictureData* picture) {
    constexpr int32_t kInch = 1440, kUsualDpi = 96;
    ImageInfo info;
    if (!picture || !picture->getImageInfo(info)) return {};
    // Must come before the sizes are read, so that they are those of the picture as it is seen.
    info.turnUpright();
    // A picture that is valid but names no pixel size gets a square of one inch.
    if (info.width <= 0 || info.height <= 0) return VxPoint(kInch, kInch);
    // 960 pixels at 96 dpi become 14400 twips, and 600 pixels at 300 dpi become 2880. Without a
    // resolution 96 dpi is assumed.
    return VxPoint(MulDivRound(info.width, kInch, info.xDpi > 0 ? info.xDpi : kUsualDpi),
                   MulDivRound(info.height, kInch, info.yDpi > 0 ? info.yDpi : kUsualDpi));
}

// With this scale it touches two opposite edges of the room.
double ScaleTo(VxPoint room, VxPoint size) {
    // For a room of 6000 by 4000 and a size of 3000 by 2000 the scale is 2, so it can also
    // enlarge; callers that only want to shrink must test for that. The lower limit of 1 prevents
    // a division by zero.
    return std::min(double(room.x) / std::max(size.x, 1), double(room.y) / std::max(size.y, 1));
}

VxPoint SizeOf(const CPage& page) { return {page.m_Size.width, page.m_Size.height}; }

// Of the column, where there is running text. The endless page may be wider than the paper, which is saved.
VxPoint RoomForPicture(const CWpDocument& document, const CPage& page) {
    const CPage* paper = getPaperOfEndlessPage(document);
    const CPage& own = paper ? *paper : page;
    const CFrame* column = own.m_pColumns->getFirst();
    // Without running text the whole page is the room, even if it is wider than the paper.
    if (!hasRunningText(document) || !column) return SizeOf(page);
    return {column->getWidth(), own.getBodyRect().height()};
}

VxPoint Scaled(VxPoint size, double scale) { return VxPoint::fromDoubles(size.x * scale, size.y * scale); }

void ExchangeLayer(CWpDocument& document, CPage& page, std::unique_ptr<CFrame>& layer,
                   std::unique_ptr<CFrame>& other) {
    // Afterwards `other` holds the former layer, detached from the page. A second call with the
    // same arguments restores it.
    std::swap(layer, other);
    if (layer) layer->setPage(document, &page, kAllParts);
    if (other) other->setPage(document, nullptr, kAllParts);
    page.m_bChanged = true;
    page.setDirty();
    // A master page is visible on all others.
    if (page.m_pOwnerList == &document.m_MasterPages) {
        for (const auto& shown : document.m_Pages) shown->setDirty();
    }
    invalidateView(document);
    SetDocModified(document);
}

// In the line, and no higher than suits a letterhead.
CFrame* PutIntoHeader(CWpDocument& document, std::unique_ptr<CFrame> frame, VxPoint size) {
    constexpr int32_t kPartOfPage = 6;
    const int32_t most = document.m_Caret->getPage()->m_Size.height / kPartOfPage;
    // On a page 15840 twips high the limit is 2640, so a picture of 4000 by 5280 becomes 2000 by
    // 2640.
    if (size.y > most) size = {MulDivRound(size.x, most, size.y), most};
    const UndoGroup step(document);
    // Kept because the frame is moved into the fragment. After pasting, the frame that stands in
    // the document is looked up by this id.
    const int32_t id = frame->getId();
    frame->setRect(VxRect({}, size));
    frame->m_nInlineMode = CFrame::kInline;
    TextFragment object;
    // The single anchor character carries the id of the frame, which ties the two together when
    // they are pasted.
    object.cells.add(CTextChar::make(id, 0, CharKind::anchor, 0));
    object.frames.push_back({std::move(frame), std::nullopt});
    CFrame* added = pasteAtCaret(document, std::move(object)) ? findLastingFrame(document, id) : nullptr;
    if (!added) return nullptr;
    fitIntoLine(document, *added);
    selectFrame(document, *added);
    return added;
}

// Whoever gives a point, a group or a look has decided about the place, so no placeholder is
// filled then.
bool IsPlaced(const PicturePlace& place) { return place.centre || place.group || place.look; }

void GiveLook(CPictureFrame& frame, const PictureLook& look) {
    ImageAttributes attributes = look.attributes;
    // The transparency is moved from the copied attributes to the frame, which leaves 0 there, so
    // that it is not set in both.
    frame.setTransparency(std::exchange(attributes.transparency, 0));
    frame.setPictureAttr(attributes);
    frame.setFlipHorizontal(look.isMirrored);
    frame.setFlipVertical(look.isUpsideDown);
    setSeenAngle(frame, look.angle);
}

CFrame* PutIntoPlaceholder(CWpDocument& document, CFrame& placeholder, std::unique_ptr<CFrame> frame,
                           VxPoint size) {
    // Page and box are read before the placeholder is deleted.
    CPage& page = *placeholder.m_pPage;
    frame->setRect(fitIntoBox(placeholder.m_rcFrame, size, 1));
    const UndoGroup step(document);
    deletePlaceholder(document, placeholder);
    return &insertFrame(document, page, std::move(frame));
}

CFrame* Place(CWpDocument& document, std::unique_ptr<CPictureFrame> frame, VxPoint natural,
              const PicturePlace& place, CFrame* placeholder) {
    // A size with only one positive side counts as not given, and the natural size is used.
    const bool isAsked = place.size.x > 0 && place.size.y > 0;
    VxPoint size = isAsked ? place.size : natural;
    if (placeholder) return PutIntoPlaceholder(document, *placeholder, std::move(frame), size);
    CCmdEngine& view = *document.m_CmdEngine;
    // A point outside the pages gives null. The current page is then used, and the picture is
    // placed as if no point had been given.
    CPage* page = place.centre ? view.pageAtScreenPoint(*place.centre) : nullptr;
    const bool isAtPoint = page;
    if (!page) page = view.getCurrentPage();
    if (!page) return nullptr;

    const bool mayShrink = !isAsked || frame->ownsPictureSource();
    if (!isAtPoint && !place.group && isWritingInHeader(document))
        return PutIntoHeader(document, std::move(frame), size);
    // A single picture is treated as a group of itself at offset zero, so the steps below work on
    // `all` in either case.
    auto [all, at] = place.group.value_or(PicturePlace::Group{size, {}});
    const VxPoint room = isAsked ? SizeOf(*page) : RoomForPicture(document, *page);
    // Only shrinks. In a room of 9000 by 12000, a picture of 18000 by 6000 becomes 9000 by 3000.
    // The offset in a group is scaled too, so that its pictures keep their arrangement.
    if (const double scale = ScaleTo(room, all); scale < 1) {
        for (VxPoint* each : {&size, &all, &at}) *each = Scaled(*each, scale);
    }
    VxRect rect = isAtPoint || place.group          ? centreInView(document, *page, all)
                  : document.m_bSlides && mayShrink ? placeNewPicture(document, *page, all)
                                                    : placeNewObject(document, *page, all);
    // Moves the centre of the whole group, or of the single picture, to the point.
    if (isAtPoint) rect.offsetByPoint(view.screenToPagePoint(page, *place.centre) -= rect.center());
    rect = keepOnPage(rect, *page);
    // One that is as wide as its column stands within that.
    if (!isAsked && hasRunningText(document) && SizeOf(rect).x == room.x)
        rect.moveTo({page->getBodyRect().left, rect.top});
    // Until here the rectangle was that of the whole group. Now this picture takes its own part of
    // it.
    if (place.group) rect = VxRect({}, size).offsetByPoint(at += rect.topLeft());
    frame->setRect(rect);
    CFrame& added = insertFrame(document, *page, std::move(frame));
    if (!isAtPoint) document.m_Editor->m_NewObject = {added.getId(), added.m_rcFrame.topLeft()};
    return &added;
}

// In the selection, too.
CFrame& PutInPlace(CWpDocument& document, CFrame& frame, std::unique_ptr<CFrame> replacement) {
    // Taken before the pointer is moved away; the object itself stays where it is.
    CFrame& placed = *replacement;
    const int32_t selected = document.m_ObjectSelection.indexOf(&frame);
    document.m_ObjectSelection.remove(&frame);
    // Takes the same position in the selection, as its order matters to searches that return the
    // first match.
    if (selected >= 0) document.m_ObjectSelection.insertAt(selected, &placed);
    forgetPlacesIn(document, frame);
    frame.replaceWith(document, std::move(replacement));
    return placed;
}

CFrame* Exchange(CWpDocument& document, CFrame& frame, std::unique_ptr<CFrame> replacement) {
    const UndoGroup step(document);
    // Must come before the exchange, since it records the old frame.
    recordFrame(document, UndoType::objectText, frame);
    // A copy, because it is compared after the frame has been replaced.
    const VxRect before = frame.m_rcFrame;
    CFrame& placed = PutInPlace(document, frame, std::move(replacement));
    if (placed.m_rcFrame != before) updateAnchorOffsets(placed);
    layOutFrame(document, placed);
    return &placed;
}

// Keeps the proportions of its picture, which is as large as there is room in the box that another one had.
void FitToBox(CPictureFrame& frame, VxPoint natural) {
    constexpr double kAlmostSame = 0.01;
    const VxPoint box(frame.getWidth(), frame.getHeight());
    const double across = 1.0 * box.x / std::max(natural.x, 1), down = 1.0 * box.y / std::max(natural.y, 1);
    ImageAttributes look = frame.getPictureAttr();
    // The crop belonged to the old picture. It is dropped even if the size stays as it is.
    look.crop = {};
    // A box of 4000 by 3000 and a picture of 2000 by 1000 give 2 and 3, so the frame becomes 4000
    // by 2000. Differences up to one percent leave the box unchanged, so that rounding does not
    // resize it.
    if (std::abs(across - down) > kAlmostSame * std::max(across, down))
        frame.setRect(rotatedResizeRect(frame.m_rcFrame, 0,
                                        frame.isInline() ? FrameHandle::topLeft : FrameHandle::none,
                                        Scaled(natural, std::min(across, down))));
    frame.setPictureAttr(look);
}

// The frame itself, or those among the members of a group.
void CollectFilledShapes(CFrame& frame, std::vector<CPictureFrame*>& filled) {
    if (const CFrameList* members = frame.getChildren()) {
        for (CFrame& member : *members) CollectFilledShapes(member, filled);
    } else if (frame.m_bPictureFrame && frame.m_nType == FrameType::textBox && frame.m_pShapeAttr &&
               frame.m_pShapeAttr->m_Fill.kind == FillKind::picture) {
        filled.push_back(AsPictureFrame(&frame));
    }
}

}  // namespace

CFrame* insertPicture(CWpDocument& document, std::unique_ptr<CPictureData> picture,
                      const PicturePlace& place) {
    // Read before the picture is moved into the pool. It is also empty for a null picture, which
    // ends the call.
    const std::optional<VxPoint> natural = NaturalSize(picture.get());
    if (!natural || !IsEditable(document) || !document.m_CmdEngine) return nullptr;
    CFrame* waiting = IsPlaced(place) ? nullptr : findPicturePlaceholder(document);
    // A placeholder that is itself a picture frame keeps its frame and gets the new picture.
    // Another kind is passed on to Place, which deletes it and uses its box.
    if (waiting && AsPictureFrame(waiting)) {
        selectFrame(document, *waiting);
        return replacePicture(document, *waiting, std::move(picture));
    }
    std::unique_ptr<CPictureFrame> frame =
        XwpCreatePictureFrame(document, document.m_ImagePool->addImage(std::move(picture)));
    if (place.look) GiveLook(*frame, *place.look);
    return Place(document, std::move(frame), *natural, place, waiting);
}

CFrame* replacePicture(CWpDocument& document, CFrame& frame, std::unique_ptr<CPictureData> picture) {
    const CPictureFrame* old = AsPictureFrame(&frame);
    const std::optional<VxPoint> natural = NaturalSize(picture.get());
    // Without a new picture, only a text box with a picture can be changed: it loses the picture
    // and remains as a plain frame.
    const bool isPossible = picture ? natural && (old || frame.m_nType == FrameType::textBox)
                                    : old && frame.m_nType == FrameType::textBox;
    if (!isPossible || !IsEditable(document) || !frame.getOwnerList()) return nullptr;
    std::unique_ptr<CFrame> replacement;
    if (picture) {
        auto filled = std::make_unique<CPictureFrame>(static_cast<const CFrame&>(frame));
        // A picture frame is fitted to the proportions of the new picture, while a filled text box
        // keeps its size.
        if (old && frame.m_nType == FrameType::rectangle) FitToBox(*filled, *natural);
        filled->setImage(document.m_ImagePool->addImage(std::move(picture)));
        filled->m_bPictureMissing = false;
        replacement = std::move(filled);
    } else {
        replacement = old->toPlainFrame();
    }
    return Exchange(document, frame, std::move(replacement));
}

CFrame* insertPictureSource(CWpDocument& document, std::shared_ptr<PictureSource> source,
                            const PicturePlace& place) {
    if (!IsEditable(document) || !document.m_CmdEngine) return nullptr;
    std::unique_ptr<CPictureFrame> frame = XwpCreatePictureFrame(document, nullptr);
    frame->setPictureSource(std::move(source));
    frame->m_bFixedAngle = true;
    // With no image to measure, the size given by the caller also serves as the natural one.
    return Place(document, std::move(frame), place.size, place,
                 IsPlaced(place) ? nullptr : findWaitingPlaceholder(document));
}

CFrame* replacePictureSource(CWpDocument& document, CFrame& frame, std::shared_ptr<PictureSource> source) {
    if (!IsEditable(document) || !frame.getOwnerList()) return nullptr;
    // The copy keeps the rectangle of the old frame, so Exchange finds no need to update the
    // anchor offsets.
    auto replacement = std::make_unique<CPictureFrame>(static_cast<const CFrame&>(frame));
    replacement->setPictureSource(std::move(source));
    return Exchange(document, frame, std::move(replacement));
}

void removePictureFills(CWpDocument& document) {
    std::vector<CPictureFrame*> filled;
    // Collected first, because PutInPlace changes the selection that is walked here.
    for (CFrame* frame : document.m_ObjectSelection) CollectFilledShapes(*frame, filled);
    // Returning before the group is opened avoids an undo step in which nothing changes.
    if (filled.empty() || !IsEditable(document)) return;
    const UndoGroup step(document);
    recordFrames(document, UndoType::framesChanged, document.m_ObjectSelection);
    for (CPictureFrame* frame : filled) PutInPlace(document, *frame, frame->toPlainFrame());
}

VxRect fitPagePicture(VxPoint size, VxPoint page) {
    constexpr int32_t kAlmost = 50;
    // On a page of 12240 by 15840, a picture of 12200 by 15800 keeps its size, and one of 6120 by
    // 7920 is doubled. Both sides must be within 50 twips.
    const bool fits = std::abs(size.x - page.x) <= kAlmost && std::abs(size.y - page.y) <= kAlmost;
    return fits ? VxRect({}, size)
                : rotatedResizeRect({{}, page}, 0, FrameHandle::none, Scaled(size, ScaleTo(page, size)));
}

bool setPagePicture(CWpDocument& document, CPage& page, PageLayer layer,
                    std::unique_ptr<CPictureData> picture, int32_t objectType, int32_t backgroundIndex) {
    const std::optional<VxPoint> size = NaturalSize(picture.get());
    // A null picture is allowed and empties the layer; only one that cannot be read is refused.
    if ((picture && !size) || !IsEditable(document)) return false;
    std::unique_ptr<CFrame> frame;
    if (picture) {
        frame = XwpCreatePictureFrame(document, document.m_ImagePool->addImage(std::move(picture)));
        frame->setRect(fitPagePicture(*size, SizeOf(page)));
        frame->m_nNoteObjType = objectType;
    }
    // The overlay is exchanged without an undo record, and the former one is released on return.
    if (layer == PageLayer::overlay) {
        ExchangeLayer(document, page, page.m_pOverlay, frame);
        return true;
    }
    // Holds the page list and a number instead of the page, which may be gone when the step is
    // undone. Frame and index belong to the function, and each call swaps them with those of the
    // page, so the same function serves for undoing and redoing.
    auto exchange = [pages = page.m_pOwnerList, number = page.m_nPageNumber, frame = std::move(frame),
                     backgroundIndex](CWpDocument& edited) mutable {
        CPage* changed = pages->getPage(number);
        if (!changed) return false;
        std::swap(changed->m_nBackgroundIndex, backgroundIndex);
        ExchangeLayer(edited, *changed, changed->m_pBackground, frame);
        nameChange(edited, *changed);
        return true;
    };
    // Must run once before it is moved into the record, so that the record holds the former
    // background. Without a history it is simply released.
    exchange(document);
    const UndoGroup step(document);
    if (CUndoManager* history = GetHistory(document))
        history->addRecord(UndoType::pagePicture, MakeSwapRecord(std::move(exchange)));
    return true;
}

}  // namespace kx
