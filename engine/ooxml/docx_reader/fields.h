// The fields that are open in a paragraph (ECMA-376 17.16). Only the page's number and the number of pages,
// in a header or footer, live on as fields. All others keep the text that they show, and what a save needs to
// make fields of it again.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/common/xml/xml_values.h"
#include "engine/office/word/file_marks.h"
#include "engine/xwp/text/number_format.h"

namespace kx::docx {

struct PageField {
    bool isCount = false;
    std::optional<NumberFormat> format;  // in place of the section's
};

class OpenFields {
public:
    explicit OpenFields(bool inHeaderFooter) : m_inHeaderFooter(inHeaderFooter) {}

    // `character` is the markup of its first character, if that says more than that a field begins. One that
    // is not kept is only text afterwards.
    void begin(std::string character = {}, bool isKept = true, std::optional<word::FormField> form = {});
    // Of the instruction, or of a result that is not shown.
    void addHiddenText(std::string_view text);
    void separate();
    // Answers what is in place of the field's text. The field may have begun in a paragraph before; only
    // its result can reach so far.
    std::optional<PageField> end();

    bool isEmpty() const { return m_fields.empty(); }
    bool showsResult() const { return !isEmpty() && m_fields.back().showsResult; }
    // What a save needs of the innermost field, whose result begins. Nothing for one that is within another's
    // instruction, which keeps it.
    std::optional<word::FileMark> keptField() const;
    // Of the innermost field; 0 for none.
    int32_t& mark() { return m_fields.back().mark; }
    // Of all fields, from the outermost on.
    std::vector<int32_t> marks() const;

    bool hideText() const;

private:
    struct Field {
        std::string firstCharacter;
        bool isKept = true;
        std::optional<word::FormField> form;
        std::string instruction;
        std::string hiddenResult;
        int32_t mark = 0;  // of word::FileMarks
        bool showsResult = false;
        std::optional<PageField> page;
    };

    bool m_inHeaderFooter;
    std::vector<Field> m_fields;  // the innermost last
};

// The handler of a field's first w:fldChar, which has the data of a form's field (ECMA-376 17.16.17).
class FormField : public ElementHandler {
public:
    // Nothing for any other field.
    const std::optional<word::FormField>& data() const { return m_data; }

    void startElement(ElementEvent& event) override;

private:
    void readText(std::string_view name, const AttributeReader& attributes);

    std::optional<word::FormField> m_data;
};

}  // namespace kx::docx
