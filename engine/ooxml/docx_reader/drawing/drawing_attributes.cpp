#include "engine/ooxml/docx_reader/drawing/drawing_attributes.h"

#include "engine/ooxml/drawing/custom_geometry.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/xwp/drawing/preset_shape.h"

namespace kx::docx {

namespace {

using dml::ColorContext;
using dml::DmlGradientFill;
using dml::ResolvedColor;
using Effect = dml::DmlEffect::Kind;

constexpr int32_t kDefaultLineWidth = 9525;  // EMU
constexpr uint8_t kMediumArrow = 5;
constexpr uint32_t kWhite = 0xFFFFFF;

// The model's numbers, in the order of the enums of DrawingML.
constexpr uint8_t kDashStyles[] = {1, 4, 5, 3, 6, 7, 8, 1, 4, 5, 9, 2};
constexpr uint8_t kCompoundKinds[] = {1, 2, 1, 3, 4, 5};
constexpr ArrowheadType kArrowheads[] = {ArrowheadType::none,    ArrowheadType::open,
                                         ArrowheadType::diamond, ArrowheadType::oval,
                                         ArrowheadType::stealth, ArrowheadType::triangle};

ColorContext ColorsOf(const dml::DmlTheme& theme, const dml::StyleMatrixReference* reference) {
    ColorContext colors = theme.colorScheme.mappedContext();
    if (reference) colors.placeholder = reference->color.getColor(colors).value_or(ResolvedColor{kWhite});
    return colors;
}

const dml::StyleMatrixReference* ReferenceOf(
    const dml::ShapeTreeElementHandler& shape,
    std::optional<dml::StyleMatrixReference> dml::ShapeStyleHandler::*kind) {
    return shape.style && (*shape.style).*kind ? &*((*shape.style).*kind) : nullptr;
}

std::optional<ResolvedColor> FirstColorOf(const dml::DmlFill& fill, const ColorContext& colors) {
    const auto* gradient = fill.as<DmlGradientFill>();
    return gradient && !gradient->stops.empty() ? gradient->stops.front().holder.getColor(colors)
                                                : fill.getColor(colors);
}

// In the model's numbers (CFillAttr::gradientStyle).
int32_t GradientStyleOf(const DmlGradientFill& gradient) {
    constexpr int32_t kDownward = 2, kFromCentre = 25;
    if (gradient.path == DmlGradientFill::Path::linear) {
        constexpr int32_t kByDirection[] = {0, 8, 2, 11, 1, 9, 3, 10};
        return kByDirection[(dml::NormalDegrees(gradient.angle.value_or(0)) + 20) / 45 % 8];
    }
    if (gradient.path == DmlGradientFill::Path::circle) return kFromCentre;
    struct Focus {
        dml::RelativeRect rect;
        int32_t ofRectangle;
        int32_t ofShape;
    };
    constexpr Focus kFoci[] = {{{50, 50, 50, 50}, kFromCentre, kFromCentre},
                               {{0, 0, 100, 100}, 8, 16},
                               {{0, 100, 100, 0}, 10, 18},
                               {{100, 0, 0, 100}, 11, 17},
                               {{100, 100, 0, 0}, 9, 19}};
    for (const Focus& focus : kFoci)
        if (focus.rect == gradient.focusRect.inWholePercent())
            return gradient.path == DmlGradientFill::Path::rect ? focus.ofRectangle : focus.ofShape;
    return kDownward;
}

CFillAttr ConvertDrawingFill(const dml::ShapeTreeElementHandler& shape, const dml::DmlTheme& theme) {
    const dml::StyleMatrixReference* reference = ReferenceOf(shape, &dml::ShapeStyleHandler::fillRef);
    const dml::DmlFill* fill = shape.spPr.fill.get();
    if ((!fill || fill->kind() == dml::DmlFill::Kind::group) && reference)
        fill = theme.fillStyle(reference->idx);
    const ColorContext colors = ColorsOf(theme, reference);
    const std::optional<ResolvedColor> color =
        fill && !shape.spPr.noFill ? FirstColorOf(*fill, colors) : std::nullopt;
    if (!color) return {};

    CFillAttr attr{.kind = FillKind::solid, .color = color->color, .opacity = color->alpha};
    if (const auto* gradient = fill->as<DmlGradientFill>(); gradient && gradient->stops.size() > 1) {
        attr.kind = FillKind::gradient;
        attr.gradientStyle = GradientStyleOf(*gradient);
        attr.backColor = gradient->stops[1].holder.getColor(colors).value_or(*color).color;
    } else if (const auto* pattern = fill->as<dml::DmlPatternFill>(); pattern && pattern->pattern) {
        attr.kind = FillKind::pattern;
        attr.pattern = *pattern->pattern;
        attr.backColor = pattern->getSecondColor(colors).value_or(ResolvedColor{kWhite}).color;
    }
    return attr;
}

Arrowhead ArrowheadOf(const std::optional<dml::DmlLineEnd>& end) {
    const ArrowheadType type = kArrowheads[static_cast<size_t>(end.value_or(dml::DmlLineEnd()).type)];
    return {type, type == ArrowheadType::none ? uint8_t{0} : kMediumArrow};
}

// The one of a duotone's colours that is neither black nor white tints the picture.
void ConvertDuotone(const dml::DmlEffect& duotone, const ColorContext& colors, ImageAttributes& look) {
    const uint32_t dark = duotone.color.getColor(colors).value_or(ResolvedColor{0}).color;
    const uint32_t light = duotone.secondColor.getColor(colors).value_or(ResolvedColor{kWhite}).color;
    if (dark == 0)
        look.tintColor = light;
    else if (light == kWhite)
        look.lightenColor = dark;
}

}  // namespace

CStrokeAttr convertOutline(const dml::ShapeTreeElementHandler& shape, const dml::DmlTheme& theme) {
    static const dml::DmlLineProperties kNoLine;
    const dml::StyleMatrixReference* reference = ReferenceOf(shape, &dml::ShapeStyleHandler::lnRef);
    const dml::DmlLineProperties* styled = reference ? theme.lineStyle(reference->idx) : nullptr;
    const dml::DmlLineProperties& base = styled ? *styled : kNoLine;
    const dml::DmlLineProperties& own = shape.spPr.line ? *shape.spPr.line : kNoLine;
    auto either = [&](auto field) { return own.*field ? own.*field : base.*field; };

    const std::shared_ptr<dml::DmlFill> fill = own.noFill ? nullptr : either(&dml::DmlLineProperties::fill);
    const std::optional<ResolvedColor> color =
        fill ? FirstColorOf(*fill, ColorsOf(theme, reference)) : std::nullopt;
    CStrokeAttr stroke;
    stroke.color = color ? color->color : kNoColor;
    stroke.opacity = color ? color->alpha : 255;
    stroke.width =
        color ? EmuToTwips(std::max(either(&dml::DmlLineProperties::width).value_or(kDefaultLineWidth), 0))
              : 0;
    stroke.style = kDashStyles[static_cast<size_t>(
        either(&dml::DmlLineProperties::presetDash).value_or(dml::PresetDash::solid))];
    stroke.kind = kCompoundKinds[static_cast<size_t>(
        either(&dml::DmlLineProperties::compound).value_or(dml::CompoundLine::single))];
    stroke.start = ArrowheadOf(either(&dml::DmlLineProperties::headEnd));
    stroke.end = ArrowheadOf(either(&dml::DmlLineProperties::tailEnd));
    return stroke;
}

// DrawingML mirrors first and turns then, the model the other way round.
void ConvertTurn(const dml::ShapeTransform& transform, CDrawObject& object) {
    object.m_nRotation =
        dml::NormalDegrees(transform.flipH != transform.flipV ? -transform.rot : transform.rot);
    object.m_bFlipH = transform.flipH;
    object.m_bFlipV = transform.flipV;
    object.m_bUprightBox = true;
}

std::unique_ptr<CPresetShape> CreatePresetShape(const dml::ShapeTreeElementHandler& shape,
                                                const dml::DmlTheme& theme) {
    const int32_t type = shape.spPr.presetType();
    auto preset = std::make_unique<CPresetShape>(hasPresetGeometry(type) ? CPresetShape::Kind{type}
                                                                         : CPresetShape::kRectangle);
    preset->m_bOoxmlAdjusts = true;
    preset->m_AdjustValues = shape.spPr.adjusts().values;
    if (shape.spPr.custGeom) {
        preset->m_nKind = CPresetShape::kFreeform;
        preset->m_Geometry = shape.spPr.custGeom->definition();
    }
    preset->m_Stroke = convertOutline(shape, theme);
    if (!preset->isLine()) preset->m_Fill = ConvertDrawingFill(shape, theme);
    ConvertTurn(shape.getTransform(), *preset);
    preset->rebuildGeometry(shape.getTransform().rect());
    return preset;
}

ImageAttributes ConvertBlip(const dml::DmlBlipFill& blip, const dml::DmlTheme& theme) {
    constexpr double kWhole = 100000;
    const dml::RelativeRect& crop = blip.sourceRect;
    ImageAttributes look;
    look.crop = {crop.left / kWhole, crop.top / kWhole, crop.right / kWhole, crop.bottom / kWhole};
    if (const dml::DmlEffect* luminance = blip.effects.find(Effect::lum)) {
        look.brightness = luminance->brightness;
        look.contrast = luminance->contrast;
    }
    look.greyscale = blip.effects.find(Effect::grayscl) || blip.effects.find(Effect::biLevel);
    if (const dml::DmlEffect* duotone = blip.effects.find(Effect::duotone))
        ConvertDuotone(*duotone, theme.colorScheme.mappedContext(), look);
    return look;
}

}  // namespace kx::docx
