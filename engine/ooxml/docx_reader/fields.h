// The fields that are open in a paragraph (ECMA-376 17.16). Only the page's number and the number of pages,
// in a header or footer, live on as fields. All others keep the text that they show.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/common/xml/element_handler.h"
#include "engine/xwp/text/number_format.h"

namespace kx::docx {

struct PageField {
    bool isCount = false;
    std::optional<NumberFormat> format;  // in place of the section's
};

class OpenFields {
public:
    explicit OpenFields(bool inHeaderFooter) : m_inHeaderFooter(inHeaderFooter) {}

    void begin() { m_fields.emplace_back(); }
    void addInstruction(std::string_view text);
    void separate();
    // Answers what stands in place of the field's text. The field may have begun in a paragraph before; only
    // its result can reach so far.
    std::optional<PageField> end();

    bool hideText() const;

private:
    struct Field {
        std::string instruction;
        bool showsResult = false;
        std::optional<PageField> page;
    };

    bool m_inHeaderFooter;
    std::vector<Field> m_fields;  // the innermost last
};

// The handler of a field's first w:fldChar. A check box or a drop-down list has no result: what was chosen
// stands in its w:ffData (ECMA-376 17.16.17).
class FormField : public ElementHandler {
public:
    // Empty for any other field.
    std::u16string shownText() const;

    void startElement(ElementEvent& event) override;

private:
    bool m_isCheckBox = false;
    std::optional<int32_t> m_default;
    std::optional<int32_t> m_chosen;
    std::vector<std::u16string> m_entries;
};

}  // namespace kx::docx
