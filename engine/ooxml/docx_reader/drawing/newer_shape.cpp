/*
 * Reads the shape from the newer form of a drawing, and lends its looks to an object that was read
 * from VML. Parsing goes down through the wrapper elements to the wsp and skips the rest, so
 * completeLooks has something to give only after the elements have been read.
 */
#include "engine/ooxml/docx_reader/drawing/newer_shape.h"

#include <algorithm>

#include "engine/ooxml/docx_reader/drawing/drawing_attributes.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/xwp/drawing/preset_shape.h"

namespace kx::docx {

namespace {

constexpr std::string_view kAroundShape[] = {"drawing", "inline", "anchor", "graphic", "graphicData"};

}  // namespace

void NewerShape::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "wsp")
        HandChildrenTo(m_shape.emplace(), event);
    else
        event.skip = std::ranges::find(kAroundShape, name) == std::end(kAroundShape);
}

void NewerShape::completeLooks(const vml::Shape& vml, const dml::DmlTheme& theme,
                               CDrawObject& object) const {
    if (!m_shape) return;
    const std::unique_ptr<CPresetShape> looks = CreatePresetShape(*m_shape, theme);
    // Outline and fill are decided apart: a VML shape that states only its fill keeps it and still
    // gets the outline.
    if (!vml.stroke.isGiven()) object.m_Stroke = looks->m_Stroke;
    if (!vml.fill.isGiven()) object.m_Fill = looks->m_Fill;
}

}  // namespace kx::docx
