/*
 * Reads the style and colour definitions of a diagram and works out the theme references and
 * colours of a single shape. DiagramStyleDef collects the labels by name, and each label passes
 * its children on to a style or to one of four colour lists. Later a caller looks up a label and
 * asks it for the style of a shape by index and count; the label copies its style and lets each
 * list replace the colour of the matching reference.
 */
#include "engine/ooxml/diagram/style.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/common/xml/xml_values.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

using Method = DiagramColorList::Method;

// span needs no entry, as a list starts with it.
constexpr Named<Method> kMethods[] = {{"repeat", Method::repeat}, {"cycle", Method::cycle}};
constexpr Named<DiagramColorList DiagramStyleLabel::*> kLists[] = {
    {"fillClrLst", &DiagramStyleLabel::fillClrLst},
    {"linClrLst", &DiagramStyleLabel::linClrLst},
    {"effectClrLst", &DiagramStyleLabel::effectClrLst},
    {"txFillClrLst", &DiagramStyleLabel::txFillClrLst}};

// The position of a shape's colour between the first and the second of the list, 0 to 1.
double ShareOf(Method method, int32_t index, int32_t count) {
    // Needs a count of at least 2. For 5 shapes span gives 0, 0.25, 0.5, 0.75 and 1. For 4 shapes
    // cycle goes there and back with 0, 0.5, 1 and 0.5.
    index = std::min(index, count - 1);
    if (method == Method::span) return static_cast<double>(index) / (count - 1);
    return 2.0 * std::min(index, count - index) / count;
}

DmlColor Between(const ResolvedColor& from, const ResolvedColor& to, double share) {
    auto hslOf = [](uint32_t color) { return RgbToHsl(RedOf(color), GreenOf(color), BlueOf(color)); };
    const Hsl start = hslOf(from.color), end = hslOf(to.color);
    const RgbFractions rgb =
        HslToRgb({std::lerp(start.hue, end.hue, share), std::lerp(start.saturation, end.saturation, share),
                  std::lerp(start.lightness, end.lightness, share)});
    DmlColor color;
    color.base = ColorOf(rgb);
    // From 0 to 255 into the 100000ths of the transform, rounded up: halfway between 255 and 0 is
    // 50000.
    const double alpha = std::lerp(double{1} * from.alpha, double{1} * to.alpha, share) / 255;
    color.transforms.push_back({DmlColorTransform::Kind::alpha, ToInt(std::ceil(alpha * 100000))});
    return color;
}

}  // namespace

std::optional<DmlColor> DiagramColorList::pickListColor(int32_t index, int32_t count,
                                                        const ColorContext& context) const {
    if (colors.empty()) return std::nullopt;
    index = std::max(index, 0);
    // Only this method uses more than two colours: index 4 in a list of 3 takes the second.
    if (meth == Method::repeat) return colors[static_cast<size_t>(index) % colors.size()];
    // Also keeps a count below 2 away from ShareOf, which would divide by zero for a single shape.
    if (colors.size() < 2 || count < 2 || index == 0) return colors[0];
    const double share = ShareOf(meth, index, count);
    const auto from = colors[0].getColor(context), to = colors[1].getColor(context);
    // The second colour is also the result if either of them cannot be resolved.
    return share < 1 && from && to ? Between(*from, *to, share) : colors[1];
}

void DiagramColorList::startElement(ElementEvent& event) {
    std::optional<DmlColor> color;
    // The colour is put in the list first, so that its child elements change the stored entry.
    if (createDmlColor(event, color)) HandChildrenTo(colors.emplace_back(std::move(*color)), event);
}

ShapeStyleHandler DiagramStyleLabel::styleFor(int32_t index, int32_t count,
                                              const ColorContext& context) const {
    ShapeStyleHandler result = style.value_or(ShapeStyleHandler());
    auto paint = [&](std::optional<StyleMatrixReference>& reference, const DiagramColorList& list) {
        std::optional<DmlColor> color = list.pickListColor(index, count, context);
        // A list adds no reference that the style lacks, and an empty list leaves the reference's
        // own colour.
        if (reference && color) reference->color.color = std::move(color);
    };
    paint(result.fillRef, fillClrLst);
    paint(result.lnRef, linClrLst);
    paint(result.effectRef, effectClrLst);
    paint(result.fontRef, txFillClrLst);
    return result;
}

void DiagramStyleLabel::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // A list is reset before its attribute is read, so a repeated element replaces the earlier
    // colours and method instead of adding to them.
    if (name == "style")
        HandChildrenTo(style.emplace(), event);
    else if (const auto list = ValueOfName(kLists, name))
        AttributeReader(event).update("meth", kMethods, HandChildrenTo(this->** list = {}, event).meth);
    else
        event.skip = true;
}

const DiagramStyleLabel* DiagramStyleDef::findStyleLabel(std::string_view name) const {
    auto label = m_labels.find(name);
    return label == m_labels.end() ? nullptr : &label->second;
}

void DiagramStyleDef::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // The entry is created on first use and shared afterwards, so the theme references and the
    // colours of one name meet in the same label. The two root elements are let through to reach
    // their children.
    if (name == "styleLbl")
        HandChildrenTo(m_labels[std::string(AttributeReader(event).text("name"))], event);
    else if (name != "styleDef" && name != "colorsDef")
        event.skip = true;
}

}  // namespace kx::dml
