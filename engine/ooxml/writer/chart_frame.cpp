/*
 * Carries the fill, line and shadow of a chart's frame into the XML of the chart's part, in two
 * steps. LookOfChartFrame writes them as children of one spPr element. ChartPartWithLook takes
 * that text as `look` and merges the children into the spPr of the chart's root. Effects whose
 * shadow is unchanged are copied as the part has them, not rebuilt from the frame.
 */
#include "engine/ooxml/writer/chart_frame.h"

#include "engine/common/errors.h"
#include "engine/common/xml/xml_source.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/chart_reader/chart_shadow.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/ooxml/package/chart_lines.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/writer/xml_merge.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/picture_frame.h"

namespace kx {

using namespace drawingml;

// The effects in the chart's part, if the shadow of its frame is still what was read from them.
static std::string UnchangedEffects(const CFrame& frame) {
    const auto* picture = dynamic_cast<const CPictureFrame*>(&frame);
    const auto* source = picture ? dynamic_cast<const OpcChartSource*>(picture->getPictureSource()) : nullptr;
    const CDrawObject* look = frame.getDrawObject();
    // Empty means that there is nothing to copy; LookOfChartFrame then builds the shadow, if there
    // is one, from the frame.
    if (!source || !look || !look->hasShadow()) return {};
    const PackageChart chart = source->chart();
    // The theme and colour map are passed along because a shadow's colour can be a theme colour.
    const auto shadow = chart::ReadChartShadow(chart.package, chart.part,
                                               {chart.surroundings.theme, &chart.surroundings.colorMap});
    if (!shadow || !look->m_Shadow->equals(CShapeAttr(shadow->toShapeShadow()))) return {};
    const std::string space = ReadXmlPart(chart.package, chart.part);
    // Copied into a new string, since the element lies in the local `space`.
    return std::string(XmlSource::RootOf(space).child("spPr").child("effectLst").text);
}

std::string LookOfChartFrame(const CFrame& frame) {
    DmlShapeProps given;
    const std::string effects = UnchangedEffects(frame);
    if (const CDrawObject* look = frame.getDrawObject()) {
        // A picture fill is left out, and the chart then keeps its own fill.
        if (look->m_Fill.isVisible() && look->m_Fill.kind != FillKind::picture)
            given.fill = ToFill(look->m_Fill.toShapeFill());
        if (look->m_Stroke.isVisible()) given.line = look->m_Stroke;
        if (look->hasShadow() && effects.empty())
            given.shadow = DmlOuterShadow::of(look->m_Shadow->toShapeShadow());
    }
    const std::string written =
        ElementText([&](XmlElementNode& parent) { writeShapeProps(parent, "c:spPr", given); });
    return effects.empty() ? written : WithChild({written}, "effectLst", effects);
}

std::string ChartPartWithLook(OpcPackage& package, const std::string& part, const std::string& look) try {
    const std::string chart = ReadChartForCopy(package, part);
    const XmlSource space = XmlSource::RootOf(chart), before = space.child("spPr");
    const std::string_view name = space.qualifiedName();
    // "c:chartSpace" without "chartSpace" leaves "c:", and a root without a prefix leaves nothing.
    // A new spPr must have the same prefix as the root.
    const std::string prefix(name.substr(0, name.size() - space.name().size()));
    const std::vector<XmlSource> given = XmlSource{look}.children();
    const XmlSource effects = before.child("effectLst");
    // An empty look still has work to do if the part has a shadow, which must go when the frame
    // has none. A glow counts as a shadow here.
    const bool hadShadow = effects.child("outerShdw") || effects.child("prstShdw") || effects.child("glow");
    if (given.empty() && !hadShadow) return {};

    std::string properties(before ? before.text : '<' + prefix + "spPr/>");
    // This comes before the merge: a look without a shadow has no effectLst that could replace the
    // old one.
    if (hadShadow) properties = WithChild({properties}, "effectLst", "");
    for (const XmlSource& each : given) properties = WithChild({properties}, each.name(), each.text);
    if (properties == before.text) return {};
    // Only the root element is exchanged, so what stands around it in the part is kept.
    return WithNamespaces(Replaced(chart, space.text, WithChild(space, "spPr", properties)));
} catch (const EngineError&) {
    // The try block spans the whole function, so an EngineError from reading or merging ends here
    // and counts as "nothing changes".
    NoteCaughtError("look of a chart");
    return {};
}

}  // namespace kx
