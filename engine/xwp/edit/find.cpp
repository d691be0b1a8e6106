/*
 * Searches a document's text or formats, selects what it finds and replaces it. A command first
 * sets m_Range from the caret, the last stored positions or the start of the text. A DocumentWalk
 * then steps from place to place, through the main text and on to notes, headers and footers,
 * while a TextMatcher compares the cells at each stop. The hit goes into m_Range and is also kept
 * as document positions, since line pointers may not outlast an edit or a layout. Replacing works
 * only while m_Range is still a hit, and must lay out the change and collapse the range behind it
 * before the search goes on.
 */
#include "engine/xwp/edit/find.h"

#include <algorithm>
#include <array>
#include <optional>
#include <string_view>
#include <unordered_set>

#include "engine/common/text/composed_letters.h"
#include "engine/common/text/search_form.h"
#include "engine/common/text/words.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/edit/fitted_texts.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/format/char_flags.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/layout/caret_geometry.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/layout/sections.h"
#include "engine/xwp/model/counted_paragraph.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/text/tracked_text.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

// ---- Whether the text is at a place

namespace {

// Reads the cells of one text across its lines.
struct CellReader {
    // After next() this lies just behind the returned cell, so the cell itself is at index - 1 of
    // the same line.
    CLocation at;

    const CTextChar* next() {
        // The reader changes lines only when another cell is wanted. After the last character of a
        // line it therefore still stands at the end of that line, and a hit that ends there does
        // not reach into the next one. Empty lines are passed over by the loop.
        while (at.index >= at.line->getCharCount()) {
            CLine* line = at.line->getNextLine();
            if (!line) return nullptr;
            at = {line, 0};
        }
        return at.line->getChar(at.index++);
    }
};

// Whether a symbol font of the document draws this character for another one.
bool MayBeSign(const CWpDocument& document, char16_t character) {
    const CFontTable& fonts = *document.m_FontTable;
    for (int32_t i = 0; i < fonts.getCount(); ++i) {
        // A character counts as a possible sign if the signs of at least one font in the table
        // give another code for it. Then the stored code may differ from the one searched for, and
        // firstLetter() must not be used to skip places.
        const char16_t code =
            SignOfCharacter(SignsOfFont(FindFontId(fonts.getFont(i)->faceName.view())), character);
        if (code != 0 && code != character) return true;
    }
    return false;
}

// Compares the text as it is seen (seen_characters.h).
class TextMatcher {
public:
    // Keeps only a view of the text and a reference to the options, so both must outlive the
    // matcher and stay unchanged while it is used.
    TextMatcher(const CWpDocument* document, const RefString& text, const FindOptions& options)
        : m_Text(text.view()), m_Options(options), m_Seen(document) {}

    bool isIn(const RefString& text) const {
        const RefString wanted(ToSearchForm(m_Text, m_Options.matchCase)),
            searched(ToSearchForm(text.view(), m_Options.matchCase));
        return (m_Options.wholeWord ? searched.findWord(wanted) : searched.find(wanted)) >= 0;
    }

    // The stored letter with which every match begins, in any case and with or without marks. None when the
    // text may begin otherwise.
    std::optional<char16_t> firstLetter(const CWpDocument& document) const {
        // If a letter part follows, the stored text may hold both as one composed letter, which
        // begins with another code than m_Text[0]. The text must not be empty here; searchText()
        // returns before that.
        const bool mayBeComposed = m_Text.size() > 1 && IsLetterPart(m_Text[1]);
        if (m_Text[0] < u' ' || mayBeComposed || MayBeSign(document, m_Text[0])) return std::nullopt;
        return m_Text[0];
    }

    // Sets the range to the text that begins at a place and ends before `stop`, which may be null.
    bool matchAt(const CLocation& place, const CTextChar* stop, CRange& hit) {
        // Walks over the cells and the units of the search text together. One cell may use up
        // several units and one unit several cells, so the two counts are independent. `hit` is
        // written only on success, which lets callers pass m_Range itself.
        CellReader reader{place};
        CRange match;
        for (size_t unit = 0; unit < m_Text.size();) {
            const CTextChar* cell = reader.next();
            if (!cell || cell == stop || IsListLabelChar(*cell)) return false;
            // A soft hyphen in the document is passed over, unless the search text has one at just
            // this point.
            const bool isSeen = cell->code != kSoftHyphen || m_Text[unit] == kSoftHyphen;
            if (!IsReadText(*place.getDocument(), *cell) || !isSeen) {
                // A match may not begin with a passed-over cell, or the same hit would be found
                // from several places. Within a match such cells are ignored, except an anchor,
                // which divides the text.
                if (unit == 0 || cell->getKind() == CharKind::anchor) return false;
                continue;
            }
            // Taken from the reader and not from `place`: if that was the end of a line, the first
            // cell is on a later one.
            if (unit == 0) match.start = {reader.at.line, reader.at.index - 1};
            const size_t matched = matchCell(*cell, unit, reader, stop);
            if (matched == 0) return false;
            unit += matched;
        }
        match.end = reader.at;
        if (m_Options.wholeWord && !isWord(match)) return false;
        hit = match;
        return true;
    }

private:
    bool isSame(char16_t a, char16_t b) const {
        return a == b || ToSearchForm(a, m_Options.matchCase) == ToSearchForm(b, m_Options.matchCase);
    }
    // Adds the part to the letter; false if they are two letters.
    static bool compose(char16_t& letter, int32_t part) {
        // The letter becomes 0 when the part cannot be joined to it, and that ends the attempts in
        // matchCell().
        letter = IsLetterPart(part) ? ComposeLetter(letter, static_cast<char16_t>(part)) : 0;
        return letter != 0;
    }

    // How many units of the search text the cell matches. Further parts of its letter may be read, too.
    size_t matchCell(const CTextChar& cell, size_t unit, CellReader& reader, const CTextChar* stop) {
        // Tries three ways in turn: the cell equals the unit; the cell is composed and the search
        // text is not; the search text is composed and the cells are not. For a stored é and the
        // search text e, U+0301, the second way joins both units and returns 2.
        const char16_t seen = m_Seen.read(cell);
        if (isSame(seen, m_Text[unit])) return 1;
        char16_t letter = m_Text[unit];
        for (size_t next = unit + 1; next < m_Text.size() && compose(letter, m_Text[next]); ++next) {
            if (isSame(seen, letter)) return next + 1 - unit;
        }
        letter = seen;
        // Reads on with a copy, so the caller's reader passes the extra parts only once the joined
        // letter equals the unit. A letter with two marks needs two rounds: the first result
        // differs and the loop continues, the second matches and 1 is returned.
        CellReader ahead = reader;
        for (const CTextChar* part = ahead.next(); part && part != stop && IsPlainTextCharacter(*part);
             part = ahead.next()) {
            if (!compose(letter, part->code)) return 0;
            if (!isSame(letter, m_Text[unit])) continue;
            reader = ahead;
            return 1;
        }
        return 0;
    }

    static bool isWord(const CRange& match) {
        auto breaks = [](const CTextChar* cell) {
            // No cell at all, as at the beginning or end of the text, also bounds a word.
            return !cell || cell->isWordBreak() || EndsWord(cell->code);
        };
        return breaks(match.start.getCharAround(Side::before)) &&
               breaks(match.end.getCharAround(Side::after));
    }

    std::u16string_view m_Text;
    const FindOptions& m_Options;
    SeenCharacters m_Seen;
};

// The object that draws a text as its shape, for the place where its frame begins: it has no characters to
// select. Null for any other place.
CFrame* GetTextEffectAt(const CLocation& place) {
    // Only index 0 of the frame's first line qualifies, so a walk through the frame's text meets
    // the object at one place and not at every character.
    CFrame* frame = place.line && place.index == 0 ? place.line->getFrame() : nullptr;
    const bool isEffect = frame && frame->getFirstLine() == place.line && frame->m_pShapeAttr &&
                          frame->m_pShapeAttr->isTextEffect() && frame->m_pShapeAttr->m_TextPath;
    return isEffect ? frame : nullptr;
}

// What is read behind all other text: the footnotes, then one copy of each header and footer.
std::vector<CFrame*> GetSideTexts(CWpDocument& document) {
    // The order of this list is the search order: note areas by page, then headers and footers by
    // page. toNextSideText() and toPreviousSideText() rely on it being the same each time it is
    // built.
    std::vector<CFrame*> found;
    for (const auto& page : document.getActivePages()) {
        for (CFrame& frame : *page->m_pPageFrames)
            if (frame.m_nType == FrameType::noteArea && frame.getFirstLine()) found.push_back(&frame);
    }
    std::unordered_set<const CFrame*> known;
    for (const auto& page : document.getActivePages()) {
        for (CFrame* frame : {page->getHeaderFrame(), page->getFooterFrame()}) {
            if (!frame || !frame->getFirstLine()) continue;
            const CFrame* shared = findSectionFrame(*frame);
            // Copies with the same section frame are listed once, from the first active page that
            // has one. If three pages share a header, only the first page's copy is searched. A
            // frame without a section frame is listed by itself.
            if (!shared || known.insert(shared).second) found.push_back(frame);
        }
    }
    return found;
}

bool IsSideText(const CFrame& frame) {
    return frame.m_nType == FrameType::noteArea || frame.m_nType == FrameType::header ||
           frame.m_nType == FrameType::footer;
}

// The user may be in another page's copy of a header.
std::vector<CFrame*>::const_iterator FindCopy(const std::vector<CFrame*>& texts, const CFrame& frame) {
    // Note areas are compared by identity alone, because each has its own text. Without a match
    // the result is end(), which callers must check.
    const CFrame* shared = frame.m_nType == FrameType::noteArea ? nullptr : findSectionFrame(frame);
    return std::ranges::find_if(texts, [&](const CFrame* other) {
        return other == &frame || (shared && findSectionFrame(*other) == shared);
    });
}

// Moves to the end of the floating frames, or of the document's own text.
bool MoveToLastText(CWpDocument& document, CLocation& place) {
    // Slides have only frames.
    CFrame* own = place.jumpDocEnd(document) ? place.line->getFrame() : nullptr;
    CFrame* last = own ? own : getFirstTextFrame(document);
    if (!last) return false;
    while (CFrame* next = getNextTextFrame(*last)) last = next;
    // If no frame follows the own text, jumpDocEnd() has already put the place at its end.
    return last == own || place.moveToFrameEnd(last);
}

// Goes through the text of the document. In a damaged file a frame may be anchored in its own text, so the
// number of visited frames is limited.
class DocumentWalk {
public:
    DocumentWalk(CWpDocument& document, const CLocation& from, bool backward)
        : at(from), m_Document(document), m_bBackward(backward) {}

    // To the next place; forward also to the next where a text with this first letter may begin.
    bool step(std::optional<char16_t> letter = std::nullopt) {
        const CFrame* frame = at.line->getFrame();
        // Tells whether there was a further place. `at` is moved in place, so the frame must be
        // read before the step to notice a change of text.
        if (!(m_bBackward ? stepBack(*frame) : stepForward(*frame, letter))) return false;
        if (at.line->getFrame() == frame) return true;
        // Each is entered once and left once.
        if (m_nVisitsLeft < 0) m_nVisitsLeft = 2 * getAllTextFrames(m_Document).size() + 1;
        return m_nVisitsLeft-- > 0;
    }

    CLocation at;

private:
    bool stepForward(const CFrame& frame, std::optional<char16_t> letter) {
        // The side texts are tried only when the main text, or the present side text, has no
        // further place.
        const Moved moved = letter ? at.stepToChar(*letter, true) : at.moveForward(Through::objects);
        return moved != Moved::no || toNextSideText(frame);
    }
    bool stepBack(const CFrame& frame) {
        // A side text is left only from its very first place. Anywhere else the step is an
        // ordinary one back, and if that fails the walk is over.
        const bool leavesText = at.index == 0 && IsSideText(frame) && !at.line->getPrevLine();
        return leavesText ? toPreviousSideText(frame) : at.moveBack(Through::objects) != Moved::no;
    }

    bool toNextSideText(const CFrame& from) {
        const std::vector<CFrame*> texts = GetSideTexts(m_Document);
        // From the main text the first side text is next, from a side text the one behind it. A
        // side text that is not in the list ends the walk.
        auto next = texts.begin();
        if (IsSideText(from)) {
            next = FindCopy(texts, from);
            if (next != texts.end()) ++next;
        }
        return next != texts.end() && at.moveToFrameStart(*next);
    }
    bool toPreviousSideText(const CFrame& from) {
        const std::vector<CFrame*> texts = GetSideTexts(m_Document);
        const auto here = FindCopy(texts, from);
        // Before the first side text comes the end of the main text. The same holds for a frame
        // that the list does not contain.
        return here == texts.begin() || here == texts.end() ? MoveToLastText(m_Document, at)
                                                            : at.moveToFrameEnd(*std::prev(here));
    }

    CWpDocument& m_Document;
    bool m_bBackward;
    int64_t m_nVisitsLeft = -1;
};

// For a place without a line the position stays as constructed.
CDocPosition PositionOf(CWpDocument& document, const CLocation& place) {
    CDocPosition position;
    if (place.line) position.set(&document, place.line->getFrame(), place.line, place.index);
    return position;
}

// ---- Formats

uint16_t EffectsOf(uint32_t flags) {
    int effects = 0;
    for (const CharFlag& flag : kCharFlags) {
        if (flags & flag.request) effects |= flag.effect;
    }
    return static_cast<uint16_t>(effects);
}

bool HasEffects(const CWpDocument& document, const CTextChar* cell, uint16_t effects) {
    // All requested effects must be present, and others may be. With no effects requested, every
    // plain character that doesn't end a line qualifies.
    return cell && IsPlainTextCharacter(*cell) && !IsLineEndChar(*cell) &&
           (document.getCharAttr(*cell).effects & effects) == effects;
}

}  // namespace

// ---- The search text and formats

void CFindEngine::restart() {
    // Forgets where the round began and where replacing all would continue. The last hit stays, so
    // the next search still goes on from it.
    m_StartPos.reset();
    m_ReplaceFrom.reset();
}

void CFindEngine::setFindText(const RefString& text, FindOptions options) {
    // The direction is not compared here, since noteHit() notices when it changes.
    if (text != m_strFind || options.wholeWord != m_Options.wholeWord ||
        options.matchCase != m_Options.matchCase) {
        restart();
    }
    m_strFind = text;
    m_Options = options;
}

void CFindEngine::setReplaceText(const RefString& text) {
    if (text != m_strReplace) restart();
    m_strReplace = text;
}

void CFindEngine::setFindFormat(uint32_t flags) { m_FindFormat = EffectsOf(flags); }
void CFindEngine::setReplaceFormat(uint32_t flags) { m_ReplaceFormat = EffectsOf(flags); }

// ---- Searching

bool moveToSearchStart(CWpDocument& document, bool backward, CLocation& place) {
    if (!backward) return place.jumpDocStart(document);
    const std::vector<CFrame*> texts = GetSideTexts(document);
    // Backward, the end is that of the last side text, because side texts are read after the main
    // text.
    return texts.empty() ? MoveToLastText(document, place) : place.moveToFrameEnd(texts.back());
}

CLocation textOnShownSlide(CWpDocument& document) {
    CLocation place;
    // Without a command engine, slide 1 counts as the shown one.
    const int32_t slide = document.m_CmdEngine ? document.m_CmdEngine->getCurPageNum() : 1;
    if (CFrame* frame = getFirstTextFrame(document, slide)) place.moveToFrameStart(frame);
    return place;
}

// The start of a search without a caret and a last hit.
static CLocation GetSearchStart(CWpDocument& document, bool backward) {
    // Slides begin at the shown one in both directions.
    if (document.m_nDocKind == DocumentKind::slides) return textOnShownSlide(document);
    CLocation start;
    if (!moveToSearchStart(document, backward, start)) start.jumpDocStart(document);
    return start;
}

void CFindEngine::initRange(CWpDocument& document, SearchBy by) {
    static constexpr int kLongestFromSelection = 130;
    m_Range.clear();
    // The caret comes first, because the user may have moved it since the last hit. The stored
    // positions serve without one, and both must still be found in the document.
    const bool isKnown =
        m_Range.setFromCaret(document.m_Caret.get()) ||
        (m_CurPos.locate(document, m_Range.start) && m_LastEnd.locate(document, m_Range.end));
    if (!isKnown) m_Range = CRange(GetSearchStart(document, m_Options.backward));
    // Only an empty search text is filled from the range, so a selection never replaces a text
    // that was set. Longer selections are cut to 130 units.
    if (by == SearchBy::text && m_strFind.isEmpty())
        m_strFind = RefString(m_Range.getText()).left(kLongestFromSelection);
}

// Tells whether the range is exactly what a search would have found, no matter whether a search or
// the user selected it. Replacing depends on this, or it would overwrite any selection. For
// formats only the first character is tested.
bool CFindEngine::isHit(SearchBy by) const {
    if (m_Range.getState() != CRange::State::filled) return false;
    if (by == SearchBy::format)
        return HasEffects(*m_Range.start.getDocument(), m_Range.start.getCharAround(Side::after),
                          m_FindFormat);
    // The match must also end where the range ends; a selection that merely begins with the search
    // text is no hit.
    CRange hit;
    return TextMatcher(m_Range.start.getDocument(), m_strFind, m_Options)
               .matchAt(m_Range.start, nullptr, hit) &&
           hit.end.isSamePosition(m_Range.end);
}

bool CFindEngine::search(CWpDocument& document, SearchBy by, Objects objects) {
    return m_Range.isValid() &&
           (by == SearchBy::format ? searchFormat(document) : searchText(document, objects));
}

bool CFindEngine::searchText(CWpDocument& document, Objects objects) {
    if (m_strFind.isEmpty()) return false;
    TextMatcher matcher(&document, m_strFind, m_Options);
    const auto findObject = [&](const CLocation& place) {
        const CFrame* frame = objects == Objects::found ? GetTextEffectAt(place) : nullptr;
        if (!frame || !matcher.isIn(frame->m_pShapeAttr->m_TextPath->text)) return false;
        m_Range = CRange(place);
        return true;
    };
    // The next hit may begin, or end, within this one.
    const bool fromHit = isHit(SearchBy::text);
    // From a hit the walk starts one place inside it, so overlapping hits are found. With "aa" in
    // "aaaa" and the hit at 2 to 4, the walk steps to 3, takes that character as `stop`, and finds
    // 1 to 3. Without a hit, `stop` is the character behind the start of the range, so that the
    // match ends before it.
    if (m_Options.backward) {
        DocumentWalk walk(document, fromHit ? m_Range.end : m_Range.start, true);
        if (fromHit && !walk.step()) return false;
        const CTextChar* stop = walk.at.getCharAround(Side::after);
        while (walk.step()) {
            if (matcher.matchAt(walk.at, stop, m_Range) || findObject(walk.at)) return true;
        }
        return false;
    }
    DocumentWalk walk(document, fromHit ? m_Range.start : m_Range.end, false);
    // A found object leaves an empty range at its frame's start. Without the extra step the same
    // object would be found again on each call.
    const bool isAtObject = !fromHit && GetTextEffectAt(m_Range.end);
    if ((fromHit || isAtObject) && !walk.step()) return false;
    const std::optional<char16_t> letter = matcher.firstLetter(document);
    // Forward the starting place itself is tested before the first step, since a match may begin
    // right at the caret.
    do {
        if (matcher.matchAt(walk.at, nullptr, m_Range) || findObject(walk.at)) return true;
    } while (walk.step(letter));
    return false;
}

bool CFindEngine::searchFormat(CWpDocument& document) {
    const Side side = m_Options.backward ? Side::before : Side::after;
    DocumentWalk walk(document, m_Options.backward ? m_Range.start : m_Range.end, m_Options.backward);
    do {
        const CTextChar* cell = walk.at.getCharAround(side);
        // In this loop `continue` goes to the condition, so it takes the next step of the walk.
        if (!HasEffects(document, cell, m_FindFormat)) continue;
        // The hit grows from here over the neighbours with the same attributes. Bold text in two
        // sizes therefore gives two hits.
        m_Range = CRange(walk.at);
        return m_Options.backward ? m_Range.start.skipSameAttrBack(*cell)
                                  : m_Range.end.skipSameAttrForward(*cell);
    } while (walk.step());
    return false;
}

FindResult CFindEngine::noteHit(bool replacing) {
    // A change of direction begins a new round, because the old first hit would now be met too
    // early.
    if (m_bWasBackward != m_Options.backward) m_StartPos.reset();
    m_bWasBackward = m_Options.backward;
    if (!m_StartPos) {
        m_StartPos = m_CurPos;
    } else if (*m_StartPos == m_CurPos && !replacing) {
        m_StartPos.reset();
        return FindResult::cameRound;
    }
    return FindResult::found;
}

void CFindEngine::showHit(CWpDocument& document) {
    // A filled range is always text, even if it begins where an object's frame begins.
    CFrame* object = m_Range.getState() == CRange::State::filled ? nullptr : GetTextEffectAt(m_Range.start);
    if (object) {
        selectFrame(document, *object);
        showFrame(document, *object);
    } else if (m_Range.select()) {
        revealSelection(document);
    }
}

FindResult CFindEngine::findNext(CWpDocument& document, SearchBy by, bool replacing) {
    if (GetTextEffectAt(m_Range.start)) document.m_ObjectSelection.clear();
    const bool isFound = search(document, by, replacing ? Objects::skipped : Objects::found);
    // Stored also without a hit, so that a search without a caret can go on from the same range.
    // It must come before noteHit(), which compares m_CurPos.
    m_CurPos = PositionOf(document, m_Range.start);
    m_LastEnd = PositionOf(document, m_Range.end);
    if (!isFound) {
        // The search doesn't wrap by itself. Running out of text after earlier hits counts as
        // having come round, and the next call starts a new round.
        const bool hadFound = m_StartPos.has_value();
        m_StartPos.reset();
        return hadFound ? FindResult::cameRound : FindResult::notFound;
    }
    const FindResult result = noteHit(replacing);
    showHit(document);
    return result;
}

FindResult CFindEngine::OnFind(CWpDocument& document, SearchBy by) {
    initRange(document, by);
    return findNext(document, by, false);
}

namespace {

struct PlacedHit {
    PlacedHit(const CWpDocument& document, const CRange& found) : hit(found) {
        const CLine& line = *hit.start.line;
        const CPage* page = line.getPage();
        const std::optional<VxRect> place =
            getCharRangeRect(document, line, hit.start.index, hit.start.index);
        // A hit without a page or a place keeps zeros and is sorted before all others.
        if (!page || !place) return;
        const CFrameList& columns = *page->m_pColumns;
        // The column's number is the count of columns that begin at or left of the hit. With
        // columns at 0 and 5000, a hit at 6000 is in column 2. Text left of all columns is put
        // into the first.
        const auto column = std::count_if(columns.begin(), columns.end(), [&](const CFrame& frame) {
            return frame.m_rcFrame.left <= place->left;
        });
        order = {page->m_nPageNumber, std::max(static_cast<int32_t>(column), 1), place->top, place->left};
    }

    CRange hit;
    std::array<int32_t, 4> order{};  // the page, the column on it, and the place from the top left
};

}  // namespace

std::vector<CRange> CFindEngine::findAll(CWpDocument& document, int32_t firstPage, int32_t lastPage) const {
    std::vector<PlacedHit> found;
    if (m_strFind.isEmpty()) return {};
    const auto pageOf = [](const CFrame* frame) {
        // Frames without a page count as page 0, so they drop out when firstPage is 1 or more.
        return frame->m_pPage ? frame->m_pPage->m_nPageNumber : 0;
    };
    std::vector<CFrame*> frames = getAllTextFrames(document);
    std::erase_if(frames,
                  [&](const CFrame* frame) { return pageOf(frame) < firstPage || pageOf(frame) > lastPage; });

    TextMatcher matcher(&document, m_strFind, m_Options);
    for (const CFrame* frame : frames) {
        for (CLine* line = frame->getFirstLine(); line; line = line->getNextInList()) {
            // Tests every character, so overlapping hits are all listed: "aa" is found twice in
            // "aaa". A hit may end beyond lastPage, as only the frame where it begins is checked.
            for (int32_t index = 0; index < line->getCharCount(); ++index) {
                if (CRange hit; matcher.matchAt({line, index}, nullptr, hit))
                    found.emplace_back(document, hit);
            }
        }
    }
    // Stable, so hits with equal places stay in the order of the text.
    std::ranges::stable_sort(found, {}, &PlacedHit::order);
    std::vector<CRange> hits;
    for (const PlacedHit& placed : found) hits.push_back(placed.hit);
    return hits;
}

// ---- Replacing

// Lays out the changed lines, if the document has a view, and finds the place after them again.
void CFindEngine::layOutChange(CWpDocument& document) {
    // Layout may move text to other lines, so the place is tracked until the caret and the range
    // are set to it again. In a backward search the place to go on from is before the new text,
    // not after it.
    const TrackedPlace behind(m_Options.backward ? m_Range.start : m_Range.end);
    if (document.m_nDocKind == DocumentKind::slides && behind.line->getFrame()) {
        behind.line->getFrame()->setModified();
    }
    SetDocModified(document);
    if (document.m_CmdEngine) layOutEdit(document, m_Range);
    if (document.m_Caret) document.m_Caret->moveToLocation(behind);
    // An empty range is no hit, so the next search begins here and passes by the text just
    // inserted.
    m_Range = CRange(behind);
}

bool CFindEngine::replaceText(CWpDocument& document) {
    if (!isHit(SearchBy::text)) return false;
    // The selection could be beyond the end of a line that became shorter.
    if (document.m_Caret) document.m_Caret->reset();
    return m_Range.replaceText(m_strReplace.view(), Undo::recorded);
}

bool CFindEngine::replaceFormat(CWpDocument& document) {
    if (!isHit(SearchBy::format)) return false;
    // Must come before the loop, while the characters still have their old attributes.
    document.observer().beforeFormatChange(*m_Range.start.line, *m_Range.end.line);
    constexpr uint32_t kAllFlags = 0xFFFFFFFF;
    const uint16_t replaceable = EffectsOf(kAllFlags);
    for (const auto& [line, from, to] : m_Range.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            CCharAttr attr = document.getCharAttr(*line->getChar(i));
            // Clears every effect that has a flag, not just those searched for, then sets the new
            // ones. If A, B and C have flags and X has none, a character with A, B and X that gets
            // C ends with C and X.
            attr.effects = static_cast<uint16_t>((attr.effects & ~replaceable) | m_ReplaceFormat);
            line->getChar(i)->attrIndex = document.m_CharAttrPool.findOrAdd(attr);
        }
        line->m_bNeedsLayout = true;
    }
    return true;
}

FindResult CFindEngine::replaceCommand(CWpDocument& document, SearchBy by) {
    initRange(document, by);
    const bool isReplaced = [&] {
        // One undo step for the replacement and the fitting of texts after it. It closes with the
        // lambda, before the next hit is searched.
        const CUndoNestedList step(document, UndoType::replaced);
        FittedTexts texts(document);
        // The frame is noted before the text changes; fit() comes after the layout.
        texts.note(m_Range.isValid() ? m_Range.start.line->getFrame() : nullptr);
        if (!(by == SearchBy::format ? replaceFormat(document) : replaceText(document))) return false;
        layOutChange(document);
        // Fitting may lay out the text again, so the range is carried across it as a tracked
        // place.
        const TrackedPlace behind(m_Range.start);
        texts.fit();
        m_Range = CRange(behind);
        return true;
    }();
    const FindResult next = findNext(document, by, true);
    // A replacement is reported even if no further hit was found, but coming round takes
    // precedence.
    return isReplaced && next != FindResult::cameRound ? FindResult::replaced : next;
}

int32_t CFindEngine::replaceAllCommand(CWpDocument& document) {
    static constexpr size_t kMostAtOnce = 100, kMostCharacters = 4000;
    // A text of 10 units allows 400, which is cut to 100; one of 200 units allows 20; one of 5000
    // still allows 1. An empty text counts as one unit, which avoids a division by zero.
    const size_t most =
        std::clamp<size_t>(kMostCharacters / std::max<size_t>(m_strReplace.view().size(), 1), 1, kMostAtOnce);
    m_Options.backward = false;
    m_Range.clear();
    if (m_ReplaceFrom) m_ReplaceFrom->locate(document, m_Range.end, true);
    // Start and end coincide, so the range is no hit and the search begins at the place itself
    // instead of one step behind it.
    m_Range.start = m_Range.end;
    if (!m_ReplaceFrom) m_Range.collapseToCurrentPosition(document);

    const CUndoNestedList step(document, UndoType::replaced);
    // A control character in the new text may begin a paragraph. Then each hit is laid out by
    // itself, and the shortcuts for a whole paragraph are not used.
    const bool mayAddParagraphs =
        std::ranges::any_of(m_strReplace.view(), [](char16_t unit) { return unit < ' '; });
    std::optional<CountedParagraph> counted;
    if (!mayAddParagraphs) counted.emplace(document);
    FittedTexts texts(document);
    // A paragraph may have thousands of hits, and is laid out once for all of them.
    TrackedPlace first, behind;
    // Lays out everything from `first` to `behind` that is still pending. An invalid `first` means
    // nothing is. layOutChange() works on m_Range and collapses it, so the hit found meanwhile is
    // tracked and put back afterwards.
    const auto layOutParagraph = [&] {
        if (!first.isValid()) return;
        const TrackedPlace start(m_Range.start), end(m_Range.end);
        m_Range = {first, behind};
        first.clear();
        layOutChange(document);
        m_Range = {start, end};
    };
    size_t count = 0;
    const auto replaceSome = [&] {
        for (; count < most && search(document, SearchBy::text); ++count) {
            const bool isSameParagraph =
                first.isValid() && m_Range.start.line->getParaFirstLine() == first.line->getParaFirstLine();
            // The finished paragraph is laid out before the first change in the next one, while
            // m_Range already holds the new hit.
            if (!isSameParagraph || mayAddParagraphs) layOutParagraph();
            const CLocation hit = m_Range.start;
            texts.note(hit.line->getFrame());
            if (!replaceText(document)) break;
            if (!first.isValid()) first.assign(hit);
            behind.assign(m_Range.end);
            // Continues behind the new text. Otherwise replacing "a" by "aa" would find its own
            // result again.
            m_Range = CRange(m_Range.end);
        }
        // The last paragraph has no following hit that would cause its layout.
        layOutParagraph();
        m_ReplaceFrom = PositionOf(document, m_Range.end);
    };
    mayAddParagraphs ? replaceSome() : layOutTextTogether(document, replaceSome);
    m_Range.clear();
    texts.fit();
    // Fitting may have changed the lines, so the range is found again from the stored position
    // rather than kept across it.
    if (m_ReplaceFrom->locate(document, m_Range.end, true)) m_Range.start = m_Range.end;
    return static_cast<int32_t>(count);
}

}  // namespace kx
