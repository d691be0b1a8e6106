/*
 * Brings objects from a workbook's clipboard into a text or slide document as charts or pictures.
 * One pass over the clipboard counts the objects and measures the box around them; a second pastes
 * each at its offset in that box, so the first must be complete before the second starts. Each
 * object is tried as a chart, then as a picture with its own file, and is otherwise drawn to a
 * PNG.
 */
#include "engine/viewer/edit_xwp/sheet_objects.h"

#include "engine/ooxml/document_chart/document_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/sheet/edit/clipboard.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/shape_image.h"
#include "engine/xwp/drawing/picture_data.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/pictures.h"

namespace kx {

using namespace sheet;

namespace {

// Null for all that must be drawn, such as a picture that is cut to a shape.
const xlsShapeImage* WholePicture(const xlsShapeBase& object) {
    const auto* picture = dynamic_cast<const xlsShapeImage*>(&object);
    return picture && picture->form == kPictureShape ? picture : nullptr;
}

// On its sheet, with all that is drawn of it.
SheetRect FrameOf(const xlsShapeBase& object) {
    // A whole picture takes its plain frame, because its rotation and flips are handed on
    // separately. A drawn shape has them in its pixels, so its frame must be the same outer bounds
    // that PasteObject draws.
    return WholePicture(object) ? object.frameInTwips() : object.getOuterBounds();
}

// Null for another kind of object.
std::shared_ptr<PictureSource> ChartOf(const xlsShapeBase& object, VxPoint size) {
    const auto* chart = chart::xlsChartObject::of(&object);
    const std::unique_ptr<DocumentChart> copy = chart ? DocumentChart::copyOf(*chart) : nullptr;
    return copy ? copy->toSource(size) : nullptr;
}

bool PasteObject(CWpDocument& document, const xlsShapeBase& object, PicturePlace place) {
    if (std::shared_ptr<PictureSource> chart = ChartOf(object, place.size))
        return insertPictureSource(document, std::move(chart), place);
    const xlsShapeImage* picture = WholePicture(object);
    if (!picture)
        return insertPicture(document,
                             std::make_unique<CPictureData>(drawShapeAsPng(object, FrameOf(object))), place);
    const xlsBlip* blip = object.sheet().workbook().getBlip(picture->pictureIndex);
    const SharedBytes file = blip ? blip->loadData() : SharedBytes();
    // A picture without a loadable file is left out, not drawn instead.
    if (!file) return false;
    const PictureLook look{picture->look, object.rotation, object.flipHorizontal, object.flipVertical};
    if (look != PictureLook()) place.look = look;
    return insertPicture(document, std::make_unique<CPictureData>(file), place);
}

}  // namespace

bool PasteSheetObjects(CWpDocument& document, const SheetClipboard& copied) {
    std::optional<SheetRect> all;
    int32_t count = 0;
    copied.forEachObject([&](const xlsShapeBase& object) {
        ++count;
        // Starting from the first frame, not from an empty rectangle, keeps the sheet's origin out
        // of the box.
        if (!all) all = FrameOf(object);
        all->unionWith(FrameOf(object));
    });
    // Lives to the end of the function, so that all insertions and the change of wrapping belong
    // to one group.
    const UndoGroup step(document);
    bool hasPasted = false;
    copied.forEachObject([&](const xlsShapeBase& object) {
        const SheetRect frame = FrameOf(object);
        PicturePlace place{.size = {frame.width, frame.height}};
        // Offsets count from the corner of the common box. Two objects 50 wide at x 100 and 400
        // give a box 350 wide and offsets 0 and 300.
        if (count > 1) place.group = {{all->width, all->height}, {frame.x - all->x, frame.y - all->y}};
        // The call stands on the right of |=, so it runs for each object, also after an earlier
        // one succeeded or failed.
        hasPasted |= PasteObject(document, object, place);
    });
    if (hasPasted && count == 1 && !document.m_bSlides) setFrameWrapMode(document, TextWrap::inLine);
    return hasPasted;
}

}  // namespace kx
