#include "engine/office/doc/writer/instructions.h"

#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/link_place.h"

namespace kx::doc {

namespace {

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

std::u16string HyperlinkInstruction(const CWpDocument& document, const CHyperlink& link) {
    if (link.m_nLinkType == LinkType::documentTop) return u" HYPERLINK \\l \"_top\" ";
    const std::optional<std::u16string_view> place = getLinkedPlace(document, link);
    return (place ? u" HYPERLINK \\l " : u" HYPERLINK ") + Quoted(place.value_or(link.m_strTarget.view())) +
           u' ';
}

std::u16string_view PageInstruction(const CTextChar& cell) {
    if (cell.code == kPageUpperRoman) return u" PAGE \\* ROMAN ";
    return cell.code == kPageLowerRoman ? u" PAGE \\* roman " : u" PAGE ";
}

}  // namespace kx::doc
