#include "engine/ooxml/docx_reader/notes.h"

#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/model/document.h"

namespace kx::docx {

namespace {

// Marks are raised for what they are.
CTextChar NoteMark(CWpDocument& document, CCharAttr look, NoteSubKind subKind, int32_t number) {
    look.kind = CharKind::note;
    look.subKind = subKind;
    look.effects &= ~kScript;
    return {document.m_CharAttrPool.findOrAdd(look), number};
}

}  // namespace

DocxNotes::DocxNotes(DocxModel& model, NoteKind kind) : m_model(model), m_kind(kind) {}

DocxNotes::~DocxNotes() = default;

CTextChar DocxNotes::addNoteReference(int32_t id, CCharAttr look) {
    if (!std::exchange(m_isRead, true)) readPart();
    CWpDocument& document = m_model.document;
    const int32_t number =
        ++(isFootnote() ? document.m_FootnoteSettings : document.m_EndnoteSettings).noteCount;
    const std::unique_ptr<CLineList> lines = takeNote(id);
    giveNumber(*lines, number);
    m_text.appendAll(*lines);
    return NoteMark(document, look, isFootnote() ? kFootnoteRef : kEndnoteRef, number);
}

CTextChar DocxNotes::ownMark(CCharAttr look) const {
    return NoteMark(m_model.document, look, isFootnote() ? kFootnoteNumber : kEndnoteNumber, 0);
}

void DocxNotes::readPart() {
    const DocxSectionProps& section = m_model.sections.current();
    const DocxNoteProps& props = isFootnote() ? section.footnoteProps : section.endnoteProps;
    CNoteSettings& settings =
        isFootnote() ? m_model.document.m_FootnoteSettings : m_model.document.m_EndnoteSettings;
    settings.numberFormat = static_cast<uint8_t>(
        props.numFmt.value_or(isFootnote() ? NumberFormat::decimal : NumberFormat::lowerRoman));
    if (isFootnote()) SetIfGiven(settings.startNumber, m_model.reader.settings.footnoteProps.numStart);
    SetIfGiven(settings.startNumber, props.numStart);
    settings.raised = true;
    settings.suffix = RefString();
    m_model.reader.package.parseMainChild({this}, isFootnote() ? "footnotes" : "endnotes");
}

std::unique_ptr<CLineList> DocxNotes::takeNote(int32_t id) {
    const auto note = m_notes.extract(id);
    return note ? note.mapped()->finish() : Story(m_model, {}).finish();
}

// The model finds a note by the mark that it begins with, which a file may leave out.
void DocxNotes::giveNumber(CLineList& lines, int32_t number) const {
    bool hasMark = false;
    for (CLine& line : lines) {
        line.m_nNoteId = number;
        for (CTextChar& cell : line.m_Chars) {
            if (cell.getKind() != CharKind::note) continue;
            cell.code = number;
            hasMark = true;
        }
    }
    if (hasMark) return;
    CLine& first = *lines.getFirst();
    first.m_Chars.insertAt(0, {ownMark(first.getLastChar()->getAttr()).attrIndex, number});
    rebindAnchors(m_model.document, first);
}

void DocxNotes::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "footnotes" || name == "endnotes") return;
    const AttributeReader attributes(event);
    const std::optional<int32_t> id = attributes.number("w:id");
    // The others are the separators between text and notes.
    event.skip = !id || attributes.find("w:type").value_or("normal") != "normal";
    if (event.skip) return;
    m_notes[*id] = std::make_unique<Story>(
        m_model, StoryContext{.width = m_model.sections.columnWidth(), .notes = this});
    HandChildrenTo(*m_notes[*id], event);
}

}  // namespace kx::docx
