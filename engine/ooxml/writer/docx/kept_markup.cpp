/*
 * Writes markup kept from a source file back into a DOCX part, in place of the text it belongs to
 * or around it. Mark cells in the text carry ids; writeFileMark looks an id up and passes control
 * on by the kind of the mark. Kept markup stays a string until AdoptMarkup parses it and declares
 * its namespaces; an empty result tells callers to go without it. The steps share state: m_rest is
 * the text behind the current cell, m_wrappers and m_fileFields hold what is open, and takeLook
 * sets m_joined, which markParagraphEnd compares with its own mark, so takeLook has to run first.
 */
#include "engine/ooxml/writer/docx/kept_markup.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "engine/common/numbers.h"
#include "engine/common/scoped_value.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/namespaces.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/common/xml/xml_source.h"
#include "engine/common/xml/xml_values.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/office/word/file_marks.h"
#include "engine/office/word/paragraph_end.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/docx/markup_look.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/style_list.h"

namespace kx::docx_writer {
namespace {

using word::FileMark;

// A name without a colon has an empty prefix: "w:del" gives "w", "Requires" gives "".
std::string PrefixOf(std::string_view name) {
    const size_t colon = name.find(':');
    return std::string(name.substr(0, colon == name.npos ? 0 : colon));
}

// Turns parser events into nodes. Those directly below the root are owned by `elements`, deeper
// ones by their parents. The plain pointers in m_open stay valid while the vectors grow, as the
// owning pointers move then and not the nodes.
class TreeBuilder : public ElementHandler {
public:
    explicit TreeBuilder(Vocabularies wanted) : m_wanted(wanted) {}

    void startElement(ElementEvent& event) override {
        event.skip = !IsKept(event.name);
        // The root is not pushed, so m_open is empty for its children and they become results of
        // their own. It does not ask for its end either, since endElement pops one node per call.
        if (event.skip || event.name == kRoot) return;
        auto element = std::make_unique<XmlElementNode>(event.name);
        for (const auto& [name, value] : event.attributes)
            if (IsKept(name)) element->addAttribute(name, std::string(value));
        XmlElementNode* const added = element.get();
        if (m_open.empty())
            elements.push_back(std::move(element));
        else
            m_open.back()->appendChild(std::move(element));
        m_open.push_back(added);
        event.wantEnd = true;
    }
    void endElement(ElementEvent& event) override {
        XmlElementNode& element = *m_open.back();
        m_open.pop_back();
        // Text directly in an element that has children, such as white space between them, is
        // dropped.
        if (element.children().empty()) element.addText(std::string(event.text));
    }

    // Programs from before these vocabularies would refuse what they cannot ignore.
    bool IsKept(std::string_view name) const {
        if (m_wanted == Vocabularies::all) return true;
        constexpr std::string_view kIdentities[] = {"w14:paraId", "w14:textId", "wp14:anchorId",
                                                    "wp14:editId"};
        // Compared by the beginning of the name, so "w16" covers prefixes such as w16cid and w16se
        // too. A declaration like "xmlns:w15" begins differently and stays.
        return !name.starts_with("w15") && !name.starts_with("w16") &&
               std::ranges::find(kIdentities, name) == std::end(kIdentities);
    }

    static constexpr std::string_view kRoot = "kept";
    std::vector<std::unique_ptr<XmlElementNode>> elements;

private:
    const Vocabularies m_wanted;
    std::vector<XmlElementNode*> m_open;  // the innermost last
};

// Reads the declarations of a part's root element.
class NamespaceReader : public ElementHandler {
public:
    explicit NamespaceReader(Namespaces& namespaces) : m_namespaces(namespaces) {}

    void startElement(ElementEvent& event) override {
        // The keys are whole attribute names such as "xmlns:w14", the form in which
        // CollectNamespaces names what is missing. emplace leaves an entry that is already there
        // as it was.
        for (const auto& [name, value] : event.attributes)
            if (name.starts_with("xmlns:")) m_namespaces.emplace(name, value);
        // The start tag of the root has all that is wanted, so the rest of the part need not be
        // parsed.
        event.reader.suspend();
    }

private:
    Namespaces& m_namespaces;
};

// Collects the prefixes that an element uses without a declaration.
void CollectNamespaces(const XmlElementNode& element, std::set<std::string>& missing) {
    const auto need = [&](const std::string& name) {
        const std::string prefix = PrefixOf(name);
        if (!prefix.empty() && prefix != "xml" && prefix != "xmlns") missing.insert("xmlns:" + prefix);
    };
    need(element.name());
    for (const XmlElementNode::Attribute& attribute : element.attributes()) {
        need(attribute.name);
        // In markup compatibility, the value of Requires is a list of prefixes: "w14 wps" needs
        // both xmlns:w14 and xmlns:wps. The colon is put behind each because PrefixOf gives
        // nothing without one.
        if (attribute.name != "Requires") continue;
        for (const auto prefix : std::views::split(attribute.value, ' '))
            need(std::string(prefix.begin(), prefix.end()) + ':');
    }
    for (const auto& child : element.children()) CollectNamespaces(*child, missing);
    // Done after the children, as a declaration on this element also covers what they use.
    for (const XmlElementNode::Attribute& attribute : element.attributes()) missing.erase(attribute.name);
}

// Nothing when there is other content than text.
std::optional<std::u16string> TextOf(std::span<const CTextChar> cells) {
    std::u16string text;
    for (const CTextChar& cell : cells) {
        // Also true of marks, so a text with a bookmark in it has no plain form here.
        if (!IsPlainTextCharacter(cell)) return std::nullopt;
        text += static_cast<char16_t>(cell.code);
    }
    return text;
}

// Where a mark goes that is within the text of a kept element: the start of a link or bookmark before it, an
// end behind it. 0 for all others.
int SideOfMark(const CTextChar& cell) {
    const auto sideOf = [&](uint8_t start) { return cell.getSubKind() & start ? -1 : 1; };
    // A bookmark cell whose code is the id of a file mark is no real bookmark. It gives 0 and is
    // not moved to a side.
    if (cell.getKind() == CharKind::bookmark && !word::FileMarks::isId(cell.code))
        return sideOf(kBookmarkStart);
    return cell.getKind() == CharKind::field && !IsPlainTextCharacter(cell) ? sideOf(kFieldStart) : 0;
}

// The text of a kept element among the cells between its marks, and what is written on its sides.
struct KeptElementText {
    std::vector<CTextChar> before, text, behind;
};

// Nothing when somebody has changed the text, or when there is other content.
std::optional<KeptElementText> FindKeptText(std::span<const CTextChar> cells, std::u16string_view wanted) {
    std::u16string text;
    // The cell index of each character in `text`. The two differ because marks take up a cell but
    // add no character.
    std::vector<size_t> places;
    for (size_t i = 0; i < cells.size(); ++i) {
        if (SideOfMark(cells[i]) != 0) continue;
        if (!IsPlainTextCharacter(cells[i])) return std::nullopt;
        text += static_cast<char16_t>(cells[i].code);
        places.push_back(i);
    }
    // For the cells x, a, bookmark start, b, y and the wanted "ab", `text` is "xaby" and `places`
    // is 0, 1, 3, 4. The match is at 1, so `first` is 1 and `end` is 4. The result has x and the
    // bookmark start before, a and b as the text, and y behind.
    const size_t at = text.find(wanted);
    if (at == text.npos) return std::nullopt;
    // An empty text is found at 0 whatever the cells are. It has no last character to look up in
    // `places`, so both limits are 0 and all cells go behind.
    const size_t first = wanted.empty() ? 0 : places[at],
                 end = wanted.empty() ? 0 : places[at + wanted.size() - 1] + 1;
    KeptElementText found{{cells.begin(), cells.begin() + first}, {}, {}};
    for (const CTextChar& cell : cells.subspan(first, end - first)) {
        const int side = SideOfMark(cell);
        (side < 0 ? found.before : side > 0 ? found.behind : found.text).push_back(cell);
    }
    // Added last, so that ends of links and bookmarks from within the text stay in front of what
    // follows it.
    found.behind.insert(found.behind.end(), cells.begin() + end, cells.end());
    return found;
}

// The markup for a tracked change from a DOC file. `noteIds` are those of its hidden notes.
std::string ChangeMarkup(int32_t id, const word::TrackedChange& change,
                         const std::vector<int32_t>& noteIds = {}) {
    return ElementText([&](XmlElementNode& root) {
        XmlElementNode& element = root.addChildElement(change.isDeletion ? "w:del" : "w:ins");
        // Widened before the negation, as the lowest int32_t has no positive counterpart of its
        // own size.
        element.addIntAttribute("w:id", -int64_t{id})
            .addAttribute("w:author", std::u16string_view(change.author));
        if (!change.date.empty()) element.addAttribute("w:date", std::u16string_view(change.date));
        std::u16string text;
        for (const CTextChar& cell : change.hiddenText) {
            if (IsPlainTextCharacter(cell))
                text += cell.code == kLineBreak ? u'\n' : static_cast<char16_t>(cell.code);
            if (cell.getKind() != CharKind::note) continue;
            // The text up to the note is written first, so that the reference keeps its place. The
            // exchange leaves `text` empty for what follows the note.
            AddPlainRun(element, "w:delText", std::exchange(text, {}));
            if (noteIds.empty()) continue;
            // The code of a note cell is its index, here and in the hiddenNotes of the change.
            // addHiddenNotes adds the ids in the order of the cells, so the codes have to count up
            // in that order too.
            element.addChildElement("w:r")
                .addChildElement(cell.getSubKind() & kFootnoteRef ? "w:footnoteReference"
                                                                  : "w:endnoteReference")
                .addIntAttribute("w:id", noteIds[cell.code]);
        }
        AddPlainRun(element, "w:delText", text);
    });
}

// The complete field of a check box or a list, which has no result.
std::string ChoiceMarkup(const FileMark& mark) {
    // Needs a mark with a form. A begin character kept from the file goes before one made from the
    // form.
    return "<w:r>" + (mark.fieldBegin.empty() ? MarkupOf(*mark.form) : mark.fieldBegin) +
           "</w:r><w:r><w:instrText xml:space=\"preserve\">" + mark.form->instruction() +
           "</w:instrText></w:r><w:r><w:fldChar w:fldCharType=\"end\"/></w:r>";
}

// For a tracked format change from a DOC file, the former format is written as empty.
std::string FormerMarkup(int32_t id, const FileMark& mark) {
    return ElementText([&](XmlElementNode& root) {
        // Needs a mark with a formatChange. The kind decides between paragraph and run properties
        // for both the change and the empty former format in it.
        const bool isParagraph = mark.kind == FileMark::Kind::paragraphEnd;
        XmlElementNode& element = root.addChildElement(isParagraph ? "w:pPrChange" : "w:rPrChange");
        element.addIntAttribute("w:id", -int64_t{id})
            .addAttribute("w:author", std::u16string_view(mark.formatChange->author));
        if (!mark.formatChange->date.empty())
            element.addAttribute("w:date", std::u16string_view(mark.formatChange->date));
        element.addChildElement(isParagraph ? "w:pPr" : "w:rPr");
    });
}

// The picture of a linked object in another file is written as the result of its field.
bool IsEmbedding(const FileMark& field) {
    // Leading spaces do not count: " EMBED Equation" is an embedding, " LINK Excel" is not, and
    // neither is an instruction that is empty or blank.
    const size_t name = field.content.find_first_not_of(' ');
    return name != field.content.npos && field.content.substr(name).starts_with("EMBED");
}

}  // namespace

// Adds one run in which tabs and line breaks become elements between the pieces of text: "a\tb"
// gives a text element with a, a w:tab and a text element with b. An empty text adds no run at
// all.
void AddPlainRun(XmlElementNode& parent, const std::string& element, std::u16string_view text) {
    if (text.empty()) return;
    XmlElementNode& run = parent.addChildElement("w:r");
    for (size_t at = 0; at < text.size();) {
        // Where no separator is left, npos is cut to the size, so the last piece ends there and
        // `at` goes past the end of the loop.
        const size_t end = std::min(text.find_first_of(u"\t\n", at), text.size());
        if (end > at)
            run.addChildElement(element)
                .addAttribute("xml:space", "preserve")
                .addText(text.substr(at, end - at));
        if (end < text.size()) run.addChildElement(text[end] == u'\t' ? "w:tab" : "w:br");
        at = end + 1;
    }
}

std::string MarkupOf(int32_t id, const FileMark& mark) {
    // Another format tells of the look and of its change apart.
    const bool lacksChange = mark.formatChange && mark.content.find("rPrChange") == mark.content.npos;
    // For a look, both parts are needed side by side. For other kinds, the content is returned as
    // it is and a format change is made into markup only when there is no content.
    if (mark.kind == FileMark::Kind::look && lacksChange) return mark.content + FormerMarkup(id, mark);
    // The order matters: kept content is the fullest source, and each later choice is made up from
    // less. A mark with none of them gives an empty string, which AdoptMarkup turns into no
    // elements.
    return !mark.content.empty() ? mark.content
           : mark.formatChange   ? FormerMarkup(id, mark)
           : mark.change         ? ChangeMarkup(id, *mark.change)
           : mark.form           ? ChoiceMarkup(mark)
                                 : "";
}

// [MS-DOCX] 2.6.1.6 checkbox. Nothing is known of one without a sign.
static std::string WithTickFor(XmlSource checkBox, std::u16string_view text) {
    constexpr std::u16string_view kEmptyBoxes = u"☐□▢◻◯○⬜";
    const size_t at = text.find_first_not_of(u" \r\n");
    if (at == text.npos) return std::string(checkBox.text);
    // A control that does not name its own sign for unticked has U+2610, the empty ballot box.
    const std::string_view unticked = checkBox.child("uncheckedState").attribute("w14:val").value_or("2610");
    // Any sign counts as a tick unless it is the control's own unticked one or a usual empty box.
    // With the default, "☒" is ticked and "☐" is not; "□" is not either, although it differs from
    // U+2610.
    const bool isTicked = text[at] != ParseHex(unticked) && kEmptyBoxes.find(text[at]) == kEmptyBoxes.npos;
    return checkBox.withChildren([&](XmlSource each) {
        return each.name() == "checked" ? each.withAttribute("w14:val", isTicked ? "1" : "0")
                                        : std::string(each.text);
    });
}

// Makes a kept content control fit a text that differs from the one it came with: check boxes take
// their state from the shown sign, and properties that tie the control to other content are left
// out.
std::string AsPlainControl(std::string_view element, std::span<const CTextChar> text) {
    const XmlSource control{element}, properties = control.child("sdtPr");
    std::u16string shown;
    for (const CTextChar& cell : text)
        if (IsPlainTextCharacter(cell)) shown += static_cast<char16_t>(cell.code);
    // With no cells at all, the text inside the control's own content is what decides about the
    // tick.
    if (text.empty())
        for (const XmlSource& run : control.child("sdtContent").descendants("t"))
            shown += Utf8ToUtf16(run.characters());
    return Replaced(element, properties.text, properties.withChildren([&](XmlSource each) {
        if (each.name() == "checkbox") return WithTickFor(each, shown);
        // With showingPlcHdr, the new text would pass for a placeholder; with dataBinding, a
        // program could replace it with the bound data on opening.
        const bool isPlain = each.name() != "showingPlcHdr" && each.name() != "dataBinding";
        return std::string(isPlain ? each.text : std::string_view());
    }));
}

std::vector<std::unique_ptr<XmlElementNode>> ParseMarkup(std::string_view markup, Vocabularies wanted) {
    const std::string root(TreeBuilder::kRoot);
    // Markup may have several elements side by side, but a document has one root, so a root is put
    // around them. TreeBuilder knows it by name and leaves it out.
    const std::string text = '<' + root + '>' + std::string(markup) + "</" + root + '>';
    CMemStream input(AsBytes(text));
    TreeBuilder builder(wanted);
    // After a failed parse, the elements read so far are dropped. Callers can't tell this from
    // empty markup and treat both as nothing to write.
    return SaxParseStream(input, {&builder}) ? std::move(builder.elements) : decltype(builder.elements)();
}

std::vector<std::unique_ptr<XmlElementNode>> AdoptMarkup(PartWriter& part, std::string_view markup) {
    std::vector<std::unique_ptr<XmlElementNode>> elements = ParseMarkup(markup, part.vocabularies());
    const std::string sourcePart = part.save.source ? part.save.source->mainPart() : "";
    // All or nothing: one element with a prefix that can't be declared makes the whole result
    // empty, as the part would not be well-formed with it.
    const bool isSound = std::ranges::all_of(
        elements, [&](const auto& element) { return part.declareNamespaces(*element, sourcePart); });
    return isSound ? std::move(elements) : decltype(elements)();
}

bool CopyChildren(XmlElementNode& parent, XmlSource source, std::initializer_list<std::string_view> names) {
    bool hasAny = false;
    // The children are added in the order of `names`, not in that of the source, so callers have
    // to pass the order that the schema asks for.
    for (std::string_view name : names) {
        const XmlSource child = source.child(name);
        if (!child || !child.qualifiedName().starts_with("w:")) continue;
        std::string text(child.text);
        // The loop goes over the attributes of the source while `text` is replaced, so the changes
        // don't disturb it. Attributes inside the child's own children are left as they are.
        for (const XmlSource::Attribute& attribute : child.attributes())
            if (!attribute.name.starts_with("w:"))
                text = XmlSource{text}.withAttribute(attribute.name, std::nullopt);
        AddSource(parent, text);
        hasAny = true;
    }
    return hasAny;
}

// The effect that an element gives details of. 0 for others, which keptLook therefore never
// removes.
uint16_t ToldEffect(const XmlElementNode& element) {
    constexpr Named<uint16_t> kEffects[] = {{"w:u", kUnderline}, {"w:dstrike", kStrikeThrough}};
    return ValueOfName(kEffects, element.name()).value_or(0);
}

// Follows the last child down to where new content belongs. In a w:sdt that is its w:sdtContent;
// an element with nothing but a properties child, such as w:smartTagPr, is itself the place.
XmlElementNode& InnermostOf(XmlElementNode& element) {
    const bool hasInner = !element.children().empty() && !element.children().back()->name().ends_with("Pr");
    return hasInner ? InnermostOf(*element.children().back()) : element;
}

bool PartWriter::declareNamespaces(XmlElementNode& element, const std::string& sourcePart) {
    Namespaces& declared = save.sourceNamespaces[sourcePart];
    // The declarations are read once for a source part and then kept in the save state, so later
    // calls find them there.
    if (declared.empty() && save.source) {
        NamespaceReader reader(declared);
        if (const auto parse = save.source->parseItemInSteps(sourcePart, {&reader})) parse->run();
    }
    std::set<std::string> missing;
    CollectNamespaces(element, missing);
    for (const std::string& name : missing) {
        // What the root of the part declares already holds for the elements below it.
        if (root().findAttribute(name)) continue;
        const auto known = declared.find(name);
        const std::string_view usual = NamespaceOf(name.substr(name.find(':') + 1));
        // The source's own declaration goes before the usual one, since a file may bind a prefix
        // as it likes. With neither, the caller has to drop the element, which may have got some
        // declarations by then.
        if (known == declared.end() && usual.empty()) return false;
        element.addAttribute(name, known == declared.end() ? usual : known->second);
    }
    return true;
}

void StoryWriter::writeFileMark(const CTextChar& cell) {
    const FileMark* mark = m_save.fileMarks ? m_save.fileMarks->find(cell.code) : nullptr;
    // Marks without an entry are passed over, and the text around them is written as usual.
    if (!mark) return;
    const bool isStart = cell.getSubKind() & kBookmarkStart;
    using enum FileMark::Kind;
    switch (mark->kind) {
        case paragraphEnd:
            return markParagraphEnd(cell.code, *mark);
        case field:
            return isStart ? startFileField(cell.code, *mark) : endFileField(cell.code);
        case wrapper:
            return isStart ? openWrapper(cell.code, *mark) : closeWrapper(cell.code);
        case look:
            // Nothing is written here. The look is stored as a string for keptLook, which parses
            // it anew for each use, and an end mark clears it.
            m_look = isStart ? MarkupOf(cell.code, *mark) : "";
            m_lookMark = isStart ? cell.code : 0;
            return;
        case markup:
        case sign:
            // The end mark needs no work of its own, because writeMarkup deals with the whole
            // range at the start.
            if (isStart) writeMarkup(cell.code, *mark);
            return;
        default:
            return;
    }
}

// Returns the markup with the ids of our own relationships, and with new ones for its drawings, as there may
// be a copy of it. A deletion whose picture is missing only has its text.
std::string StoryWriter::markupInPart(int32_t id, const FileMark& mark) {
    const bool isFromDoc = mark.kind == FileMark::Kind::markup && mark.change && mark.content.empty();
    if (isFromDoc) return ChangeMarkup(id, *mark.change, addHiddenNotes(*mark.change));
    // Without a source part, there are no relationships whose ids would have to be changed.
    if (mark.part.empty() || !m_save.source) return MarkupOf(id, mark);
    std::optional<std::string> own =
        WithOwnIds(m_part, {.markup = MarkupOf(id, mark), .part = mark.part, .isCopy = true});
    if (own) return withOwnNotes(*std::move(own));
    // Reached when the ids could not be taken over. A tracked change is then made up from its text
    // and notes; other markup is given up, and writeMarkup leaves the cells to be written as text.
    return mark.change ? ChangeMarkup(id, *mark.change, addHiddenNotes(*mark.change)) : std::string();
}

// Takes new ids for the notes in a deletion and enters them for the notes parts. Each call takes
// new ones, so it is to be called once for each time the change is written.
std::vector<int32_t> StoryWriter::addHiddenNotes(const word::TrackedChange& change) {
    std::vector<int32_t> added;
    for (const CTextChar& cell : change.hiddenText) {
        if (cell.getKind() != CharKind::note) continue;
        const bool isFootnote = cell.getSubKind() & kFootnoteRef;
        added.push_back((isFootnote ? m_save.footnoteIds : m_save.endnoteIds).takeNew());
        (isFootnote ? m_save.footnotes : m_save.endnotes).push_back(added.back());
        // Footnotes and endnotes are numbered apart, so the key has the kind as well as the id.
        // The pointer is not owned, so the change has to live until the notes are written.
        m_save.hiddenNotes[{isFootnote, added.back()}] = change.hiddenNotes[cell.code].get();
    }
    return added;
}

// When a paragraph was divided right behind a kept element, its end mark is in the next one.
static std::span<const CTextChar> FirstLetters(std::span<const CTextChar> cells, size_t count) {
    size_t end = 0;
    // Marks are passed without being counted: for a count of 2 and the cells mark, a, b, c, the
    // result is the first three cells. A count of 0 gives none.
    for (; count > 0 && end < cells.size(); ++end) count -= IsPlainTextCharacter(cells[end]);
    return cells.first(end);
}

// Written instead of the text, if that has not changed. What somebody has typed at its edges is text beside
// it. One without a text may have no end mark. The elements in it that are kept by themselves go with it.
void StoryWriter::writeMarkup(int32_t id, const FileMark& mark) {
    std::span<const CTextChar> marked = word::CellsOfFileMark(m_rest, id);
    // A range as long as all the rest is taken for one without an end mark. It is cut to as many
    // letters as the kept text has, so that it doesn't take in the whole paragraph.
    if (marked.size() == m_rest.size()) marked = FirstLetters(m_rest, mark.text.size());
    std::vector<CTextChar> own(marked.begin(), marked.end());
    // Marks of kept elements inside this one would count as other content in FindKeptText and make
    // it fail. Marks of other kinds stay in and do have that effect.
    std::erase_if(own, [this](const CTextChar& cell) {
        const bool isMark = cell.getKind() == CharKind::bookmark && word::FileMarks::isId(cell.code);
        const FileMark* inner = isMark ? m_save.fileMarks->find(cell.code) : nullptr;
        return inner && inner->kind == FileMark::Kind::markup;
    });
    const std::optional<KeptElementText> found = FindKeptText(own, mark.text);
    // Returning here or below leaves m_rest as it is, so the cells are still there to be written
    // as usual text. That is why nothing is written before both checks are passed.
    if (!found) return;
    const std::vector<CTextChar>& shown = found->text;
    std::vector<int32_t> looks = mark.looks;
    const CStyleList& styles = *m_save.document.m_StyleList;
    const CStyle *former = styles.findById(mark.styleId),
                 *style = styles.findById(m_joined ? m_joined->styleId : m_line->m_nStyleId);
    // The kept looks belong to the style that the paragraph had. When it has another now, they are
    // worked out again for that one, so that the style alone does not count as a change by the
    // user.
    if (former && style && former != style)
        looks = LooksInStyle(m_save.document, looks, former->charFormat.attr, style->charFormat.attr);
    std::vector<std::unique_ptr<XmlElementNode>> elements =
        AdoptMarkup(m_part, WithNewLook(m_save.document, markupInPart(id, mark), shown, looks));
    if (elements.empty()) return;
    for (const CTextChar& cell : found->before) writeChar(cell);
    // Text collected so far has to be in the tree before the elements are appended, or it would
    // come behind them.
    endText();
    XmlElementNode& parent = mark.kind != FileMark::Kind::sign
                                 ? runParent()
                                 : newRun(shown.empty() ? m_mark.attrIndex : shown.front().attrIndex);
    for (std::unique_ptr<XmlElementNode>& element : elements) {
        XmlElementNode& added = parent.appendChild(std::move(element));
        if (mark.form && !shown.empty()) addRunProperties(added, shown.front().attrIndex);
    }
    // The cells are dealt with and must not be written a second time. Those in `found` are copies,
    // so moving m_rest does not touch them.
    m_rest = m_rest.subspan(marked.size());
    for (const CTextChar& cell : found->behind) writeChar(cell);
}

// ---- The ends of paragraphs

// For the first paragraph of the text, which may have been joined with the next one. When nothing is left of
// its text, its label is that of the next one.
void StoryWriter::takeLook(std::span<const CTextChar> text) {
    // Points into the mark that ends the first of the joined paragraphs, or is null when the
    // line's own look holds.
    m_joined = nullptr;
    bool showsText = false;
    for (const CTextChar& cell : text) {
        const bool isMark = cell.getKind() == CharKind::bookmark && word::FileMarks::isId(cell.code);
        const FileMark* mark = isMark && m_save.fileMarks ? m_save.fileMarks->find(cell.code) : nullptr;
        showsText |=
            IsPlainTextCharacter(cell) && !IsListLabelChar(cell) && !m_save.document.getCharAttr(cell).hidden;
        // The first mark that fits is used. One of a list paragraph is passed over while no
        // visible text has come, counting neither labels nor hidden characters.
        if (!mark || !mark->joined || (mark->joined->list != 0 && !showsText)) continue;
        const size_t behind = static_cast<size_t>(&cell - text.data()) + 1;
        // A field that is no longer alive will not be written, so it can't end a paragraph either.
        // The check needs the cells behind its mark, not those from it on.
        if (mark->kind == FileMark::Kind::field && !isFieldAlive(cell.code, *mark, text.subspan(behind)))
            continue;
        m_joined = &*mark->joined;
        break;
    }
    m_style = m_save.namedStyles.use(m_joined ? m_joined->styleId : m_line->m_nStyleId);
    m_element = findElement();
}

// ECMA-376 17.13.5.15, 17.13.5.20: the insertion or deletion comes first among the properties of the mark, a
// format change last. Marks of other paragraphs, which have been deleted, may be in front of the own one.
void StoryWriter::markParagraphEnd(int32_t id, const FileMark& mark) {
    const auto isInFront = [this](const CTextChar& cell) {
        const FileMark* other = m_save.fileMarks->find(cell.code);
        return cell.getKind() == CharKind::bookmark &&
               !(other && other->kind == FileMark::Kind::paragraphEnd);
    };
    // For a joined paragraph, the mark has to be the very one that takeLook chose. For the line's
    // own end, just bookmarks may follow, and no further paragraph end among them: of several such
    // marks, the last one counts.
    if (mark.joined ? m_joined != &*mark.joined : !std::ranges::all_of(m_rest, isInFront)) return;
    // The run properties of the paragraph mark, which are the last child of the paragraph
    // properties, themselves the first child of the paragraph.
    XmlElementNode& ofMark = *paragraph().children().front()->children().back();
    // When the mark would join the paragraphs under the present state of the document, the change
    // is not written.
    if (mark.change && !word::WouldJoinNow(m_save.document, mark, m_following))
        for (std::unique_ptr<XmlElementNode>& change : AdoptMarkup(m_part, ChangeMarkup(id, *mark.change)))
            ofMark.insertChild(0, std::move(change));
    for (std::unique_ptr<XmlElementNode>& former :
         AdoptMarkup(m_part, mark.formatChange ? MarkupOf(id, mark) : "")) {
        // A former run format belongs to the mark itself. That of the paragraph is set aside in
        // m_formerFormat.
        if (former->name() == "w:rPrChange")
            ofMark.appendChild(std::move(former));
        else
            m_formerFormat = std::move(former);
    }
    if (!mark.joined) return;
    endParagraph();
    // The next paragraph may be joined with yet another one, so its look is sought in what is
    // left. This has to come before paragraph(), which opens it.
    takeLook(m_rest);
    if (!word::BeginsWithTable(m_save.document, m_rest)) paragraph();
}

// ---- Elements around text

void StoryWriter::openWrapper(int32_t id, const FileMark& mark) {
    const std::span<const CTextChar> text = word::CellsOfFileMark(m_rest, id);
    // TextOf gives nothing for cells that hold more than text, which also counts as changed. The
    // elements themselves are made later by wrapped(), once there is content for them.
    m_wrappers.push_back({id, TextOf(text) != mark.text ? AsPlainControl(mark.content, text) : mark.content});
    if (!mark.change) return;
    m_wrappers.back().change = &*mark.change;
    // A change without kept content, as from a DOC file, becomes the wrapper itself.
    if (mark.content.empty()) m_wrappers.back().markup = ChangeMarkup(id, *mark.change);
}

void StoryWriter::closeWrapper(int32_t id) {
    const auto wrapper = std::ranges::find(m_wrappers, id, &Wrapper::id);
    if (wrapper == m_wrappers.end()) return;
    // Wrappers may overlap. If A and then B are opened and A is closed first, B's element lies
    // inside A's, so B has to get a new one outside it. Those opened before A keep theirs.
    for (auto inner = wrapper; inner != m_wrappers.end(); ++inner) inner->content = nullptr;
    m_wrappers.erase(wrapper);
}

void StoryWriter::closeElements() {
    m_linkElement = nullptr;
    // The wrappers stay open; their elements are made anew when wrapped() is next called.
    for (Wrapper& wrapper : m_wrappers) wrapper.content = nullptr;
}

// The element for the content of the wrappers.
XmlElementNode& StoryWriter::wrapped(XmlElementNode& outer) {
    XmlElementNode* parent = &outer;
    // Goes from the outermost to the innermost, so each element is made inside the one before.
    for (Wrapper& wrapper : m_wrappers) {
        if (!wrapper.content) {
            std::vector<std::unique_ptr<XmlElementNode>> elements = AdoptMarkup(m_part, wrapper.markup);
            // A wrapper that can't be adopted is left out, and its content goes into the next
            // outer element.
            if (elements.empty()) continue;
            wrapper.content = &InnermostOf(parent->appendChild(std::move(elements.front())));
        }
        parent = wrapper.content;
    }
    return *parent;
}

// Details of effects that the user has removed since are left out.
std::vector<std::unique_ptr<XmlElementNode>> StoryWriter::keptLook(int32_t attrIndex) const {
    if (m_look.empty()) return {};
    std::vector<std::unique_ptr<XmlElementNode>> elements = AdoptMarkup(m_part, m_look);
    const uint16_t effects = m_save.document.m_CharAttrPool.get(attrIndex).effects;
    // A kept w:u goes when the characters are no longer underlined. Elements without an effect of
    // their own give 0 and stay.
    std::erase_if(elements, [effects](const auto& element) { return ToldEffect(*element) & ~effects; });
    return elements;
}

const char* StoryWriter::textElement() const {
    // Text in a w:del has to be w:delText, however deep the deletion is among the wrappers.
    const bool isDeleted = std::ranges::any_of(
        m_wrappers, [](const Wrapper& wrapper) { return wrapper.change && wrapper.change->isDeletion; });
    return isDeleted ? "w:delText" : "w:t";
}

// ---- Fields (ECMA-376 17.16.18)

// A program that updates the field gives its result the look of its code.
XmlElementNode& StoryWriter::newFieldRun() {
    // m_fieldLook is set just while the characters and the code of a field are written. It is that
    // of the first letter of the result, and empty when there is none.
    return m_fieldLook ? newRun(*m_fieldLook) : runParent().addChildElement("w:r");
}

XmlElementNode& StoryWriter::addFieldCharacter(std::string_view type) {
    return newFieldRun().addChildElement("w:fldChar").addAttribute("w:fldCharType", std::string(type));
}

// `character` is its markup; empty for a plain one.
void StoryWriter::beginField(const std::string& character) {
    std::vector<std::unique_ptr<XmlElementNode>> elements = AdoptMarkup(m_part, character);
    // Also taken when the markup can't be adopted, as a field without its begin character would
    // leave its end unmatched.
    if (elements.empty())
        addFieldCharacter("begin");
    else
        newFieldRun().appendChild(std::move(elements.front()));
}

// Including nested fields.
void StoryWriter::writeInstruction(const FileMark& field) {
    std::string_view instruction = field.content;
    // The kept begin characters of the nested fields, used up in the order in which their signs
    // come. When they run out, plain ones are written.
    auto character = field.innerBegins.begin();
    using word::FieldSign;
    constexpr char kSigns[] = {char(FieldSign::begin), char(FieldSign::separator), char(FieldSign::end), 0};
    constexpr const char* kTypes[] = {"begin", "separate", "end"};
    // For "IF ", begin, "PAGE", separator, "3", end, " = 1", the 3 is written as w:t and all other
    // text as w:instrText. The end of the nested field takes its entry away, so " = 1" is code of
    // the outer one again.
    std::vector<bool> areInResult{false};  // for each open field
    while (!instruction.empty()) {
        const std::string_view text = instruction.substr(0, instruction.find_first_of(kSigns));
        if (!text.empty())
            newFieldRun()
                .addChildElement(areInResult.back() ? "w:t" : "w:instrText")
                .addAttribute("xml:space", "preserve")
                .addText(text);
        instruction.remove_prefix(text.size());
        if (instruction.empty()) return;
        const size_t sign = std::string_view(kSigns).find(instruction.front());
        if (sign == 0 && character != field.innerBegins.end())
            beginField(*character++);
        else
            addFieldCharacter(kTypes[sign]);
        if (sign == 0) areInResult.push_back(false);
        if (sign == 1) areInResult.back() = true;
        // The entry of the outer field stays even if there are more ends than begins, as back()
        // needs one.
        if (sign == 2 && areInResult.size() > 1) areInResult.pop_back();
        instruction.remove_prefix(1);
    }
}

// A field that was pasted into itself stays one.
bool StoryWriter::isFieldAlive(int32_t id, const FileMark& mark, std::span<const CTextChar> rest) const {
    return !m_fileFields.contains(id) && word::IsFieldAlive(mark, rest, id) && hasMarkEnd(rest, id);
}

// One that has more than text, up to the result. What is behind paragraphs in it goes on in the last of them.
bool StoryWriter::writeCode(const FileMark& field) {
    if (field.code.empty()) return false;
    const std::optional<std::string> own =
        WithOwnIds(m_part, {"<w:body>" + field.code + "</w:body>", field.part});
    // False makes startFileField write the field from its instruction instead.
    if (!own) return false;
    const std::string code = withOwnNotes(*own);
    const std::vector<XmlSource> blocks = XmlSource{code}.children();
    const auto addTo = [&](XmlElementNode& parent, std::string_view markup) {
        for (std::unique_ptr<XmlElementNode>& element : AdoptMarkup(m_part, markup))
            parent.appendChild(std::move(element));
    };
    endText();
    // The current paragraph takes the content of the first block. With three blocks, the second is
    // added whole between the paragraphs, and the third gives its content to a new paragraph,
    // where the result follows.
    addTo(runParent(), blocks.front().content());
    if (blocks.size() == 1) return true;
    endParagraph();
    for (const XmlSource& block : std::span(blocks).subspan(1, blocks.size() - 2))
        addTo(container(), block.text);
    // Looked up again for the new paragraph, since m_rest now begins in it.
    takeLook(m_rest);
    paragraph();
    addTo(runParent(), blocks.back().content());
    return true;
}

void StoryWriter::startFileField(int32_t id, const FileMark& mark) {
    // The field is not entered in m_fileFields then, so endFileField writes nothing for it and its
    // result stays as plain text.
    if (!isFieldAlive(id, mark, m_rest)) return;
    const std::span<const CTextChar> result = word::CellsOfFileMark(m_rest, id);
    // No field characters are written for an embedded object. Its id is remembered until its end
    // mark.
    if (mark.object != 0 && IsEmbedding(mark)) return void(m_object = id);
    const auto text = std::ranges::find_if(result, IsPlainTextCharacter);
    // Holds until this method returns. endFileField sets the same look again from m_fileFields, so
    // that the end matches the begin.
    const ScopedValue look(m_fieldLook, text == result.end() ? std::nullopt : std::optional(text->attrIndex));
    if (writeCode(mark)) {
        // A silent field is not entered, so its end mark adds no second end character.
        if (!mark.isSilent) m_fileFields[id] = m_fieldLook;
        return;
    }
    beginField(mark.fieldBegin.empty() && mark.form ? MarkupOf(*mark.form) : mark.fieldBegin);
    writeInstruction(mark);
    // What somebody has typed within its marks, such as those of an index entry, would not be shown there.
    if (mark.isSilent) return void(addFieldCharacter("end"));
    // Entered before the separator, and with the look, as the end character is written in a later
    // call.
    m_fileFields[id] = m_fieldLook;
    addFieldCharacter("separate");
}

void StoryWriter::endFileField(int32_t id) {
    if (id == m_object) m_object = 0;
    // Taking the entry out also lets isFieldAlive accept the same id again further on.
    const auto field = m_fileFields.extract(id);
    if (!field) return;
    const ScopedValue look(m_fieldLook, field.mapped());
    addFieldCharacter("end");
}

// In a table of contents, which is the result of a field, some programs lose all text behind a text box that
// is not the result of another one. Fields of add-ins keep theirs when all are updated. False where none is
// needed.
bool StoryWriter::startFieldOfBox() {
    constexpr std::string_view kInstruction = " ADDIN TextBox ";
    // Not needed outside all fields, or when an open field is such an add-in field already, as
    // after saving and loading. The ids in m_fileFields come from marks that were found, so the
    // lookup has an entry.
    if (m_fileFields.empty() || std::ranges::any_of(m_fileFields, [&](const auto& field) {
            return m_save.fileMarks->find(field.first)->content == kInstruction;
        }))
        return false;
    // The field is open when this returns true, and the caller still has to write its end
    // character behind the box.
    addFieldCharacter("begin");
    writeInstruction({.kind = FileMark::Kind::field, .content = std::string(kInstruction)});
    addFieldCharacter("separate");
    return true;
}

}  // namespace kx::docx_writer
