// The comments part (ECMA-376 17.13.4). Of a comment only the text is kept.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>

#include "engine/common/element_handler.h"

namespace kx::docx {

class DocxCommentList : public ElementHandler {
public:
    // With a line feed between its paragraphs. Each comment is handed out once; nothing for an unknown id.
    std::optional<std::u16string> takeText(int32_t id);

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    std::unordered_map<int32_t, std::u16string> m_texts;
    std::u16string* m_current = nullptr;
};

}  // namespace kx::docx
