/*
 * Sets up what the texts of one document share, then parses the main part in steps. Elements
 * inside the body go to the Story in m_body, and after an end tag its estimated height is compared
 * with m_heightWanted to decide whether the parser is suspended. A step that has found the body
 * passes its finished lines to handOver.
 */
#include "engine/ooxml/docx_reader/model.h"

#include "engine/common/errors.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/section_break.h"

namespace kx::docx {

namespace {

// Kept in data2 of the event: the body element sets it, and the elements inside find it there.
enum Place : intptr_t { kBeforeBody, kInBody };

}  // namespace

DocxModel::DocxModel(CWpDocument& target, DocxReader& parts, word::FileMarks& marks, SourceText& text)
    : document(target),
      reader(parts),
      fileMarks(marks),
      sourceText(text),
      frames{target, parts.package},
      attributes(target, parts),
      lists(target, parts.numbering, attributes),
      bookmarks(target, text),
      sections(*this),
      footnotes(*this, NoteKind::footnote),
      endnotes(*this, NoteKind::endnote),
      fieldCodes(parts.package),
      m_body(std::make_unique<Story>(*this, StoryContext{.isBody = true, .allowsNotes = true})),
      m_parse(parts.package.parseItemInSteps(parts.package.mainPart(), {this})) {
    // The first page takes its size from sections.page(), so the section has to be started before
    // the page is created.
    m_body->startNextSection();
    word::CreateFirstPage(document, sections.page());
    if (reader.settings.showsBackground)
        SetIfGiven(document.m_nBackgroundColor, reader.sections.background().color);
    document.m_bRightToLeft = sections.current().bidi;
    document.m_bAddsSpaces = reader.settings.addsParagraphSpaces;
    document.m_bReadOnly = reader.settings.readOnly || reader.settings.writeProtection;
}

DocxModel::~DocxModel() = default;

void DocxModel::place(const StoryContext& context, word::FloatingAnchor anchor, CFrame& frame) const {
    using Base = word::AxisPlacement::Base;
    const word::Room room = roomOf(context);
    // An anchor laid out in its cell is measured from the text there, except on an axis bound to a
    // character.
    if (context.isCell && anchor.isLaidOutInCell)
        for (word::AxisPlacement* axis : {&anchor.placement.horizontal, &anchor.placement.vertical})
            if (axis->base != Base::character) axis->base = Base::text;
    Base& base = anchor.placement.horizontal.base;
    // In other formats a drawing moves with text that an object pushes aside, unless it is bound to the
    // margin. That is the same place in the only column of a page.
    const bool staysInColumn = !reader.settings.pushesDrawings && anchor.wrap == WrapMode::none;
    if (staysInColumn && base == Base::text && context.isBody && room.page.columnCount <= 1)
        base = Base::margin;
    word::AlignedFrames::place(document, room, anchor, frame);
}

Backdrop DocxModel::paper() const {
    const auto& color = reader.sections.background().color;
    const bool isPlain = reader.settings.showsBackground && !reader.sections.background().shape;
    return isPlain && color && DocxIsDarkColor(*color) ? Backdrop::dark : Backdrop::light;
}

bool DocxModel::buildDocument(int32_t pageLimit) {
    // The limit counts from what the body already has, so that each step adds about the same pages
    // anew.
    m_heightWanted =
        m_body->estimatedHeight() + word::HeightOfPagesUpTo(document, sections.page(), pageLimit);
    const SaxReaderContext::State state = m_parse->run();
    if (!m_hasBody) throw DamagedData("the main part has no body");
    if (state == SaxReaderContext::State::suspended) {
        handOver(*m_body->takeSettledLines());
        return false;
    }
    const std::unique_ptr<CLineList> rest = m_body->finishBody();
    // Endnotes follow the last line of the body, while footnotes are handed over with each step.
    rest->appendAll(endnotes.text());
    handOver(*rest);
    // Thrown after handOver, so the text read before the damage is in the document.
    if (state == SaxReaderContext::State::failed) throw DamagedData("the main part is no sound XML");
    return true;
}

void DocxModel::handOver(CLineList& body) {
    sourceText.settle(document, body);
    sourceText.settle(document, footnotes.text());
    word::HandOver(document, body, footnotes);
}

void DocxModel::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (event.data2 == kInBody) {
        m_body->startElement(event);
    } else if (name == "body") {
        m_hasBody = true;
        event.data2 = kInBody;
    } else if (name != "document") {
        event.skip = true;
    }
}

void DocxModel::endElement(ElementEvent& event) {
    m_body->endElement(event);
    // Without settled lines a suspended step would have nothing to hand over, so parsing goes on
    // past the wanted height.
    const bool hasEnough = m_body->estimatedHeight() >= m_heightWanted && m_body->hasSettledLines();
    if (hasEnough) event.reader.suspend();
}

}  // namespace kx::docx
