// Find and replace in the text of a document, or of text with certain formats.  A search goes on from the
// selection or the caret; in a document that nobody edits, from the last hit. It reads the text in its order,
// with the frames in it (frame/frame_order.h), then the footnotes, and one copy of each header and footer. At
// the end it says whether it had found anything since it began. A hit is one text: marks in it don't matter,
// but a frame that is anchored between two characters divides them, and so does the end of a text box. Text
// that is drawn as a shape is found as a whole, and its object selected; it cannot be replaced.
#pragma once

#include <cstdint>
#include <optional>

#include <vector>
#include "engine/common/text/ref_string.h"
#include "engine/xwp/model/doc_position.h"
#include "engine/xwp/text/range.h"

namespace kx {

class CWpDocument;

// The numbers are the app's.
enum class FindResult : uint8_t {
    found,
    notFound,
    cameRound,  // back at the first hit, or past the last one
    replaced,
};

struct FindOptions {
    bool wholeWord = false;
    bool matchCase = false;
    bool backward = false;
};

// Moves to the start of the searched text, or backward to its end. False without any text.
bool moveToSearchStart(CWpDocument& document, bool backward, CLocation& place);

// The start of the first text on the slide that is shown, or on a later one. Invalid if there is none.
CLocation textOnShownSlide(CWpDocument& document);

// What a search looks for: the text, or the format.
enum class SearchBy : uint8_t { text, format };

class CFindEngine {
public:
    // Composed and decomposed forms of a vowel with a tone mark match, and so do the characters that are
    // alike by common/text/search_form.h. Another text or other options start a new search.
    void setFindText(const RefString& text, FindOptions options = {});
    void setReplaceText(const RefString& text);
    // The app's flags for bold, italic and so on: the text must have at least the former, and gets the latter
    // instead.
    void setFindFormat(uint32_t flags);
    void setReplaceFormat(uint32_t flags);
    void reset() { *this = {}; }
    bool isSearching() const { return !m_strFind.isEmpty(); }
    // Whether the search has a hit from which it goes on.
    bool isUnderWay() const { return m_StartPos.has_value(); }

    // Selects the next hit and scrolls to it. Without a search text, the selected text is used.
    FindResult OnFind(CWpDocument& document, SearchBy by = SearchBy::text);
    // Replaces the selected hit, if there is one, and finds the next. `found` when nothing was replaced.
    FindResult replaceCommand(CWpDocument& document, SearchBy by = SearchBy::text);
    // Replaces up to 100 hits, fewer by a long text, from the start of the document on, and returns how many.
    // Further calls continue after the last one, until the search is reset or changed.
    int32_t replaceAllCommand(CWpDocument& document);

    // Every hit that begins on these pages, in the order in which one reads them. The search that goes on is
    // not disturbed.
    std::vector<CRange> findAll(CWpDocument& document, int32_t firstPage, int32_t lastPage) const;

    // The last hit, or the place where the search continues. Invalid once the text has changed.
    const CRange& getRange() const { return m_Range; }

private:
    void restart();
    void initRange(CWpDocument& document, SearchBy by);
    enum class Objects : uint8_t { skipped, found };
    bool search(CWpDocument& document, SearchBy by, Objects objects = Objects::skipped);
    bool searchText(CWpDocument& document, Objects objects);
    bool searchFormat(CWpDocument& document);
    bool isHit(SearchBy by) const;
    FindResult noteHit(bool replacing);
    void showHit(CWpDocument& document);
    FindResult findNext(CWpDocument& document, SearchBy by, bool replacing);

    bool replaceText(CWpDocument& document);
    bool replaceFormat(CWpDocument& document);
    void layOutChange(CWpDocument& document);

    RefString m_strFind;
    RefString m_strReplace;
    FindOptions m_Options;
    uint16_t m_FindFormat = 0;
    uint16_t m_ReplaceFormat = 0;

    CRange m_Range;
    // Its position for the next call, because the lines may change in between.
    CDocPosition m_CurPos;
    CDocPosition m_LastEnd;
    std::optional<CDocPosition> m_StartPos;  // of the running search
    bool m_bWasBackward = false;
    std::optional<CDocPosition> m_ReplaceFrom;
};

}  // namespace kx
