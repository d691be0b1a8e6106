#include "engine/html/export/lists.h"

#include "engine/html/convert/story.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/start_indent.h"
#include "engine/xwp/text/numbering.h"

namespace kx::html {

namespace {

struct ListForm {
    NumberFormat format;
    char16_t bullet;
    std::string_view tag;
    std::string_view type;
};
constexpr ListForm kForms[] = {
    {NumberFormat::bullet, u'●', "ul", "disc"},   {NumberFormat::bullet, u'○', "ul", "circle"},
    {NumberFormat::bullet, u'■', "ul", "square"}, {NumberFormat::decimal, 0, "ol", "1"},
    {NumberFormat::lowerLetter, 0, "ol", "a"},    {NumberFormat::upperLetter, 0, "ol", "A"},
    {NumberFormat::lowerRoman, 0, "ol", "i"},     {NumberFormat::upperRoman, 0, "ol", "I"}};

const ListForm* FormOf(const CNumberingLevel& level) {
    const bool isBullet = level.format == NumberFormat::bullet;
    if (level.pattern || level.includePrevious || !level.prefix.isEmpty() ||
        level.suffix != (isBullet ? u"" : u"."))
        return nullptr;
    const auto form = std::ranges::find_if(kForms, [&](const ListForm& each) {
        return each.format == AsOwnFormat(level.format) && (!isBullet || each.bullet == level.bulletChar);
    });
    return form == std::end(kForms) ? nullptr : &*form;
}

// What else the item has, its text would have too.
bool IsPlainLabel(const CCharAttr& look) {
    return (look.effects & ~(kBold | kItalic)) == 0 && !look.shaded && !look.hidden && !look.allCaps;
}

}  // namespace

std::optional<ListItem> FindListItem(const CWpDocument& document, const Paragraph& paragraph) {
    const CLine& line = *paragraph.firstLine;
    const CNumberingDef* definition = document.m_Numbering->getAt(line.m_nBulletId - 1);
    const CNumberingLevel* level = definition ? definition->getLevel(line.m_nLevel) : nullptr;
    const ListForm* form = level ? FormOf(*level) : nullptr;
    const CTextChar* label = line.getFirstChar();
    if (!form || !label || !IsListLabelChar(*label) || !IsPlainLabel(label->getAttr())) return {};

    std::u16string text;
    for (const CTextChar& cell : line.m_Chars)
        if (IsListLabelChar(cell)) text += static_cast<char16_t>(cell.code);
    if (text != std::u16string(level->formatLabel(line.m_nOutlineOrder).view()) + u'\t') return {};

    // Beyond these, web pages count in another way: AA, AB, AC.
    constexpr int32_t kLetters = 26;
    if ((form->type == "a" || form->type == "A") && line.m_nOutlineOrder > kLetters) return {};

    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    const int32_t indent = StartIndentOf(attr) - line.m_nLevel * ItemLabel::kWidth;
    const bool isPlaced = attr.firstIndent == -ItemLabel::kWidth && indent >= 0 &&
                          attr.align == (attr.rightToLeft ? ParaAlign::right : ParaAlign::left);
    // The label would be outside of a frame or background.
    if (!isPlaced || attr.borderSides != 0 || attr.shadeColor != ParaShading::kNone) return {};
    return ListItem{form->tag, form->type,       line.m_nLevel, line.m_nOutlineOrder,
                    indent,    attr.rightToLeft, label};
}

void OpenLists::enter(const ListItem& item) {
    const auto depth = static_cast<size_t>(item.level) + 1;
    leaveTo(!m_open.empty() && m_open.back().rightToLeft != item.rightToLeft ? 0 : depth);
    while (indent() > item.indent) leaveTo(m_open.size() - 1);
    if (m_open.size() == depth) {
        const List& list = m_open.back();
        const bool goesOn = list.tag == item.tag && list.type == item.type && indent() == item.indent &&
                            (item.tag == "ul" || list.nextNumber == item.number);
        if (!goesOn) leaveTo(depth - 1);
    }
    while (m_open.size() < depth) {
        AttributeText attributes;
        attributes.add("type", item.type);
        if (item.tag == "ol" && item.number != 1) attributes.add("start", item.number);
        if (item.rightToLeft) attributes.add("dir", "rtl");
        const std::string margin = PointText(item.indent - indent());
        attributes.add(
            StyleText()
                .add("margin", item.rightToLeft ? "0 " + margin + " 0 0" : "0 0 0 " + margin)
                .add(item.rightToLeft ? "padding-right" : "padding-left", PointText(ItemLabel::kWidth)));
        m_out.writeStartTag(item.tag, attributes);
        m_open.push_back({item.tag, item.type, item.indent, item.rightToLeft});
    }
    m_open.back().nextNumber = item.number + 1;
}

void OpenLists::leaveTo(size_t count) {
    for (; m_open.size() > count; m_open.pop_back()) m_out.writeEndTag(m_open.back().tag);
}

}  // namespace kx::html
