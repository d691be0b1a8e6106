/*
 * Builds a page-sized frame from the VML background shape, without an outline and behind the text,
 * and gives it a picture fill where the background has one.
 */
#include "engine/ooxml/docx_reader/drawing/page_art.h"

#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/frames/frame_maker.h"
#include "engine/ooxml/vml/shape_style.h"
#include "engine/xwp/drawing/preset_shape.h"

namespace kx::docx {

std::unique_ptr<CFrame> CreateBackgroundFrame(DocxModel& model) {
    if (!model.reader.settings.showsBackground || !model.reader.sections.background().shape) return nullptr;
    const vml::Shape& background = *model.reader.sections.background().shape;
    // The size is that of the section that is current in the model, so a call at another section
    // gives another box.
    const VxRect page(0, 0, model.sections.page().pageSize.width, model.sections.page().pageSize.height);
    std::unique_ptr<CPresetShape> shape = vml::CreatePresetShape(background, page, model.reader.package);
    shape->m_Stroke.color = kNoColor;
    std::unique_ptr<CFrame> frame = model.frames.createShapeFrame(page, std::move(shape));
    frame->m_bBehindText = true;
    const vml::Fill& fill = background.fill;
    // A fill that is off or is no picture needs no second step: the frame keeps what
    // CreatePresetShape made of it.
    if (!fill.on || !fill.isPicture()) return frame;
    return model.frames.withPictureFill(std::move(frame), {background.part, fill.relationId}, fill.tiles());
}

}  // namespace kx::docx
