/*
 * Collects the places of bookmarks, comments and notes when it is created, and later makes the
 * characters and texts for them. The marks are sorted by place, which the searches rely on, and
 * each holds the index of its entry in the file's lists. A start has to be converted before its
 * end, because it creates the bookmark or comment that the end refers to. Note texts are read on
 * request by stories of their own, with list numbers that go on from note to note of the same
 * kind.
 */
#include "engine/office/doc/reader/text_marks.h"

#include <algorithm>
#include <unordered_map>

#include "engine/common/scoped_value.h"
#include "engine/office/doc/reader/converter.h"
#include "engine/office/doc/records/dttm.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::doc {

namespace {

// Each start has the index of its end. Nothing for a start without an end.
std::vector<std::optional<CpRange>> ReadRanges(ByteReader startBytes, ByteReader endBytes) {
    constexpr size_t kFbkfSize = 4;
    const Plex starts(startBytes, kFbkfSize), ends(endBytes, 0);
    std::vector<std::optional<CpRange>> ranges(starts.count());
    // Ends are in another order than starts: if the first start is at 10 and names end 1, and the
    // ends are 40 and 25, the range is 10 to 25. A start without an end keeps its empty place, so
    // that later indexes still match the names or tags.
    for (size_t index = 0; index < starts.count(); ++index)
        if (const size_t end = starts.entry(index).u16(); end < ends.count())
            ranges[index] = {starts.position(index), ends.position(end)};
    return ranges;
}

// If the list is damaged, comments are shown without authors.
std::vector<std::u16string> ReadOwners(ByteReader bytes) {
    std::vector<std::u16string> owners;
    // Names read before the damage are kept, and their indexes stay valid.
    try {
        while (!bytes.atEnd()) owners.push_back(ReadXst(bytes));
    } catch (const DamagedData&) {
        NoteCaughtError("DOC owners of comments");
    }
    return owners;
}

}  // namespace

TextMarks::TextMarks(DocToXwpConverter& converter)
    : footnotes(converter.document, NoteKind::footnote),
      endnotes(converter.document, NoteKind::endnote),
      m_converter(converter),
      m_atnTxtPlc(converter.file.bytesWithin(Structure::PlcfandTxt), 0),
      m_ftnTxtPlc(converter.file.bytesWithin(Structure::PlcffndTxt), 0),
      m_ednTxtPlc(converter.file.bytesWithin(Structure::PlcfendTxt), 0) {
    const Dop& dop = converter.file.dop;
    footnotes.setNumbering(NumberFormatOf(dop.footnotes.nfc), dop.footnotes.start);
    endnotes.setNumbering(NumberFormatOf(dop.endnotes.nfc), dop.endnotes.start);
    // The model has one setting for the document, so besides the document's own value the first
    // section's is enough to set it.
    converter.document.m_FootnoteSettings.restart =
        dop.footnotes.rnc == rncRstPage || converter.file.sections.front().sep.rncFtn == rncRstPage;
    converter.file.readDispensable([&] { readBookmarks(); });
    converter.file.readDispensable([&] { readComments(); });
    readNoteReferences(Structure::PlcffndRef, Kind::footnote);
    readNoteReferences(Structure::PlcfendRef, Kind::endnote);
    // Marks at one place are ordered by kind, and those of one kind stay in the order of the file.
    for (std::vector<Mark>* marks : {&m_marks, &m_beside})
        std::ranges::stable_sort(*marks, {}, [](const Mark& mark) { return std::pair(mark.cp, mark.kind); });
}

// Ranges in the main text are limited to end before its last paragraph mark. Comments are only there.
void TextMarks::addRange(CpRange range, Kind start, Kind end, size_t index) {
    const Cp length = m_converter.file.rangeOf(TextPart::main).end;
    const bool isBeside = range.start >= length;
    if (isBeside && start != Kind::bookmarkStart) return;
    // In a main text of 500 characters, a range from 480 to 500 ends at 499.
    if (!isBeside) range.end = std::min(range.end, length - 1);
    std::vector<Mark>& marks = isBeside ? m_beside : m_marks;
    // An empty range has a single mark, which is flagged, and no end follows it.
    marks.push_back({range.start, start, index, range.isEmpty()});
    if (!range.isEmpty()) marks.push_back({range.end, end, index});
}

std::span<const TextMarks::Mark> TextMarks::findBeside(Cp cp) const {
    const auto found = std::ranges::equal_range(m_beside, cp, {}, &Mark::cp);
    return {found.begin(), found.end()};
}

Cp TextMarks::nextBeside(Cp cp) const {
    const auto next = std::ranges::upper_bound(m_beside, cp, {}, &Mark::cp);
    // The largest value stands for no further mark, so a caller can take the minimum with other
    // places.
    return next == m_beside.end() ? UINT32_MAX : next->cp;
}

void TextMarks::readBookmarks() {
    const DocFile& file = m_converter.file;
    m_bookmarkNames = ReadStringTable(file.bytesWithin(Structure::SttbfBkmk));
    // An id of 0 means that the bookmark is not created yet.
    m_bookmarkIds.resize(m_bookmarkNames.size());
    const auto ranges =
        ReadRanges(file.bytesWithin(Structure::PlcfBkf), file.bytesWithin(Structure::PlcfBkl));
    // Names and ranges belong together by index; what one list has more than the other is left
    // out.
    for (size_t index = 0; index < std::min(ranges.size(), m_bookmarkNames.size()); ++index)
        if (ranges[index]) addRange(*ranges[index], Kind::bookmarkStart, Kind::bookmarkEnd, index);
}

// A comment refers to the bookmark of its range by a tag. Without one, its range is empty and at its
// reference.
void TextMarks::readComments() {
    constexpr size_t kAtrdSize = 30, kAtrdAuthorAt = 20, kAtrdTagAt = 26, kMostInitials = 9,
                     kAtrdExtraSize = 18, kAtnbeTagAt = 2, kTagSize = 4;
    const DocFile& file = m_converter.file;
    const auto ranges =
        ReadRanges(file.bytesWithin(Structure::PlcfAtnBkf), file.bytesWithin(Structure::PlcfAtnBkl));
    const std::vector<TableString> tags = ReadStringTable(file.bytesWithin(Structure::SttbfAtnBkmk));
    std::unordered_map<uint32_t, CpRange> byTag;
    for (size_t index = 0; index < std::min(ranges.size(), tags.size()); ++index)
        if (ranges[index]) byTag[tags[index].extra.partAt(kAtnbeTagAt, kTagSize).u32()] = *ranges[index];

    const std::vector<std::u16string> authors = ReadOwners(file.bytesWithin(Structure::GrpXstAtnOwners));
    ByteReader dates = file.bytesWithin(Structure::AtrdExtra);

    const Plex references(file.bytesWithin(Structure::PlcfandRef), kAtrdSize);
    for (size_t index = 0; index < references.count(); ++index) {
        // Added for every reference, even if addRange drops its marks, so that the index of a mark
        // finds its origin.
        CommentOrigin& origin = m_commentOrigins.emplace_back();
        ByteReader atrd = references.entry(index);
        // A stored length of 12 is cut to 9, the room that the record has for initials.
        const size_t initialCount = std::min<size_t>(atrd.u16(), kMostInitials);
        while (origin.initials.size() < initialCount) origin.initials += atrd.u16();
        if (const uint16_t author = references.entry(index).partAt(kAtrdAuthorAt, 2).u16();
            author < authors.size())
            origin.author = authors[author];
        // The dates are in the order of the references, and the reader moves on by one record for
        // each. Comments behind the end of a shorter list have no date.
        if (dates.left() >= kAtrdExtraSize) origin.date = DateOfDttm(dates.part(kAtrdExtraSize).u32());

        const Cp place = references.position(index);
        // A comment whose tag is unknown gets one mark at its reference.
        const auto range = byTag.find(references.entry(index).partAt(kAtrdTagAt, kTagSize).u32());
        addRange(range == byTag.end() ? CpRange{place, place} : range->second, Kind::commentStart,
                 Kind::commentEnd, index);
    }
}

void TextMarks::readNoteReferences(Structure plex, Kind kind) {
    const Plex references(m_converter.file.bytesWithin(plex), sizeof(uint16_t));
    // A reference with the value 0 is not numbered, but has its own sign in the text.
    for (size_t index = 0; index < references.count(); ++index)
        m_marks.push_back({.cp = references.position(index),
                           .kind = kind,
                           .index = index,
                           .hasOwnSign = references.entry(index).u16() == 0});
}

CTextChar TextMarks::bookmarkMark(const Mark& mark) {
    int32_t& id = m_bookmarkIds[mark.index];
    if (mark.kind == Kind::bookmarkEnd) return BookmarkMark(id, kBookmarkEnd);
    // Created at the first start. A repeated start and the end use the same id.
    if (id == 0)
        id = m_converter.document.m_BookmarkList->create(RefString(m_bookmarkNames[mark.index].text)).m_nId;
    return BookmarkMark(id, kBookmarkStart);
}

CTextChar TextMarks::startComment(const Mark& mark) {
    const DocFile& file = m_converter.file;
    CHyperlink& comment = word::AddComment(
        m_converter.document,
        PlainTextOf(file, m_atnTxtPlc.rangeIn(file.rangeOf(TextPart::comments), mark.index)));
    const CommentOrigin& origin = m_commentOrigins[mark.index];
    comment.m_strAuthor = RefString(origin.author);
    comment.m_strInitials = RefString(origin.initials);
    comment.m_strDate = RefString(origin.date);
    m_openComments.emplace_back(mark.index, &comment);
    return FieldMark(comment, kFieldStart);
}

CTextChar TextMarks::endComment(const Mark& mark) {
    // Comments can overlap, so the one to close is found by its index and need not be the last
    // opened. It must be open.
    const auto open =
        std::ranges::find(m_openComments, mark.index, &std::pair<size_t, const CHyperlink*>::first);
    // Made before the entry is erased, which would invalidate the iterator.
    const CTextChar end = FieldMark(*open->second, kFieldEnd);
    m_openComments.erase(open);
    return end;
}

CpRange TextMarks::textOfNote(const Mark& mark) const {
    const bool isFootnote = mark.kind == Kind::footnote;
    const CpRange part = m_converter.file.rangeOf(isFootnote ? TextPart::footnotes : TextPart::endnotes);
    // The text of a note has the same index as its reference.
    return (isFootnote ? m_ftnTxtPlc : m_ednTxtPlc).rangeIn(part, mark.index);
}

std::unique_ptr<CLineList> TextMarks::readHiddenNote(const Mark& mark) {
    word::ListCounters& lists = m_noteLists[mark.kind == Kind::footnote];
    // Puts the counters back after reading, so the lists of a hidden note do not raise the numbers
    // in the next one.
    const ScopedValue uncounted(lists, lists);
    return readNote(mark);
}

CTextChar TextMarks::handleNoteReference(const Mark& mark, const CCharAttr& look) {
    word::NoteTexts& notes = mark.kind == Kind::footnote ? footnotes : endnotes;
    return notes.add(*readNote(mark), look, mark.hasOwnSign);
}

std::unique_ptr<CLineList> TextMarks::readNote(const Mark& mark) {
    const bool isFootnote = mark.kind == Kind::footnote;
    word::NoteTexts& notes = isFootnote ? footnotes : endnotes;
    // The depth of 1 keeps paragraphs of the note out of frames, which Story makes at depth 0.
    Story story(m_converter,
                {.width = m_converter.sections.page().columnWidths.front(), .depth = 1, .notes = &notes});
    word::ListCounters& lists = m_converter.attributes.listCounters();
    // A list that reached 3 in one footnote goes on with 4 in the next, while the body's counters
    // wait unchanged.
    const ScopedValue ownLists(lists, m_noteLists[isFootnote]);
    story.convertStoryRange(textOfNote(mark));
    // Saved before the scope ends, when the body's counters come back.
    m_noteLists[isFootnote] = lists;
    return story.finish();
}

}  // namespace kx::doc
