/*
 * Drives the conversion of a whole document. The constructor fills in what all texts share, starts
 * the first section and creates the first page. After that, convertStep is called until it returns
 * true, and each call reads blocks of the body and hands finished lines to the document in one go.
 * Headers, footers and text boxes are read as stories of their own through convertGuardedStory.
 */
#include "engine/office/doc/reader/converter.h"

#include "engine/office/doc/records/dttm.h"
#include "engine/office/word/section_pages.h"
#include "engine/xwp/model/document.h"

namespace kx::doc {

// A negative colour means that the document has no background, which counts as light paper.
static word::Backdrop PaperOf(const CWpDocument& document) {
    const int32_t color = document.m_nBackgroundColor;
    return color < 0 ? word::Backdrop::light : BackdropOf(static_cast<uint32_t>(color));
}

DocToXwpConverter::DocToXwpConverter(CWpDocument& target, DocFile& source, word::FileMarks& kept,
                                     FileNumbers& names, bool withPlaces)
    : document(target),
      file(source),
      fileMarks(kept),
      numbers(names),
      marksPlaces(withPlaces),
      attributes(target, source, names),
      drawings(*this),
      sections(*this),
      marks(*this),
      m_body(*this, {.isBody = true, .inMainText = true, .backdrop = PaperOf(target)}),
      m_rest(source.rangeOf(TextPart::main)) {
    numbers.listTables = &file.lists;
    numbers.dataSize = static_cast<uint32_t>(file.data->getSize());
    for (const TableString& author : file.changeAuthors) numbers.authors.push_back(author.text);
    // The first section has to be started before the page is created and the direction is read,
    // since both come from the current section.
    m_body.startNextSection();
    word::CreateFirstPage(document, sections.page());
    document.m_bRightToLeft = sections.current().fBiDi != 0;
    document.m_bAddsSpaces = file.dop.addsParagraphSpaces;
    document.m_bReadOnly = file.dop.isReadOnly || file.fib.has(Fib::fWriteReservation) ||
                           file.fib.has(Fib::fReadOnlyRecommended);
}

bool DocToXwpConverter::convertStep(int32_t pageLimit) {
    // The goal is relative to the height already read, so each step adds about pageLimit pages.
    const int64_t heightWanted =
        m_body.estimatedHeight() + word::HeightOfPagesUpTo(document, sections.page(), pageLimit);
    while (!m_rest.isEmpty()) {
        m_body.readBlock(m_rest);
        // Reading goes on past the goal until there are settled lines to hand over. If the body
        // ends first, the code after the loop finishes it.
        if (m_rest.isEmpty() || m_body.estimatedHeight() < heightWanted || !m_body.hasSettledLines())
            continue;
        word::HandOver(document, *m_body.takeSettledLines(), marks.footnotes);
        return false;
    }
    const std::unique_ptr<CLineList> rest = m_body.finishBody();
    // Endnotes follow the last line of the body, so they can be added only when it is complete.
    rest->appendAll(marks.endnotes.text());
    word::HandOver(document, *rest, marks.footnotes);
    return true;
}

// An index without an author gives an empty name but keeps the date.
word::ChangeAuthor DocToXwpConverter::authorOf(const PropRMark& change) const {
    const std::vector<TableString>& authors = file.changeAuthors;
    return {change.ibst < authors.size() ? authors[change.ibst].text : u"", DateOfDttm(change.dttm)};
}

word::TrackedChange DocToXwpConverter::changeOf(const Chp& chp, bool isDeletion) const {
    PropRMark by;
    by.ibst = isDeletion ? chp.ibstRMarkDel : chp.ibstRMark;
    by.dttm = isDeletion ? chp.dttmRMarkDel : chp.dttmRMark;
    return {authorOf(by), isDeletion};
}

std::unique_ptr<CLineList> DocToXwpConverter::convertGuardedStory(CpRange range,
                                                                  const StoryContext& context) {
    // The extra mark is cut only after another paragraph mark, so a text that consists of a single
    // mark keeps its one paragraph.
    if (file.textOf(range).ends_with(u"\r\r")) --range.end;
    Story story(*this, context);
    story.convertStoryRange(range);
    return story.finish();
}

}  // namespace kx::doc
