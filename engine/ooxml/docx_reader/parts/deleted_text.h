// The plain text of an element, with what is deleted in it and the notes that it refers to.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/xml/element_handler.h"

namespace kx::docx {

class DeletedText : public ElementHandler {
public:
    struct NoteReference {
        size_t place;  // in the text
        bool isFootnote;
        int32_t id;
    };

    explicit DeletedText(std::string_view element);

    std::u16string text;  // with a line feed between paragraphs
    std::vector<NoteReference> notes;

private:
    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;
};

}  // namespace kx::docx
