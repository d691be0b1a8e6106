/*
 * Translates the look of a DrawingML shape into the model's fill, stroke, shadow and turn. Each
 * property is resolved from the shape itself together with the matching reference of its theme
 * style, in the colours of the theme. CreatePresetShape puts the results together into one drawing
 * object, while pictures and groups use single conversions. Fills go through FindDrawingFill, so
 * the colour of the text is judged by the same fill that is drawn.
 */
#include "engine/ooxml/docx_reader/drawing/drawing_attributes.h"

#include "engine/image/bitmap/rgb.h"
#include "engine/ooxml/docx_reader/parts/shading.h"
#include "engine/ooxml/drawing/custom_geometry.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/drawing/resolved_look.h"
#include "engine/xwp/drawing/preset_shape.h"

namespace kx::docx {

namespace {

using dml::DmlGradientFill;
using dml::ResolvedColor;

dml::ThemeContext ContextOf(const dml::DmlTheme& theme) { return {theme, &theme.colorScheme.map}; }

// The pointer leads into the shape and is valid as long as its style is. Null means that there is
// no style, or that the style has no reference of this kind.
const dml::StyleMatrixReference* ReferenceOf(
    const dml::ShapeTreeElementHandler& shape,
    std::optional<dml::StyleMatrixReference> dml::ShapeStyleHandler::*kind) {
    return shape.style && (*shape.style).*kind ? &*((*shape.style).*kind) : nullptr;
}

// In the model's numbers (CFillAttr::gradientStyle).
int32_t GradientStyleOf(const DmlGradientFill& gradient) {
    if (const std::optional<RingCentre> centre = dml::RingCentreOf(gradient)) return RingStyleOf(*centre);
    constexpr int32_t kDownward = 2, kFromCentre = 25;
    if (gradient.path == DmlGradientFill::Path::linear) {
        // One entry for each eighth of a turn. Adding 20 before the division makes each sector
        // reach from 20 degrees before its direction to 24 after it: 24 gives entry 0, 25 gives
        // entry 1, and 340 comes round to entry 0. An angle of 90 gives entry 2, the downward
        // style. The angle must not be negative, or the index would be.
        constexpr int32_t kByDirection[] = {0, 8, 2, 11, 1, 9, 3, 10};
        return kByDirection[(dml::NormalDegrees(gradient.angle.value_or(0)) + 20) / 45 % 8];
    }
    struct Focus {
        dml::RelativeRect rect;
        int32_t ofRectangle;
        int32_t ofShape;
    };
    // The focus decides the style, with one number for rectangular paths and another for the rest:
    // {0, 0, 100, 100} gives 8 for a rectangle and 16 otherwise. A focus that is not listed falls
    // back to the downward style.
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

}  // namespace

dml::ResolvedFill FindDrawingFill(const dml::ShapeTreeElementHandler& shape, const dml::DmlTheme& theme) {
    // An explicit "no fill" has to be asked for first, or the fill of the theme style would show
    // instead.
    if (shape.spPr.noFill) return {};
    return dml::ResolveFill(shape.spPr.fill.get(), ReferenceOf(shape, &dml::ShapeStyleHandler::fillRef),
                            ContextOf(theme));
}

CFillAttr ConvertDrawingFill(const dml::ShapeTreeElementHandler& shape, const dml::DmlTheme& theme) {
    const dml::ResolvedFill resolved = FindDrawingFill(shape, theme);
    const std::optional<ResolvedColor> color = resolved.firstColor();
    // Has to stay in front of the code that looks into resolved.fill. The result is then a default
    // CFillAttr.
    if (!color) return {};
    ColorStops stops = resolved.stops();

    // Starts as a solid fill, and stays one for a gradient with a single stop or a pattern without
    // a known preset.
    CFillAttr attr{.kind = FillKind::solid, .color = color->color, .opacity = color->alpha};
    if (const auto* gradient = resolved.fill->as<DmlGradientFill>(); gradient && stops.size() > 1) {
        attr.kind = FillKind::gradient;
        attr.gradientStyle = GradientStyleOf(*gradient);
        attr.color = stops.front().color;
        attr.backColor = stops.back().color;
        // Taken before the stops are moved into the result below. The list is kept only if there
        // is more to it than the two end colours, which color and backColor already hold.
        attr.opacity = dml::takeCommonOpacity(stops);
        if (!dml::areEndsAlone(stops)) attr.stops = std::move(stops);
        attr.turns = gradient->rotateWithShape;
    } else if (const auto* pattern = resolved.fill->as<dml::DmlPatternFill>(); pattern && pattern->pattern) {
        attr.kind = FillKind::pattern;
        attr.pattern = *pattern->pattern;
        attr.backColor = pattern->getSecondColor(resolved.colors).value_or(ResolvedColor{kWhite}).color;
    }
    return attr;
}

bool TakesLightText(const dml::ShapeTreeElementHandler& shape, const dml::DmlTheme& theme) {
    const CFillAttr fill = ConvertDrawingFill(shape, theme);
    // A shape that shows no fill cannot make its text light, even if its style asks for white.
    if (!fill.isVisible()) return false;
    const std::optional<ResolvedColor> text =
        shape.style && shape.style->fontRef
            ? shape.style->fontRef->color.getColor(theme.colorScheme.mappedContext())
            : std::nullopt;
    // For a gradient, fill.color is the first stop, so that colour alone decides whether the fill
    // is dark.
    return DocxIsDarkColor(fill.color) || (text && text->color == kWhite);
}

CStrokeAttr convertOutline(const dml::ShapeTreeElementHandler& shape, const dml::DmlTheme& theme) {
    const dml::StyleMatrixReference* reference = ReferenceOf(shape, &dml::ShapeStyleHandler::lnRef);
    const ShapeLineFormat line =
        dml::ResolveLine(dml::OrNull(shape.spPr.line), reference, ContextOf(theme)).toShapeLine();
    CStrokeAttr stroke;
    // Assigns only the base part; what CStrokeAttr adds to it keeps its defaults.
    static_cast<ShapeLineFormat&>(stroke) = line;
    return stroke;
}

std::optional<CShapeAttr> ConvertDrawingShadow(const dml::ShapeTreeElementHandler& shape,
                                               const dml::DmlTheme& theme) {
    const std::optional<dml::ResolvedShadow> shadow =
        dml::ResolveShadow(dml::OrNull(shape.spPr.effects),
                           ReferenceOf(shape, &dml::ShapeStyleHandler::effectRef), ContextOf(theme));
    return shadow ? std::optional<CShapeAttr>(shadow->toShapeShadow()) : std::nullopt;
}

// DrawingML applies flips before the rotation, the model after it.
void ConvertTurn(const dml::ShapeTransform& transform, CDrawObject& object) {
    // A single flip mirrors the direction of the turn, so 30 degrees with flipH becomes minus 30.
    // Two flips cancel out in this respect, and 30 stays 30.
    object.m_nRotation =
        dml::NormalDegrees(transform.flipH != transform.flipV ? -transform.rot : transform.rot);
    object.m_bFlipH = transform.flipH;
    object.m_bFlipV = transform.flipV;
    object.m_bUprightBox = true;
}

std::unique_ptr<CPresetShape> CreatePresetShape(const dml::ShapeTreeElementHandler& shape,
                                                const dml::DmlTheme& theme) {
    const int32_t type = shape.spPr.presetType();
    // A preset without a known geometry is drawn as a rectangle.
    auto preset = std::make_unique<CPresetShape>(hasPresetGeometry(type) ? CPresetShape::Kind{type}
                                                                         : CPresetShape::kRectangle);
    preset->m_bOoxmlAdjusts = true;
    preset->m_AdjustValues = shape.spPr.adjusts().values;
    // The shape's own geometry overrides the preset chosen above.
    if (shape.spPr.custGeom) {
        preset->m_nKind = CPresetShape::kFreeform;
        preset->m_Geometry = shape.spPr.custGeom->definition();
    }
    preset->m_Stroke = convertOutline(shape, theme);
    if (!preset->isLine()) preset->m_Fill = ConvertDrawingFill(shape, theme);
    preset->m_Shadow = ConvertDrawingShadow(shape, theme);
    ConvertTurn(shape.getTransform(), *preset);
    // Comes last, when the kind, the adjustments and the turn are set.
    preset->rebuildGeometry(shape.getTransform().rect());
    return preset;
}

ImageAttributes ConvertBlip(const dml::DmlBlipFill& blip, const dml::DmlTheme& theme) {
    return dml::PictureAttributesOf(blip, theme.colorScheme.mappedContext());
}

}  // namespace kx::docx
