/*
 * Writes one save in a single pass, with DocWriter on top of FileLayout, whose fib, streams and
 * lay() the steps share. The text goes first, because it fills fib.ccp and m_totalCp, and the
 * position tables after it are closed with those numbers. Stories and fields count positions
 * within their own part, whereas bookmarks are shifted to positions in the whole text. Most
 * structures are laid into the table stream, while text, property pages and section properties go
 * to the main one. The closing finish() needs the complete fib.
 */
#include "engine/office/doc/writer/streams.h"

#include <algorithm>
#include <numeric>
#include <set>

#include "engine/common/text/wide_text.h"
#include "engine/office/doc/records/dttm.h"
#include "engine/office/doc/records/fonts.h"
#include "engine/office/doc/records/pieces.h"
#include "engine/office/doc/records/style_sheet.h"
#include "engine/office/doc/writer/file_layout.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_list.h"

namespace kx::doc {

namespace {

// Tags count up from here in the order of m_state.comments, so a comment's tag follows from its
// index: the third one has this value plus 2.
constexpr uint32_t kFirstCommentTag = 0x12089592;

// They have a fixed size.
void WriteInitials(std::u16string_view initials, ByteWriter& out) {
    constexpr size_t kMost = 9;
    // The cut must come before the padding is computed, since the unsigned difference below would
    // wrap around for a longer text. Two initials are followed by (9 - 2) * 2 = 14 zero bytes.
    initials = WStrCut(initials, kMost);
    WriteXst(out, initials).zeros((kMost - initials.size()) * sizeof(char16_t));
}

class DocWriter : private FileLayout {
public:
    DocWriter(DocWriterState& state, CStream& wordDocument, CStream& table)
        : FileLayout(wordDocument, table, state.protection), m_state(state) {}

    void writeAll() {
        m_state.addNextStyles();
        lay(Structure::Stshf, [&](ByteWriter& out) { m_state.styles.writeStyleSheet(out); });
        // Both entries point to the same bytes; the style sheet is not written twice.
        fib[Structure::StshfOrig] = fib[Structure::Stshf];
        writeText();
        writeSectionPlc();
        writeNotes(m_state.footnotes, TextPart::footnotes, Structure::PlcffndRef, Structure::PlcffndTxt);
        writeNotes(m_state.endnotes, TextPart::endnotes, Structure::PlcfendRef, Structure::PlcfendTxt);
        writeCpArray(Structure::PlcfHdd, m_state.headerTexts, TextPart::headers);
        writeComments();
        writeBookmarks();
        for (const auto& [part, plex] : kFieldPlexes)
            lay(plex, [&, part = part](ByteWriter& out) {
                // Closed with the end of the part itself, which includes its extra paragraph mark
                // once writeText has run.
                m_state[part].fields().write(out, m_state[part].end());
            });
        writeDrawings();
        writeListTables();
        writeSettings();
        // An empty data stream stays empty, and one with content is filled up to the shortest
        // size.
        if (m_state.data.getSize() != 0) padTo(m_state.data, kShortestStream);
        // The steps above still set entries, counts and flags of fib, so this has to stay the last
        // call.
        finish();
    }

private:
    // Valid after writeText. The extra paragraph mark is counted, so 0 means that the part has no
    // text at all.
    Cp lengthOf(TextPart part) const { return fib.ccp[static_cast<size_t>(part)]; }

    // Every part except the main text ends with an extra paragraph mark, and so does the whole text if there
    // is such a part.
    void writeText() {
        constexpr size_t kPortion = 1 << 15;
        FkpWriter characters(PropertyKind::character, Fib::kTextStart),
            paragraphs(PropertyKind::paragraph, Fib::kTextStart);
        const auto add = [&](const PartText& text) {
            // The offset must be taken before the text is written: main.tell() is then where the
            // first character of this part will be.
            text.addRunsTo(characters, paragraphs, static_cast<uint32_t>(main.tell()));
            // The text of a book takes much of the memory already.
            for (size_t start = 0; start < text.text().size(); start += kPortion)
                write(main, ByteWriter().utf16(std::u16string_view(text.text()).substr(start, kPortion)));
            m_totalCp += text.end();
        };
        // Both FkpWriters were told that the text begins here, so the stream has to be at this
        // offset before the first part.
        padTo(main, Fib::kTextStart);
        for (size_t index = 0; index < kTextPartCount; ++index) {
            PartText& text = m_state[static_cast<TextPart>(index)];
            // The mark is appended before the length is read, so a footnote part of 50 characters
            // is counted as 51.
            if (index != 0 && text.end() != 0) text.appendGuard();
            fib.ccp[index] = text.end();
            add(text);
        }
        // This last mark is in m_totalCp but in no part's count. With 100 characters of main text
        // and 21 of footnotes the total of 121 becomes 122; with main text alone it stays 100.
        if (PartText guard; m_totalCp != lengthOf(TextPart::main)) guard.appendGuard(), add(guard);
        endText();
        // The call has two outputs: the property pages go to the main stream behind the text, and
        // their index goes to `out`.
        lay(Structure::PlcfBteChpx, [&](ByteWriter& out) { characters.write(main, out); });
        lay(Structure::PlcfBtePapx, [&](ByteWriter& out) { paragraphs.write(main, out); });
        lay(Structure::Clx, [&](ByteWriter& out) { WritePieceTable(m_totalCp, out); });
    }

    void writeSectionPlc() {
        PlexBuilder plex;
        for (const SectionRecord& section : m_state.sections) {
            // main.tell() is the offset of the properties written a few lines below, so nothing
            // may be written to the main stream in between.
            plex.add(section.start).u16(0).u32(main.tell()).u16(0).u32(UINT32_MAX);
            PropertyBuffer sepx;
            encodeSectionProps(section.sep, sepx);
            write(main, ByteWriter().u16(sepx.size()).bytes(sepx.data()));
        }
        lay(Structure::PlcfSed, [&](ByteWriter& out) { plex.write(out, m_totalCp); });
    }

    // The starts of the stories, the end of the last one, and an unused position.
    void writeCpArray(Structure structure, PlexBuilder starts, TextPart part) {
        if (lengthOf(part) == 0) return;
        // The last story ends before the extra mark of the part. With a length of 51, this adds 50
        // and the closing position is 53. `starts` is a copy, so the collected state keeps its own
        // positions.
        starts.add(lengthOf(part) - 1);
        lay(structure, [&](ByteWriter& out) { starts.write(out, lengthOf(part) + 2); });
    }

    void writeNotes(const NotePlexes& notes, TextPart part, Structure references, Structure texts) {
        // The references are closed with the end of all text, but the starts of the note texts
        // count within their own part.
        lay(references, [&](ByteWriter& out) { notes.references.write(out, m_totalCp); });
        writeCpArray(texts, notes.texts, part);
    }

    // The ranges must be in the order of their starts. Each start has the index of its end.
    void writeRanges(const std::vector<MarkedRange>& ranges, Structure starts, Structure ends) {
        std::vector<size_t> byEnd(ranges.size()), endIndexes(ranges.size());
        std::iota(byEnd.begin(), byEnd.end(), 0);
        // Equal ends stay in the order of their starts. For the ranges 0-10 and 2-5 the ends are
        // written as 5, 10, so the first start gets index 1 and the second index 0.
        std::ranges::stable_sort(byEnd, {}, [&](size_t index) { return ranges[index].range.end; });
        PlexBuilder startPlex, endPlex;
        for (size_t index : byEnd) {
            // The count is read before the end is added, which makes it the index of that end.
            endIndexes[index] = endPlex.count();
            endPlex.add(ranges[index].range.end);
        }
        for (size_t index = 0; index < ranges.size(); ++index)
            startPlex.add(ranges[index].range.start).u16(endIndexes[index]).u16(0);
        lay(starts, [&](ByteWriter& out) { startPlex.write(out, m_totalCp + 2); });
        lay(ends, [&](ByteWriter& out) { endPlex.write(out, m_totalCp + 2); });
    }

    // The references of comments are in the order of the text, their ranges in the order of their starts.
    void writeComments() {
        constexpr size_t kAtnbeSize = 10, kRestOfAtrdExtra = 14;
        constexpr uint16_t kCommentBookmark = 0x100;
        const std::vector<MarkedComment>& comments = m_state.comments;
        if (comments.empty()) return;
        PlexBuilder references;
        ByteWriter tags, dates;
        std::vector<std::u16string_view> authors;
        for (uint32_t tag = kFirstCommentTag; const MarkedComment& comment : comments) {
            const std::u16string_view author = comment.source->m_strAuthor.view();
            // Authors are listed once, in the order of their first comment; the reference holds
            // the index in that list.
            const auto index = std::ranges::find(authors, author) - authors.begin();
            if (index == std::ssize(authors)) authors.push_back(author);
            // The reference stands at the end of the commented range, and the dates are collected
            // in the same order as the references.
            ByteWriter& reference = references.add(comment.range.end);
            WriteInitials(comment.source->m_strInitials.view(), reference);
            reference.u16(index).zeros(sizeof(uint32_t)).u32(tag++);
            dates.u32(DttmOfDate(comment.source->m_strDate.view())).zeros(kRestOfAtrdExtra);
        }
        lay(Structure::PlcfandRef, [&](ByteWriter& out) { references.write(out, m_totalCp); });
        writeCpArray(Structure::PlcfandTxt, m_state.commentTexts, TextPart::comments);
        lay(Structure::GrpXstAtnOwners, [&](ByteWriter& out) {
            // An empty name is written as a space but keeps its place, so the indexes in the
            // references still fit.
            for (std::u16string_view author : authors) WriteXst(out, author.empty() ? u" " : author);
        });
        lay(Structure::AtrdExtra, [&](ByteWriter& out) { out = dates; });
        std::vector<const MarkedComment*> byStart;
        for (const MarkedComment& comment : comments) byStart.push_back(&comment);
        std::ranges::stable_sort(byStart, {},
                                 [](const MarkedComment* comment) { return comment->range.start; });
        std::vector<MarkedRange> ranges;
        // The extra data of an entry is 2 + 4 + 4 = 10 bytes, as written in the loop.
        WriteStringTableHeader(tags, comments.size(), kAtnbeSize);
        for (const MarkedComment* comment : byStart) {
            // The pointers lead into m_state.comments, so the difference is the original index and
            // gives the tag that the reference got, whatever the new order is.
            const auto tag = static_cast<uint32_t>(kFirstCommentTag + (comment - comments.data()));
            WriteXst(tags, u"").u16(kCommentBookmark).u32(tag).u32(UINT32_MAX);
            // Tags and ranges are filled in step, so entry n of the string table belongs to start
            // n.
            ranges.push_back(*comment);
        }
        lay(Structure::SttbfAtnBkmk, [&](ByteWriter& out) { out = tags; });
        writeRanges(ranges, Structure::PlcfAtnBkf, Structure::PlcfAtnBkl);
    }

    void writeBookmarks() {
        constexpr size_t kMostBookmarks = 0x3FFB;
        std::vector<MarkedRange> bookmarks;
        std::set<std::u16string> names;
        for (const auto& [id, bookmark] : m_state.bookmarks) {
            // Turns positions in the part into positions in the whole text, which needs the counts
            // from writeText: 5-8 in a part that begins at 100 becomes 105-108.
            const Cp start = fib.rangeOf(bookmark.part).start;
            // Of bookmarks with the same name the first one is kept. Those beyond the limit are
            // dropped.
            if (bookmarks.size() < kMostBookmarks && names.insert(bookmark.text).second)
                bookmarks.push_back(
                    {{start + bookmark.range.start, start + bookmark.range.end}, bookmark.text});
        }
        if (bookmarks.empty()) return;
        // The names and the starts are both written in this order, which is how they are matched,
        // and writeRanges requires it.
        std::ranges::stable_sort(bookmarks, {},
                                 [](const MarkedRange& bookmark) { return bookmark.range.start; });
        lay(Structure::SttbfBkmk, [&](ByteWriter& out) {
            WriteStringTableHeader(out, bookmarks.size(), 0);
            for (const MarkedRange& bookmark : bookmarks) WriteXst(out, bookmark.text);
        });
        writeRanges(bookmarks, Structure::PlcfBkf, Structure::PlcfBkl);
    }

    void writeAnchors(TextPart part, TextPart boxes, Structure anchors, Structure texts, Structure breaks) {
        const DrawingWriter& drawings = m_state.drawings;
        // Anchors are closed with the end of all text, but the texts of the boxes with the length
        // of the part that holds them.
        lay(anchors, [&](ByteWriter& out) { drawings.writeAnchors(part, m_totalCp, out); });
        lay(texts, [&](ByteWriter& out) { drawings.writeTextBoxPlc(part, lengthOf(boxes), out); });
        lay(breaks, [&](ByteWriter& out) { drawings.writeTextBoxBreakPlc(part, lengthOf(boxes), out); });
    }

    void writeDrawings() {
        writeAnchors(TextPart::main, TextPart::textBoxes, Structure::PlcSpaMom, Structure::PlcftxbxTxt,
                     Structure::PlcfTxbxBkd);
        writeAnchors(TextPart::headers, TextPart::headerTextBoxes, Structure::PlcSpaHdr,
                     Structure::PlcfHdrtxbxTxt, Structure::PlcfTxbxHdrBkd);
        // The drawing group writes to both streams itself, so it cannot go through lay(); its
        // entry is set from the table offsets before and after.
        const auto start = static_cast<uint32_t>(table.tell());
        m_state.drawings.writeDrawingGroup(table, main);
        fib[Structure::DggInfo] = {start, static_cast<uint32_t>(table.tell() - start)};
        if (m_state.drawings.hasPictures()) fib.flags |= Fib::fHasPic;
    }

    void writeListTables() {
        const ListTables& lists = m_state.lists.tables();
        if (lists.definitions.empty()) return;
        lay(Structure::PlfLst, [&](ByteWriter& out) { lists.writeLstf(out); });
        // lay() has recorded the size of everything that was written, but the format does not
        // count the list levels behind the definitions. This must therefore follow lay().
        fib[Structure::PlfLst].lcb = static_cast<uint32_t>(lists.sizeOfPlfLst());
        lay(Structure::PlfLfo, [&](ByteWriter& out) { lists.writeLfo(out); });
    }

    void writeSettings() {
        constexpr size_t kAssociatedStrings = 18;
        std::vector<FontRecord> fonts;
        const CFontTable& known = *m_state.document.m_FontTable;
        // Fonts are copied in the order of their indexes in the model, without leaving any out, so
        // the numbering is kept.
        for (int32_t index = 0; index < known.getCount(); ++index) fonts.push_back(*known.getFont(index));
        lay(Structure::SttbfFfn, [&](ByteWriter& out) { writeFontTable(fonts, out); });
        lay(Structure::Dop, [&](ByteWriter& out) { writeDop(m_state.dop, out); });
        lay(Structure::SttbfRMark, [&](ByteWriter& out) {
            // With a single entry nothing is written. With more, the list is written whole, the
            // first entry included, so indexes into it need no shift.
            if (m_state.changeAuthors.size() == 1) return;
            WriteStringTableHeader(out, m_state.changeAuthors.size(), 0);
            for (const std::u16string& author : m_state.changeAuthors) WriteXst(out, author);
        });
        lay(Structure::SttbfAssoc, [](ByteWriter& out) {
            WriteStringTableHeader(out, kAssociatedStrings, 0);
            // Each string is just a length of 0, which makes 18 * 2 = 36 bytes.
            out.zeros(kAssociatedStrings * sizeof(uint16_t));
        });
    }

    DocWriterState& m_state;
    // Grows while writeText runs and is final after it; includes the extra paragraph marks.
    Cp m_totalCp = 0;  // of all text
};

}  // namespace

// Changes `state`: next styles are added and the filled parts other than the main text get their
// extra mark. A state is therefore good for one call.
void writeStreams(DocWriterState& state, CStream& wordDocument, CStream& table) {
    DocWriter(state, wordDocument, table).writeAll();
}

}  // namespace kx::doc
