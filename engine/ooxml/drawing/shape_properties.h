// The visual properties of a DrawingML shape (spPr, ECMA-376 20.1.2.2.35), and its style, which refers to the
// theme for missing ones (20.1.2.2.37).
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/drawing/line.h"
#include "engine/ooxml/drawing/scene.h"
#include "engine/ooxml/drawing/transform.h"

namespace kx {
class ShapeGeometry;
struct ShapeAdjusts;
}  // namespace kx

namespace kx::dml {

class PathListHandler;

struct AdjustValue {
    std::string name;
    int32_t value = 0;
};

// Also the handler of grpSpPr, of a slide's bgPr, and of the spPr of chart elements.
class ShapePropertiesHandler : public ElementHandler {
public:
    ShapeTransform transform;
    std::optional<int32_t> presetGeometry;  // a shape type (shape/preset/preset_names.h)
    bool isMirroredLine = false;            // the preset
    std::vector<AdjustValue> adjustValues;  // of the preset
    std::shared_ptr<PathListHandler> custGeom;
    std::shared_ptr<DmlFill> fill;
    bool noFill = false;
    std::shared_ptr<DmlFill> groupFill;  // of the enclosing group, which "grpFill" refers to
    std::optional<DmlLineProperties> line;
    std::optional<DmlEffectContainer> effects;
    std::optional<Scene3D> scene3d;
    std::optional<Shape3D> sp3d;
    int32_t textRot = 0;  // degrees; only the shapes of diagrams have one

    // Returns the type; a rectangle for an unknown name.
    int32_t setPresetGeometry(std::string_view name);
    // kNoPreset without one.
    int32_t presetType() const;
    // The positions are given by the names: "adj2" is the second value, even if it is the only one.
    ShapeAdjusts adjusts() const;
    // Sets the adjust values, or the custom outline.
    void applyGeometry(ShapeGeometry& geometry) const;

    void startElement(ElementEvent& event) override;
};

// The colour replaces "phClr" in the theme's style.
struct StyleMatrixReference {
    int32_t idx = 0;      // for DmlTheme::fillStyle and its like; 0 for no style
    std::string fontIdx;  // of a font reference: "major", "minor" or "none"
    DmlColorHolder color;
};

class ShapeStyleHandler : public ElementHandler {
public:
    std::optional<StyleMatrixReference> lnRef;
    std::optional<StyleMatrixReference> fillRef;
    std::optional<StyleMatrixReference> effectRef;
    std::optional<StyleMatrixReference> fontRef;

    void startElement(ElementEvent& event) override;
};

// For lnRef, fillRef, bgRef and similar elements; the colour gets the element's children.
void ReadStyleReference(ElementEvent& event, std::optional<StyleMatrixReference>& reference);

}  // namespace kx::dml
