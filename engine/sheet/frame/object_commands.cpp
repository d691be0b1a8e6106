// Commands on drawing objects.
#include "engine/common/numbers.h"
#include "engine/sheet/edit/object_edits.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/shape_placement.h"

namespace kx::sheet {

namespace {

// About 728 inches. Lengths in pixels or millimetres are cut to the same number before conversion,
// which bounds the products.
constexpr int32_t kLongestSide = 1 << 20;  // twips
constexpr int32_t kNoPicture = -1;

// The top left corner stays in place.
void Resize(xlsShapeBase& object, VxPoint twips) {
    SheetRect frame = object.frameInTwips();
    frame.setSize(std::clamp(twips.x, 1, kLongestSide), std::clamp(twips.y, 1, kLongestSide));
    object.setFrameInTwips(frame);
}

// As large as fits into the room, in its proportions.
VxPoint FitInto(VxPoint room, VxPoint size) {
    // The smaller ratio decides, and it may exceed 1, so small pictures can grow. A size of 6000
    // by 2000 in a room of 3000 by 3000 gives min(0.5, 1.5), hence 3000 by 1000. Counting a side
    // of 0 as 1 avoids a division by zero.
    const double scale = std::min(1.0 * room.x / std::max(size.x, 1), 1.0 * room.y / std::max(size.y, 1));
    return {ToInt(size.x * scale), ToInt(size.y * scale)};
}

}  // namespace

int32_t insertPicture(xlsFrame& frame, const SharedBytes& file, VxPoint pixels) {
    return frame.change([&](xlsSSUndoableEdit& edit) -> int32_t {
        auto picture = xlsShapeImage::fromBytes(frame.getActiveSheet(), file, frame.selection().activeCell());
        // Made in here because the change may be called again after memory ran out. kNoPicture is
        // below kDone, so no step is recorded.
        if (!picture) return kNoPicture;
        const xlsSheetLayout::Options& view = frame.view().getLayout().options();
        const auto twips = [&](int32_t length, int32_t zoom) {
            return PixelsToTwips(std::min(length, kLongestSide), view.dpi, zoom);
        };
        const SheetRect own = picture->frameInTwips();
        const bool isSized = pixels.x > 0 && pixels.y > 0;
        const VxPoint size =
            isSized ? VxPoint(twips(pixels.x, 100), twips(pixels.y, 100)) : VxPoint(own.width, own.height);
        // Three quarters of the view at its present zoom; a requested size is converted at 100
        // instead, whatever the zoom.
        const VxPoint room(twips(view.size.x * 3 / 4, view.zoom), twips(view.size.y * 3 / 4, view.zoom));
        // A view without a size gives an empty room, which limits nothing.
        const bool isLarge = room.x > 0 && room.y > 0 && (size.x > room.x || size.y > room.y);
        if (isSized || isLarge) Resize(*picture, isLarge ? FitInto(room, size) : size);
        frame.selection().clearShapes();
        return insertObject(std::move(picture), edit) ? kDone : kNothingDone;
    });
}

int32_t replacePicture(xlsFrame& frame, const SharedBytes& file, VxPoint pixels) {
    const std::span<xlsShapeBase* const> selected = frame.selection().shapes();
    auto* former = selected.size() == 1 ? dynamic_cast<xlsShapeImage*>(selected.front()) : nullptr;
    // With no selection, several objects or another kind of object, the file is inserted instead.
    // `pixels` matters only then, since a replacement fits into the former frame.
    if (!former) return insertPicture(frame, file, pixels);
    return frame.change([&](xlsSSUndoableEdit& edit) -> int32_t {
        auto picture = xlsShapeImage::fromBytes(former->sheet(), file, former->anchor.topLeft());
        if (!picture) return kNoPicture;
        // Read before setCorners gives the new picture the former's corners, as its own
        // proportions would be lost otherwise.
        const SheetRect own = picture->frameInTwips(), room = former->frameInTwips();
        picture->anchor.placement = former->anchor.placement;
        picture->anchor.setCorners(former->anchor);
        picture->rotation = former->rotation;
        Resize(*picture, FitInto({room.width, room.height}, {own.width, own.height}));
        replaceObject(*former, std::move(picture), edit);
        return kDone;
    });
}

int32_t deleteSelectedObjects(xlsFrame& frame) {
    // The loop takes the front object afresh each time and relies on removeObject to deselect it;
    // otherwise it would not end.
    return frame.change([&](xlsSSUndoableEdit& edit) {
        while (!frame.selection().shapes().empty()) removeObject(*frame.selection().shapes().front(), edit);
        return edit.isEmpty() ? kNothingDone : kDone;
    });
}

int32_t setObjectSize(xlsFrame& frame, int32_t width, int32_t height) {
    constexpr int32_t kNoSuchSize = -1, kTenInches = 14400, kTenthsOfMillimetre = 254;
    if (width < 1 || height < 1) return kNoSuchSize;
    const auto twips = [](int32_t millimetres) {
        // Ten inches are 14400 twips or 254 millimetres, so the arguments count whole millimetres:
        // 100 gives 100 * 14400 / 254, rounded to 5669.
        return MulDivRound(std::min(millimetres, kLongestSide), kTenInches, kTenthsOfMillimetre);
    };
    return frame.change([&](xlsSSUndoableEdit& edit) {
        if (frame.selection().shapes().empty()) return kNothingDone;
        xlsShapeBase& object = *frame.selection().shapes().front();
        const SheetRect now = object.frameInTwips();
        if (now.width == twips(width) && now.height == twips(height)) return kDone;
        // The copy must hold the old size, so it is registered before Resize.
        rememberCopy(object, edit);
        Resize(object, {twips(width), twips(height)});
        return kDone;
    });
}

}  // namespace kx::sheet
