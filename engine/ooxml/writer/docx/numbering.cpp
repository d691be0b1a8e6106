/*
 * Turns the labels that a document shows into DOCX lists from which a reader will count the same
 * labels again. While text is written, registerNumbering puts each item into a recent list that
 * would give it its label, or else begins a new one; listOfHidden only finds or makes a list and
 * counts nothing. The instances gather the first label and the looks of every level on the way, so
 * definitions can be written only after all items are registered. writeNumbering then adds them to
 * the part of the original file or makes a new part.
 */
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

// Depends on the order of the enumerators: whatever stands before `none` counts as a number.
bool HasNumber(NumberFormat format) { return format < NumberFormat::none; }

// The whole label of a level, with "%1" and so on for the numbers.
std::u16string PatternInFile(const CNumberingDef& definition, size_t level) {
    // In the model's pattern, a code below kLevelCount stands for the number of that level. The
    // codes 0, '.', 1 thus become "%1.%2". There is room for one digit only, so kLevelCount must
    // not exceed 9.
    std::u16string pattern;
    for (const char16_t code : definition.getPattern(static_cast<int32_t>(level)))
        pattern += code < DocxNumberingList::kLevelCount
                       ? std::u16string{u'%', static_cast<char16_t>(u'1' + code)}
                       : std::u16string(1, code);
    return pattern;
}

// Readers do not apply an underline of the paragraph mark to the label.
bool LooksLike(const CCharAttr& label, CCharAttr mark) {
    mark.effects &= ~kUnderline;
    return label == mark;
}

bool HaveSameFonts(const CCharAttr& a, const CCharAttr& b) {
    return a.fontIdLatin == b.fontIdLatin && a.fontIdFar == b.fontIdFar;
}

}  // namespace

std::optional<DocxNumberingList::Reference> DocxNumberingList::registerNumbering(
    const std::string& part, const CLine& line, std::span<const CTextChar> chars, const CTextChar& mark) {
    const CNumberingDef* definition = getLineNumbering(m_document, line);
    if (!definition || definition->levels.empty()) return std::nullopt;
    // Deeper levels of the model all share the deepest one that a list has.
    const size_t level = std::min<size_t>(line.m_nLevel, kLevelCount - 1);
    const auto index = static_cast<int32_t>(level);
    // The first character gives the look of the whole label, so `chars` must not be empty.
    Label label{.look = chars.front().attrIndex};
    for (const CTextChar& cell : chars) label.text += static_cast<char16_t>(cell.code);
    // Space at the end of a label may be a part of its text.
    const std::optional<char16_t>& separator = definition->getLevel(index)->separator;
    // A separator named by the definition is cut off only if the label ends with it, and a named 0
    // means that a final space stays in the text. If none is named, a final tab or space is taken
    // for it: "1." with a tab becomes the text "1." and a tab as separator.
    if (separator ? *separator != 0 && label.text.ends_with(*separator)
                  : label.text.ends_with(u'\t') || label.text.ends_with(u' ')) {
        label.separator = label.text.back();
        label.text.pop_back();
    }
    const ListNumbers numbers = m_numbers.of(line);
    // Counted means that the model's own rules give exactly the text shown. Any other label, such
    // as a bullet, is written as fixed text.
    const bool isCounted = HasNumber(definition->getLevel(index)->format) &&
                           definition->buildItemLabel(index, numbers).view() == label.text;

    // `numId` counts from 1 here, so the instance tried is the one at numId - 1. With 70 instances
    // `oldest` is 6, and those at 69 down to 6 are tried, the newest first.
    size_t numId = m_instances.size();
    const size_t oldest = numId - std::min(numId, kInstancesTried);
    // Not a mere test: on success continueWith has already entered the item into the instance. The
    // search must therefore stop at the first one that accepts it. Levels are compared by their
    // content, so equal definitions may share a list.
    const auto goesOn = [&](DocxNumberingInstance& instance) {
        return instance.part == part && instance.inModel->levels == definition->levels &&
               continueWith(instance, level, numbers, label, isCounted);
    };
    while (numId > oldest && !goesOn(m_instances[numId - 1])) --numId;
    if (numId == oldest) {
        // The call is made for its effect, which is to enter the item as the first of its level.
        goesOn(m_instances.emplace_back(part, definition, word::NewList(*definition)));
        numId = m_instances.size();
    }
    Level& used = m_instances[numId - 1].levels[level];
    used.looks.emplace(label.look, mark.attrIndex);
    // Once set, this stays set for the level. Fixed labels set it in any case, since a bullet has
    // to name its font.
    used.hasOwnLook |=
        !isCounted || !LooksLike(m_document.getCharAttr(chars.front()), m_document.getCharAttr(mark));
    // Instances get consecutive ids from the first free one: if that is 8, the first instance is
    // list 8.
    return Reference{numId - 1 + m_firstIds.list, level};
}

// Unlike registerNumbering, this goes back through all instances and does not enter the item into
// the list, so the labels of later items stay as they are. A level that only hidden items refer to
// is written as an unused one.
std::optional<DocxNumberingList::Reference> DocxNumberingList::listOfHidden(const std::string& part,
                                                                            int32_t bulletId, size_t level) {
    // Ids of lists in the model start at 1, places in the table at 0.
    const CNumberingDef* definition =
        m_document.m_Numbering ? m_document.m_Numbering->getAt(bulletId - 1) : nullptr;
    if (!definition || definition->levels.empty()) return std::nullopt;
    size_t numId = m_instances.size();
    const auto isSuch = [&](const DocxNumberingInstance& each) {
        return each.part == part && each.inModel->levels == definition->levels;
    };
    while (numId > 0 && !isSuch(m_instances[numId - 1])) --numId;
    if (numId == 0) {
        m_instances.emplace_back(part, definition, word::NewList(*definition));
        numId = m_instances.size();
    }
    return Reference{numId - 1 + m_firstIds.list, std::min(level, kLevelCount - 1)};
}

// Whether a reader will give the next item of the list this label.
bool DocxNumberingList::continueWith(DocxNumberingInstance& instance, size_t level,
                                     const ListNumbers& numbers, const Label& label, bool isCounted) const {
    Level& own = instance.levels[level];
    const bool isFirst = !instance.list.isUsed(level);
    const auto fontsOf = [&](const Label& each) -> const CCharAttr& {
        return m_document.m_CharAttrPool.get(each.look);
    };
    // A level is written with one separator and either one pattern or one fixed text. Counted
    // labels may therefore differ in their text, but fixed ones must agree in text and fonts: two
    // different bullets on the same level need two lists.
    const bool isLikeFirst =
        own.first.separator == label.separator && own.isCounted == isCounted &&
        (isCounted || (own.first.text == label.text && HaveSameFonts(fontsOf(own.first), fontsOf(label))));
    // `add` comes last because it enters the item; a label unlike the first must be refused before
    // that.
    if ((!isFirst && !isLikeFirst) || !instance.list.add(level, numbers)) return false;
    if (isFirst) own = {.first = label, .isCounted = isCounted};
    return true;
}

void DocxNumberingList::writeLevel(XmlElementNode& parent, const DocxNumberingInstance& instance,
                                   size_t index) const {
    const Level& level = instance.levels[index];
    const CNumberingDef& definition = instance.list.definition();
    const CNumberingLevel& inModel = definition.levels[index];
    // A used level is written as its labels were, an unused one as the model defines it.
    const bool isUsed = instance.list.isUsed(index), isFixed = isUsed && !level.isCounted;
    // A label that cannot be counted gets the format `none`, and its text stands in the file
    // literally. A reader would otherwise treat the level as a number.
    const NumberFormat format = isFixed && HasNumber(inModel.format) ? NumberFormat::none : inModel.format;
    std::u16string text = isFixed ? level.first.text : PatternInFile(definition, index);
    // An unused level ends as a used one does, and its bullet has the font of one.
    const auto used =
        std::ranges::find_if(instance.levels, [](const Level& each) { return !each.looks.empty(); });
    const char16_t usual = used == instance.levels.end() ? u'\t' : used->first.separator;
    const char16_t separator = isUsed ? level.first.separator : inModel.separator.value_or(usual);
    // Used levels leave this empty and get their font from writeLook at the end.
    const RefString font = isUsed ? RefString() : definition.getBulletFont(static_cast<int32_t>(index));
    const bool isSymbol =
        !isUsed ? IsSymbolFont(font.view())
                : format == NumberFormat::bullet &&
                      HasSymbolFont(m_document, m_document.m_CharAttrPool.get(level.first.look));
    if (isSymbol)
        for (char16_t& code : text) code = SymbolCharHigh(code);

    XmlElementNode& element =
        parent.addChildElement("w:lvl").addIntAttribute("w:ilvl", static_cast<int64_t>(index));
    // The schema prescribes the order of the elements from here to w:rPr, so new ones must be put
    // in their proper place.
    AddNumber(element, "w:start", HasNumber(format) ? inModel.start : 1);
    AddValue(element, "w:numFmt", NumberFormatName(format));
    // By default a level starts again after the one above it, which is the value `index` when
    // levels are counted from 1. Only an earlier level, or 0 for never, has to be written.
    if (inModel.restartLevel < index) AddNumber(element, "w:lvlRestart", inModel.restartLevel);
    if (inModel.isAllDecimal) element.addChildElement("w:isLgl");
    // A tab is the default. Of the others, 0 means that nothing follows, and every other separator
    // is written as a space.
    if (separator != u'\t') AddValue(element, "w:suff", separator ? "space" : "nothing");
    AddValue(element, "w:lvlText", std::u16string_view(text));
    AddValue(element, "w:lvlJc",
             inModel.align == ParaAlign::right    ? "right"
             : inModel.align == ParaAlign::center ? "center"
                                                  : "left");
    const int32_t indent = definition.getIndentOfLevel(static_cast<int32_t>(index));
    // A negative first line indent is taken off the left indent, which moves it to the right: 1000
    // and -400 give a left indent of 1400 with the first line hanging by 400, so the label begins
    // at 1000. A positive one leaves the left indent alone.
    Indents{WrapSub(indent, std::min(inModel.firstLineIndent, 0)), 0, inModel.firstLineIndent}.write(
        element.addChildElement("w:pPr"));
    if (font.isEmpty()) return writeLook(element, level, HasNumber(format));
    element.addChildElement("w:rPr")
        .addChildElement("w:rFonts")
        .addAttribute("w:ascii", font)
        .addAttribute("w:hAnsi", font)
        .addAttribute("w:cs", font)
        .addAttribute("w:hint", "default");
}

// Only what distinguishes its labels from their paragraph marks, so that they change with these.
void DocxNumberingList::writeLook(XmlElementNode& parent, const Level& level, bool isNumber) const {
    if (!level.hasOwnLook) return;
    const CCharAttrPool& pool = m_document.m_CharAttrPool;
    const auto write = [&](const CCharAttr& look, CCharAttr mark) {
        // Readers leave this underline out, so an underlined label has to state its own even if
        // the mark has one too.
        mark.effects &= ~kUnderline;
        if (!isNumber) mark.fontIdLatin = ~look.fontIdLatin;  // a bullet names its font
        return ElementText([&](XmlElementNode& root) {
            WriteChangedRunProperties(root.addChildElement("w:rPr"), m_document, look, mark);
        });
    };
    // There is at least one look, because registerNumbering enters one before it sets hasOwnLook.
    const CCharAttr& first = pool.get(level.looks.begin()->first);
    const std::string own = write(first, pool.get(level.looks.begin()->second));
    // The differences are compared as markup. Labels of different sizes still count as one look if
    // each differs from its own mark in the same way.
    const bool isOneLook = std::ranges::all_of(level.looks, [&](const auto& each) {
        return write(pool.get(each.first), pool.get(each.second)) == own;
    });
    const bool haveSameFonts = std::ranges::all_of(
        level.looks, [&](const auto& each) { return HaveSameFonts(first, pool.get(each.first)); });
    if (isOneLook) {
        AddSource(parent, own);
    } else if (haveSameFonts) {
        // These two differ in nothing but the Latin font, so that alone is written. If the fonts
        // differ as well, the level gets no properties, and its labels follow their marks.
        CCharAttr others = first;
        others.fontIdLatin = ~first.fontIdLatin;
        WriteChangedRunProperties(parent.addChildElement("w:rPr"), m_document, first, others);
    }
}

// All levels are written, used or not. The id has already been raised when w:nsid is made from it:
// definition 0 gets 10000001. Each definition thus has a different one.
void DocxNumberingList::writeDefinitions(XmlElementNode& numbering) const {
    for (int32_t id = m_firstIds.definition; const DocxNumberingInstance& instance : m_instances) {
        XmlElementNode& element =
            numbering.addChildElement("w:abstractNum").addIntAttribute("w:abstractNumId", id++);
        AddValue(element, "w:nsid", IntToString(0x10000000 + id, 16));
        AddValue(element, "w:multiLevelType", "multilevel");
        for (size_t level = 0; level < kLevelCount; ++level) writeLevel(element, instance, level);
    }
}

// Each list has a definition to itself, at the same place in its own row of ids. This needs the
// same order of instances as writeDefinitions.
void DocxNumberingList::writeLists(XmlElementNode& numbering) const {
    for (size_t i = 0; i < m_instances.size(); ++i)
        AddNumber(numbering.addChildElement("w:num").addIntAttribute(
                      "w:numId", static_cast<int64_t>(m_firstIds.list + i)),
                  "w:abstractNumId", m_firstIds.definition + static_cast<int64_t>(i));
}

// Counts on from this one, but from none so high that the next ones could be no ids.
template <typename Id>
static void CountBehind(Id& first, int64_t id) {
    // An id raises `first` or leaves it alone: after 3 it is at least 4, and a later 2 changes
    // nothing.
    constexpr int64_t kHighest = 0x7FFF;  // no number of lists comes near it
    if (id >= 0 && id < kHighest) first = std::max(first, static_cast<Id>(id + 1));
}

// Paragraphs may refer to a list that the file lacks. They must not get the next one that is made.
static size_t FirstIdBehindReferences(std::string_view markup) {
    // The space at the end keeps out elements whose names merely begin like this one. The search
    // starts from 1 because a reference to list 0 means no list.
    constexpr std::string_view kReference = "<w:numId ";
    size_t first = 1;
    for (size_t at = markup.find(kReference); at != markup.npos; at = markup.find(kReference, at + 1))
        CountBehind(first, XmlSource::RootOf(markup.substr(at)).number("w:val"));
    return first;
}

// Without a file the ids start at 0 for definitions and 1 for lists. If the file has lists 1 to 4
// but a paragraph refers to 9, the next list gets 10.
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
        // The difference of the pointers is a place in the content, as the elements are views into
        // the same text. It must be found before the copy below is made.
        const size_t place =
            old.empty() ? file->root().content().size()
                        : static_cast<size_t>(old.front().text.data() - file->root().content().data());
        std::string content(file->root().content());
        const auto written = [&](auto write) {
            return ElementText([&](XmlElementNode& root) { (lists.*write)(root); });
        };
        content.insert(place, written(&DocxNumberingList::writeDefinitions));
        constexpr std::string_view kEnd = "</w:num>";
        // Searched only now, since the definitions have moved everything behind them. If no such
        // end tag is found, the lists go to the end of the content, which is still behind the
        // definitions.
        const size_t last = content.rfind(kEnd);
        content.insert(last == content.npos ? content.size() : last + kEnd.size(),
                       written(&DocxNumberingList::writeLists));
        // This is done even if there are no new lists, because kept paragraphs may refer to those
        // of the file.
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
