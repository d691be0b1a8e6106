// The fields that are open at a place of the text. Of most only the result is shown, as text. A page number
// lives on as such, and a hyperlink in the document's list.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/office/doc/reader/doc_file.h"
#include "engine/office/word/form_field.h"
#include "engine/office/word/links.h"
#include "engine/xwp/text/number_format.h"

namespace kx::doc {

struct LinkTarget {
    LinkType type;
    std::u16string address;

    std::unique_ptr<CHyperlink> createHyperlink() const { return word::MakeLink(type, RefString(address)); }
};

// From the instruction of a HYPERLINK or INCLUDEPICTURE field. Nothing without an address.
std::optional<LinkTarget> ParseLinkTarget(std::u16string_view instruction);
// By the switch of a PAGE field; nothing without one.
std::optional<NumberFormat> PageNumberFormat(std::u16string_view instruction);
// What is shown of an EQ field that puts characters over each other, such as a reading over a text; empty for
// other equations.
std::u16string EquationText(std::u16string_view instruction);
// What can be read of a range: no instructions and no special characters. Paragraphs end with a line feed.
std::u16string PlainTextOf(const DocFile& file, CpRange range);

class FieldStack {
public:
    struct Open : FieldRecord {
        Cp shownFrom;
        std::optional<LinkTarget> link;
        int32_t fileMark = 0;   // of word::FileMarks, once its result has begun
        bool hasShape = false;  // of a SHAPE field: its drawing was met
        bool isPageNumber = false;
        std::optional<word::FormField> form;
        uint32_t fcForm = 0;
    };

    // A mark that the file does not list begins no field. The number of all pages is alive only beside the
    // text, as that of the page is everywhere.
    void beginField(const DocFile& file, Cp cp, bool inHeaderFooter);
    // The field that ends here, if any.
    std::optional<Open> endField(Cp cp);

    // Whether the character at this place belongs to an instruction, or to a result that is not shown.
    bool hides(Cp cp) const;
    // Up to where that holds at least.
    Cp nextChange(Cp cp) const;
    // The innermost one when a save needs its instruction to have it again, and it has no mark yet. Null for
    // none.
    Open* findKept();
    // The innermost of a type; null for none.
    Open* find(FieldCode type);
    // Where the text leads. Null for none, and in a table of contents.
    const LinkTarget* link() const;

private:
    std::vector<Open> m_open;
};

}  // namespace kx::doc
