/*
 * Finds the order in which the lines of a page are read, and hands out the text to speak, one line
 * per request. XwpReadAloud begins anew if the caret was moved or the request says so.
 * XwpCollectReadingText then takes the text at `next`, records it as `piece` and moves `next` on.
 * The ReadingAloud in the view's memory carries this from one request to the next and is deleted
 * when no text is left.
 */
#include "engine/viewer/paint_xwp/read_aloud.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

#include "engine/api/state/senders.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/xwp/compose/plain_characters.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

namespace {

// Does all its work in the constructor. A frame may be reached both through its anchor and through
// the list of floats; m_added keeps the first visit, so an anchored frame stays behind its line.
class ReadingOrder {
public:
    ReadingOrder(CWpDocument& document, const CPage& page) : m_document(document), m_page(page) {
        add(page.getHeaderFrame());
        for (CFrame& column : *page.m_pColumns) add(&column);
        for (CFrame& frame : *page.m_pPageFrames) {
            if (frame.m_nType == FrameType::noteArea) add(&frame);
        }
        add(page.getFooterFrame());
        for (CFrame* frame : getFloatsAsRead(document, &page)) add(frame);
    }

    std::vector<CLine*> lines;

private:
    void add(CFrame* frame) {
        // Accepts null, as a page may lack a header and an anchor its frame. The page is tested
        // before the frame is inserted, so only frames of this page are recorded.
        if (!frame || frame->m_pPage != &m_page || !m_added.insert(frame).second) return;
        if (const CTable* table = frame->getTable()) {
            for (CFrame* cell : table->getCellFrames()) add(cell);
        } else if (CFrameList* members = frame->getChildren()) {
            for (CFrame& member : *members) add(&member);
        } else if (frame->getTextBody()) {
            for (CLine* line = frame->getFirstLine(); line; line = line->getNextInList()) add(*line);
        }
    }

    void add(CLine& line) {
        // What a table has for the next pages is still in these cells until it is laid out there.
        if (!line.m_bPositionsValid) return;
        lines.push_back(&line);
        for (const CTextChar& cell : line.m_Chars) {
            // The line itself is already in the list, so the lines of the anchored frame follow
            // it, and those of frames anchored in them in turn.
            if (cell.getKind() == CharKind::anchor) add(m_document.findFrameById(cell.code));
        }
    }

    CWpDocument& m_document;
    const CPage& m_page;
    std::unordered_set<const CFrame*> m_added;
};

}  // namespace

std::vector<CLine*> GetReadingLines(CWpDocument& document, const CPage& page) {
    return ReadingOrder(document, page).lines;
}

namespace {

// Passes over pages without lines and lays out more pages as it goes. Null means the end of the
// document.
CLine* FirstLineFrom(CWpDocument& document, int32_t number) {
    for (;; ++number) {
        loadMorePages(document, number);
        const CPage* page = document.getActivePages().getPage(number);
        if (!page) return nullptr;
        const std::vector<CLine*> lines = GetReadingLines(document, *page);
        if (!lines.empty()) return lines.front();
    }
}

CLine* XwpNextReadingLine(CWpDocument& document, const CLine& line) {
    const bool hasAnchors = line.m_Holds.anchors;
    // The quick way, without collecting the lines of the page. A line with anchors cannot take it,
    // because the lines of its anchored frames come next.
    if (!hasAnchors && line.getNextInList()) return line.getNextInList();
    const CPage* page = line.getPage();
    if (!page) return nullptr;
    const std::vector<CLine*> lines = GetReadingLines(document, *page);
    const auto here = std::ranges::find(lines, &line);
    if (here != lines.end() && here + 1 != lines.end()) return here[1];
    return FirstLineFrom(document, page->m_nPageNumber + 1);
}

void Begin(TextView& view) {
    const CCaret& caret = *view.document.m_Caret;
    ReadingAloud& reading = *(view.memory.reading = std::make_unique<ReadingAloud>());
    // `next` starts at the beginning of the selection, which may differ from the caret. `caret` is
    // kept only to notice later that the user has moved it.
    if (caret.isInText()) {
        reading.caret.assign(caret.getLocation());
        reading.next.assign(caret.getRange().start);
        if (caret.hasSelection()) reading.limit.assign(caret.getRange().end);
    } else {
        reading.next.set(FirstLineFrom(view.document, view.engine.getCurPageNum()), 0);
    }
}

bool IsSpoken(const CWpDocument& document, const CTextChar& cell) {
    // The limit at the space leaves out control characters, the tab among them.
    return IsFieldResultChar(cell) || (IsReadText(document, cell) && cell.code >= u' ');
}

bool HasWords(const CWpDocument& document, const CTextChar& cell) {
    return IsSpoken(document, cell) && (IsFieldResultChar(cell) || !cell.isWordBreak());
}

// Returns the rest of the next line that has words, or an empty text at the end.
std::u16string XwpCollectReadingText(CWpDocument& document, ReadingAloud& reading) {
    std::u16string text;
    PlainCharacters characters(document);
    while (text.empty() && reading.next.line) {
        CLine& line = *reading.next.line;
        const bool isLast = &line == reading.limit.line;
        // The limit may lie beyond the characters that the line has now, so it is capped.
        const int32_t end = std::min(isLast ? reading.limit.index : line.getCharCount(), line.getCharCount());
        // Skips what has no words: if a line of 14 characters begins with two word breaks, the
        // piece starts at 2 and has length 12.
        int32_t start = reading.next.index;
        while (start < end && !HasWords(document, *line.getChar(start))) ++start;
        for (int32_t i = start; i < end; ++i) {
            const CTextChar& cell = *line.getChar(i);
            if (IsSpoken(document, cell)) text += characters.read(line.getPage(), cell);
            // IsSpoken rejects the tab; without the space, the words on both sides would run
            // together.
            if (cell.getKind() == CharKind::text && cell.code == u'\t') text += u' ';
        }
        reading.piece.set(&line, start);
        reading.length = end - start;
        // Moves on before returning, so the caller can tell already with the last text that
        // nothing follows. After the line with the limit, `next` has no line, which ends the
        // reading.
        reading.next.set(isLast ? nullptr : XwpNextReadingLine(document, line), 0);
    }
    return text;
}

}  // namespace

int32_t XwpReadAloud(EngineContext& context, const EngineMessage& request) {
    constexpr int32_t kBeginAnew = 0xFFFF;
    TextView view(context);
    const CCaret& caret = *view.document.m_Caret;
    // A reference to the pointer in the view's memory, so it also sees the new object that Begin
    // puts there.
    const auto& reading = view.memory.reading;
    if (!reading || request.record.as<NumberEvent>().value == kBeginAnew ||
        (caret.isInText() && !caret.getLocation().isSamePosition(reading->caret)))
        Begin(view);

    const std::u16string text = XwpCollectReadingText(view.document, *reading);
    // Has to be read before the reset below deletes the object.
    const bool hasEnded = !reading->next.line;
    view.engine.m_bKeepSelection = !text.empty();
    if (text.empty()) {
        view.memory.reading.reset();
    } else {
        ensureVisible(view.document, reading->piece);
    }
    // Sent for an empty text too: the app then learns that the reading has ended.
    SendResult({MessageCode::speechText, Number(EventCode::speechText), request.dispatcher, {}},
               ResultCode::speechText, 0, TextResult{Utf16ToUtf8(text), hasEnded});
    return 1;
}

}  // namespace kx
