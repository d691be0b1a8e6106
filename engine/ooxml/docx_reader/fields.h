// The fields that are open in a paragraph (ECMA-376 17.16). Only page numbers, and the page count in a header
// or footer, become fields of the model. Of all others, the text is kept, and the data with which a save can
// write them as fields again.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/common/xml/xml_values.h"
#include "engine/office/word/file_marks.h"
#include "engine/office/word/link_target.h"
#include "engine/xwp/text/number_format.h"

namespace kx::docx {

struct PageField {
    bool isCount = false;
    std::optional<NumberFormat> format;  // overrides the section's
};

// A field or link that continues in the next paragraph.
struct ContinuedField {
    int32_t mark;            // an id of word::FileMarks; 0 for a link
    const CHyperlink* link;  // null for any other
};

// The code of a field that goes on over several paragraphs (parts/field_codes.h).
struct OpenFieldCode {
    int32_t mark = 0;          // an id of word::FileMarks; 0 for none
    size_t lastParagraph = 0;  // as DocxFieldCode
    size_t end = 0;
};

class OpenFields {
public:
    explicit OpenFields(bool inHeaderFooter) : m_inHeaderFooter(inHeaderFooter) {}

    // `character` is the markup of its first character. A field with `isKept` false is saved as plain text.
    void begin(std::string character = {}, bool isKept = true, std::optional<word::FormField> form = {});
    // Adds text of the instruction, or of a result that is not shown.
    void addHiddenText(std::string_view text);
    // The same for the text of a run, which is no instruction unless the field has a result or an end.
    void hideRunText(std::string_view text);
    void separate();
    // Returns the field that replaces the text, if there is one. The field may have begun in an earlier
    // paragraph, but then only its result can continue here.
    std::optional<PageField> end();

    // Where the run with the first character of the innermost field begins in the part.
    void noteStart(size_t place) { m_fields.back().start = place; }
    // The same of the outermost field whose code is being read; nothing without one.
    std::optional<size_t> startOfCode() const;
    // That field, and all within it, become one whose result follows and which has this mark; or they go,
    // without a result.
    void skipCode(int32_t mark, bool hasResult);

    bool isEmpty() const { return m_fields.empty(); }
    bool showsResult() const { return !isEmpty() && m_fields.back().showsResult; }
    // To be called at the start of the innermost field's result: the data for saving it. Nothing for a field
    // in another one's instruction, which includes it.
    std::optional<word::FileMark> keptField() const;
    // Where the text of the innermost field leads, if that is a link. Nothing when fields are in its address.
    std::optional<word::LinkTarget> linkTarget() const;
    // The link of the model that this field is, which has no other mark; null for none.
    const CHyperlink*& link() { return m_fields.back().link; }
    // The mark of the innermost field; 0 for none.
    int32_t& mark() { return m_fields.back().mark; }
    // All fields, the outermost first.
    std::vector<ContinuedField> continued() const;

    bool hideText() const;
    // Whether the innermost field is a page number, which never continues in the next paragraph.
    bool isPageNumber() const;
    // What was taken for the instruction of the outermost field, and shows if that has no end.
    std::string takeTextBehindInstruction();

private:
    struct Field {
        std::string firstCharacter;
        size_t start = 0;
        bool isKept = true;
        std::optional<word::FormField> form;
        std::string instruction;
        std::vector<std::string> innerCharacters;  // the first ones of the fields in the instruction
        std::string hiddenResult;
        std::string behindInstruction;  // text of runs at the instruction's end
        int32_t mark = 0;               // an id of word::FileMarks
        bool showsResult = false;
        const CHyperlink* link = nullptr;
        std::optional<PageField> page;
    };

    bool m_inHeaderFooter;
    std::vector<Field> m_fields;  // the innermost last
};

// The handler of a field's first w:fldChar, which has the data of a form field (ECMA-376 17.16.17).
class FormField : public ElementHandler {
public:
    // Nothing for other fields, which may have data of other programs there.
    const std::optional<word::FormField>& data() const { return m_data; }

    void startElement(ElementEvent& event) override;

private:
    void readText(std::string_view name, const AttributeReader& attributes);

    std::optional<word::FormField> m_data;
};

}  // namespace kx::docx
