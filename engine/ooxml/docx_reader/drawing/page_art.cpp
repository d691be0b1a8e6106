#include "engine/ooxml/docx_reader/drawing/page_art.h"

#include "engine/ooxml/docx_reader/drawing/frames.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/vml/shape_style.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"

namespace kx::docx {

namespace {

constexpr int32_t kBorderInset = 500;  // from the edges of the page

std::unique_ptr<CFrame> CreateBackgroundFrame(DocxModel& model, const vml::Shape& background,
                                              const VxRect& page) {
    std::unique_ptr<CPresetShape> shape = vml::CreatePresetShape(background, page, model.reader.package);
    shape->m_Stroke.color = kNoColor;
    std::unique_ptr<CFrame> frame = CreateShapeFrame(model, page, std::move(shape));
    frame->m_bBehindText = true;
    const vml::Fill& fill = background.fill;
    if (!fill.on || !fill.isPicture()) return frame;
    return WithPictureFill(model, std::move(frame), {background.part, fill.relationId},
                           fill.type == vml::Fill::Type::tile);
}

// Longer by half its width at each end, so that the corners are closed.
std::unique_ptr<CFrame> CreateBorderFrame(DocxModel& model, const DocxBorder& border, VxRect side) {
    const bool isUpright = side.left == side.right;
    side.inflate(isUpright ? 0 : border.width / 2, isUpright ? border.width / 2 : 0);
    std::unique_ptr<CFrame> frame = createBareFrame(model.document, FrameType::line, side);
    auto line = std::make_unique<CLineObject>();
    line->m_ptEnd = {side.right - side.left, side.bottom - side.top};
    line->m_bUprightBox = true;
    line->m_Stroke.style = border.dashStyle;
    line->m_Stroke.kind = border.compoundKind;
    line->m_Stroke.color = border.color;
    line->m_Stroke.width = border.width;
    frame->setDrawObject(std::move(line));
    return frame;
}

}  // namespace

std::vector<std::unique_ptr<CFrame>> CreatePageArt(DocxModel& model) {
    const CPageSize& size = model.sections.page().pageSize;
    std::vector<std::unique_ptr<CFrame>> frames;
    if (const vml::Shape* background = model.reader.sections.background().shape.get())
        frames.push_back(CreateBackgroundFrame(model, *background, {0, 0, size.width, size.height}));

    const int32_t start = kBorderInset, right = size.width - kBorderInset,
                  bottom = size.height - kBorderInset;
    const DocxBorders& borders = model.sections.current().pageBorders;
    const std::pair<const std::optional<DocxBorder>&, VxRect> sides[] = {
        {borders.left, {start, start, start, bottom}},
        {borders.right, {right, start, right, bottom}},
        {borders.top, {start, start, right, start}},
        {borders.bottom, {start, bottom, right, bottom}}};
    for (const auto& [border, side] : sides)
        if (border && border->isVisible) frames.push_back(CreateBorderFrame(model, *border, side));
    return frames;
}

}  // namespace kx::docx
