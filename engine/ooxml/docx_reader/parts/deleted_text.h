// The text of a tracked deletion, with the notes and comments in it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/xml/element_handler.h"
#include "engine/ooxml/docx_reader/parts/run_props.h"

namespace kx::docx {

class DeletedText : public ElementHandler {
public:
    struct Piece {
        DocxRunProps look;
        std::u16string text;  // with a line feed between paragraphs
        std::optional<int32_t> footnote;
        std::optional<int32_t> endnote;
        std::optional<int32_t> commentStart;
        std::optional<int32_t> commentEnd;
    };

    explicit DeletedText(std::string_view element);

    std::vector<Piece> pieces;

private:
    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

    DocxRunProps m_look;
};

}  // namespace kx::docx
