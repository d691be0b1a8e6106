// Commands on drawing objects.
#include "engine/common/numbers.h"
#include "engine/sheet/edit/object_edits.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/shape_placement.h"

namespace kx::sheet {

namespace {

constexpr int32_t kLongestSide = 1 << 20;  // twips

// The top left corner stays in place.
void Resize(xlsShapeBase& object, VxPoint twips) {
    SheetRect frame = object.frameInTwips();
    frame.setSize(std::clamp(twips.x, 1, kLongestSide), std::clamp(twips.y, 1, kLongestSide));
    const SheetRect box = swapIfQuarterTurn(frame, object.rotation);
    static_cast<xlsClientAnchor&>(object.anchor) = twipsToAnchor(object.sheet(), box);
    if (object.anchor.size) object.anchor.size = {box.width, box.height};
}

}  // namespace

int32_t insertPicture(xlsFrame& frame, const SharedBytes& file, VxPoint pixels) {
    constexpr int32_t kNoPicture = -1;
    return frame.change([&](xlsSSUndoableEdit& edit) -> int32_t {
        auto picture = xlsShapeImage::fromBytes(frame.getActiveSheet(), file, frame.selection().activeCell());
        if (!picture) return kNoPicture;
        const int32_t dpi = frame.view().getLayout().options().dpi;
        const auto twips = [&](int32_t length) {
            return PixelsToTwips(std::min(length, kLongestSide), dpi, 100);
        };
        if (pixels.x > 0 && pixels.y > 0) Resize(*picture, {twips(pixels.x), twips(pixels.y)});
        frame.selection().clearShapes();
        return insertObject(std::move(picture), edit) ? kDone : kNothingDone;
    });
}

int32_t deleteSelectedObjects(xlsFrame& frame) {
    return frame.change([&](xlsSSUndoableEdit& edit) {
        while (!frame.selection().shapes().empty()) removeObject(*frame.selection().shapes().front(), edit);
        return edit.isEmpty() ? kNothingDone : kDone;
    });
}

int32_t setObjectSize(xlsFrame& frame, int32_t width, int32_t height) {
    constexpr int32_t kNoSuchSize = -1, kTenInches = 14400, kTenthsOfMillimetre = 254;
    if (width < 1 || height < 1) return kNoSuchSize;
    const auto twips = [](int32_t millimetres) {
        return MulDivRound(std::min(millimetres, kLongestSide), kTenInches, kTenthsOfMillimetre);
    };
    return frame.change([&](xlsSSUndoableEdit& edit) {
        if (frame.selection().shapes().empty()) return kNothingDone;
        xlsShapeBase& object = *frame.selection().shapes().front();
        const SheetRect now = object.frameInTwips();
        if (now.width == twips(width) && now.height == twips(height)) return kDone;
        rememberCopy(object, edit);
        Resize(object, {twips(width), twips(height)});
        return kDone;
    });
}

}  // namespace kx::sheet
