/*
 * Reads the texts that stand beside the body: footnotes, endnotes, headers and footers. A note
 * reference makes readNoteMark fetch the note and add it to the collected texts of its kind, which
 * the hand-over methods later put into the document. Headers and footers become frames of their
 * own, placed on a page at once or kept with a section. Note parts are read at the first reference
 * to them, and the frames of sections are kept for reuse.
 */
#include "engine/note/reader/side_stories.h"

#include "engine/note/format/exact_values.h"
#include "engine/note/reader/note_reader.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/pages.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/lookups.h"

namespace kx::note {

namespace {

// clang-format off
constexpr Named<NumberFormat> kNoteFormats[] = {
    {"upperRoman", NumberFormat::upperRoman}, {"lowerRoman", NumberFormat::lowerRoman},
    {"upperLetter", NumberFormat::upperLetter}, {"lowerLetter", NumberFormat::lowerLetter},
    {"ganada", NumberFormat::hangulSyllable}, {"koreanDigital", NumberFormat::hangulSyllable},
    {"koreanDigital2", NumberFormat::hangulSyllable}, {"koreanLegal", NumberFormat::hangulSyllable},
    {"decimalEnclosedCircle", NumberFormat::circled}, {"chosung", NumberFormat::hangulConsonant},
    {"bullet", NumberFormat::bullet}};
constexpr Named<std::shared_ptr<CFrame> HeaderFooterSet::*> kFurnitureTypes[] = {
    {"default", &HeaderFooterSet::normal}, {"first", &HeaderFooterSet::first}, {"even", &HeaderFooterSet::even}};
// clang-format on

bool IsHeader(Element reference) { return reference.name() == "tv:headerReference"; }
bool IsFurniture(Element reference) {
    return IsHeader(reference) || reference.name() == "tv:footerReference";
}

void ReadNoteFormat(Element element, CNoteSettings& settings) {
    // A format that is not in the table becomes decimal, while a missing element leaves the
    // earlier setting.
    if (const Element format = element["tv:numFmt"])
        settings.numberFormat =
            static_cast<uint8_t>(format.choice(kNoteFormats).value_or(NumberFormat::decimal));
    SetIfGiven(settings.startNumber, element["tv:numStart"].length());
}

}  // namespace

SideStories::SideStories(TvkDocumentReader& reader)
    : m_reader(reader),
      m_footnotes{kFootnotesPart, {reader.document, NoteKind::footnote}},
      m_endnotes{kEndnotesPart, {reader.document, NoteKind::endnote}} {
    // The default.
    reader.document.m_EndnoteSettings.numberFormat = static_cast<uint8_t>(NumberFormat::lowerRoman);
}

// ---- Notes

std::optional<CTextChar> SideStories::readNoteMark(Element element, const CTextChar& attr,
                                                   const StoryContext& context) {
    const std::string_view name = element.name();
    // The prefix matches both tv:footnoteRef and tv:footnoteReference. The ending checked below
    // tells them apart: a Reference in the text brings in a note, the short form is the number
    // inside one and is dropped elsewhere.
    const bool isFootnote = name.starts_with("tv:footnoteRef");
    if (!isFootnote && !name.starts_with("tv:endnoteRef")) return {};
    Notes& notes = isFootnote ? m_footnotes : m_endnotes;
    CCharAttr look = m_reader.document.getCharAttr(attr);
    if (attr.getKind() != CharKind::note) look = word::LookOfNoteMark(look);  // in older notes
    if (name.ends_with("Reference"))
        return context.allowsNotes ? std::optional(readReference(notes, element, look, context))
                                   : std::nullopt;
    if (!context.isNote) return {};
    return CTextChar::make(0, m_reader.document.m_CharAttrPool.findOrAdd(look), CharKind::note,
                           isFootnote ? kFootnoteNumber : kEndnoteNumber);
}

// A note that is missing in the file is empty but for its number.
CTextChar SideStories::readReference(Notes& notes, Element reference, const CCharAttr& look,
                                     const StoryContext& context) {
    std::string part = m_reader.package.findPart({{notes.part.relationship}});
    if (part.empty()) part = notes.part.name;  // the links are damaged
    // The tree is kept because the elements in byId refer to its nodes. Notes with a type other
    // than normal are left out.
    if (!notes.tree) {
        for (Element note : notes.tree.emplace(m_reader.readPart(part)).root().children()) {
            if (note.find("tv:type").value_or("normal") == "normal")
                notes.byId.emplace(note.number("tv:id").value_or(0), note);
        }
    }
    const std::optional<int32_t> id = reference.number("tv:id");
    // A reference without an id takes the first note that is still in byId. With notes 1 and 2, a
    // reference to 2 followed by one without an id gives 2 and then 1.
    const auto found = id ? notes.byId.find(*id) : notes.byId.begin();
    // Extracting the note means that it is used once; a second reference to the same id finds
    // nothing and gets an empty note.
    const Element note = found == notes.byId.end() ? Element() : notes.byId.extract(found).mapped();
    const StoryContext inNote{.part = part, .page = context.page, .depth = context.depth, .isNote = true};
    const std::unique_ptr<CLineList> text = Story::readText(m_reader, inNote, note);
    return note ? notes.texts.addUnchanged(*text, look) : notes.texts.add(*text, look);
}

// TvkDocumentReader calls this in each step, after the pages of that step have been read.
void SideStories::handOverFootnotes() { appendFootnoteText(m_reader.document, m_footnotes.texts.text()); }

void SideStories::handOverEndnotes() {
    // Needs a line in the document, which the reader's finish() ensures. Text read later would
    // come after the endnotes, so this has to wait for the last page.
    getLastLine(m_reader.document)->getOwnerList()->appendAll(m_endnotes.texts.text());
}

// ---- Headers and footers

std::unique_ptr<CFrame> SideStories::readFurniture(Element reference, const StoryContext& context) {
    const bool isHeader = IsHeader(reference);
    const std::string part =
        m_reader.package.findPart(context.part, {{isHeader ? "header" : "footer", reference.text("r:id")}});
    const PartTree tree = m_reader.readPart(part);
    // The caller gets null for a missing part or one without a root; if the part exists but is
    // damaged, readPart has already recorded it.
    if (!tree.root()) return nullptr;
    std::unique_ptr<CFrame> frame =
        createBareFrame(m_reader.document, isHeader ? FrameType::header : FrameType::footer, {0, 0, 0, 0});
    ReadExact(tree.root(), static_cast<FrameProperties&>(*frame));
    // The context names the header's or footer's own part, so that links in its text are looked up
    // there and not in the part that refers to it.
    frame->setLineList(Story::readText(m_reader, {.part = part, .page = context.page}, tree.root()));
    return frame;
}

std::shared_ptr<CSectionBreak> SideStories::readSection(Element element, const StoryContext& context) {
    auto section = std::make_shared<CSectionBreak>();
    ReadFields(element, *section);
    const Element given = element["tv:furniture"];
    // Leaves furniture unset, which differs from a section that has the element but no references
    // in it.
    if (!given) return section;

    SectionFurniture& furniture = section->furniture.emplace();
    furniture.titlePage = given["tv:titlePg"].isOn().value_or(false);
    furniture.evenAndOdd = given["tv:evenAndOddHeaders"].isOn().value_or(false);
    for (Element reference : given.children()) {
        const auto slot = reference.choice(kFurnitureTypes, "tv:type");
        if (!slot || !IsFurniture(reference)) continue;
        // Keyed by element name and link id, so that sections with the same reference share one
        // frame and the part is not read again.
        std::shared_ptr<CFrame>& frame =
            m_furniture[std::string(reference.name()).append(reference.text("r:id"))];
        if (!frame) frame = readFurniture(reference, context);
        (IsHeader(reference) ? furniture.headers : furniture.footers).** slot = frame;
    }
    return section;
}

void SideStories::readPageFurniture(Element element, const std::string& part, CPage& page) {
    CWpDocument& document = m_reader.document;
    // These settings belong to the whole document, so the last page that gives a value decides it.
    ReadNoteFormat(element["tv:footnotePr"], document.m_FootnoteSettings);
    ReadNoteFormat(element["tv:endnotePr"], document.m_EndnoteSettings);

    // A missing tv:titlePg compares unequal to true and selects the default type. Just one type is
    // placed on a page here, and references of other types are skipped.
    const std::string_view wanted = element["tv:titlePg"].isOn() == true ? "first" : "default";
    for (Element reference : element.children()) {
        if (!IsFurniture(reference) || reference.text("tv:type") != wanted) continue;
        std::unique_ptr<CFrame> frame = readFurniture(reference, {.part = part, .page = &page});
        if (!frame) continue;
        // The frame was created with an empty rectangle, so a width of 0 means that no exact one
        // was read. It then gets the width of the body and no height yet: on a page 16000 high, a
        // footer distance of 800 puts it at 15200.
        if (frame->getWidth() == 0) {
            const int32_t y = IsHeader(reference) ? page.m_HeaderSettings.m_nDistance
                                                  : page.m_Size.height - page.m_FooterSettings.m_nDistance;
            frame->m_rcFrame = {page.getBodyRect().left, y, page.getBodyRect().right, y};
        }
        setHeaderFooter(document, page, IsHeader(reference) ? kHeaderPart : kFooterPart, std::move(frame));
    }
}

}  // namespace kx::note
