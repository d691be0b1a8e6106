/*
 * Turns the frames of a copied piece of a text document or slide into objects for a sheet. The
 * copy is imported into a scratch document and laid out there, because some frames have to be
 * drawn to be converted. Charts become sheet charts, pictures become images, and other frames are
 * replaced by a drawing of themselves. Finally the whole group is moved so that its top left
 * corner lies at the given cell, with the distances between the objects unchanged.
 */
#include "engine/sheet/frame/copied_objects.h"

#include <algorithm>

#include "engine/common/task/task.h"
#include "engine/ooxml/document_chart/document_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/export/drawn_frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/host/scratch_document.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/text/lookups.h"

namespace kx::sheet {

namespace {

// Null unless it is the picture of a chart.
std::unique_ptr<xlsShapeBase> ChartOf(const CPictureFrame& frame, xlsSheet& sheet) {
    const auto* source = dynamic_cast<const OpcChartSource*>(frame.getPictureSource());
    const std::unique_ptr<DocumentChart> read = source ? DocumentChart::read(source->chart()) : nullptr;
    if (!read) return nullptr;
    // The cells that its file names are in a workbook of its own.
    for (chart::xlsChartRef& series : read->object().refs)
        for (chart::xlsSeriesFormula& cells : series.formulas) cells.storedText = {};
    xlsEditContext context(read->object().sheet(), sheet);
    // A clone is returned because the chart that was read belongs to `read`, which ends with this
    // function.
    return read->object().clone(context);
}

// Null if there is no file or if no image can be made from its bytes; callers then leave the frame
// out.
std::unique_ptr<xlsShapeImage> PictureFrom(std::optional<ExportedPicture> file, int32_t angle,
                                           xlsSheet& sheet, CellPosition cell) {
    std::unique_ptr<xlsShapeImage> picture =
        file ? xlsShapeImage::fromBytes(sheet, std::move(file->bytes), cell) : nullptr;
    if (picture) picture->rotation = angle;
    return picture;
}

std::unique_ptr<xlsShapeBase> PictureOf(CPictureFrame& frame, xlsSheet& sheet, CellPosition cell) {
    std::optional<ExportedPicture> file = LoadPictureObject(frame);
    // Has to be noted before `file` is filled with the drawing, as afterwards the two cases look
    // the same.
    const bool isDrawn = !file;
    if (isDrawn) file = DrawPictureObject(frame);
    std::unique_ptr<xlsShapeImage> picture = PictureFrom(std::move(file), getSeenAngle(frame), sheet, cell);
    if (!picture) return nullptr;
    // Only a picture from its stored file takes over the look. Transparency is set after it, since
    // this assignment would overwrite it, and applies to drawn pictures too.
    if (!isDrawn) picture->look = frame.getShownAttr();
    picture->look.transparency = frame.getTransparency();
    picture->flipHorizontal = frame.isFlippedHorizontal();
    picture->flipVertical = frame.isFlippedVertical();
    return picture;
}

// Doesn't own the frame. That belongs to the imported text and then to the scratch document, which
// must outlive this.
struct CopiedFrame {
    CFrame* frame;
    VxRect place;  // where it was copied
};

// Those that lie in the text of others belong to these.
std::vector<CopiedFrame> OutermostFrames(const TextFragment& text) {
    std::vector<CopiedFrame> frames;
    for (const auto& held : text.frames) {
        // A frame is outermost if the copied text itself has an anchor character with the frame's
        // id as its code.
        const auto isAnchor = [&](const CTextChar& cell) {
            return cell.getKind() == CharKind::anchor && cell.code == held.frame->getId();
        };
        if (std::ranges::any_of(text.cells, isAnchor))
            frames.push_back({held.frame.get(), held.frame->m_rcFrame});
    }
    return frames;
}

// Takes the place of a shape with all that is seen of it.
std::unique_ptr<xlsShapeBase> ObjectFrom(CopiedFrame& copied, xlsSheet& sheet, CellPosition cell) {
    CFrame& frame = *copied.frame;
    if (CPictureFrame* picture = AsPictureFrame(&frame)) {
        std::unique_ptr<xlsShapeBase> chart = ChartOf(*picture, sheet);
        return chart ? std::move(chart) : PictureOf(*picture, sheet, cell);
    }
    auto [drawn, seen, angle] = DrawFrameAlone(frame);
    // The drawing is measured where the frame lies now, so it is shifted back to where it was
    // copied. If the frame was copied at left 1000, now lies at 300 and is seen from 280, the
    // result is 980: the 20 that stick out are kept.
    seen.offset(copied.place.left - frame.m_rcFrame.left, copied.place.top - frame.m_rcFrame.top);
    copied.place = seen;
    return PictureFrom(std::move(drawn), angle, sheet, cell);
}

}  // namespace

std::vector<std::unique_ptr<xlsShapeBase>> copiedObjects(const CClipContent& clip, xlsSheet& sheet,
                                                         CellPosition cell) {
    const NoYield noYield;
    ScratchDocument page(DocumentType::html);
    CClipContent::Imported copy = clip.importInto(page.document);
    // Must come before the text is moved into the document, while its list of frames is intact and
    // their places are still those of the copy.
    std::vector<CopiedFrame> frames = OutermostFrames(copy.text);
    CLine& first = *getFirstLine(page.document);
    insertFragment(page.document, {&first, 0}, std::move(copy.text));
    reflowFrom(page.document, getFirstLine(page.document));
    std::vector<std::unique_ptr<xlsShapeBase>> objects;
    VxPoint corner(INT32_MAX, INT32_MAX);
    // Frames without an object are erased in the same pass that adds the objects, so that both
    // lists keep the same order and length. The loop below relies on this when it pairs them by
    // index.
    std::erase_if(frames, [&](CopiedFrame& copied) {
        std::unique_ptr<xlsShapeBase> object = ObjectFrom(copied, sheet, cell);
        if (!object) return true;
        objects.push_back(std::move(object));
        // Read after the conversion, which may have changed the place to the area that is really
        // seen.
        corner = {std::min(corner.x, copied.place.left), std::min(corner.y, copied.place.top)};
        return false;
    });
    ShapeAnchor start;
    start.setCorners({xlsCellRange(cell)});
    const SheetRect origin = anchorToTwips(sheet, start);
    for (size_t index = 0; const auto& object : objects) {
        const VxRect& place = frames[index++].place;
        // With places at left 500 and 800 the corner is 500; for a cell at 2000 twips the objects
        // get 2000 and 2300.
        object->setFrameInTwips({origin.x + place.left - corner.x, origin.y + place.top - corner.y,
                                 place.width(), place.height()});
    }
    return objects;
}

}  // namespace kx::sheet
