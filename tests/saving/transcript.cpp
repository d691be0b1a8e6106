/*
 * Turns a loaded document into a list of indented text lines, so that two documents can be
 * compared as plain strings. TranscriptOf makes a Transcript, whose constructor collects the text
 * and whose write() walks either sections or slides. From there paragraphs, frames and table cells
 * call each other recursively, and what they write ends up in the shared list of lines at the
 * current depth. Helpers that need lines apart swap that list for a new one and put the old one
 * back. How much of the formatting appears depends on the Detail, and slides are described by
 * rules of their own.
 */
#include "tests/saving/transcript.h"

#include <set>
#include <span>
#include <sstream>

#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/ppt/edit/slide_notes.h"
#include "engine/ppt/save/slide_frames.h"
#include "engine/xwp/draw/bullet_shape.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/export/sections.h"
#include "engine/xwp/export/table_grid.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/style_list.h"
#include "tests/saving/slide_looks.h"

namespace kx {
namespace {

// A file can leave out the cells that complete a row, but none between two others.
std::span<const TableGridCell> WithoutGaps(std::span<const TableGridCell> cells) {
    // A place is a gap if it has no cell, or a filler cell with a single line of fewer than two
    // characters. A filler without any line is not one. Only the two ends are trimmed: gap, A,
    // gap, B, gap becomes A, gap, B, and a row of gaps alone becomes an empty span.
    const auto isGap = [](const TableGridCell& place) {
        const CLine* text = place.cell ? getCellFirstLine(*place.cell) : nullptr;
        return !place.cell ||
               (place.cell->m_bFiller && text && text->getCharCount() < 2 && !text->getNextLine());
    };
    while (!cells.empty() && isGap(cells.front())) cells = cells.subspan(1);
    while (!cells.empty() && isGap(cells.back())) cells = cells.first(cells.size() - 1);
    return cells;
}

// Serves for one transcript, since write() moves the lines out. The open links, the depth and the
// table flag carry over from one paragraph or frame to the next, so the order of the calls
// matters.
class Transcript {
public:
    Transcript(CWpDocument& document, Detail detail)
        : m_document(document), m_text(CollectDocumentText(document)), m_detail(detail) {}

    // Slides take a path of their own, without sections, headers or the list of bookmarks.
    std::vector<std::string> write() {
        if (m_document.m_bSlides) return writeSlides();
        for (const ExportSection& section : m_text.sections) {
            addLine("section " + formatOf(section.format));
            const SectionFurniture& pages = *section.format.furniture;
            for (const auto& [name, frame] : {std::pair("header", pages.headers.normal),
                                              {"first header", pages.headers.first},
                                              {"even header", pages.headers.even},
                                              {"footer", pages.footers.normal},
                                              {"first footer", pages.footers.first},
                                              {"even footer", pages.footers.even}})
                addFurniture(name, frame.get());
            addText(section.paragraphs);
        }
        // Bookmarks can start and end in different paragraphs, so they are listed only after all
        // sections have been walked. The sets sort the names and merge equal ones. An end without
        // a start is not listed.
        for (const std::string& name : m_starts)
            addLine("bookmark " + name + (m_ends.contains(name) ? "" : " without end"));
        return std::move(m_lines);
    }

private:
    std::vector<std::string> writeSlides() {
        // Slides count from 1, and the first number that gives no page ends the loop.
        for (int32_t number = 1; const CPage* slide = LoadSlideIntoPage(m_document, number); ++number) {
            addLine("slide " + std::to_string(number) + (hasLooks() ? LookOfSlide(*slide, m_detail) : ""));
            // What is on a slide has a depth of at least 1, so no "break" lines appear there:
            // addParagraph writes them only at depth 0.
            ++m_depth;
            for (CFrame* frame : ppt::FramesOfPage(m_document, *slide)) addFrame(*frame);
            if (const std::u16string notes = ppt::GetSlideNoteText(*slide); !notes.empty())
                addLine("notes " + Utf16ToUtf8(notes));
            --m_depth;
        }
        return std::move(m_lines);
    }

    bool hasLooks() const { return m_detail != Detail::text; }
    bool isSlide() const { return hasLooks() && m_document.m_bSlides; }

    void addLine(const std::string& line) {
        // Two spaces for each level, so depth 3 gives six. The checks for "break" elsewhere
        // compare the whole line and thus find only breaks at depth 0.
        m_lines.push_back(std::string(2 * m_depth, ' ') + line);
        // Any new line ends the state "just behind a table", so addFrame has to set the flag after
        // its last line.
        m_endsWithTable = false;
    }

    // Files have a paragraph behind every table.
    void addText(std::span<const Paragraph> text) {
        size_t size = 0;
        bool followsTable = false;
        for (const Paragraph& paragraph : text) {
            // Both values are set anew for each paragraph, so after the loop they describe the
            // last one. Its line is dropped if it came straight after a table, added exactly one
            // line and that line has no text.
            size = m_lines.size();
            followsTable = std::exchange(m_endsWithTable, false);
            addParagraph(paragraph, &paragraph == &text.back());
        }
        if (followsTable && m_lines.size() == size + 1 && m_lines.back().ends_with(": ")) m_lines.pop_back();
    }
    void addText(CLine* first) { addText(CollectParagraphs(first)); }

    static std::string labelOf(const std::vector<CTextChar>& cells) {
        std::u16string label;
        for (const CTextChar& cell : cells)
            if (IsListLabelChar(cell)) label += static_cast<char16_t>(cell.code);
        return Utf16ToUtf8(label);
    }

    // An empty header is none.
    void addFurniture(const char* name, const CFrame* frame) {
        if (!frame) return;
        const ScopedValue apart(m_openLinks, {});
        // The name comes first in a list of its own, so that the whole part can be dropped if
        // nothing but empty paragraphs follows. The caller is at depth 0, which lets the test
        // below look for "P " at the very start of a line.
        std::vector<std::string> before = std::exchange(m_lines, {name});
        addText(frame->getFirstLine());
        const std::vector<std::string> lines = std::exchange(m_lines, std::move(before));
        const bool hasContent = std::any_of(lines.begin() + 1, lines.end(), [](const std::string& line) {
            return !line.starts_with("P ") || !line.ends_with(": ");
        });
        if (hasContent) m_lines.insert(m_lines.end(), lines.begin(), lines.end());
    }

    // Writes the paragraph first, then its inline frames, its floating frames and its notes, each
    // one level deeper. An inline table interrupts this: what was gathered up to it is written
    // before the table, and the rest follows as a further paragraph.
    void addParagraph(const Paragraph& paragraph, bool endsText = false) {
        const std::vector<CTextChar> cells = paragraph.getChars(m_document);
        std::string line;
        int32_t look = -1;
        std::string shown;
        std::vector<CFrame*> frames;
        // These point into m_text, which is const and lives as long as the transcript.
        std::vector<const std::vector<Paragraph>*> notes;
        std::u16string pending;
        bool wasTable = false;
        // On a slide, the item of a list is labelled once it has text.
        const bool hidesLabel = isSlide() && (FindBulletPicture(m_document, *paragraph.firstLine) ||
                                              std::ranges::all_of(cells, [](const CTextChar& cell) {
                                                  return IsListLabelChar(cell) || IsLineBreakChar(cell);
                                              }));
        // The label goes into the line directly, not through pending, so it stands before the
        // first look and outside of any link.
        if (!hidesLabel) line = labelOf(cells);
        std::string link;
        std::vector<CFrame*> loose;
        // These frames belong to the first line of the paragraph and not to a character, so the
        // loop over the characters below does not meet them.
        for (auto [at, end] = m_text.looseFrames.equal_range(paragraph.firstLine); at != end; ++at)
            loose.push_back(at->second);
        const auto flush = [&] {
            if (pending.empty()) return;
            const std::string text = Utf16ToUtf8(std::exchange(pending, {}));
            // Files divide a link: presentations at each run, the others at tracked changes.
            const std::string now = openLinks();
            // Two runs of the same link are joined by taking back the closing sign: "<t|ab>" and
            // then "cd" give "<t|abcd>". A look or an "@" written in between leaves another
            // ending, and then the link is opened again.
            const bool goesOn = !now.empty() && link == now && line.ends_with('>');
            if (goesOn) line.pop_back();
            line += now.empty() ? text : (goesOn ? "" : now) + text + '>';
            link = now;
        };
        for (const CTextChar& cell : cells) {
            const bool isFileMark = cell.getKind() == CharKind::bookmark && cell.code < 0;
            if (isFileMark || IsLineBreakChar(cell) || IsListLabelChar(cell)) continue;
            if (IsPlainTextCharacter(cell)) {
                // Comparing the index first saves building the description for each character. Two
                // indexes can still have the same description, so a mark is written only if the
                // words differ.
                if (std::exchange(look, cell.attrIndex) != cell.attrIndex) {
                    const std::string now = lookOf(cell);
                    // The waiting text belongs to the look before, so it has to go out ahead of
                    // the new mark.
                    if (now != shown) flush(), line += '{' + now + '}';
                    shown = now;
                }
                // Numbers on slides have no parts.
                const bool isNextPart = IsListLabelChar(cell) && cell.code != '\t' && pending.ends_with('.');
                if (isSlide() && isNextPart) pending.clear();
                // The sign takes the place of the character, so the computed value of a field does
                // not show in the transcript.
                if (IsFieldResultChar(cell))
                    pending += u'#';
                else
                    pending += static_cast<char16_t>(cell.code);
                continue;
            }
            // The waiting text must be written before this mark changes the open links, because
            // flush() asks for the links of the moment.
            flush();
            const bool isStart = cell.getSubKind() & 1;
            if (cell.getKind() == CharKind::bookmark) {
                const CBookmark* bookmark = m_document.m_BookmarkList->findById(cell.code);
                if (bookmark) (isStart ? m_starts : m_ends).insert(Utf16ToUtf8(bookmark->m_strName));
            } else if (cell.getKind() == CharKind::field) {
                // Null for a field that is no hyperlink. Null is never added to the list, so
                // erasing it below changes nothing. The name hides the string that flush() uses.
                const auto* link = dynamic_cast<CHyperlink*>(m_document.m_FieldList->findById(cell.code));
                if (link && isStart)
                    m_openLinks.push_back(link);
                else
                    std::erase(m_openLinks, link);
            } else if (cell.getKind() == CharKind::note) {
                const bool isFootnote = cell.getSubKind() & kFootnoteRef;
                if (isFootnote || (cell.getSubKind() & kEndnoteRef)) {
                    line += isFootnote ? "^f" : "^e";
                    // A reference whose number has no text is kept visible as "^f?" or "^e?".
                    const NotesByNumber& texts = isFootnote ? m_text.footnotes : m_text.endnotes;
                    if (const auto note = texts.find(cell.code); note != texts.end())
                        notes.push_back(&note->second);
                    else
                        line += "?";
                }
            } else if (CFrame* frame = cell.getAnchoredFrame(&m_document)) {
                // A file has text beside a table in paragraphs of its own.
                if (frame->getTable() && frame->isInline()) {
                    const std::string text = std::exchange(line, "");
                    if (!text.empty()) addLine("P " + formatOf(paragraph) + ": " + text);
                    // The text behind the table starts a new line, so it has to state its look
                    // again even if that is unchanged. Resetting the index below makes the next
                    // character check it.
                    shown.clear();
                    ++m_depth;
                    // Frames anchored before the table are written ahead of it, and both lists are
                    // emptied so that none of them appears again at the end of the paragraph.
                    for (CFrame* other : std::exchange(frames, {}))
                        other->isInline() ? addFrame(*other) : loose.push_back(other);
                    --m_depth;
                    addBeside(std::exchange(loose, {}));
                    addFrame(*frame);
                    wasTable = true;
                    look = -1;
                    continue;
                }
                if (frame->isInline()) {
                    wasTable = false;
                    // Marks the place of the frame in the text. A floating frame leaves no mark,
                    // and its place in the line is not recorded.
                    line += "@";
                }
                frames.push_back(frame);
            }
        }
        flush();
        const CParaAttr& attr = m_document.m_ParaAttrPool.get(paragraph.firstLine->m_nParaAttr);
        const bool isThin = attr.lineRule == LineRule::exact && attr.lineValue == 20;
        // A paragraph needs at least one character here unless it ends its text. A break at the
        // very end of a text is not counted.
        const bool isBreak = !endsText && (IsPageBreakChar(cells.back()) || IsColumnBreakChar(cells.back()));
        const bool isOnlyBreak = frames.empty() && loose.empty() && isBreak;
        // A break before it adds nothing, and files have only one of the two.
        if (attr.pageBreakBefore && m_depth == 0 && (m_lines.empty() || m_lines.back() != "break"))
            addLine("break");
        // No line is written for an empty paragraph that only holds a break, is the rest behind a
        // table, or has a line height of exactly 20. Other empty paragraphs end with ": ", which
        // addText, addFurniture and addFrame look for, so this ending must stay the same in all
        // four places.
        if (!line.empty() || !(wasTable || isOnlyBreak || isThin))
            addLine("P " + formatOf(paragraph) + ": " + line);
        ++m_depth;
        for (CFrame* frame : frames)
            if (frame->isInline()) addFrame(*frame);
        std::erase_if(frames, [](const CFrame* frame) { return frame->isInline(); });
        frames.insert(frames.end(), loose.begin(), loose.end());
        // addBeside goes one level deeper by itself, so floating frames end up at the same depth
        // as the inline ones.
        --m_depth;
        addBeside(frames);
        ++m_depth;
        // The text of a note is no part of a link that is still open at the end of the paragraph.
        const ScopedValue apart(m_openLinks, {});
        for (const std::vector<Paragraph>* note : notes) {
            addLine("note");
            for (const Paragraph& each : *note) addParagraph(each);
        }
        --m_depth;
        if (isBreak && m_depth == 0) addLine("break");
    }

    // The link that a tap opens, the inner one of two, and the comments around it.
    std::string openLinks() const {
        std::set<std::string> comments;
        std::string link;
        for (const CHyperlink* each : m_openLinks) {
            const std::string target = Utf16ToUtf8(each->m_strTarget);
            // A later link replaces an earlier one, while comments are gathered in a sorted set.
            // With a link to A and the comments "x" and "b" open, the result is "<A b x|". It is
            // empty only if nothing is open.
            each->m_nLinkType == LinkType::memo ? void(comments.insert(target)) : void(link = target);
        }
        for (const std::string& comment : comments) link += " " + comment;
        return m_openLinks.empty() ? "" : "<" + link + "|";
    }

    // The order of floating frames is that of their anchors by chance.
    void addBeside(const std::vector<CFrame*>& frames) {
        ++m_depth;
        std::vector<std::vector<std::string>> beside;
        for (CFrame* frame : frames) {
            // Each frame gets a list of its own, so that sorting moves it together with all that
            // it contains. It also keeps addFrame from seeing, and removing, lines written before
            // the frame.
            std::vector<std::string> before = std::exchange(m_lines, {});
            addFrame(*frame);
            beside.push_back(std::exchange(m_lines, std::move(before)));
        }
        std::ranges::sort(beside);
        for (const std::vector<std::string>& lines : beside)
            m_lines.insert(m_lines.end(), lines.begin(), lines.end());
        --m_depth;
    }

    // A table is written through its grid and returns early. Other frames write their own text and
    // then their members, each through this method again.
    void addFrame(CFrame& frame) {
        const ScopedValue apart(m_openLinks, {});
        if (CTable* table = frame.getTable()) {
            // A DOC file needs a paragraph between a break and a table.
            const size_t size = m_lines.size();
            if (size > 1 && m_lines[size - 2] == "break" && m_lines.back().ends_with(": "))
                m_lines.pop_back();
            const TableCellGrid grid = BuildTableCellGrid(*table);
            addLine("table of " + std::to_string(grid.rows.size()) + " rows" +
                    (isSlide() ? LookOfShape(frame, m_detail) : ""));
            for (const TableGridRow& row : grid.rows) {
                addLine("row");
                for (const TableGridCell& cell : WithoutGaps(row.cells)) {
                    // A merged cell is written once, at the place where it starts; the other
                    // places that it covers are skipped.
                    if (!cell.cell || cell.isContinuation) continue;
                    // A cell in column 2 that covers three columns and one row gives "cell 2+3
                    // x1".
                    addLine("cell " + std::to_string(cell.column) + "+" + std::to_string(cell.columnSpan) +
                            " x" + std::to_string(cell.rowSpan) +
                            (isSlide() ? LookOfShape(*cell.cell->getFrame(), m_detail) : ""));
                    ++m_depth;
                    addText(getCellFirstLine(*cell.cell));
                    --m_depth;
                }
            }
            m_endsWithTable = true;
            return;
        }
        const CPictureFrame* picture = AsPictureFrame(&frame);
        std::string name = picture ? "picture" : frame.m_nType == FrameType::group ? "group" : "shape";
        if (isSlide())
            name += LookOfShape(frame, m_detail);
        else if (hasLooks())
            name += (frame.isInline() ? " inline " : " ") + std::to_string((frame.getWidth() + 50) / 100) +
                    "x" + std::to_string((frame.getHeight() + 50) / 100);
        addLine(name);
        ++m_depth;
        const bool hasText = IsTextFrame(frame.m_nType) && !(isSlide() && !HasShownText(frame));
        if (hasText) addText(frame.getFirstLine());
        if (const CFrameList* members = frame.getChildren())
            for (CFrame& member : *members) addFrame(member);
        --m_depth;
    }

    // ---- Looks

    std::string fontName(int32_t id) const {
        const FontRecord* font = m_document.m_FontTable->getFont(id);
        return font ? Utf16ToUtf8(font->faceName) : "?";
    }

    // The result is the text between the braces in a line. It is empty for Detail::text, which
    // therefore never gets such a mark.
    std::string lookOf(const CTextChar& cell) const {
        if (m_detail == Detail::text) return "";
        const CCharAttr& attr = m_document.getCharAttr(cell);
        std::ostringstream out;
        // The fonts for other scripts depend on those that a presentation names for them.
        if (!isSlide() || cell.code < 0x100)
            out << fontName(attr.fontIdLatin) << '/' << fontName(attr.fontIdFar);
        // The stream stays hexadecimal for the effects and the colours until it is set back below.
        // The lengths are not affected, since lengthOf returns finished strings.
        out << ' ' << lengthOf(attr.size2) << '/' << lengthOf(attr.size) << ' ' << std::hex;
        // In PPT files, links are underlined in the colour of the theme.
        if (isSlide() && !m_openLinks.empty())
            out << (attr.effects & ~kUnderline);
        else
            out << attr.effects << " #" << attr.textColor;
        if (attr.shaded) out << " on " << attr.backColor;
        out << std::dec;
        if (attr.letterSpacing) out << " spaced " << attr.letterSpacing;
        if (attr.widthScale % 100) out << " wide " << attr.widthScale;
        if (attr.verticalOffset) out << " up " << attr.verticalOffset;
        if (attr.smallCaps || attr.allCaps) out << " caps";
        if (attr.hidden) out << " hidden";
        return out.str();
    }

    // PPT files count in 576ths of an inch.
    std::string lengthOf(int32_t twips) const { return (isSlide() ? "~" : "") + std::to_string(twips); }

    // For Detail::text this is empty, and an empty paragraph without a label becomes "P : ", which
    // still fits the checks for its start and end.
    std::string formatOf(const Paragraph& paragraph) const {
        if (m_detail == Detail::text) return "";
        const CLine& line = *paragraph.firstLine;
        const CParaAttr& attr = m_document.m_ParaAttrPool.get(line.m_nParaAttr);
        const CStyle* style = m_document.m_StyleList->findById(line.m_nStyleId);
        // On a slide, all is as large as it is seen.
        const int32_t above = isSlide() ? getSpaceAbove(m_document, line) : attr.spaceBefore,
                      below = isSlide() ? getSpaceBelow(m_document, *paragraph.lastLine) : attr.spaceAfter;
        std::ostringstream out;
        // A new paragraph has no style of its own; the file gives it one.
        const std::string name = style ? Utf16ToUtf8(style->name) : "?";
        // The usual names of a default style are left out, so a paragraph with one of them equals
        // one with another. A style that is not found shows as "?".
        out << (name == "Standard" || name == "Normal" || name.starts_with("ParaAttribute") ? "" : name)
            << " a" << int(attr.align) << " i" << lengthOf(attr.firstIndent) << ','
            << lengthOf(attr.leftIndent) << ',' << lengthOf(attr.rightIndent) << " s" << lengthOf(above)
            << ',' << lengthOf(below) << " l" << int(attr.lineRule);
        // A proportional one depends on the text.
        if (attr.lineRule != LineRule::percent) out << ',' << lengthOf(int(attr.lineValue));
        for (const TabStop& tab : attr.tabs) out << " t" << lengthOf(tab.tabPos) << ',' << int(tab.tabKind);
        if (attr.keepWithNext) out << " next";
        if (attr.keepLinesTogether) out << " whole";
        if (attr.pageBreakBefore && m_depth > 0) out << " page";  // else it is a break before the paragraph
        if (attr.rightToLeft) out << " rtl";
        if (isSlide() && FindBulletPicture(m_document, line)) out << " with a picture";
        if (attr.borderSides) out << " border " << int(attr.borderSides) << ',' << attr.borderWidth;
        if (attr.shadeColor != ParaShading::kNone) out << " shade " << attr.shadeColor;
        return out.str();
    }

    std::string formatOf(const CSectionBreak& section) const {
        if (m_detail == Detail::text) return "";
        std::ostringstream out;
        out << section.pageSize.width << 'x' << section.pageSize.height << " margins " << section.marginLeft
            << ',' << section.marginTop << ',' << section.marginRight << ',' << section.marginBottom
            << " columns " << section.columnCount << " kind " << int(section.kind);
        return out.str();
    }

    CWpDocument& m_document;
    // Collected once in the constructor, so the document should not be edited while its transcript
    // is written.
    const DocumentText m_text;
    const Detail m_detail;
    // Replaced for a while by addFurniture and addBeside, so its size and last line can be those
    // of a single part.
    std::vector<std::string> m_lines;
    bool m_endsWithTable = false;
    int32_t m_depth = 0;
    std::vector<const CHyperlink*> m_openLinks;  // and comments, in the order of their starts
    std::set<std::string> m_starts;              // bookmarks
    std::set<std::string> m_ends;
};

}  // namespace

// Makes a new Transcript for each call, because write() leaves the old one without its lines but
// with its bookmarks.
std::vector<std::string> TranscriptOf(CWpDocument& document, Detail detail) {
    return Transcript(document, detail).write();
}

}  // namespace kx
