#include "engine/ooxml/docx_reader/model.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/lookups.h"

namespace kx::docx {

namespace {

enum Place : intptr_t { kBeforeBody, kInBody };

}  // namespace

DocxModel::DocxModel(CWpDocument& target, DocxReader& parts)
    : document(target),
      reader(parts),
      attributes(target, parts),
      lists(target, parts.numbering, attributes),
      bookmarks(target),
      sections(*this),
      footnotes(*this, NoteKind::footnote),
      endnotes(*this, NoteKind::endnote),
      m_body(std::make_unique<Story>(*this, StoryContext{.isBody = true, .allowsNotes = true})),
      m_parse(parts.package.parseItemInSteps(parts.package.mainPart(), {this})) {
    m_body->startNextSection();
    createFirstPage();
    SetIfGiven(document.m_nBackgroundColor, reader.sections.background().color);
    document.m_bRightToLeft = sections.current().bidi;
    document.m_bReadOnly = reader.settings.readOnly || reader.settings.writeProtection;
}

DocxModel::~DocxModel() = default;

void DocxModel::createFirstPage() {
    const CSectionBreak& format = sections.page();
    CPage& page = *document.m_Pages.getPage(1);
    page.m_bShowsMasterFrames = true;
    page.m_Size = format.pageSize;
    page.m_Setup.setMargins(page.m_Size, format.marginLeft, format.marginTop, format.marginRight,
                            format.marginBottom);
    if (page.m_pColumns->isEmpty()) makeColumnFrames(page);
}

bool DocxModel::buildDocument(int32_t pageLimit) {
    const VxRect area = sections.textArea();
    const int64_t pagesWanted = std::max<int64_t>(int64_t{pageLimit} - document.m_Pages.getCount() + 1, 1);
    m_heightWanted =
        m_body->estimatedHeight() + pagesWanted * (area.bottom - area.top) * sections.page().columnCount;

    const SaxReaderContext::State state = m_parse->run();
    if (!m_hasBody) throw DamagedData("the main part has no body");
    if (state == SaxReaderContext::State::suspended) {
        handOver(m_body->lines());
        return false;
    }
    const std::unique_ptr<CLineList> rest = m_body->finish();
    rest->appendAll(endnotes.text());
    handOver(*rest);
    if (state == SaxReaderContext::State::failed) throw DamagedData("the main part is no sound XML");
    return true;
}

void DocxModel::handOver(CLineList& lines) {
    findLastFrame(document)->getLineList()->appendAll(lines);
    if (!footnotes.text().isEmpty()) appendFootnoteText(document, footnotes.text());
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
    const bool hasEnough = m_body->estimatedHeight() >= m_heightWanted && !m_body->lines().isEmpty();
    if (hasEnough) event.reader.suspend();
}

}  // namespace kx::docx
