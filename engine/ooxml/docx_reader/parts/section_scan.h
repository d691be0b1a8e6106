// A section's properties are stored at its end, but are needed for its first page. So the main document part
// is parsed a second time, one section ahead of the parser that builds the text. This also finds the page
// background, which precedes the body.
#pragma once

#include <memory>
#include <optional>

#include "engine/ooxml/docx_reader/parts/section_props.h"
#include "engine/ooxml/vml/shape.h"

namespace kx {
class OpcPackage;
}

namespace kx::docx {

struct DocxBackground {
    std::optional<uint32_t> color;      // 0x00BBGGRR
    std::unique_ptr<vml::Shape> shape;  // of a gradient, pattern or picture
};

class DocxSectionScan : public ElementHandler {
public:
    // Throws DamagedData for a package without a main document part.
    explicit DocxSectionScan(OpcPackage& package);
    ~DocxSectionScan() override;

    // Nothing after the last section, and after damage. May yield.
    std::optional<DocxSectionProps> next();
    // Available after the first call of next().
    const DocxBackground& background() const { return m_background; }

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void startBlock(std::string_view name, ElementEvent& event);
    void startSection(ElementEvent& event);

    std::unique_ptr<SaxReaderContext> m_parse;
    std::optional<DocxSectionProps> m_section;
    vml::ShapeTypes m_shapeTypes;
    vml::Context m_vml{m_shapeTypes};
    DocxBackground m_background;
};

}  // namespace kx::docx
