/*
 * Turns the children of one run element into cells of its paragraph. startElement sends text,
 * properties, drawings, alternatives for shapes and the other elements each their own way, and
 * readEnd completes what can only be added once the element has been read to its end. The formats
 * are worked out from m_props on first use and kept until the properties change. They also serve
 * as a record of use: places(), asked after the run has been read, reports the formats that are
 * set by then.
 */
#include "engine/ooxml/docx_reader/run.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/common/xml/kept_markup.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/office/common/word_codes.h"
#include "engine/ooxml/docx_reader/drawing/drawing.h"
#include "engine/ooxml/docx_reader/drawing/vml_picture.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/docx_reader/paragraph.h"
#include "engine/ooxml/docx_reader/parts/empty_element.h"
#include "engine/ooxml/docx_reader/parts/tab_leader.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/xwp/model/document.h"

namespace kx::docx {

namespace {

// The 0 ends the string, since the conversion to a string view below counts up to it.
constexpr char16_t kBreakInLine[] = {kLineBreak, 0};
constexpr Named<std::u16string_view> kCharacterElements[] = {
    {"tab", u"\t"}, {"cr", kBreakInLine}, {"softHyphen", u"\u00AD"}};
// Parts of the date of today, and the page's number.
constexpr std::string_view kUnshown[] = {"dayShort",  "monthShort", "yearShort", "dayLong",
                                         "monthLong", "yearLong",   "pgNum"};
// Any other value, or none, becomes a left tab in readRunContent.
constexpr Named<TabKind> kTabAlignments[] = {{"center", TabKind::center}, {"right", TabKind::right}};

}  // namespace

DocxRunHandler::DocxRunHandler(DocxParagraph& paragraph, size_t start)
    : m_paragraph(paragraph), m_start(start) {}

// Defined here because the header only declares DocxDrawing and DocxPicture, and a unique_ptr
// needs the whole type to delete its object.
DocxRunHandler::~DocxRunHandler() = default;

// Worked out on the first call after the properties changed. A call also leaves m_look set, which
// places() takes as the sign that this format was used, so don't call it just to look.
const CCharAttr& DocxRunHandler::look() {
    return m_look ? *m_look : m_look.emplace(m_paragraph.lookOf(m_props));
}

// The look of letters in complex scripts.
const CCharAttr& DocxRunHandler::complexLook() {
    if (m_complexLook) return *m_complexLook;
    // A copy, so that m_props stays as the file has it and look() still gives the other format.
    DocxRunProps props = m_props;
    props.complexScript = true;
    return m_complexLook.emplace(m_paragraph.lookOf(props));
}

// Has to follow every change of m_props. Otherwise the next text would still get the format of the
// old properties.
void DocxRunHandler::forgetLooks() {
    m_look.reset();
    m_complexLook.reset();
}

// Gives no entry when no format was used, one when a single format covers the letters, and two
// when plain and complex letters got different ones.
std::vector<SourceRun> DocxRunHandler::places(int32_t details) const {
    std::vector<SourceRun> places;
    const auto add = [&](const CCharAttr& look, LetterKinds letters) {
        places.push_back({m_start, m_propertiesStart,
                          m_paragraph.model().document.m_CharAttrPool.findOrAdd(look), letters, details});
    };
    // With both formats set, they count as one if they are equal. With m_look alone, it also
    // covers complex letters if the run is marked as rtl or complexScript, because appendText then
    // gives the whole text to look(). A run of Latin and Arabic letters with two unequal formats
    // gives one entry for the others and one for the complex letters.
    const bool isOneLook = m_look && (m_complexLook ? *m_look == *m_complexLook
                                                    : m_props.rtl == true || m_props.complexScript == true);
    if (m_look) add(*m_look, {.complex = isOneLook, .others = true});
    if (m_complexLook && !isOneLook) add(*m_complexLook, {.complex = true});
    return places;
}

void DocxRunHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // Within the code of a field nothing is shown, so the element is skipped before it can change
    // any state here.
    if ((event.skip = m_paragraph.isInFieldCode(event))) return;
    const bool isInText = event.data2;  // some writers put line breaks there
    // The letters in front of such an inner element are added first, so that they stay in front of
    // the break. Those after it are added at the end of the text element.
    if (isInText && !event.text.empty()) appendText(Utf8ToUtf16(event.text));
    // Read as isInText when a child of this element starts.
    event.data2 = name == "t";
    if (name == "t") return;
    // Comes before the branches below, so that the count of cells is taken before the drawing adds
    // its frames.
    if (name == "drawing" || name == "pict" || name == "object" || name == "AlternateContent")
        startDrawing(event);
    if (name == "rPr") {
        // The old formats go now, and the properties are filled in by the children. The paragraph
        // hears of them in readEnd, when they are complete.
        forgetLooks();
        m_propertiesStart = event.reader.tagStart();
        HandChildrenTo(m_props, event);
        event.wantEnd = true;
    } else if (name == "drawing") {
        m_drawing = std::make_unique<DocxDrawing>(m_paragraph.model(), m_paragraph.context());
        HandChildrenTo(*m_drawing, event);
        event.wantEnd = true;
    } else if (name == "pict" || name == "object") {
        m_picture = std::make_unique<DocxPicture>(m_paragraph.model(), m_paragraph.context());
        HandChildrenTo(*m_picture, event);
        // True means that the element belongs to the choice between alternatives and has been
        // dealt with.
        event.wantEnd = true;
    } else if (!followAlternative(name, event)) {
        readRunContent(name, event);
    }
}

// Shapes are stored as DrawingML, with VML as an alternative for older programs. The VML is less exact, and
// some programs write it incorrectly.
bool DocxRunHandler::followAlternative(std::string_view name, ElementEvent& event) {
    // The value of Requires has to be equal to one of these.
    constexpr std::string_view kShapes[] = {"wps", "wpg", "wpc"};
    // A run may have several of these elements, and each makes its own choice.
    if (name == "AlternateContent") m_hasChosen = false;
    if (name == "Choice" && !m_hasChosen) {
        m_hasChosen = std::ranges::count(kShapes, AttributeReader(event).text("Requires")) > 0;
        // Its children are read like those of the run, so the drawing within reaches startElement
        // again.
        if (m_hasChosen) return true;
    }
    // Without this the same shape would be added twice, once from each alternative.
    if (name == "Fallback" && m_hasChosen) event.skip = true;
    return FollowFallback(event);
}

// Handles what needs no handler of its own. A name that no branch knows adds nothing, but its
// children are still read, except for those of "del".
void DocxRunHandler::readRunContent(std::string_view name, ElementEvent& event) {
    const AttributeReader attributes(event);
    const StoryContext& context = m_paragraph.context();
    if (name == "noBreakHyphen") {
        // The paragraph shows a plain hyphen, and the pair of calls around it ties it to the code
        // for what the file really has.
        const int32_t sign = m_paragraph.beginSign();
        m_paragraph.appendText(u"-", look());
        m_paragraph.endSign(sign, word::kNoBreakHyphen);
    } else if (std::ranges::count(kUnshown, name) > 0) {
        // Nothing is added between the two calls, so this sign holds the markup of the element and
        // no text.
        m_paragraph.endSign(m_paragraph.beginSign(), EmptyElement(event));
    } else if (name == "ruby") {
        // The sign stays open while the runs inside add their text. Its number travels in data1 to
        // readEnd, which closes it with the markup kept from here on.
        KeepMarkup(event.reader);
        event.wantEnd = true;
        event.data1 = m_paragraph.beginSign();
    } else if (name == "ptab") {
        const int32_t sign = m_paragraph.beginSign();
        m_paragraph.appendAlignedTab(attributes.choice("w:alignment", kTabAlignments).value_or(TabKind::left),
                                     ReadTabLeader(attributes), look());
        m_paragraph.endSign(sign, EmptyElement(event));
    } else if (std::optional<std::u16string_view> text = ValueOfName(kCharacterElements, name)) {
        m_paragraph.appendText(*text, look());
    } else if (name == "br") {
        appendBreak(attributes.text("w:type"));
    } else if (name == "fldChar") {
        readFieldCharacter(event);
    } else if (name == "sym") {
        appendSymbol(event);
    } else if ((name == "footnoteReference" || name == "endnoteReference") && context.allowsNotes) {
        // Where the context allows no notes, the reference falls through to the last branch and
        // adds nothing.
        DocxNotes& notes =
            name == "footnoteReference" ? m_paragraph.model().footnotes : m_paragraph.model().endnotes;
        m_paragraph.append(notes.addNoteReference(attributes.number("w:id").value_or(0), look(),
                                                  attributes.flag("w:customMarkFollows") == true));
    } else if ((name == "footnoteRef" || name == "endnoteRef") && context.notes) {
        m_paragraph.append(context.notes->ownMark(look()));
    } else if (name == "r") {
        // The phonetic guide of a ruby text, or its base text: each has attributes of its own.
        m_props = {};
        m_propertiesStart = 0;
        forgetLooks();
    } else if (name == "commentReference") {
        m_paragraph.append(context.comments->read(m_paragraph.model(), event));
        // If no text follows, no format is left, and places() reports nothing for this run.
        forgetLooks();
    } else {
        event.skip = name == "del";
    }
}

void DocxRunHandler::startDrawing(ElementEvent& event) {
    // Only the outermost element is kept. For an AlternateContent with a drawing inside, that is
    // the AlternateContent, so both of its alternatives are in the markup.
    if (!m_keptElement.empty()) return;
    KeepMarkup(event.reader);
    m_keptElement = event.name;
    // Cells from this index on are those that the drawing adds.
    m_keptStart = m_paragraph.cells().getCount();
    m_keptPlace = event.reader.tagStart();
    event.wantEnd = true;
}

void DocxRunHandler::endDrawing(ElementEvent& event) {
    if (event.name != m_keptElement) return;
    m_keptElement.clear();
    m_paragraph.keepDrawing(m_keptStart,
                            {TakeMarkup(event.reader), event.partName, m_keptPlace, event.reader.tagEnd()});
}

void DocxRunHandler::endElement(ElementEvent& event) {
    // The frames are added here. endDrawing comes second because it hands over the index where
    // they begin, and there would be no cells behind it yet.
    readEnd(event);
    endDrawing(event);
}

void DocxRunHandler::readEnd(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "t") {
        appendText(Utf8ToUtf16(event.text));
    } else if (name == "rPr") {
        m_paragraph.beginLook(m_props);
    } else if (name == "ruby") {
        m_paragraph.endSign(static_cast<int32_t>(event.data1), TakeMarkup(event.reader), event.partName);
    } else if (name == "instrText") {
        m_paragraph.fields().addHiddenText(event.text);
    } else if (m_form && event.target == &*m_form) {
        // A field begins at the end of its character, not at the start, because its form data are
        // children that have to be read first.
        m_paragraph.beginField(*m_form, TakeMarkup(event.reader), look());
        m_paragraph.fields().noteStart(m_start);
        m_form.reset();
    } else if (m_drawing && event.target == m_drawing.get()) {
        m_paragraph.appendFrame(std::exchange(m_drawing, nullptr)->finishDrawing(), look());
    } else if (m_picture && event.target == m_picture.get()) {
        // One picture element can give several frames, which are added in their order.
        for (std::unique_ptr<CFrame>& frame : std::exchange(m_picture, nullptr)->takeFrames())
            m_paragraph.appendFrame(std::move(frame), look());
    }
}

void DocxRunHandler::appendText(std::u16string text) {
    // Line ends within XML text are mere white space. Real breaks come from elements such as br
    // and cr.
    std::ranges::replace_if(
        text, [](char16_t code) { return code == u'\n' || code == u'\r'; }, u' ');
    // The same condition as in places(), which relies on it to tell which letters a format covers.
    // Change both together.
    const bool isOneLook = m_props.rtl == true || m_props.complexScript == true;
    const auto firstComplex = std::ranges::find_if(text, IsComplexScript);
    if (isOneLook || firstComplex == text.end()) return m_paragraph.appendText(text, look());
    // Signs before the first letter go with that.
    bool isComplex = std::find_if(text.begin(), firstComplex, IsOtherLetter) == firstComplex;
    // Each turn takes the text up to the first letter of the other kind, so signs between letters
    // stay with those before them. If L is a complex letter, and hyphen and space belong to
    // neither kind, "a-LL b" is added as "a-", "LL " and "b", where only "LL " gets complexLook().
    for (std::u16string_view rest = text; !rest.empty(); isComplex = !isComplex) {
        const auto end = std::ranges::find_if(rest, isComplex ? IsOtherLetter : IsComplexScript);
        const std::u16string_view part(rest.begin(), end);
        m_paragraph.appendText(part, isComplex ? complexLook() : look());
        rest.remove_prefix(part.size());
    }
}

void DocxRunHandler::appendSymbol(const ElementEvent& event) {
    const AttributeReader attributes(event);
    // A copy, as the font of the symbol must not spread to the text after it, which uses the
    // format kept in m_look.
    CCharAttr sign = look();
    if (std::string_view font = attributes.text("w:font"); !font.empty())
        sign.fontIdLatin = sign.fontIdFar = m_paragraph.model().attributes.findFontIndex(std::string(font));
    const char16_t code = SignWithHighCode(m_paragraph.model().document,
                                           static_cast<char16_t>(attributes.hex("w:char").value_or(0)), sign);
    // Control codes and halves of surrogate pairs cannot stand alone in the text. A missing w:char
    // is read as 0.
    if (code < u' ' || IsSurrogate(code)) return;
    m_paragraph.appendText({&code, 1}, sign);
}

// Page and column breaks only have a meaning in the body.
void DocxRunHandler::appendBreak(std::string_view type) {
    const bool hasPages = m_paragraph.context().isBody && !m_paragraph.props().frame();
    // In a frame, a header or a cell, a page break becomes a break in the line, as does a w:br
    // without a type.
    if (hasPages && (type == "page" || type == "column"))
        m_paragraph.appendBreak(type == "page" ? kPageBreak : kColumnBreak, look());
    else
        m_paragraph.appendText(kBreakInLine, look());
}

void DocxRunHandler::readFieldCharacter(ElementEvent& event) {
    const std::string_view type = AttributeReader(event).text("w:fldCharType");
    // Called for its effect: it sets m_look, so that places() also lists a run that has nothing
    // but a field character.
    look();
    // Only the begin character has children to read and needs its end. The others act at once and
    // are skipped.
    event.wantEnd = type == "begin";
    event.skip = !event.wantEnd;
    if (type == "begin") {
        HandChildrenTo(m_form.emplace(), event);
        KeepMarkup(event.reader);
    }
    if (type == "separate") m_paragraph.separateField();
    if (type == "end") m_paragraph.endField();
}

}  // namespace kx::docx
