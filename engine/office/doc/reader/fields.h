// The fields that are open at a position of the text. Of most fields only the result is kept, as text. Page
// numbers and hyperlinks become fields of the model.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/office/doc/reader/doc_file.h"
#include "engine/office/word/form_field.h"
#include "engine/office/word/link_target.h"
#include "engine/xwp/text/number_format.h"

namespace kx::doc {

using word::LinkTarget;
using word::ParseLinkTarget;

// From the switch of a PAGE field; nothing without one.
std::optional<NumberFormat> PageNumberFormat(std::u16string_view instruction);
// The text of an EQ field that places characters above each other, such as a phonetic guide; empty for other
// equations.
std::u16string EquationText(std::u16string_view instruction);
// The plain text of a range, without field instructions and special characters. Paragraphs end with a line
// feed.
std::u16string PlainTextOf(const DocFile& file, CpRange range);

class FieldStack {
public:
    struct Open : FieldRecord {
        Cp shownFrom;
        std::optional<LinkTarget> link;
        int32_t fileMark = 0;   // an id of word::FileMarks, set when its result begins
        bool hasShape = false;  // for a SHAPE field: its drawing has been read
        bool isPageNumber = false;
        std::optional<word::FormField> form;
        uint32_t fcForm = 0;
    };

    // Ignores a mark without an entry in the file's list of fields. A page count becomes a field of the model
    // only in headers and footers; a page number does everywhere.
    void beginField(const DocFile& file, Cp cp, bool inHeaderFooter);
    // The field that ends here, if any.
    std::optional<Open> endField(Cp cp);

    // Whether the character at this position belongs to an instruction, or to a result that is not shown.
    bool hides(Cp cp) const;
    // The next position at which hides() may change.
    Cp nextChange(Cp cp) const;
    // The innermost field, if it has to be marked in the text so that it can be saved again, and has no mark
    // yet; null otherwise.
    Open* findKept();
    // The innermost field of this type; null for none.
    Open* find(FieldCode type);
    // The target of the link around the text. Null for none, and for an entry of a table of contents.
    const LinkTarget* link() const;

private:
    std::vector<Open> m_open;
};

}  // namespace kx::doc
