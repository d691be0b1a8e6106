#include "engine/sheet/frame/copied_objects.h"

#include <algorithm>

#include "engine/common/task/task.h"
#include "engine/ooxml/document_chart/document_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/host/scratch_document.h"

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
    return read->object().clone(context);
}

std::unique_ptr<xlsShapeBase> PictureOf(CPictureFrame& frame, xlsSheet& sheet, CellPosition cell) {
    std::optional<ExportedPicture> file = LoadPictureObject(frame);
    const bool isDrawn = !file;
    if (isDrawn) file = DrawPictureObject(frame);
    std::unique_ptr<xlsShapeImage> picture =
        file ? xlsShapeImage::fromBytes(sheet, std::move(file->bytes), cell) : nullptr;
    if (!picture) return nullptr;
    if (!isDrawn) picture->look = frame.getShownAttr();
    picture->look.transparency = frame.getTransparency();
    picture->flipHorizontal = frame.isFlippedHorizontal();
    picture->flipVertical = frame.isFlippedVertical();
    picture->rotation = getSeenAngle(frame);
    return picture;
}

}  // namespace

std::vector<std::unique_ptr<xlsShapeBase>> copiedObjects(const CClipContent& clip, xlsSheet& sheet,
                                                         CellPosition cell) {
    const NoYield noYield;
    ScratchDocument page(DocumentType::html);
    const CClipContent::Imported copy = clip.importInto(page.document);
    std::vector<std::unique_ptr<xlsShapeBase>> objects;
    std::vector<VxRect> frames;
    VxPoint corner(INT32_MAX, INT32_MAX);
    for (const auto& held : copy.text.frames) {
        CPictureFrame* frame = AsPictureFrame(held.frame.get());
        std::unique_ptr<xlsShapeBase> object = frame ? ChartOf(*frame, sheet) : nullptr;
        if (frame && !object) object = PictureOf(*frame, sheet, cell);
        if (!object) continue;
        objects.push_back(std::move(object));
        frames.push_back(frame->m_rcFrame);
        corner = {std::min(corner.x, frames.back().left), std::min(corner.y, frames.back().top)};
    }
    ShapeAnchor first;
    first.setCorners({xlsCellRange(cell)});
    const SheetRect origin = anchorToTwips(sheet, first);
    for (size_t index = 0; const auto& object : objects) {
        const VxRect& frame = frames[index++];
        object->setFrameInTwips({origin.x + frame.left - corner.x, origin.y + frame.top - corner.y,
                                 frame.width(), frame.height()});
    }
    return objects;
}

}  // namespace kx::sheet
