/*
 * Builds the instruction text of hyperlink and page number fields, with a space at either end.
 */
#include "engine/office/doc/writer/instructions.h"

#include "engine/office/doc/writer/writer_state.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/link_place.h"

namespace kx::doc {

namespace {

// Makes an argument that cannot end early: a quotation mark becomes %22, a backslash is doubled
// and control characters are dropped.
std::u16string Quoted(std::u16string_view argument) {
    std::u16string text = u"\"";
    for (char16_t code : argument) {
        if (code == u'"')
            text += u"%22";
        else if (code >= u' ')
            text.append(code == u'\\' ? 2 : 1, code);
    }
    return text + u'"';
}

}  // namespace

std::u16string HyperlinkInstruction(const DocWriterState& state, const CHyperlink& link) {
    if (link.m_nLinkType == LinkType::documentTop) return u" HYPERLINK \\l \"_top\" ";
    const std::optional<std::u16string_view> place = getLinkedPlace(state.document, link);
    // Without a place in the document the target is an address; otherwise \l precedes the
    // bookmark's name in the file.
    if (!place) return u" HYPERLINK " + Quoted(link.m_strTarget.view()) + u' ';
    return u" HYPERLINK \\l " + Quoted(state.bookmarkNames.inFile(*place)) + u' ';
}

std::u16string_view PageInstruction(const CTextChar& cell) {
    if (cell.code == kPageUpperRoman) return u" PAGE \\* ROMAN ";
    return cell.code == kPageLowerRoman ? u" PAGE \\* roman " : u" PAGE ";
}

}  // namespace kx::doc
