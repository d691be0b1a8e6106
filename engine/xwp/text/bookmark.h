// The bookmarks of a document. Two marks in the text, with the bookmark's id, are around its place.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/text/ref_string.h"

namespace kx {

class CRange;
class CWpDocument;

struct CBookmark {
    int32_t m_nId = 0;
    RefString m_strName;
};

class CBookmarkList {
public:
    // A bookmark with a new id. The caller must add its marks to the text (insertMarkers).
    CBookmark& create(const RefString& name);
    // For readers, whose text has marks with the ids of the file.
    CBookmark& add(const CBookmark& bookmark);
    // False when none has the id. The marks stay.
    bool removeById(int32_t id);

    CBookmark* findById(int32_t id) const;
    CBookmark* findByName(const RefString& name) const;
    int32_t getCount() const { return static_cast<int32_t>(m_Bookmarks.size()); }
    auto begin() const { return m_Bookmarks.begin(); }
    auto end() const { return m_Bookmarks.end(); }

private:
    std::vector<std::unique_ptr<CBookmark>> m_Bookmarks;
    int32_t m_nNextId = 0;
};

// ---- In the text

// The text between the marks. False, and `text` is unchanged, when one of them is missing.
bool findMarkers(CWpDocument& document, int32_t id, CRange& text);
// Around a range, or both at one place.
bool insertMarkers(CWpDocument& document, int32_t id, const CRange& text);
bool removeMarkers(CWpDocument& document, int32_t id);

// Selects the text of a bookmark, or puts the caret behind one without text, and scrolls there. False without
// such a bookmark, without its marks, and in a document that is not open in the editor.
bool goTo(CWpDocument& document, const RefString& name);

}  // namespace kx
