/*
 * Turns the elements that bound a comment's range into field marks for the text. A start opens a
 * range in m_open and gives a start mark, and an end looks its id up there, gives the end mark and
 * drops the range. A reference takes both steps in that order, so that a comment without a range
 * still gets a pair of marks around nothing.
 */
#include "engine/ooxml/docx_reader/comment_ranges.h"

#include <algorithm>

#include "engine/common/xml/xml_values.h"
#include "engine/office/word/links.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::docx {

CTextCharArray CommentRanges::read(DocxModel& model, const ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const bool isStart = name == "commentRangeStart", isReference = name == "commentReference";
    CTextCharArray marks;
    if (!isStart && !isReference && name != "commentRangeEnd") return marks;
    const int32_t id = AttributeReader(event).number("w:id").value_or(0);
    if (isStart || isReference) open(model, id, marks);
    if (!isStart) close(id, marks);
    return marks;
}

void CommentRanges::open(DocxModel& model, int32_t id, CTextCharArray& marks) {
    const std::optional<DocxComment> read = model.reader.comments.take(id);
    // Without a comment for this id nothing is opened, so its end finds no range and gives no mark
    // either.
    if (!read) return;
    CHyperlink& comment = word::AddComment(model.document, read->text);
    comment.m_strAuthor = RefString(read->author);
    comment.m_strInitials = RefString(read->initials);
    comment.m_strDate = RefString(read->date);
    model.sourceText.ids.comments[comment.m_nId] = id;
    m_open.push_back({id, &comment});
    marks.add(FieldMark(comment, kFieldStart));
}

void CommentRanges::close(int32_t id, CTextCharArray& marks) {
    const auto range = std::ranges::find(m_open, id, &Range::id);
    if (range == m_open.end()) return;
    marks.add(FieldMark(*range->comment, kFieldEnd));
    m_open.erase(range);
}

}  // namespace kx::docx
