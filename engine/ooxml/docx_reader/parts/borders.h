// The borders of paragraphs, pages, tables and cells (ECMA-376 17.3.4).
#pragma once

#include "engine/common/xml/element_handler.h"
#include "engine/office/word/borders.h"

namespace kx::docx {

// The handler of w:pBdr, w:pgBorders, w:tblBorders and w:tcBorders.
class DocxBorders : public ElementHandler, public word::Borders {
public:
    void startElement(ElementEvent& event) override;
};

}  // namespace kx::docx
