/*
 * Keeps a list of bookmarks by id and name, and finds, inserts and removes the pairs of marks that
 * give them a place in the text. Only the id joins the two sides: the list does not touch the
 * text, and the text functions do not touch the list, so a caller that makes or drops a bookmark
 * has to see to both. Edits go from the end mark to the start mark, because a change at the start
 * would shift an end on the same line.
 */
#include "engine/xwp/text/bookmark.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/text/range.h"

namespace kx {

// ---- The list

CBookmark& CBookmarkList::create(const RefString& name) { return add({m_nNextId, name}); }

CBookmark& CBookmarkList::add(const CBookmark& bookmark) {
    // An id from a file pushes the counter past it: after 7, create gives 8. Removing never lowers
    // it, so create does not give the id of a removed bookmark to another.
    m_nNextId = std::max(m_nNextId, bookmark.m_nId + 1);
    return *m_Bookmarks.emplace_back(std::make_unique<CBookmark>(bookmark));
}

bool CBookmarkList::removeById(int32_t id) {
    return std::erase_if(m_Bookmarks, [id](const auto& bookmark) { return bookmark->m_nId == id; }) > 0;
}

CBookmark* CBookmarkList::findById(int32_t id) const {
    auto found = std::find_if(begin(), end(), [id](const auto& bookmark) { return bookmark->m_nId == id; });
    return found != end() ? found->get() : nullptr;
}

CBookmark* CBookmarkList::findByName(const RefString& name) const {
    auto found =
        std::find_if(begin(), end(), [&](const auto& bookmark) { return bookmark->m_strName == name; });
    return found != end() ? found->get() : nullptr;
}

// ---- In the text

namespace {

bool IsMarkOf(const CTextChar& cell, int32_t id, uint8_t subKind) {
    return cell.code == id && cell.getKind() == CharKind::bookmark && (cell.getSubKind() & subKind);
}

// The start may have been found in a frame before.
bool findBookmarkRange(const CFrame& frame, int32_t id, CRange& text) {
    for (CLine* line = frame.getFirstLine(); line; line = line->getNextInList()) {
        // A line whose layout is still due is searched even without the flag.
        if (!line->m_Holds.bookmarks && !line->m_bNeedsLayout) continue;
        for (int32_t i = 0; i < line->getCharCount(); ++i) {
            // The range lies inside the marks: with the start mark at 3 and the end mark at 7 it
            // is 4 to 7. An end mark counts only once a start is known.
            if (IsMarkOf(*line->getChar(i), id, kBookmarkStart)) text.start = {line, i + 1};
            if (!text.start.line || !IsMarkOf(*line->getChar(i), id, kBookmarkEnd)) continue;
            text.end = {line, i};
            return true;
        }
    }
    return false;
}

bool InsertMarker(CWpDocument& document, int32_t id, uint8_t subKind, const CLocation& place) {
    // The mark looks like the character before it, or like the first one at the head of a line.
    const CTextChar* neighbour = place.line->getChar(std::max(place.index - 1, 0));
    const int32_t look = neighbour ? neighbour->attrIndex : 0;
    const CTextChar mark = CTextChar::make(id, look, CharKind::bookmark, subKind);
    if (!insertCharAt(document, *place.line, place.index, mark, Undo::recorded)) return false;
    place.line->m_Holds.bookmarks = true;
    return true;
}

}  // namespace

bool findMarkers(CWpDocument& document, int32_t id, CRange& text) {
    // Handed on from frame to frame, and copied to the caller's range only when both ends are
    // known.
    CRange found;
    for (const CFrame* frame : getAllTextFrames(document)) {
        if (!findBookmarkRange(*frame, id, found)) continue;
        text = found;
        return true;
    }
    return false;
}

bool insertMarkers(CWpDocument& document, int32_t id, const CRange& text) {
    if (!text.isValid()) return false;
    const UndoGroup step(document);
    // An empty range can name the seam of two lines once from each side: then both marks go to one of them.
    const CLocation& start = text.start.isSamePosition(text.end) ? text.end : text.start;
    // The end first, so that the start is where it was.
    return InsertMarker(document, id, kBookmarkEnd, text.end) &&
           InsertMarker(document, id, kBookmarkStart, start);
}

bool removeMarkers(CWpDocument& document, int32_t id) {
    CRange text;
    if (!findMarkers(document, id, text)) return false;
    const UndoGroup step(document);
    // The range starts one behind its mark, hence the minus 1.
    return deleteChars(document, *text.end.line, text.end.index, 1, Undo::recorded) &&
           deleteChars(document, *text.start.line, text.start.index - 1, 1, Undo::recorded);
}

}  // namespace kx
