/*
 * Decides which paragraphs can be items of an HTML list and keeps the UL and OL elements open
 * around them. FindListItem compares the label that is seen with what a list marker can show, and
 * works out the indent. OpenLists::enter takes that item, closes and opens lists until the right
 * number is open, and returns the indent that is left for the paragraph itself. Items must come in
 * the order of the text, because the stack of open lists and the box of the last item decide what
 * goes on. The last lists stay open until leaveAll.
 */
#include "engine/html/export/lists.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/html/convert/story.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/start_indent.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/seen_characters.h"

namespace kx::html {

namespace {

struct ListForm {
    NumberFormat format;
    char16_t bullet;
    std::string_view tag;
    std::string_view type;
};
// Found by format, and for bullets by their character too. A format or bullet without a row still
// makes a list, but with no type and with its label as the marker.
constexpr ListForm kForms[] = {
    {NumberFormat::bullet, u'●', "ul", "disc"},   {NumberFormat::bullet, u'○', "ul", "circle"},
    {NumberFormat::bullet, u'▪', "ul", "square"}, {NumberFormat::decimal, 0, "ol", "1"},
    {NumberFormat::lowerLetter, 0, "ol", "a"},    {NumberFormat::upperLetter, 0, "ol", "A"},
    {NumberFormat::lowerRoman, 0, "ol", "i"},     {NumberFormat::upperRoman, 0, "ol", "I"}};

// As it is seen, without what separates it from the text.
std::u16string LabelOf(const CWpDocument& document, const Paragraph& paragraph) {
    SeenCharacters seen(&document);
    std::u16string label;
    for (const CTextChar& cell : paragraph.getChars(document))
        if (IsListLabelChar(cell)) label += seen.read(cell);
    // One separator goes and no more: "1." and a tab become "1.", but of two spaces one stays in
    // the label.
    if (!label.empty() && (label.back() == u'\t' || label.back() == u' ')) label.pop_back();
    return label;
}

// Sets the list's kind and the marker. False for a label that no reader of the page would count on.
bool ApplyForm(NumberFormat format, int32_t number, const std::u16string& label, ListItem& item) {
    const bool isBullet = format == NumberFormat::bullet;
    const std::u16string counted(isBullet ? u"" : FormatNumber(number, format).view());
    // An empty number would be found in every label, so it is ruled out first.
    const bool isCounted = !counted.empty() && label.find(counted) != label.npos;
    // A bullet has to be a single UTF-16 unit, and a number has to occur in its label as the
    // format writes it.
    if (isBullet ? label.size() != 1 : !isCounted) return false;
    const auto form = std::ranges::find_if(kForms, [&](const ListForm& each) {
        return each.format == AsOwnFormat(format) && (!isBullet || each.bullet == label.front());
    });
    item.tag = isBullet ? "ul" : "ol";
    if (form != std::end(kForms)) item.type = form->type;
    // For decimal item 3, "3." is what type "1" shows by itself, so the marker stays empty. "(3)"
    // has the number but other signs around it, so it becomes the marker.
    if (form != std::end(kForms) && (isBullet || label == counted + u'.')) return true;
    // These would end the marker in the style.
    constexpr std::u16string_view kEnds = u"'\"\\;!\t";
    item.marker = Utf16ToUtf8(label);
    // The item is already changed when this is false; FindListItem then drops it.
    return label.find_first_of(kEnds) == label.npos;
}

// What else the item has, its text would have too.
bool IsPlainLabel(const CCharAttr& look) {
    return (look.effects & ~(kBold | kItalic)) == 0 && !look.shaded && !look.hidden && !look.allCaps;
}

}  // namespace

std::optional<ListItem> FindListItem(const CWpDocument& document, const Paragraph& paragraph) {
    const CLine& line = *paragraph.firstLine;
    // Bullet ids count from 1, the definitions from 0.
    const CNumberingDef* definition = document.m_Numbering->getAt(line.m_nBulletId - 1);
    const CNumberingLevel* level = definition ? definition->getLevel(line.m_nLevel) : nullptr;
    const CTextChar* label = line.getFirstChar();
    ListItem item{.level = line.m_nLevel, .number = line.m_nOutlineOrder, .label = label};
    if (!level || !label || !IsListLabelChar(*label) || !IsPlainLabel(document.getCharAttr(*label)) ||
        !ApplyForm(level->format, item.number, LabelOf(document, paragraph), item))
        return {};

    // Beyond these, web pages count in another way: AA, AB, AC.
    constexpr int32_t kLetters = 26;
    if ((item.type == "a" || item.type == "A") && item.number > kLetters) return {};

    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    item.rightToLeft = attr.rightToLeft;
    // The text is where it was, and its label hangs before it.
    constexpr int32_t kNearly = ItemLabel::kWidth / 2;
    // A hanging first line has a negative firstIndent: a start of 360 and a firstIndent of -360
    // put the text at 720. The label widths of all levels down to this one come off that, since
    // each list has them as its padding.
    const int32_t text = WrapSub(StartIndentOf(attr), attr.firstIndent);
    item.indent = text - (item.level + 1) * ItemLabel::kWidth;
    // Without a hanging label the paragraph stays text. An indent that falls short by up to half a
    // label width is accepted and becomes 0 below.
    if (attr.firstIndent >= 0 || item.indent < -kNearly) return {};
    item.indent = std::max(item.indent, 0);
    item.isLabelInText = attr.align != (attr.rightToLeft ? ParaAlign::right : ParaAlign::left) &&
                         attr.align != ParaAlign::justify;
    return item;
}

// The lists that remain open after the first steps are a prefix of those that the item needs; the
// loop opens the rest.
ItemPlace OpenLists::enter(const ListItem& item, const std::optional<ListBox>& box) {
    const auto depth = static_cast<size_t>(item.level) + 1;
    if (m_box.has_value() != box.has_value() || (box && !box->goesOn)) leaveAll();
    // A change of direction ends all lists. After that, lists that begin further in than the item
    // end too, so that no margin below is negative. This stops at the latest when none is open, as
    // the item's indent is at least 0.
    leaveTo(!m_open.empty() && m_open.back().rightToLeft != item.rightToLeft ? 0 : depth);
    while (indent() > item.indent) leaveTo(m_open.size() - 1);
    if (m_open.size() == depth) {
        const List& list = m_open.back();
        // The outermost list in a box may go on at another indent, because the returned indent
        // makes up the difference.
        const bool isPlace = indent() == item.indent - (box ? m_roomInBox : 0) || (box && depth == 1);
        // After item 3 a decimal list goes on with 4; a 5 ends it and begins a new one with
        // start="5". Bullets have no such condition.
        const bool goesOn = list.tag == item.tag && list.type == item.type && isPlace &&
                            (item.tag == "ul" || list.nextNumber == item.number);
        if (!goesOn) leaveTo(depth - 1);
    }
    const bool beginsBox = box && m_open.empty();
    // Replaced only after the lists above were closed, since leaveTo still needs the old box for
    // its end style.
    m_box = box;
    // An item at level 2 with nothing open writes three start tags. The first takes the whole
    // margin, and those within it get 0.
    while (m_open.size() < depth) {
        AttributeText attributes;
        if (!item.type.empty()) attributes.add("type", item.type);
        if (item.tag == "ol" && item.number != 1) attributes.add("start", item.number);
        if (item.rightToLeft) attributes.add("dir", "rtl");
        const bool hasBox = box && m_open.empty();
        int32_t start = item.indent;
        if (hasBox) {
            // The box begins at its own edge or at the item, whichever is further out. With an
            // item at 500 and a box at 300, the list starts at 300, the room is 200, and 200 is
            // returned for the paragraph.
            start = std::min(item.rightToLeft ? box->right : box->left, start);
            m_roomInBox = item.indent - start;
        } else if (box) {
            start = std::max(start - m_roomInBox, indent());
        }
        const std::string margin = PointText(start - indent());
        const std::string other = hasBox ? PointText(item.rightToLeft ? box->left : box->right) : "0";
        StyleText style;
        // CSS names the sides as top, right, bottom, left, so the starting side comes second for
        // right-to-left text and last otherwise.
        style.add("margin", "0 " + (item.rightToLeft ? margin + " 0 " + other : other + " 0 " + margin))
            .add(item.rightToLeft ? "padding-right" : "padding-left", PointText(ItemLabel::kWidth));
        if (hasBox) style.add(box->start);
        m_out.writeStartTag(item.tag, attributes.add(style));
        // Has to follow the start tag at once, because the position is counted back from the end
        // of the text. It stays valid while output is added behind it.
        if (hasBox) m_endOfBoxStyle = m_out.endOfLastStyle();
        m_open.push_back({item.tag, item.type, start, item.rightToLeft});
    }
    m_open.back().nextNumber = item.number + 1;
    return {item.indent - indent(), beginsBox};
}

void OpenLists::leaveTo(size_t count) {
    // The end of the box is known only from its last item, so its style goes into the start tag of
    // the outermost list afterwards, before that list is popped.
    if (count == 0 && !m_open.empty() && m_box) m_out.insertStyle(m_endOfBoxStyle, m_box->end);
    for (; m_open.size() > count; m_open.pop_back()) m_out.writeEndTag(m_open.back().tag);
}

}  // namespace kx::html
