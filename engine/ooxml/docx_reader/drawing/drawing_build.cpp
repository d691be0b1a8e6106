/*
 * Builds the frame for a DrawingML object by its kind: group, chart, diagram, picture or shape.
 * Groups call BuildDrawingObject again for their members, so nested groups work the same way. A
 * builder returns null when it has nothing to show, and the one who asked decides what stands in:
 * BuildMember puts a placeholder into the group. Boxes come from the objects' transforms, which
 * must be final before the build starts.
 */
#include "engine/ooxml/docx_reader/drawing/drawing_build.h"

#include "engine/ooxml/chart_reader/chart_shadow.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/ooxml/docx_reader/drawing/drawing_attributes.h"
#include "engine/ooxml/docx_reader/drawing/shape_text.h"
#include "engine/ooxml/docx_reader/drawing/text_box_shape.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/drawing/graphic_frame.h"
#include "engine/ooxml/drawing/resolved_look.h"
#include "engine/ooxml/frames/frame_maker.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"

namespace kx::docx {

namespace {

using Object = dml::ShapeTreeElementHandler;

// A member of a group that is turned by about 90 degrees has the box that it covers (dml::TurnedGroupBox).
std::unique_ptr<CFrame> BuildMember(DocxModel& model, const Object& member) {
    std::unique_ptr<CFrame> frame = BuildDrawingObject(model, member);
    // The placeholder takes the member's own rectangle, so the rest of the group keeps its
    // arrangement.
    if (!frame) return model.frames.createPlaceholderFrame(member.getTransform().rect());
    // Has to follow the build, because ConvertTurn sets this to true for shapes, pictures and
    // groups. A member lying on its side gets false.
    frame->getDrawObject()->m_bUprightBox = !member.getTransform().liesOnItsSide();
    return frame;
}

std::unique_ptr<CFrame> buildDrawingGroup(DocxModel& model, const dml::GroupShapeHandler& group) {
    std::unique_ptr<CFrame> frame =
        createBareFrame(model.document, FrameType::group, group.getTransform().rect());
    ConvertTurn(group.getTransform(), *frame->getDrawObject());
    for (const std::unique_ptr<Object>& member : group.children)
        AddToGroup(*frame, BuildMember(model, *member));
    return frame;
}

std::unique_ptr<CFrame> buildDrawingPicture(DocxModel& model, const Object& picture) {
    const dml::DmlBlipFill* blip = picture.getBlipFill();
    // A picture element without picture data; the caller replaces it.
    if (!blip) return nullptr;
    const VxRect box = picture.getTransform().rect();
    const dml::DmlTheme& theme = model.reader.theme;
    std::unique_ptr<CFrame> frame =
        model.frames.createPictureFrame(box, {blip->part, blip->relationId}, ConvertBlip(*blip, theme));
    // A plain rectangle needs no shape of its own. Other outlines get one, to which the picture is
    // cut.
    if (picture.spPr.custGeom || picture.spPr.presetType() > CPresetShape::kRectangle)
        frame->m_pShapeAttr = CreatePresetShape(picture, theme);
    CDrawObject& object = *frame->getDrawObject();
    ConvertTurn(picture.getTransform(), object);
    object.m_Stroke = convertOutline(picture, theme);
    object.m_Shadow = ConvertDrawingShadow(picture, theme);
    object.m_Fill = ConvertDrawingFill(picture, theme);  // seen through a transparent picture
    // Replaces the opacity that the line above brought along with the fill, so the order of the
    // two matters.
    object.m_Fill.opacity = blip->getAlpha();
    return frame;
}

std::unique_ptr<CFrame> buildDrawingShape(DocxModel& model, const Object& shape) {
    const auto* textBox = dynamic_cast<const TextBoxShape*>(&shape);
    // A text box with a story brings text that has been read already, and finish() hands it over.
    // Other shapes get their text from the DrawingML body.
    std::unique_ptr<CFrame> frame = model.frames.createShapeFrame(
        shape.getTransform().rect(), CreatePresetShape(shape, model.reader.theme),
        textBox && textBox->story ? textBox->story->finish() : buildShapeText(model, shape));
    // A body without properties still gets the DrawingML defaults. Without a body the frame keeps
    // its own settings.
    if (const dml::TextBodyHandler* body = shape.getTextBody())
        ApplyBodyProperties(body->bodyPr.value_or(dml::BodyProperties()), *frame);
    const dml::ResolvedFill fill = FindDrawingFill(shape, model.reader.theme);
    const auto* blip = fill.fill ? fill.fill->as<dml::DmlBlipFill>() : nullptr;
    // CreatePresetShape has already set colours, gradients and patterns. Only a picture fill needs
    // the steps below.
    if (!blip) return frame;
    // The frame is given away and another may come back, so everything that belongs to the picture
    // is set on the result. Opacity and turning come from the picture fill and replace what the
    // shape had.
    frame =
        model.frames.withPictureFill(std::move(frame), {blip->part, blip->relationId}, dml::TilesOf(*blip));
    frame->setPictureAttr(dml::PictureAttributesOf(*blip, fill.colors));
    frame->m_pShapeAttr->m_Fill.opacity = blip->getAlpha();
    frame->m_pShapeAttr->m_Fill.turns = blip->rotateWithShape;
    return frame;
}

std::unique_ptr<CFrame> BuildChart(DocxModel& model, const dml::ChartGraphic& chart, const VxRect& box) {
    std::unique_ptr<CPictureFrame> frame = XwpCreatePictureFrame(model.document, nullptr);
    const dml::DmlTheme& theme = model.reader.theme;
    // The chart is given the theme, the colour map and the size of its box, as width and height
    // without the position.
    const ChartSurroundings around{
        theme, theme.colorScheme.map, {box.right - box.left, box.bottom - box.top}};
    OpcPackage& package = model.reader.package;
    OpcChartSource* source =
        package.addChart(chart.partName, chart.chartRelId, std::make_shared<ChartSurroundings>(around));
    frame->setPictureSource(source);
    frame->m_bFixedAngle = true;
    // The shadow is in the chart's own part, which is known only once the chart has been added to
    // the package.
    if (const auto shadow =
            chart::ReadChartShadow(package, source->chartPart(), {theme, &theme.colorScheme.map}))
        frame->getDrawObject()->m_Shadow.emplace(shadow->toShapeShadow());
    frame->setRect(box);
    return frame;
}

std::unique_ptr<CFrame> BuildDiagram(DocxModel& model, const dml::DiagramGraphic& diagram,
                                     const VxRect& box) {
    const std::vector<std::unique_ptr<Object>> shapes =
        dml::loadDiagram(model.reader.package, diagram, box, &model.reader.theme);
    // Without shapes there is no empty group but null, so the caller can show a placeholder.
    if (shapes.empty()) return nullptr;
    std::unique_ptr<CFrame> frame = createBareFrame(model.document, FrameType::group, box);
    // Set by hand, since a diagram's group does not go through ConvertTurn.
    frame->getDrawObject()->m_bUprightBox = true;
    for (const std::unique_ptr<Object>& shape : shapes) AddToGroup(*frame, BuildDrawingObject(model, *shape));
    return frame;
}

std::unique_ptr<CFrame> BuildGraphic(DocxModel& model, const dml::GraphicFrameHandler& frame) {
    const VxRect box = frame.getTransform().rect();
    if (const auto* chart = std::get_if<dml::ChartGraphic>(&frame.graphic))
        return BuildChart(model, *chart, box);
    if (const auto* diagram = std::get_if<dml::DiagramGraphic>(&frame.graphic))
        return BuildDiagram(model, *diagram, box);
    // Reached for a graphic that is neither a chart nor a diagram.
    return nullptr;
}

}  // namespace

std::unique_ptr<CFrame> BuildDrawingObject(DocxModel& model, const Object& object) {
    const auto* group = object.as<dml::GroupShapeHandler>();
    const auto* graphic = object.as<dml::GraphicFrameHandler>();
    // The kinds are asked in this order, and what is no group, graphic or picture is built as a
    // shape.
    std::unique_ptr<CFrame> frame = group     ? buildDrawingGroup(model, *group)
                                    : graphic ? BuildGraphic(model, *graphic)
                                    : object.kind() == Object::Kind::picture
                                        ? buildDrawingPicture(model, object)
                                        : buildDrawingShape(model, object);
    if (!frame) return frame;
    frame->m_strTag = RefString(object.nonVisual.descr);
    // A hidden object is still built, so it remains in its group and is merely not shown.
    frame->m_bVisible = !object.isHidden();
    return frame;
}

}  // namespace kx::docx
