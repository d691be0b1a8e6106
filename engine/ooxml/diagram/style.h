// The styles of a diagram's shapes (ECMA-376 21.4.4 and 21.4.5). Each shape has a label, "node1" or
// "sibTrans2D1"; the quick style has the theme references for each label, the colour definition its colours.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/drawing/shape_properties.h"

namespace kx::dml {

// The colours for the shapes with the same label.
class DiagramColorList : public ElementHandler {
public:
    enum class Method : uint8_t { repeat, cycle, span };

    std::vector<DmlColor> colors;
    Method meth = Method::span;

    // For the shape at `index` among `count`. Nothing for an empty list.
    std::optional<DmlColor> pickListColor(int32_t index, int32_t count, const ColorContext& context) const;

    void startElement(ElementEvent& event) override;
};

class DiagramStyleLabel : public ElementHandler {
public:
    std::optional<ShapeStyleHandler> style;
    DiagramColorList fillClrLst;
    DiagramColorList linClrLst;
    DiagramColorList effectClrLst;
    DiagramColorList txFillClrLst;

    // The style with the colours for the shape at `index` among `count`.
    ShapeStyleHandler styleFor(int32_t index, int32_t count, const ColorContext& context) const;

    void startElement(ElementEvent& event) override;
};

// The handler of both parts.
class DiagramStyleDef : public ElementHandler {
public:
    // Null without one.
    const DiagramStyleLabel* findStyleLabel(std::string_view name) const;

    void startElement(ElementEvent& event) override;

private:
    std::map<std::string, DiagramStyleLabel, std::less<>> m_labels;
};

}  // namespace kx::dml
