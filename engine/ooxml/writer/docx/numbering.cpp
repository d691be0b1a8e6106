#include "engine/ooxml/writer/docx/numbering.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/office/common/word_codes.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/numbering.h"

namespace kx::docx_writer {
namespace {

// How many instances back a list may be continued.
constexpr size_t kInstancesTried = 64;

bool HasNumber(NumberFormat format) { return format < NumberFormat::none; }

std::u16string Placeholder(size_t level) { return {u'%', static_cast<char16_t>(u'1' + level)}; }

// As the label of a level shows it.
std::u16string NumberText(int32_t number, NumberFormat format, const CNumberingLevel& level) {
    const bool isDecimal = level.isAllDecimal && HasNumber(format);
    return std::u16string(FormatNumber(number, isDecimal ? AsDecimal(format) : format).view());
}

// Readers do not apply an underline of the paragraph mark to the label.
bool LooksLike(CCharAttr label, CCharAttr mark) {
    label.kind = mark.kind;
    label.subKind = mark.subKind;
    mark.effects &= ~kUnderline;
    return label == mark;
}

// After an item, the levels below it begin again.
template <typename Counters>
void BeginBelow(const CNumberingDef& definition, size_t item, Counters& counters) {
    for (size_t level = item + 1; level < counters.size(); ++level)
        if (definition.restartsAfter(static_cast<int32_t>(level), static_cast<int32_t>(item)))
            counters[level].reset();
}

bool HaveSameFonts(const CCharAttr& a, const CCharAttr& b) {
    return a.fontIdLatin == b.fontIdLatin && a.fontIdFar == b.fontIdFar;
}

}  // namespace

std::optional<DocxNumberingList::Reference> DocxNumberingList::registerNumbering(
    const std::string& part, const CLine& line, std::span<const CTextChar> chars, const CTextChar& mark) {
    const CNumberingDef* definition =
        m_document.m_Numbering ? m_document.m_Numbering->getAt(line.m_nBulletId - 1) : nullptr;
    if (!definition || definition->levels.empty()) return std::nullopt;
    Label label{.level = std::min<size_t>(line.m_nLevel, kLevelCount - 1),
                .number = line.m_nOutlineOrder,
                .look = chars.front().attrIndex};
    for (const CTextChar& cell : chars) label.text += static_cast<char16_t>(cell.code);
    if (label.text.ends_with(u'\t') || label.text.ends_with(u' ')) {
        label.separator = label.text.back();
        label.text.pop_back();
    }

    size_t numId = m_instances.size();
    const size_t oldest = numId - std::min(numId, kInstancesTried);
    const auto goesOn = [&](DocxNumberingInstance& instance) {
        return instance.part == part && instance.definition->levels == definition->levels &&
               continueWith(instance, label);
    };
    while (numId > oldest && !goesOn(m_instances[numId - 1])) --numId;
    if (numId == oldest) {
        DocxNumberingInstance& instance = m_instances.emplace_back(part, definition);
        for (size_t i = 0; i < kLevelCount; ++i)
            instance.levels[i].format = definition->getLevel(static_cast<int32_t>(i))->format;
        if (!defineLevel(instance, label)) instance.levels[label.level] = {NumberFormat::none, 1, label};
        numId = m_instances.size();
    }
    Level& level = m_instances[numId - 1].levels[label.level];
    const bool isNumbered = HasNumber(definition->getLevel(line.m_nLevel)->format);
    level.looks.emplace(label.look, mark.attrIndex);
    level.hasOwnLook |= !isNumbered || !LooksLike(chars.front().getAttr(), mark.getAttr());
    if (isNumbered) {
        m_lastNumbers[label.level] = label.number;
        BeginBelow(*definition, label.level, m_lastNumbers);
    }
    Counters& counters = m_instances[numId - 1].counters;
    counters[label.level] = label.number;
    for (size_t above = 0; above < label.level; ++above)
        counters[above] = counters[above].value_or(m_instances[numId - 1].levels[above].start);
    BeginBelow(*definition, label.level, counters);
    return Reference{numId - 1 + m_firstIds.list, label.level};
}

// Whether the next label of the instance is this one. If so, the numbers of the parent levels are known.
bool DocxNumberingList::continueWith(DocxNumberingInstance& instance, const Label& label) const {
    const Level& level = instance.levels[label.level];
    const std::optional<int32_t> counter = instance.counters[label.level];
    const bool isNext = label.number == (counter ? WrapAdd(*counter, 1) : level.start);
    if (!level.pattern) return (!counter || isNext) && defineLevel(instance, label);
    if (level.pattern->separator != label.separator) return false;
    const CCharAttrPool& looks = m_document.m_CharAttrPool;
    if (!HasNumber(level.format))
        return level.pattern->text == label.text &&
               HaveSameFonts(looks.get(level.pattern->look), looks.get(label.look));

    const CNumberingLevel& own = *instance.definition->getLevel(static_cast<int32_t>(label.level));
    Counters counters = instance.counters;
    counters[label.level] = label.number;
    std::u16string text = level.pattern->text;
    for (size_t i = 0; i <= label.level; ++i) {
        const size_t place = text.find(Placeholder(i));
        if (place == text.npos) continue;
        counters[i] = counters[i].value_or(instance.levels[i].start);
        text.replace(place, 2, NumberText(*counters[i], instance.levels[i].format, own));
    }
    if (!isNext || text != label.text) return false;
    instance.counters = counters;
    return true;
}

// Finds the numbers in the label, from that of its own level at the end to that of the highest one. Returns
// false, and does not change the instance, when its own number is not found.
bool DocxNumberingList::defineLevel(DocxNumberingInstance& instance, const Label& label) const {
    DocxNumberingInstance defined = instance;
    Label& pattern = defined.levels[label.level].pattern.emplace(label);
    if (HasNumber(defined.levels[label.level].format)) {
        const auto own = static_cast<int32_t>(label.level);
        const CNumberingLevel& look = *instance.definition->getLevel(own);
        const std::u16string_view suffix = look.suffix.view();
        size_t end = label.text.size() - (label.text.ends_with(suffix) ? suffix.size() : 0);
        for (int32_t i = own; i >= instance.definition->getChainStart(own); --i) {
            Level& level = defined.levels[i];
            const std::optional<int32_t> counter = defined.counters[i];
            const int32_t shown =
                i == own ? label.number
                         : counter.value_or(level.pattern ? level.start : m_lastNumbers[i].value_or(1));
            const std::u16string number = NumberText(shown, level.format, look);
            const size_t place = std::u16string_view(label.text).substr(0, end).rfind(number);
            if (place == label.text.npos && i == own) return false;
            if (place == label.text.npos || number.empty()) continue;
            pattern.text.replace(end = place, number.size(), Placeholder(i));
            if (!counter) level.start = shown;
            defined.counters[i] = shown;
        }
    }
    instance = std::move(defined);
    return true;
}

// The pattern of an unused level is derived from that of its parent level.
std::u16string DocxNumberingList::patternOf(const DocxNumberingInstance& instance, size_t index) const {
    if (const std::optional<Label>& used = instance.levels[index].pattern) return used->text;
    const auto level = static_cast<int32_t>(index);
    const CNumberingLevel& own = *instance.definition->getLevel(level);
    if (own.format == NumberFormat::bullet) return own.bulletChar ? std::u16string(1, own.bulletChar) : u"";
    if (own.pattern) {
        std::u16string pattern;
        for (const char16_t code : own.pattern->view())
            pattern += code < kLevelCount ? Placeholder(code) : std::u16string(1, code);
        return pattern;
    }
    const bool followsAbove = instance.definition->getChainStart(level) < level &&
                              instance.levels[index - 1].format != NumberFormat::bullet;
    std::u16string pattern = followsAbove ? patternOf(instance, index - 1) : u"";
    pattern.append(own.prefix.view())
        .append(HasNumber(own.format) ? Placeholder(index) : u"")
        .append(own.suffix.view());
    return pattern;
}

void DocxNumberingList::writeLevel(XmlElementNode& parent, const DocxNumberingInstance& instance,
                                   size_t index) const {
    const Level& level = instance.levels[index];
    const CNumberingDef& definition = *instance.definition;
    const bool isBullet = level.format == NumberFormat::bullet;
    const CNumberingLevel& place = *definition.getLevel(static_cast<int32_t>(index));
    // An unused level ends as a used one does, and its bullet has the font of one.
    const auto used =
        std::ranges::find_if(instance.levels, [](const Level& other) { return other.pattern.has_value(); });
    Label label = level.pattern.value_or(Label{
        .text = patternOf(instance, index), .separator = place.separator.value_or(used->pattern->separator)});
    const RefString font =
        level.pattern ? RefString() : definition.getBulletFont(static_cast<int32_t>(index));
    const bool isSymbol =
        level.pattern
            ? isBullet && HasSymbolFont(m_document, m_document.m_CharAttrPool.get(level.pattern->look))
            : IsSymbolFont(font.view());
    if (isSymbol)
        for (char16_t& code : label.text) code = SymbolCharHigh(code);

    XmlElementNode& element =
        parent.addChildElement("w:lvl").addIntAttribute("w:ilvl", static_cast<int64_t>(index));
    AddNumber(element, "w:start", HasNumber(level.format) ? level.start : 1);
    AddValue(element, "w:numFmt", NumberFormatName(level.format));
    if (place.restartLevel < index) AddNumber(element, "w:lvlRestart", place.restartLevel);
    if (place.isAllDecimal) element.addChildElement("w:isLgl");
    if (label.separator != u'\t') AddValue(element, "w:suff", label.separator ? "space" : "nothing");
    AddValue(element, "w:lvlText", std::u16string_view(label.text));
    AddValue(element, "w:lvlJc",
             place.align == ParaAlign::right    ? "right"
             : place.align == ParaAlign::center ? "center"
                                                : "left");
    const int32_t indent = definition.getIndentOfLevel(static_cast<int32_t>(index));
    Indents{WrapSub(indent, std::min(place.firstLineIndent, 0)), 0, place.firstLineIndent}.write(
        element.addChildElement("w:pPr"));
    if (font.isEmpty()) return writeLook(element, level);
    element.addChildElement("w:rPr")
        .addChildElement("w:rFonts")
        .addAttribute("w:ascii", font)
        .addAttribute("w:hAnsi", font)
        .addAttribute("w:cs", font)
        .addAttribute("w:hint", "default");
}

// Only what distinguishes its labels from their paragraph marks, so that they change with these.
void DocxNumberingList::writeLook(XmlElementNode& parent, const Level& level) const {
    if (!level.hasOwnLook) return;
    const CCharAttrPool& pool = m_document.m_CharAttrPool;
    const auto write = [&](const CCharAttr& look, CCharAttr mark) {
        mark.effects &= ~kUnderline;
        if (!HasNumber(level.format)) mark.fontIdLatin = ~look.fontIdLatin;  // a bullet names its font
        return ElementText([&](XmlElementNode& root) {
            WriteChangedRunProperties(root.addChildElement("w:rPr"), m_document, look, mark);
        });
    };
    const CCharAttr& first = pool.get(level.looks.begin()->first);
    const std::string own = write(first, pool.get(level.looks.begin()->second));
    const bool isOneLook = std::ranges::all_of(level.looks, [&](const auto& each) {
        return write(pool.get(each.first), pool.get(each.second)) == own;
    });
    const bool haveSameFonts = std::ranges::all_of(
        level.looks, [&](const auto& each) { return HaveSameFonts(first, pool.get(each.first)); });
    if (isOneLook) {
        AddSource(parent, own);
    } else if (haveSameFonts) {
        CCharAttr others = first;
        others.fontIdLatin = ~first.fontIdLatin;
        WriteChangedRunProperties(parent.addChildElement("w:rPr"), m_document, first, others);
    }
}

void DocxNumberingList::writeDefinitions(XmlElementNode& numbering) const {
    for (int32_t id = m_firstIds.definition; const DocxNumberingInstance& instance : m_instances) {
        XmlElementNode& element =
            numbering.addChildElement("w:abstractNum").addIntAttribute("w:abstractNumId", id++);
        AddValue(element, "w:nsid", IntToString(0x10000000 + id, 16));
        AddValue(element, "w:multiLevelType", "multilevel");
        for (size_t level = 0; level < kLevelCount; ++level) writeLevel(element, instance, level);
    }
}

void DocxNumberingList::writeLists(XmlElementNode& numbering) const {
    for (size_t i = 0; i < m_instances.size(); ++i)
        AddNumber(numbering.addChildElement("w:num").addIntAttribute(
                      "w:numId", static_cast<int64_t>(m_firstIds.list + i)),
                  "w:abstractNumId", m_firstIds.definition + static_cast<int64_t>(i));
}

// Counts on from this one, but from none so high that the next ones could be no ids.
template <typename Id>
static void CountBehind(Id& first, int64_t id) {
    constexpr int64_t kHighest = 0x7FFF;  // no number of lists comes near it
    if (id >= 0 && id < kHighest) first = std::max(first, static_cast<Id>(id + 1));
}

// Paragraphs may refer to a list that the file lacks. They must not get the next one that is made.
static size_t FirstIdBehindReferences(std::string_view markup) {
    constexpr std::string_view kReference = "<w:numId ";
    size_t first = 1;
    for (size_t at = markup.find(kReference); at != markup.npos; at = markup.find(kReference, at + 1))
        CountBehind(first, XmlSource::RootOf(markup.substr(at)).number("w:val"));
    return first;
}

DocxNumberingList::FirstIds FirstFreeListIds(SourceFile& file) {
    DocxNumberingList::FirstIds first;
    if (file) first.list = FirstIdBehindReferences(file.main().root().text);
    const SourceFilePart* part = file.findChild("numbering");
    if (!part) return first;
    for (const XmlSource& each : part->root().children("abstractNum"))
        CountBehind(first.definition, each.number("w:abstractNumId"));
    for (const XmlSource& each : part->root().children("num"))
        CountBehind(first.list, each.number("w:numId"));
    return first;
}

void writeNumbering(DocxWriter& save) {
    const DocxNumberingList& lists = save.numberingInstances;
    if (const SourceFilePart* file = save.file.findChild("numbering")) {
        // Definitions come before lists.
        const std::vector<XmlSource> old = file->root().children("num");
        const size_t place =
            old.empty() ? file->root().content().size()
                        : static_cast<size_t>(old.front().text.data() - file->root().content().data());
        std::string content(file->root().content());
        const auto written = [&](auto write) {
            return ElementText([&](XmlElementNode& root) { (lists.*write)(root); });
        };
        content.insert(place, written(&DocxNumberingList::writeDefinitions));
        constexpr std::string_view kEnd = "</w:num>";
        const size_t last = content.rfind(kEnd);
        content.insert(last == content.npos ? content.size() : last + kEnd.size(),
                       written(&DocxNumberingList::writeLists));
        return save.continuePart(*file, "numbering", file->root().withContent(content));
    }
    if (lists.isEmpty()) return;
    XmlWriter xml(save.openPart("numbering"), "w:numbering");
    xml.root().addNamespace("xmlns:w");
    lists.writeDefinitions(xml.root());
    lists.writeLists(xml.root());
    xml.write();
}

}  // namespace kx::docx_writer
