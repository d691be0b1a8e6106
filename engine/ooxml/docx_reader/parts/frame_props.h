// The frame that a paragraph stands in (w:framePr, ECMA-376 17.3.1.11). Paragraphs that follow each other
// share one while their records are equal.
#pragma once

#include "engine/ooxml/docx_reader/parts/placement.h"

namespace kx {
class AttributeReader;
}

namespace kx::docx {

struct DocxFrameProps {
    enum class Wrap : uint8_t { none, around, notBeside };

    explicit DocxFrameProps(const AttributeReader& attributes);

    Placement placement;
    int32_t width = 0;  // twips; 0 for that of the text
    int32_t height = 0;
    bool hasExactHeight = false;
    int32_t hSpace = 0;
    int32_t vSpace = 0;
    Wrap wrap = Wrap::around;
    bool isInline = false;  // the paragraph stays in the text after all
    bool isDropCap = false;

    friend bool operator==(const DocxFrameProps&, const DocxFrameProps&) = default;
};

}  // namespace kx::docx
