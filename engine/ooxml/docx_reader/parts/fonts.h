// The fonts that a document lists (the font table part, ECMA-376 17.8.3).
#pragma once

#include <vector>

#include "engine/common/xml/element_handler.h"
#include "engine/xwp/text/font_table.h"

namespace kx::docx {

class DocxFontList : public ElementHandler {
public:
    std::vector<FontRecord> fonts;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::docx
