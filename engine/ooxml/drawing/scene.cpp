/*
 * Reads the camera, light rig, bevels, extrusion and material of a shape and keeps each preset as
 * a number. Cameras, light rigs and bevels are numbered by their place in the tables below, so a
 * reordered table changes the meaning of stored numbers. Scene3D gathers all its values from child
 * elements; Shape3D takes extrusion and material from its own element when it is constructed, and
 * the bevels from its children.
 */
#include "engine/ooxml/drawing/scene.h"

#include "engine/ooxml/drawing/measures.h"

namespace kx::dml {

namespace {

// clang-format off
constexpr std::string_view kCameras[] = {
    "isometricBottomDown", "isometricBottomUp", "isometricLeftDown", "isometricLeftUp",
    "isometricOffAxis1Left", "isometricOffAxis1Right", "isometricOffAxis1Top", "isometricOffAxis2Left",
    "isometricOffAxis2Right", "isometricOffAxis2Top", "isometricOffAxis3Bottom", "isometricOffAxis3Left",
    "isometricOffAxis3Right", "isometricOffAxis4Bottom", "isometricOffAxis4Left", "isometricOffAxis4Right",
    "isometricRightDown", "isometricRightUp", "isometricTopDown", "isometricTopUp", "legacyObliqueBottom",
    "legacyObliqueBottomLeft", "legacyObliqueBottomRight", "legacyObliqueFront", "legacyObliqueLeft",
    "legacyObliqueRight", "legacyObliqueTop", "legacyObliqueTopLeft", "legacyObliqueTopRight",
    "legacyPerspectiveBottom", "legacyPerspectiveBottomLeft", "legacyPerspectiveBottomRight",
    "legacyPerspectiveFront", "legacyPerspectiveLeft", "legacyPerspectiveRight", "legacyPerspectiveTop",
    "legacyPerspectiveTopLeft", "legacyPerspectiveTopRight", "obliqueBottom", "obliqueBottomLeft",
    "obliqueBottomRight", "obliqueLeft", "obliqueRight", "obliqueTop", "obliqueTopLeft", "obliqueTopRight",
    "orthographicFront", "perspectiveAbove", "perspectiveAboveLeftFacing", "perspectiveAboveRightFacing",
    "perspectiveBelow", "perspectiveContrastingLeftFacing", "perspectiveContrastingRightFacing",
    "perspectiveFront", "perspectiveHeroicExtremeLeftFacing", "perspectiveHeroicExtremeRightFacing",
    "perspectiveHeroicLeftFacing", "perspectiveHeroicRightFacing", "perspectiveLeft", "perspectiveRelaxed",
    "perspectiveRelaxedModerately", "perspectiveRight"};
// The place gives the number here too: "balanced" is 1 and "twoPt" is 27.
constexpr std::string_view kLightRigs[] = {
    "balanced", "brightRoom", "chilly", "contrasting", "flat", "flood", "freezing", "glow", "harsh",
    "legacyFlat1", "legacyFlat2", "legacyFlat3", "legacyFlat4", "legacyHarsh1", "legacyHarsh2",
    "legacyHarsh3", "legacyHarsh4", "legacyNormal1", "legacyNormal2", "legacyNormal3", "legacyNormal4",
    "morning", "soft", "sunrise", "sunset", "threePt", "twoPt"};
constexpr std::string_view kBevels[] = {
    "angle", "artDeco", "circle", "convex", "coolSlant", "cross", "divot", "hardEdge", "relaxedInset",
    "riblet", "slope", "softRound"};
constexpr Named<int32_t> kMaterials[] = {
    {"clear", 1}, {"dkEdge", 1}, {"flat", 2}, {"legacyMatte", 3}, {"legacyMetal", 5}, {"legacyPlastic", 6},
    {"legacyWireframe", 7}, {"matte", 8}, {"metal", 9}, {"plastic", 10}, {"powder", 11}, {"softEdge", 12},
    {"softmetal", 13}, {"translucentPowder", 14}, {"warmMatte", 15}};
// clang-format on

Shape3D::Bevel ReadBevel(const AttributeReader& attributes) {
    // The values fill Bevel by position, so their order has to stay that of its members: w, h,
    // prst.
    return {ReadEmu(attributes, "w").value_or(0), ReadEmu(attributes, "h").value_or(0),
            NumberOfName<int32_t>(kBevels, attributes.text("prst")).value_or(0)};
}

}  // namespace

// Turns the number back into the name: 1 gives kCameras[0], "isometricBottomDown". The test keeps
// 0 from reading before the table. The upper end isn't checked, so code that sets the camera must
// keep within the table.
std::string_view Scene3D::cameraName() const { return camera > 0 ? kCameras[camera - 1] : ""; }

// Takes the number from the table instead of repeating it here. A material of 0 matches no entry,
// so a shape without one is not a wireframe.
bool Shape3D::isWireframe() const { return material == ValueOfName(kMaterials, "legacyWireframe"); }

void Scene3D::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    // Only the camera is entered, so that its "rot" child arrives here as well. A light rig can
    // have a "rot" too; skipping its children keeps that from replacing the camera's.
    event.skip = name != "camera";
    if (name == "camera")
        camera = NumberOfName<int32_t>(kCameras, attributes.text("prst")).value_or(0);
    else if (name == "lightRig")
        lightRig = NumberOfName<int32_t>(kLightRigs, attributes.text("rig")).value_or(0);
    else if (name == "rot")
        rotation = {attributes.number("lat").value_or(0), attributes.number("lon").value_or(0),
                    attributes.number("rev").value_or(0)};
}

// These attributes have to be read here, since startElement sees only the children of the element.
Shape3D::Shape3D(const ElementEvent& event) {
    const AttributeReader attributes(event);
    extrusionH = ReadEmu(attributes, "extrusionH");
    attributes.update("prstMaterial", kMaterials, material);
}

void Shape3D::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // Nothing is entered, because a bevel is read from its attributes alone.
    event.skip = true;
    if (name == "bevelT") bevelTop = ReadBevel(AttributeReader(event));
    if (name == "bevelB") bevelBottom = ReadBevel(AttributeReader(event));
}

}  // namespace kx::dml
