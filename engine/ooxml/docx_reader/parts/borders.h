// The borders of paragraphs, pages, tables and cells (ECMA-376 17.3.4).
#pragma once

#include <optional>

#include "engine/common/element_handler.h"
#include "engine/xwp/table/borders.h"

namespace kx {
class AttributeReader;
}

namespace kx::docx {

struct DocxBorder {
    DocxBorder() = default;
    explicit DocxBorder(const AttributeReader& attributes);

    bool isVisible = false;  // else it only takes an inherited border away
    uint8_t dashStyle = 1;
    uint8_t compoundKind = 1;
    uint32_t color = 0;
    int32_t width = 0;  // twips
    int32_t space = 0;  // twips, to the text
};

CBorderLine ConvertBorder(const DocxBorder& border);

// The handler of w:pBdr, w:pgBorders, w:tblBorders and w:tcBorders.
class DocxBorders : public ElementHandler {
public:
    std::optional<DocxBorder> top;
    std::optional<DocxBorder> left;
    std::optional<DocxBorder> bottom;
    std::optional<DocxBorder> right;
    std::optional<DocxBorder> insideH;
    std::optional<DocxBorder> insideV;
    std::optional<DocxBorder> tl2br;
    std::optional<DocxBorder> tr2bl;

    void applyOver(const DocxBorders& source);

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::docx
