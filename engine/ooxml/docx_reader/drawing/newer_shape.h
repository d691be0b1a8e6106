// A shape that a file has twice: in a newer vocabulary (mc:Choice), and as the VML that is read. Some programs
// leave the looks of a text box out of the VML; they are taken from here.
#pragma once

#include <optional>

#include "engine/ooxml/drawing/shape_tree.h"
#include "engine/ooxml/vml/shape.h"

namespace kx {
class CDrawObject;
}

namespace kx::docx {

// Gets the children of the mc:Choice.
class NewerShape : public ElementHandler {
public:
    // Gives `object` the outline and the fill of which its VML says nothing.
    void completeLooks(const vml::Shape& vml, const dml::DmlTheme& theme, CDrawObject& object) const;

    void startElement(ElementEvent& event) override;

private:
    std::optional<dml::ShapeHandler> m_shape;
};

}  // namespace kx::docx
