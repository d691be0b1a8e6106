// A section's properties are at its end, but its first page needs them. So a second parse of the main
// document part runs ahead of the one that builds the text, one section at a time. It also finds the page
// background, which is before the body.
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

    // Nothing behind the last, and behind damage to the part. May yield.
    std::optional<DocxSectionProps> next();
    // Known once the first section is.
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
