// Word-processor documents, notes and slides.

#include <algorithm>
#include <sstream>

#include "engine/common/text/utf8.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/seen_characters.h"
#include "tools/inspect/inspect.h"

namespace kx {

namespace {

// As the reader sees it: with the signs of symbol fonts and the numbers of notes, without the other marks.
std::u16string ShownText(const CWpDocument& document, const CLine& line) {
    std::u16string text;
    SeenCharacters seen(&document);
    for (const CTextChar& cell : line.m_Chars) {
        if (IsPlainTextCharacter(cell)) {
            text += cell.code == kLineBreak ? u'\n' : seen.read(cell);
        } else if (cell.getKind() == CharKind::note) {
            // Other marks match neither branch and leave nothing in the text.
            text += formatNoteNumber(document, cell.code, cell.getSubKind()).view();
        }
    }
    return text;
}

// These words appear in the dumps, so changing one changes expected files. Types not listed, such
// as rectangles, count as drawings.
const char* NameOf(FrameType type) {
    switch (type) {
        case FrameType::body:
            return "column";
        case FrameType::textBox:
            return "text box";
        case FrameType::group:
            return "group";
        case FrameType::table:
            return "table";
        case FrameType::cell:
            return "cell";
        case FrameType::noteArea:
            return "notes";
        case FrameType::header:
            return "header";
        case FrameType::footer:
            return "footer";
        case FrameType::chart:
            return "chart";
        default:
            return "drawing";
    }
}

void DumpLine(std::ostream& out, const CWpDocument& document, const CLine& line, const std::string& indent) {
    std::string text = Utf16ToUtf8(ShownText(document, line));
    // The dump gives each line of the document one row, so its closing line break is shown as a
    // sign: one for the end of a paragraph, another for a break within it. A line that merely
    // wraps has neither.
    if (text.ends_with('\n')) text.replace(text.size() - 1, 1, line.m_bParaEnd ? "¶" : "↵");
    out << indent << "line y " << line.m_nBaseline;
    // The first and last position exist only if the list is not empty.
    if (line.isPlaced() && !line.m_Positions.empty())
        out << " x " << line.m_Positions.front() << ".." << line.m_Positions.back();
    out << " |" << text << "|\n";
}

// Prints a frame and then all within it, each level indented further. Frames anchored in a line
// follow that line, by four more spaces; cells and members follow the lines, by two.
void DumpFrame(std::ostream& out, const CWpDocument& document, const CFrame& frame,
               const std::string& indent) {
    const VxRect& box = frame.m_rcFrame;
    constexpr size_t kDeepestIndent = 200;  // a damaged file may hang a frame in itself
    // Ends the recursion. At two spaces a level, a frame at 200 is still printed and its members
    // are not.
    if (indent.size() > kDeepestIndent) return;
    out << indent << (frame.m_bPictureFrame ? "picture" : NameOf(frame.m_nType)) << ' ' << box.left << ','
        << box.top << ' ' << frame.getWidth() << 'x' << frame.getHeight() << '\n';
    for (const CLine* line = frame.getFirstLine(); line; line = line->getNextInList()) {
        DumpLine(out, document, *line, indent + "  ");
        for (const CTextChar& cell : line->m_Chars) {
            const CFrame* anchored = line->isPlaced() ? cell.getAnchoredFrame(&document) : nullptr;
            if (anchored) DumpFrame(out, document, *anchored, indent + "    ");
        }
    }
    // The cells of a table stand for its contents, so children are looked at only where there is
    // no table.
    if (const CTable* table = frame.getTable()) {
        for (const CFrame* cell : table->getCellFrames()) DumpFrame(out, document, *cell, indent + "  ");
    } else if (const CFrameList* members = frame.getChildren()) {
        for (const CFrame& member : *members) DumpFrame(out, document, member, indent + "  ");
    }
}

}  // namespace

std::string TextOf(CWpDocument& document) {
    // A word may be broken between two columns, so those come first, without anything between them.
    std::u16string body, rest;
    // Comes before the frames are gathered, so that those of slides not loaded until now are
    // included.
    LoadAllSlides(document);
    std::vector<CFrame*> frames = getAllTextFrames(document);
    // The sort is stable, so frames of the same slide keep their order.
    if (document.m_bSlides)
        std::ranges::stable_sort(frames, {},
                                 [](const CFrame* frame) { return frame->m_pPage->m_nPageNumber; });
    for (const CFrame* frame : frames) {
        std::u16string& text = frame->m_nType == FrameType::body ? body : rest;
        for (const CLine* line = frame->getFirstLine(); line; line = line->getNextInList()) {
            // A line that continues a paragraph was printed with its beginning. One without a
            // predecessor is printed even if it is not marked as a beginning, as nothing else
            // would lead to it.
            if (!line->m_bParaStart && line->getPrevLine())
                continue;  // the paragraph is whole where it begins
            // Follows the text into the next column. If a paragraph has one line at the foot of a
            // column and two in the next, all three are added here, and the two are skipped when
            // their column's turn comes.
            for (const CLine* part = line; part; part = part->m_bParaEnd ? nullptr : part->getNextLine())
                text += ShownText(document, *part);
        }
        // Keeps the texts of separate boxes, notes or headers from running together. The body gets
        // its break only at the very end.
        if (!rest.empty() && !rest.ends_with(u'\n')) rest += u'\n';
    }
    if (!body.empty() && !body.ends_with(u'\n')) body += u'\n';
    return Utf16ToUtf8(body + rest);
}

std::string DumpOf(CWpDocument& document) {
    std::ostringstream out;
    LoadAllSlides(document);
    for (const auto& page : document.getActivePages()) {
        // Slides are composed first, since the dump shows positions.
        if (document.m_bSlides) composeBeforePaint(document, *page);
        out << "page " << page->m_nPageNumber << ' ' << page->m_Size.width << 'x' << page->m_Size.height
            << '\n';
        for (const CFrame& column : *page->m_pColumns) DumpFrame(out, document, column, "  ");
        for (const CFrame& frame : *page->m_pPageFrames) DumpFrame(out, document, frame, "  ");
        for (const CFrame& frame : document.m_Frames) {
            // Frames with an anchor line are left to DumpFrame, which prints them under that line;
            // here they would appear twice.
            if (frame.m_pPage == &*page && !frame.m_pAnchorLine) DumpFrame(out, document, frame, "  ");
        }
    }
    return out.str();
}

}  // namespace kx
