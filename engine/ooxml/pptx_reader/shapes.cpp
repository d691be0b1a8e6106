/*
 * Turns the objects of a DrawingML shape tree into shapes of the slide model. Each object first
 * gets its lineage from the slide context, then its place, its identity and, depending on its
 * kind, members, graphic content, or outline, look and text. Whatever an object does not say
 * itself is looked up along that lineage, nearest first. Groups and diagrams come back to the same
 * conversion for their members. The place has to be known before the contents, because charts and
 * diagrams are laid out in its size.
 */
#include "engine/ooxml/pptx_reader/shapes.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/ooxml/chart_reader/chart_shadow.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/ooxml/drawing/custom_geometry.h"
#include "engine/ooxml/drawing/graphic_frame.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/package/vml_shape.h"
#include "engine/ooxml/pptx_reader/slide_looks.h"
#include "engine/ooxml/pptx_reader/slide_table.h"
#include "engine/ooxml/pptx_reader/slide_text.h"

namespace kx::pptx {

namespace {

using Object = dml::ShapeTreeElementHandler;
using Properties = dml::ShapePropertiesHandler;
using Reference = std::optional<dml::StyleMatrixReference> dml::ShapeStyleHandler::*;
using ppt::SlideShape;

constexpr uint32_t kStandInColor = 0xF0F0F0;

// In the order of dml::PlaceholderKind.
// clang-format off
constexpr PlaceholderType kPlaceholderTypes[] = {
    PlaceholderType::object, PlaceholderType::body, PlaceholderType::chart, PlaceholderType::clipArt,
    PlaceholderType::centredTitle, PlaceholderType::diagram, PlaceholderType::date, PlaceholderType::footer,
    PlaceholderType::header, PlaceholderType::media, PlaceholderType::object, PlaceholderType::picture,
    PlaceholderType::notesImage, PlaceholderType::slideNumber, PlaceholderType::subtitle, PlaceholderType::table,
    PlaceholderType::title};
// clang-format on
static_assert(std::size(kPlaceholderTypes) == static_cast<size_t>(dml::PlaceholderKind::title) + 1);

// The nearest shape in the lineage that passes the test, or the shape itself when none does.
template <typename Test>
const Properties& Nearest(const ShapeLineage& lineage, const Test& gives) {
    // The lineage begins with the shape itself, so its own word counts first. It must not be
    // empty, since its front is the fallback.
    auto found = std::ranges::find_if(lineage, [&](const Object* object) { return gives(object->spPr); });
    return (found == lineage.end() ? lineage.front() : *found)->spPr;
}

const dml::StyleMatrixReference* ReferenceOf(const ShapeLineage& lineage, Reference kind) {
    // The first object with a style decides alone: if that style lacks this reference, the objects
    // after it are not asked.
    for (const Object* object : lineage)
        if (object->style) return dml::OrNull((*object->style).*kind);
    return nullptr;
}

// The shapes up to the first whose own style gives this kind of look: that counts before what the style's
// shape would inherit.
ShapeLineage UpToStyle(const ShapeLineage& lineage, Reference kind) {
    const auto gives = [&](const Object* object) {
        const dml::StyleMatrixReference* reference =
            object->style ? dml::OrNull((*object->style).*kind) : nullptr;
        // Index 0 refers to no look of the theme, so the search goes on past it.
        return reference && reference->idx != 0;
    };
    const auto styled = std::ranges::find_if(lineage, gives);
    // The styled object is included, as its own properties still count before its style. For
    // slide, layout and master with the style on the layout, slide and layout remain. At least one
    // object is left, as Nearest() requires.
    return {lineage.begin(), styled == lineage.end() ? styled : styled + 1};
}

// Changes only type and fill, so the place, id and description that were set before are kept.
void MakeStandIn(SlideShape& shape) {
    shape.type = SlideShape::kRectangle;
    shape.fill = {{ShapeFill::Type::solid, kStandInColor}};
}

class ShapeConverter {
public:
    // Placed shapes are in twips, and in the coordinates of the slide.
    enum class Unit : uint8_t { emu, placed };

    ShapeConverter(SlideContext& context, Unit unit) : m_context(context), m_unit(unit) {}

    // Keeps the order of the objects, which is their order from back to front; those without a
    // result leave no gap.
    std::vector<SlideShape> convertAll(const std::vector<std::unique_ptr<Object>>& objects) const {
        std::vector<SlideShape> shapes;
        for (const auto& object : objects)
            if (std::optional<SlideShape> shape = convertShapeCommon(*object))
                shapes.push_back(std::move(*shape));
        return shapes;
    }

    // The order of the steps matters. The pose comes first because graphic frames read their size
    // from it, and the outline comes before the look because the type decides whether there is a
    // fill.
    std::optional<SlideShape> convertShapeCommon(const Object& object) const {
        const ShapeLineage lineage = m_context.lineageOf(object);
        SlideShape shape;
        // Offset, size and turn all come from the one object that has a size. A placeholder
        // without its own size thus takes its whole place from the layout or master.
        const dml::ShapeTransform& transform = Nearest(lineage, [](const Properties& given) {
                                                   return given.transform.extent.has_value();
                                               }).transform;
        shape.pose = poseOf(transform.offset, transform.extent, transform);
        convertIdentity(object.nonVisual, shape);

        if (const auto* group = object.as<dml::GroupShapeHandler>()) {
            convertGroupChildren(*group, shape);
            // Members that show nothing are dropped, and a group left with none goes too. This
            // carries on outwards through nested groups.
            if (shape.members.empty()) return std::nullopt;
        } else if (const auto* frame = object.as<dml::GraphicFrameHandler>()) {
            if (!convertGraphic(*frame, shape)) MakeStandIn(shape);
        } else {
            // Kept for the test below, since the type alone does not tell whether an outline was
            // given.
            const bool hasForm = convertGeometry(lineage, shape);
            convertShapeProperties(lineage, shape);
            if (const auto* plain = object.as<dml::ShapeHandler>()) {
                convertShapeText(lineage, m_context, shape);
                if (plain->textPicture)
                    shape.textPicture =
                        convertPicture(*plain->textPicture->as<dml::DmlBlipFill>(), m_context);
            }
            if (object.kind() == Object::Kind::picture)
                applyPicture(object, shape);
            else if (!hasForm && !shape.text && !shape.isGroup() && !IsTextEffectShapeType(shape.type))
                return std::nullopt;
        }
        return shape;
    }

private:
    ShapePose poseOf(const std::optional<dml::TransformPair>& offset,
                     const std::optional<dml::TransformPair>& extent,
                     const dml::ShapeTransform& turn = {}) const {
        // There are 914400 EMU or 1440 twips to the inch, so 635 EMU make one twip. Placed shapes
        // are already in twips and are divided by 1.
        const double unit = m_unit == Unit::emu ? static_cast<double>(LengthUnit::twip) : 1;
        // A missing offset or size counts as zero, and a negative size becomes zero in the call
        // below.
        const VxPoint corner = offset.value_or(VxPoint()).point(), size = extent.value_or(VxPoint()).point();
        return ShapePose::fromDrawingMl(corner.x / unit, corner.y / unit, std::max(size.x, 0) / unit,
                                        std::max(size.y, 0) / unit, turn.rot, turn.flipH, turn.flipV);
    }

    void convertIdentity(const dml::NonVisualProperties& identity, SlideShape& shape) const {
        OpcPackage& package = m_context.store.package();
        shape.id = identity.id;
        shape.isVisible = !identity.hidden;
        shape.description = identity.descr;
        // An absent placeholder leaves the field unset, which differs from a placeholder of type
        // object.
        if (identity.placeholder) shape.placeholder = MapPptxPlaceholderType(*identity.placeholder);
        if (identity.hyperlink) shape.hyperlink = m_context.addressOf(*identity.hyperlink);
        if (identity.media)
            shape.media = {identity.media->mediaKind == dml::MediaLink::Kind::audio
                               ? ppt::SlideMedia::Kind::sound
                               : ppt::SlideMedia::Kind::video,
                           Utf8ToUtf16(identity.media->path(package))};
    }

    // Returns false when there is no outline in the lineage.
    static bool convertGeometry(const ShapeLineage& lineage, SlideShape& shape) {
        const Properties& form =
            Nearest(lineage, [](const Properties& given) { return given.presetGeometry || given.custGeom; });
        // Taken from the same object as the outline, since adjustments have a meaning only for the
        // outline they were written for.
        shape.adjusts = form.adjusts();
        // A custom outline wins over a preset one on the same object. If neither branch applies,
        // the type keeps its initial value.
        if (form.custGeom) {
            shape.type = SlideShape::kFreeform;
            shape.geometry = form.custGeom->definition();
        } else if (hasPresetGeometry(form.presetType())) {
            shape.type = form.presetType();
        }
        const dml::NonVisualProperties& identity = lineage.front()->nonVisual;
        // The kind and identity are those of the shape itself, while the outline may be inherited.
        const bool holdsText = lineage.front()->kind() == Object::Kind::shape &&
                               (identity.isTextBox || identity.placeholder || !form.presetGeometry);
        // A title placeholder with a rectangular outline becomes a text box, whereas a rectangle
        // that was drawn as such stays one.
        if (shape.type == SlideShape::kRectangle && holdsText) shape.type = SlideShape::kTextBox;
        return form.presetGeometry || form.custGeom;
    }

    void convertShapeProperties(const ShapeLineage& lineage, SlideShape& shape) const {
        const dml::ThemeContext& theme = m_context.theme();
        // An explicit "no fill" ends the search just as a fill does, so a shape can switch off
        // what its layout would give it. The search goes no further than the first object whose
        // style has a fill.
        const Properties& filled =
            Nearest(UpToStyle(lineage, &dml::ShapeStyleHandler::fillRef),
                    [](const Properties& given) { return given.fill || given.noFill; });
        if (!filled.noFill && !IsLineType(shape.type))
            shape.fill =
                convertFill(dml::ResolveFill(filled.fill.get(),
                                             ReferenceOf(lineage, &dml::ShapeStyleHandler::fillRef), theme),
                            m_context);
        // The gradients of a theme stay upright in diagrams.
        if (m_unit == Unit::placed && !filled.fill) shape.fill.turns = false;
        // Null for pictures and connectors, which therefore get neither the background fill nor a
        // camera preset.
        const auto* plain = lineage.front()->as<dml::ShapeHandler>();
        shape.hasBackgroundFill = plain && plain->useBgFill;

        dml::DmlLineProperties line;
        line.runsBack = lineage.front()->spPr.isMirroredLine;
        // A line is put together from several objects, nearest first, while a fill comes whole
        // from one. A slide can thus give the width and its layout the colour.
        for (const Object* object : UpToStyle(lineage, &dml::ShapeStyleHandler::lnRef))
            if (object->spPr.line) line.inheritFrom(*object->spPr.line);
        shape.line = dml::ResolveLine(&line, ReferenceOf(lineage, &dml::ShapeStyleHandler::lnRef), theme)
                         .toShapeLine();

        // The test asks only whether effects were given, not whether there is a shadow among them.
        // Effects without a shadow therefore keep an inherited one away.
        const Properties& shadowed =
            Nearest(UpToStyle(lineage, &dml::ShapeStyleHandler::effectRef),
                    [](const Properties& given) { return given.effects.has_value(); });
        shape.shadow = convertShadow(dml::ResolveShadow(
            dml::OrNull(shadowed.effects), ReferenceOf(lineage, &dml::ShapeStyleHandler::effectRef), theme));
        // Only the shape's own camera counts; one on the layout's placeholder is not looked up.
        if (plain) applyCameraPreset(plain->spPr, shape);
    }

    void applyPicture(const Object& picture, SlideShape& shape) const {
        if (const dml::DmlBlipFill* blip = picture.getBlipFill())
            shape.picture = convertPicture(*blip, m_context);
        // Reached without a picture reference as well as with a picture that is missing or
        // damaged.
        if (!shape.picture) MakeStandIn(shape);
    }

    void convertGroupChildren(const dml::GroupShapeHandler& group, SlideShape& shape) const {
        shape.role = SlideShape::Role::group;
        shape.members = convertAll(group.children);
        const dml::ShapeTransform& transform = group.getTransform();
        // Members of a group on a slide stay in the group's own coordinates, and this space
        // relates them to its pose. If the space is 200 wide and the group 100, members appear at
        // half their width. Placed members need no such space.
        if (m_unit == Unit::emu && transform.childExtent)
            shape.memberSpace = poseOf(transform.childOffset, transform.childExtent);
    }

    // ---- The contents of graphic frames. Each function returns false when they cannot be read.

    bool convertGraphic(const dml::GraphicFrameHandler& frame, SlideShape& shape) const {
        const auto* graphic = &frame.graphic;
        if (auto* chart = std::get_if<dml::ChartGraphic>(graphic)) return convertChartFrame(*chart, shape);
        if (auto* object = std::get_if<dml::OleGraphic>(graphic)) return convertOleFrame(*object, shape);
        if (auto* diagram = std::get_if<dml::DiagramGraphic>(graphic)) return convertDiagram(*diagram, shape);
        auto* table = std::get_if<dml::TableGraphic>(graphic);
        return table && convertTableFrame(*table->table, m_context, shape);
    }

    bool convertChartFrame(const dml::ChartGraphic& chart, SlideShape& shape) const {
        const auto& [theme, map] = m_context.theme();
        // The size comes from the pose, which must be set by now. Without a colour map in the part
        // or its templates, a default one is used.
        const ChartSurroundings around{theme, map ? *map : dml::DmlColorMap(),
                                       VxPoint::fromDoubles(shape.pose.width, shape.pose.height), true};
        OpcPackage& package = m_context.store.package();
        OpcChartSource* source =
            package.addChart(chart.partName, chart.chartRelId, std::make_shared<ChartSurroundings>(around));
        // The picture gets a source in place of an entry from the context's picture cache.
        shape.picture.emplace().image.source = source;
        // The shadow of a chart is described in the chart part, not in the frame.
        shape.shadow = convertShadow(chart::ReadChartShadow(package, source->chartPart(), m_context.theme()));
        return true;
    }

    // In older files the preview is in a VML drawing.
    bool convertOleFrame(const dml::OleGraphic& object, SlideShape& shape) const {
        // The preview is the only member of its lineage, so its fill, line and shadow are not
        // inherited from placeholders.
        if (const dml::DmlBlipFill* blip = object.preview ? object.preview->getBlipFill() : nullptr) {
            convertShapeProperties({object.preview.get()}, shape);
            shape.picture = convertPicture(*blip, m_context);
        }
        if (shape.picture) return true;
        OpcPackage& package = m_context.store.package();
        // The shape id of the object finds its picture in the VML drawing. The relation id found
        // there belongs to that drawing, so it must be resolved against it and not against the
        // slide.
        const std::string drawing = package.getVmlDrawingTarget(object.partName);
        VmlShapeReader preview(object.spid);
        package.parseItem(drawing, {&preview});
        if (ppt::SlideImage image = m_context.image(drawing, preview.imageRelId))
            shape.picture = {{}, std::move(image)};
        return shape.picture.has_value();
    }

    bool convertDiagram(const dml::DiagramGraphic& diagram, SlideShape& shape) const {
        // The box has the size of the frame but starts at zero. The member space set below is the
        // same box, so the two must be changed together.
        const VxRect box(VxPoint(), VxPoint::fromDoubles(shape.pose.width, shape.pose.height));
        // A second converter with the same context takes the members as twips; the one at hand
        // would divide them as EMU.
        shape.members = ShapeConverter(m_context, Unit::placed)
                            .convertAll(dml::loadDiagram(m_context.store.package(), diagram, box,
                                                         &m_context.theme().theme));
        if (shape.members.empty()) return false;
        // Its program chooses the sizes anew when the words change.
        for (SlideShape& member : shape.members)
            if (member.text) member.text->autofit = ppt::ShapeTextFormat::Autofit::shrinkText;
        shape.role = SlideShape::Role::group;
        shape.memberSpace = ShapePose::fromDrawingMl(0, 0, shape.pose.width, shape.pose.height);
        return true;
    }

    SlideContext& m_context;
    Unit m_unit;
};

}  // namespace

ppt::Placeholder MapPptxPlaceholderType(const dml::PlaceholderProps& given) {
    // The kind is the index into the table. The assertion there checks only the length, so a new
    // kind must also be put in the right position.
    PlaceholderType type = kPlaceholderTypes[static_cast<size_t>(given.type)];
    // Only these two types have a vertical form here; a vertical centred title, for example, keeps
    // its type.
    if (given.isVertical && type == PlaceholderType::title) type = PlaceholderType::verticalTitle;
    if (given.isVertical && type == PlaceholderType::body) type = PlaceholderType::verticalBody;
    // An index of -1 means that none was given. The original kind is stored too, because the table
    // maps two kinds to object and the type alone could not be turned back.
    return {type, static_cast<PlaceholderSize>(given.sz), given.idx.value_or(-1),
            static_cast<uint8_t>(given.type)};
}

// Only the children are converted; the root group does not become a shape itself.
std::vector<SlideShape> convertShapeTree(const dml::GroupShapeHandler& tree, SlideContext& context) {
    return ShapeConverter(context, ShapeConverter::Unit::emu).convertAll(tree.children);
}

// Gives nothing for a shape that convertShapeTree() would leave out, so callers must be ready for
// that.
std::optional<SlideShape> createSlideShape(const Object& shape, SlideContext& context) {
    return ShapeConverter(context, ShapeConverter::Unit::emu).convertShapeCommon(shape);
}

}  // namespace kx::pptx
