/*
 * Reads the notes of a slide as plain text, and replaces them so that the text which stays keeps
 * its format. For both, the lines of the notes frame are flattened into letters that remember
 * their character cell and their paragraph, and the letters become a string with one character for
 * each. To set a text, the old and the new string are matched, and new lines are built from the
 * cells and paragraphs of the matched letters. The new line list is then swapped with the old one,
 * which the history keeps for the next swap.
 */
#include "engine/ppt/edit/slide_notes.h"

#include <span>
#include <utility>
#include <vector>

#include "engine/common/text/text_match.h"
#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx::ppt {

namespace {

// Finds the notes frame of the page or creates it, so callers that only read must ask
// getPlaceholderFrame() themselves.
CFrame& NotesFrameOf(CWpDocument& document, CPage& slide) {
    constexpr int32_t kSide = 1440;
    if (CFrame* frame = slide.getPlaceholderFrame()) return *frame;
    auto frame = createBareFrame(document, FrameType::placeholder, {0, 0, kSide, kSide});
    frame->m_nPlaceholderType = static_cast<int32_t>(PlaceholderType::notesBody);
    frame->m_bVisible = false;
    // The frame is only a store for text: it takes no part in the page, and its text may outgrow
    // the small square.
    frame->m_bExcludedFromPage = frame->m_Fit.mayOverflow = true;
    frame->m_nEditFlags = kNewFrame;
    frame->setPage(document, &slide, kAllParts);
    initFrameText(document, *frame);
    return *slide.m_pPageFrames->append(std::move(frame));
}

// Returns the text that the notes had.
std::unique_ptr<CLineList> ExchangeText(CWpDocument& document, CFrame& notes,
                                        std::unique_ptr<CLineList> text) {
    // The former list must be taken out before the new one is set, since the caller needs it whole
    // for the next exchange.
    std::unique_ptr<CLineList> former = notes.takeLineList();
    notes.setLineList(std::move(text));
    notes.setEdited(kTextEdited | kTextRestructured);
    SetDocModified(document);
    return former;
}

// What a reader sees of the notes, and the ends of lines.
struct Letter {
    CTextChar cell;
    const CLine* paragraph = nullptr;
};

// The letters point to lines of the frame, so they are valid only while its line list lives.
// Labels of lists are left out, because they are not part of the text that the user edits.
std::vector<Letter> LettersOf(const CFrame& notes) {
    std::vector<Letter> letters;
    for (const CLine& line : *notes.getLineList())
        for (const CTextChar& cell : line.m_Chars)
            if (IsPlainTextCharacter(cell) && !IsListLabelChar(cell)) letters.push_back({cell, &line});
    return letters;
}

// One character for each letter: line feeds, and halves of surrogate pairs.
std::u32string TextOf(const CWpDocument& document, std::span<const Letter> letters) {
    std::u32string text;
    SeenCharacters seen(&document);
    for (const Letter& letter : letters) text += IsLineEndChar(letter.cell) ? u'\n' : seen.read(letter.cell);
    return text;
}

// A paragraph with the format and the label of a former one, and without its text.
std::unique_ptr<CLine> MakeParagraph(const CLine& like) {
    // The paragraph has no end mark yet. Rewrite adds the letters after the label and sets the
    // mark last.
    auto paragraph = std::make_unique<CLine>();
    paragraph->m_bParaStart = paragraph->m_bParaEnd = true;
    ParagraphHead(like).applyTo(*paragraph);
    for (const CTextChar& cell : like.m_Chars)
        if (IsListLabelChar(cell)) paragraph->m_Chars.add(cell);
    return paragraph;
}

// Builds the new lines without changing the old ones. `now` must have one character for each
// letter of `former`, because the indices of the matches into `now` are also used for `former`.
std::unique_ptr<CLineList> Rewrite(const std::vector<Letter>& former, std::u32string_view now,
                                   std::u32string_view next) {
    auto lines = std::make_unique<CLineList>();
    CLine* line = nullptr;
    const CLine* last = nullptr;
    const std::vector<MatchedItem> matches = MatchText(now, next);
    // `next` must end with a line feed. Otherwise find would return npos, and `end` would wrap to
    // 0.
    for (size_t start = 0, end; start < next.size(); start = end) {
        end = next.find(U'\n', start) + 1;
        if (!line) {
            const size_t origin = ParagraphOrigin(std::span(matches).subspan(start, end - start));
            const CLine* like = former[origin].paragraph;
            line = lines->append(MakeParagraph(*like));
            // If one paragraph is split in two, both are made like the same former one, and only
            // the first may restart the numbering.
            line->m_bRestartsNumbering &= std::exchange(last, like) != like;
        }
        for (size_t i = start; i < end; ++i) {
            const CTextChar& model = former[matches[i].index].cell;
            // A kept letter is copied with its whole cell. A new one takes only the character
            // format of the letter it is matched with.
            line->m_Chars.add(matches[i].isKept ? model
                                                : CTextChar{model.attrIndex, static_cast<char16_t>(next[i])});
        }
        const bool isEnd = end == next.size() || IsLineBreakChar(*line->m_Chars.getLast());
        if (isEnd) line->m_Chars.getLast()->code = kParagraphMark;
        if (isEnd) line = nullptr;
    }
    return lines;
}

}  // namespace

std::u16string GetSlideNoteText(const CPage& slide) {
    const CFrame* frame = slide.getPlaceholderFrame();
    if (!frame) return {};
    std::u16string text;
    for (const char32_t unit : TextOf(*slide.getDocument(), LettersOf(*frame))) {
        if (unit == U'\n') text += u'\r';
        text += static_cast<char16_t>(unit);
    }
    // The end of the last paragraph is not part of the result: two paragraphs "a" and "b" give
    // "a\r\nb".
    if (text.ends_with(u"\r\n")) text.resize(text.size() - 2);
    return text;
}

void SetSlideNoteText(CWpDocument& document, CPage& slide, std::u16string_view text) {
    std::u32string next(text.begin(), text.end());
    // This brings the text into the form that TextOf returns, so "a\r\nb" becomes "a\nb\n" and can
    // be compared with it directly.
    std::erase(next, U'\r');
    next += U'\n';
    // An empty text for a slide without notes must not create a frame.
    if (!slide.getPlaceholderFrame() && next.size() == 1) return;
    CFrame& frame = NotesFrameOf(document, slide);
    const std::vector<Letter> letters = LettersOf(frame);
    const std::u32string now = TextOf(document, letters);
    if (next == now) return;
    // The letters still point into the old lines, so the new ones are built before the exchange.
    auto lines = Rewrite(letters, now, next);

    std::unique_ptr<CLineList> former = ExchangeText(document, frame, std::move(lines));
    if (CUndoManager* history = GetHistory(document)) {
        // The record holds the page number instead of the page and loads the slide again when it
        // runs. Each run leaves the replaced text in `other`, so the same function serves undo and
        // redo.
        history->addRecord(UndoType::objectText,
                           MakeSwapRecord([number = slide.m_nPageNumber,
                                           other = std::move(former)](CWpDocument& edited) mutable {
                               CPage* page = LoadSlideIntoPage(edited, number);
                               if (!page) return false;
                               other = ExchangeText(edited, NotesFrameOf(edited, *page), std::move(other));
                               if (edited.m_CmdEngine) edited.m_CmdEngine->gotoPage(number);
                               return true;
                           }));
    }
}

}  // namespace kx::ppt
