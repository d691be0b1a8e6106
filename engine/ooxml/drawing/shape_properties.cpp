/*
 * Collects the properties of a shape as its elements arrive, and the references of its style to
 * the theme. One handler serves several levels: prstGeom and avLst are entered without another
 * handler, so their guides come back to the same startElement, while outlines, lines and 3-D
 * properties get handlers of their own. Some branches use what earlier elements left behind, so
 * they rely on the order of the elements in the file. Adjust values are stored as they come and
 * get their positions only when adjusts() is called.
 */
#include "engine/ooxml/drawing/shape_properties.h"

#include "engine/common/numbers.h"
#include "engine/ooxml/drawing/custom_geometry.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/shape/geometry/shape_geometry.h"
#include "engine/shape/preset/preset_names.h"

namespace kx::dml {

int32_t ShapePropertiesHandler::setPresetGeometry(std::string_view name) {
    return presetGeometry.emplace(presetTypeFromName(name));
}

int32_t ShapePropertiesHandler::presetType() const { return presetGeometry.value_or(kNoPreset); }

// A numbered name chooses the place, and any other takes the one after the last. With "adj2"
// followed by an unnumbered name, the values go to places 1 and 2, counted from 0. Values beyond
// the end are dropped.
ShapeAdjusts ShapePropertiesHandler::adjusts() const {
    ShapeAdjusts result{.inDrawingUnits = true};
    size_t place = 0;
    for (const AdjustValue& adjust : adjustValues) {
        const int32_t number = adjust.name.starts_with("adj") ? ParseDecimal(adjust.name) : 0;
        if (number > 0) place = static_cast<size_t>(number - 1);
        if (place < result.values.size()) result.values[place++] = adjust.value;
    }
    return result;
}

void ShapePropertiesHandler::applyGeometry(ShapeGeometry& geometry) const {
    geometry.setDrawingUnits(true);
    if (custGeom) geometry.setCustom(custGeom->definition());
    const ShapeAdjusts given = adjusts();
    // Places without a value are left alone, so the geometry isn't given a 0 that the file doesn't
    // contain.
    for (size_t i = 0; i < given.values.size(); ++i)
        if (given.values[i]) geometry.setAdjust(i, *given.values[i]);
}

void ShapePropertiesHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "xfrm") {
        transform.read(event);
    } else if (name == "prstGeom") {
        if (std::optional<std::string_view> preset = attributes.find("prst")) {
            setPresetGeometry(*preset);
            // It rises from the left, as the mirror image of a line that runs back. Its text stays upright,
            // which it would not do upside down.
            isMirroredLine = *preset == "lineInv";
            // Toggles what xfrm has set, so xfrm must come first, as it does in the schema. A
            // "lineInv" that is already flipped ends up unflipped.
            transform.flipH ^= isMirroredLine;
        }
    } else if (name == "gd") {
        adjustValues.push_back({std::string(attributes.text("name")), ParseDecimal(attributes.text("fmla"))});
    } else if (name == "custGeom") {
        custGeom = std::make_shared<PathListHandler>();
        // The outline's handler gets the guides inside, so they don't mix with the adjust values
        // of a preset.
        HandChildrenTo(*custGeom, event);
    } else if (name == "grpFill") {
        fill = groupFill;
        // Without a group fill there is nothing to refer to, and the shape counts as unfilled.
        noFill = !fill;
    } else if (std::shared_ptr<DmlFill> given = createDmlFill(event)) {
        fill = std::move(given);
    } else if (name == "noFill") {
        noFill = true;
    } else if (name == "ln" && !line) {
        line = createDmlLineProperties(event);
        // Relies on prstGeom coming before ln; otherwise the flag would still be false here.
        line->runsBack = isMirroredLine;
        HandChildrenTo(*line, event);
    } else if (DmlEffectContainer::isListElement(name)) {
        (effects ? *effects : effects.emplace()).startElement(event);
    } else if (name == "scene3d") {
        HandChildrenTo(scene3d.emplace(), event);
    } else if (name == "sp3d") {
        // Unlike scene3d, this one is built from the event, as it has attributes of its own.
        HandChildrenTo(sp3d.emplace(event), event);
    } else if (name != "avLst" && !FollowFallback(event)) {
        event.skip = true;
    }
}

void ReadStyleReference(ElementEvent& event, std::optional<StyleMatrixReference>& reference) {
    const AttributeReader attributes(event);
    reference.emplace();
    // An idx of "2" sets idx to 2 and leaves fontIdx empty; "minor" is no number, so it goes to
    // fontIdx and idx stays 0.
    if (std::optional<int32_t> index = attributes.number("idx", 0))
        reference->idx = *index;
    else
        reference->fontIdx = attributes.text("idx");
    HandChildrenTo(reference->color, event);
}

void ShapeStyleHandler::startElement(ElementEvent& event) {
    constexpr Named<std::optional<StyleMatrixReference> ShapeStyleHandler::*> kReferences[] = {
        {"lnRef", &ShapeStyleHandler::lnRef},
        {"fillRef", &ShapeStyleHandler::fillRef},
        {"effectRef", &ShapeStyleHandler::effectRef},
        {"fontRef", &ShapeStyleHandler::fontRef}};
    // The lookup yields an optional pointer to a member: the inner star unwraps it, and "->*"
    // picks the field.
    if (const auto reference = ValueOfName(kReferences, XmlLocalName(event.name)))
        ReadStyleReference(event, this->*(*reference));
    else
        event.skip = true;
}

}  // namespace kx::dml
