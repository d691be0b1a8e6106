/*
 * Reads the part with the footnotes or endnotes and gives out their texts one by one. The first
 * request, for a shown or a hidden note, parses the whole part into m_notes; takeNote then removes
 * the note it returns. Numbering is set just before that first parse, from the section current at
 * that time.
 */
#include "engine/ooxml/docx_reader/notes.h"

#include "engine/common/scoped_value.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/model/document.h"

namespace kx::docx {

DocxNotes::DocxNotes(DocxModel& model, NoteKind kind) : NoteTexts(model.document, kind), m_model(model) {}

DocxNotes::~DocxNotes() = default;

CTextChar DocxNotes::addNoteReference(int32_t id, const CCharAttr& look, bool hasOwnSign) {
    if (!std::exchange(m_isRead, true)) parseNotesPart();
    const CTextChar reference = add(*takeNote(id), look, hasOwnSign);
    // Kept by the code of the new character, which differs from the id in the file.
    SourceText::Ids& ids = m_model.sourceText.ids;
    (isFootnote() ? ids.footnotes : ids.endnotes)[reference.code] = id;
    return reference;
}

std::unique_ptr<CLineList> DocxNotes::readHiddenNote(int32_t id) {
    if (!std::exchange(m_isRead, true)) parseNotesPart();
    return takeNote(id);
}

void DocxNotes::parseNotesPart() {
    const DocxSectionProps& section = m_model.sections.current();
    const DocxNoteProps& props = isFootnote() ? section.footnoteProps : section.endnoteProps;
    // A start given by the section wins. With none there and 5 in the settings, footnotes start at
    // 5, but endnotes at 1.
    const int32_t start = isFootnote() ? m_model.reader.settings.footnoteProps.numStart.value_or(1) : 1;
    setNumbering(props.numFmt.value_or(isFootnote() ? NumberFormat::decimal : NumberFormat::lowerRoman),
                 props.numStart.value_or(start));
    if (isFootnote()) m_model.document.m_FootnoteSettings.restart = props.restartsEachPage;
    parsePart();
}

void DocxNotes::parsePart() {
    // The part is read in the midst of the body, whose list numbers must not move on with the
    // lists in notes.
    const ScopedValue ownLists(m_model.lists.counters(), {});
    DocxReader& reader = m_model.reader;
    reader.parse(reader.package.findPart({{isFootnote() ? "footnotes" : "endnotes"}}), {this});
}

std::unique_ptr<CLineList> DocxNotes::takeNote(int32_t id) {
    constexpr int32_t kMostCopies = 100;  // in a file that wants to keep us busy
    // A note already taken is no longer in m_notes, so the part is parsed again for this id alone.
    // An id that does not exist takes this path too, and uses up one of the copies.
    if (!m_notes.contains(id) && m_copies++ < kMostCopies) {
        m_copied = id;
        parsePart();
    }
    const auto note = m_notes.extract(id);
    return note ? note.mapped()->finish() : Story(m_model, {}).finish();
}

void DocxNotes::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "footnotes" || name == "endnotes") return;
    const AttributeReader attributes(event);
    const std::optional<int32_t> id = attributes.number("w:id");
    // The others are the separators between text and notes.
    event.skip =
        !id || attributes.find("w:type").value_or("normal") != "normal" || (m_copied && id != m_copied);
    if (event.skip) return;
    // Of two notes with the same id, the later one replaces the earlier.
    m_notes[*id] = std::make_unique<Story>(
        m_model,
        StoryContext{.width = m_model.sections.columnWidth(), .notes = this, .backdrop = m_model.paper()});
    HandChildrenTo(*m_notes[*id], event);
}

}  // namespace kx::docx
