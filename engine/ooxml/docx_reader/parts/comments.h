// The comments part (ECMA-376 17.13.4). Formats in the text of a comment are ignored.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>

#include "engine/common/xml/element_handler.h"

namespace kx::docx {

struct DocxComment {
    std::u16string text;  // with a line feed between its paragraphs; never empty
    std::u16string author;
    std::u16string initials;
    std::u16string date;
};

class DocxCommentList : public ElementHandler {
public:
    // Removes and returns a comment; nothing for an unknown id.
    std::optional<DocxComment> take(int32_t id);

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    std::unordered_map<int32_t, DocxComment> m_comments;
    std::u16string* m_current = nullptr;  // the text that is being read
};

}  // namespace kx::docx
