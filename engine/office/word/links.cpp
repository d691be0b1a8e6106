/*
 * Builds link and comment fields for the model, and strips the look of links from entries in
 * tables of contents.
 */
#include "engine/office/word/links.h"

#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/style_list.h"

namespace kx::word {

std::unique_ptr<CHyperlink> MakeLink(LinkType type, const RefString& target) {
    auto link = std::make_unique<CHyperlink>(type, RefString(), target, "_blank");
    link->m_strName = type == LinkType::bookmark ? "BookMark" : type == LinkType::memo ? "Memo" : "HyperLink";
    return link;
}

CHyperlink& AddComment(CWpDocument& document, std::u16string_view text) {
    return static_cast<CHyperlink&>(
        document.m_FieldList->addField(MakeLink(LinkType::memo, RefString(text))));
}

// The underline goes in every case. The colour is replaced only if the character style is
// underlined and the text still has that style's colour, so a colour set on the text itself
// survives.
CCharAttr LookInContents(const CWpDocument& document, CCharAttr look, int32_t paragraphStyle,
                         Backdrop backdrop) {
    look.effects &= ~kUnderline;
    const CStyle *own = document.m_StyleList->findById(look.styleId),
                 *paragraph = document.m_StyleList->findById(paragraphStyle);
    const CCharAttr ofStyle = own ? own->charFormat.attr : CCharAttr();
    if (!(ofStyle.effects & kUnderline) || look.textColor != ofStyle.textColor) return look;
    look.textColor = paragraph ? paragraph->charFormat.attr.textColor : 0;
    // 0 would be hard to read on a dark backdrop, so white takes its place.
    if (look.textColor == 0 && backdrop == Backdrop::dark) look.textColor = kWhite;
    return look;
}

}  // namespace kx::word
