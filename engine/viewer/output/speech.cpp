/*
 * Chooses the next chunk of a document's text and sends it to the app, with highlighting and
 * scrolling if the request asks for them. PageText flattens a page into one row of characters, the
 * functions on Stretch choose a range of indexes in it, and SpeechReader carries out the request.
 * EngineContext::speech keeps the last range between requests, so that reading can go on after it
 * or back before it. The indexes count in the page's text as it was then, so they are limited to
 * its present length before use.
 */
#include "engine/viewer/output/speech.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "engine/api/protocol/event_codes.h"
#include "engine/api/state/senders.h"
#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/draw/text_paint.h"
#include "engine/viewer/find/cell_text_place.h"
#include "engine/viewer/find/match_view.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_passage.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/output/speech_run.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/hit_test.h"

namespace kx {

namespace {

// Whether the character separates words. Letters and digits of all scripts do not.
bool IsSeparator(char16_t unit) {
    // Both bounds belong to a range. The apostrophe is in the second and the underscore in the
    // fourth, so "don't" may be cut after "don".
    constexpr std::pair<char16_t, char16_t> kRanges[] = {
        {0x09, 0x0D}, {0x20, 0x2F},     {0x3A, 0x40},     {0x5B, 0x60},
        {0x7B, 0xBB}, {0x200C, 0x20FF}, {0x2100, 0x25FF}, {0x2600, 0x266B},
    };
    return std::ranges::any_of(
        kRanges, [unit](const auto& range) { return range.first <= unit && unit <= range.second; });
}

// All text of a page in reading order: text blocks, or the cells of a sheet.
class PageText {
public:
    struct Character {
        char16_t unit = 0;
        MemoText* text = nullptr;  // null for the space that parts two cells
        SpeechPosition position;
    };

    PageText(const MemoObject& document, MemoPage& page);

    size_t size() const { return m_characters.size(); }
    const Character& operator[](size_t index) const { return m_characters[index]; }
    bool isSeparator(size_t index) const { return IsSeparator(m_characters[index].unit); }
    // The start indexes of the text blocks or cells, followed by the end of the last one.
    const std::vector<size_t>& blocks() const { return m_blocks; }
    bool hasWords(size_t first, size_t end) const {
        for (; first < end; ++first)
            if (!isSeparator(first)) return true;
        return false;
    }
    size_t nearestTo(VxPoint point) const;
    bool isAt(VxPoint point) const { return size() > 0 && distanceTo(nearestTo(point), point) == 0; }

private:
    void add(const MemoPassage& passage, bool isCell);
    int64_t distanceTo(size_t index, VxPoint point) const;

    // The characters point into the page's own texts, so this object must not be used after its
    // page has been replaced.
    std::vector<Character> m_characters;
    std::vector<size_t> m_blocks;
};

PageText::PageText(const MemoObject& document, MemoPage& page) {
    const bool isSheet = document.m_Header.m_nDocKind == DocumentType::xls && !page.m_bReflowRebuilt;
    VisitPassages(document, page, !isSheet, [&](const MemoPassage& passage) { add(passage, isSheet); });
    // With this end mark, block i reaches from entry i to entry i + 1, the last one too. It also
    // means that the list is never empty, which BlockBefore relies on when it subtracts 1 from the
    // size.
    m_blocks.push_back(size());
}

void PageText::add(const MemoPassage& passage, bool isCell) {
    m_blocks.push_back(size());
    for (const MemoPassage::Part& part : passage.parts) {
        // Comes before the characters are added, because their indexes are later used to look up
        // rectangles in m_CharRects.
        part.text->ensureLayoutArrays();
        const auto& [item, paragraph, character] = part.place;
        int32_t index = 0;
        for (const char16_t unit : part.shownText())
            m_characters.push_back({unit, part.text, {item, paragraph, index++}});
    }
    // The space belongs to the block of the cell before it. A cell without text adds none, so
    // empty cells do not pile up spaces.
    if (isCell && size() > m_blocks.back()) m_characters.push_back({u' '});
}

// The space between two cells has no position.
int64_t PageText::distanceTo(size_t index, VxPoint point) const {
    const auto& [unit, text, position] = m_characters[index];
    if (!text) return std::numeric_limits<int64_t>::max();
    return SquaredDistance(text->m_CharRects[static_cast<size_t>(position.character)], point);
}

size_t PageText::nearestTo(VxPoint point) const {
    // At equal distances the earlier character wins. For a page without text the result 0 is no
    // valid index, so callers must check the size first.
    size_t nearest = 0;
    for (size_t i = 1; i < size(); ++i)
        if (distanceTo(i, point) < distanceTo(nearest, point)) nearest = i;
    return nearest;
}

// ---- Choosing a chunk

struct Stretch {
    size_t first = 0;
    size_t end = 0;
    // True if the page has more text after this stretch, which the app is told with the result.
    // Whole blocks and text chosen by position leave it false.
    bool isCut = false;

    bool isEmpty() const { return first >= end; }
};

struct Limits {
    size_t length;
    bool cutsAtWords;
    bool wholeBlocks;
};

Limits LimitsOf(const SpeechEvent& request) {
    // A negative length means no limit. Zero does not get as far as being used, since the
    // SpeechReader then switches to whole blocks.
    const size_t length = request.maximumLength < 0 ? std::numeric_limits<size_t>::max()
                                                    : static_cast<size_t>(request.maximumLength);
    return {length, (request.flags & SpeechFlags::kCutsAtWords) != 0,
            (request.flags & SpeechFlags::kWholeBlocks) != 0};
}

Stretch NextBlock(const PageText& text, size_t from) {
    const std::vector<size_t>& blocks = text.blocks();
    for (size_t i = 0; i + 1 < blocks.size(); ++i) {
        // A block that began before `from` is passed over, even if part of it is still unread.
        if (blocks[i] >= from && text.hasWords(blocks[i], blocks[i + 1])) return {blocks[i], blocks[i + 1]};
    }
    return {};
}

Stretch BlockBefore(const PageText& text, size_t end) {
    const std::vector<size_t>& blocks = text.blocks();
    // The condition compares before it decrements, so the loop begins with the last block and
    // still visits block 0, without wrapping below zero.
    for (size_t i = blocks.size() - 1; i-- > 0;) {
        if (blocks[i + 1] <= end && text.hasWords(blocks[i], blocks[i + 1]))
            return {blocks[i], blocks[i + 1]};
    }
    return {};
}

// A position near this one at which the text may be cut: not within a surrogate pair.
size_t CutNear(const PageText& text, size_t place) {
    // Looks at the characters on both sides, so `place` must be neither 0 nor the end of the text.
    // Within a pair it moves one further, which can make a forward chunk one unit longer than the
    // maximum.
    return IsHighSurrogate(text[place - 1].unit) && IsLowSurrogate(text[place].unit) ? place + 1 : place;
}

// A word that is longer than the maximum length is cut.
Stretch StretchFrom(const PageText& text, size_t first, const Limits& limits) {
    if (limits.wholeBlocks) return NextBlock(text, first);
    // Subtracts instead of adding, because `first` plus an unlimited length would overflow. At the
    // end of the page the result is empty, which makes readNext look for another page.
    if (text.size() - first <= limits.length) return {first, text.size()};
    const size_t limit = first + limits.length;
    // In "Read this aloud" with a length of 6, the limit falls on the "h" and moves back to the
    // space at 4. The chunks are "Read", " this" and " aloud": the separator begins the next one.
    size_t end = limit;
    while (limits.cutsAtWords && end > first && !text.isSeparator(end)) --end;
    // No separator was found after the start, so the limit itself is used; otherwise the chunk
    // would be empty and reading would not go on.
    if (end == first) end = limit;
    end = CutNear(text, end);
    return {first, end, end < text.size()};
}

Stretch StretchBefore(const PageText& text, size_t end, const Limits& limits) {
    if (limits.wholeBlocks) return BlockBefore(text, end);
    if (end <= limits.length) return {0, end, end < text.size()};
    // The reverse of StretchFrom: a start within a word moves forward to a separator. "Read this
    // aloud", read back from its end with a length of 7, begins at the "s" and then gives "
    // aloud".
    const size_t limit = end - limits.length;
    size_t first = limit;
    while (limits.cutsAtWords && first < end && !text.isSeparator(first)) ++first;
    if (first == end) first = limit;
    return {CutNear(text, first), end, end < text.size()};
}

// The text between two points, extended to whole words.
Stretch StretchBetween(const PageText& text, VxPoint from, VxPoint to) {
    if (text.size() == 0) return {};
    // The points may come in either order. A single point on the "i" of "Read this" gives index 7
    // twice, which the loops extend to 5 and 8. An end that is on a separator stays there.
    auto [first, last] = std::minmax({text.nearestTo(from), text.nearestTo(to)});
    while (first > 0 && !text.isSeparator(first) && !text.isSeparator(first - 1)) --first;
    while (last + 1 < text.size() && !text.isSeparator(last) && !text.isSeparator(last + 1)) ++last;
    return {first, last + 1};
}

// ---- Sending

class SpeechReader {
public:
    SpeechReader(EngineContext& context, const SpeechEvent& request, Dispatcher dispatcher)
        : m_context(context), m_request(request), m_dispatcher(dispatcher) {
        // A maximum length of 0 requests all text.
        if (m_request.maximumLength == 0) m_request.flags = 0xFFFF;
        // Must follow the line above: the flags set there include kWholeBlocks, so a request with
        // length 0 also loses its place flags here and reads the next block, highlighted and
        // scrolled to.
        if (has(SpeechFlags::kWholeBlocks))
            m_request.flags &= ~(SpeechFlags::kWordAtPoint | SpeechFlags::kRectangle);
    }

    bool isForPlace() const { return has(SpeechFlags::kWordAtPoint | SpeechFlags::kRectangle); }
    void readAtPlace();
    void readNext();

private:
    bool has(int flags) const { return (m_request.flags & flags) != 0; }
    PageText textOfPage(MemoPage& page) const;
    Stretch chooseOnPage(const PageText& text, bool isBack) const;
    bool showNextPageWithText(bool isBack);
    void send(const PageText& text, const Stretch& stretch);
    void show(const PageText& text, const Stretch& stretch, const SpeechRun& run);
    void sendNothing();

    EngineContext& m_context;
    SpeechEvent m_request;
    Dispatcher m_dispatcher;
};

PageText SpeechReader::textOfPage(MemoPage& page) const {
    // Needed where rectangles are used, for distances and for the chunk's position. The search in
    // showNextPageWithText does without it, as choosing a chunk there needs only the characters.
    MeasurePageText(m_context, page);
    return PageText(*m_context.document, page);
}

void SpeechReader::readAtPlace() {
    const PagePoint from = ScreenPointToPage(m_context, m_request.from);
    if (!from.page) return sendNothing();
    m_context.document->clearMarks(*from.page);
    const PageText text = textOfPage(*from.page);
    const bool isPoint = has(SpeechFlags::kWordAtPoint);
    const VxPoint to = isPoint ? from.point : ScreenPointToPage(m_context, m_request.to).point;
    const Stretch stretch = StretchBetween(text, from.point, to);
    // A single point must hit the text exactly, while a rectangle takes the characters nearest to
    // its corners.
    const bool isTouched = !isPoint || text.isAt(from.point);
    if (!isTouched || !text.hasWords(stretch.first, stretch.end)) return sendNothing();
    // Remembered like any other chunk, so a later request can go on reading from here.
    m_context.speech = {from.number, stretch.first, stretch.end};
    send(text, stretch);
}

// The text after or before the last chunk, or at one end of the page if that chunk was on another page.
Stretch SpeechReader::chooseOnPage(const PageText& text, bool isBack) const {
    // Limited to the size of the text, because the page may have become shorter since the last
    // chunk.
    const SpeechState& last = m_context.speech;
    const Limits limits = LimitsOf(m_request);
    const bool goesOn = last.page != 0;
    if (isBack) return StretchBefore(text, goesOn ? std::min(last.first, text.size()) : text.size(), limits);
    return StretchFrom(text, goesOn ? std::min(last.end, text.size()) : 0, limits);
}

bool SpeechReader::showNextPageWithText(bool isBack) {
    // Without a last chunk, chooseOnPage begins at the start of each page tried, or at its end
    // when going back.
    m_context.speech = {};
    int32_t number = m_context.currentPage;
    while (true) {
        number += isBack ? -1 : 1;
        std::shared_ptr<MemoPage> page = FetchPage(m_context, number);
        if (!page) return false;
        // Unless whole blocks are wanted, a page with nothing but spaces is not skipped: it has
        // characters, and words are not asked for.
        if (chooseOnPage(PageText(*m_context.document, *page), isBack).isEmpty()) continue;
        // The view changes only now, so it stays where it is if no further page has text.
        ShowFetchedPage(m_context, std::move(page), number);
        ScrollPageTo(m_context, {});
        return true;
    }
}

void SpeechReader::readNext() {
    // A reference, so the changes made here and in showNextPageWithText take effect in the next
    // call of chooseOnPage.
    SpeechState& last = m_context.speech;
    if (last.page != m_context.currentPage || m_request.mode == SpeechMode::kFromPageStart) last = {};
    // Going back needs a last chunk on this page; without one, reading goes forward from the start
    // of the page.
    bool isBack = m_request.mode == SpeechMode::kBack && last.page != 0;
    m_context.document->clearMarks(*m_context.page);

    PageText text = textOfPage(*m_context.page);
    Stretch stretch = chooseOnPage(text, isBack);
    if (stretch.isEmpty()) {
        // Going back from the beginning of the document returns the beginning again.
        if (isBack && m_context.currentPage == 1) {
            isBack = false;
            last = {};
        } else if (!showNextPageWithText(isBack)) {
            return sendNothing();
        }
        // The page may have been laid out again.
        text = textOfPage(*m_context.page);
        stretch = chooseOnPage(text, isBack);
        if (stretch.isEmpty()) return sendNothing();
    }
    last = {m_context.currentPage, stretch.first, stretch.end};
    send(text, stretch);
}

void SpeechReader::send(const PageText& text, const Stretch& stretch) {
    SpeechRun run;
    for (size_t i = stretch.first; i < stretch.end; ++i) {
        const auto& [unit, source, position] = text[i];
        // The space after a cell has no rectangle and no marks, so it goes into the text alone.
        if (!source) {
            run.text += unit;
            continue;
        }
        const VxRect& place = source->m_CharRects[static_cast<size_t>(position.character)];
        const SpeechGlyph glyph{place.left, place.top, m_context.zoom, m_context.dpi, m_context.dpi};
        // An empty span means that the character is collected without a highlight.
        CollectSpeechCharacter(run, unit, position, glyph,
                               has(SpeechFlags::kMarks) ? std::span(source->m_Marks) : std::span<uint8_t>());
    }
    if (has(SpeechFlags::kShows)) show(text, stretch, run);
    RedrawMarks(m_context);
    SendResult({MessageCode::speechText, Number(EventCode::speechText), m_dispatcher, {}},
               ResultCode::speechText, 0, TextResult{Utf16ToUtf8(run.text), stretch.isCut});
}

void SpeechReader::show(const PageText& text, const Stretch& stretch, const SpeechRun& run) {
    constexpr int32_t kMargin = 20;  // at 100 percent
    if (IsSheetPageView(m_context)) {
        // The chunk may begin with the space after a cell.
        const size_t first =
            text[stretch.first].text ? stretch.first : std::min(stretch.first + 1, stretch.end - 1);
        // If the chunk is nothing but that space, its item is still -1 and the view does not move.
        const SpeechPosition& cell = text[first].position;
        if (cell.item >= 0) ShowCell(m_context, {cell.item, cell.paragraph});
        return;
    }
    const int32_t margin = MulDivRound(kMargin, m_context.zoom, 100);
    // The margin grows with the zoom, to 30 pixels at 150 percent. The run has no position if it
    // consists of spaces between cells.
    ScrollPageTo(m_context, {run.left.value_or(0) - margin, run.top.value_or(0) - margin});
}

void SpeechReader::sendNothing() {
    m_context.document->clearMarks(*m_context.page);
    // Forgets the chunk, so after the empty text at the end of the document the next request
    // begins at the start of the current page.
    m_context.speech = {};
    RedrawMarks(m_context);
    SendResult({MessageCode::speechText, Number(EventCode::speechText), m_dispatcher, {}},
               ResultCode::speechText);
}

}  // namespace

bool ExtractSpeechText(EngineContext& context, const SpeechEvent& request, Dispatcher dispatcher) {
    if (!context.document || context.engineKind == EngineKind::picture) return false;
    if (!context.page && !LoadDocumentPage(context, context.currentPage)) return false;
    SpeechReader reader(context, request, dispatcher);
    if (reader.isForPlace())
        reader.readAtPlace();
    else
        reader.readNext();
    // Also true if the reader found nothing, since an empty text was sent then. The returns above
    // send no result at all.
    return true;
}

}  // namespace kx
