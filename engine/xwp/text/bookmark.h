// The bookmarks of a document. Where one is, the marks in the text tell, which carry its id.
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
    // With an id of its own. The marks are the caller's: insertMarkers, or a reader's.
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

// What is between the marks. False, and the range stays, when one of them is gone.
bool findMarkers(CWpDocument& document, int32_t id, CRange& text);
// Around a range, or both at one place.
bool insertMarkers(CWpDocument& document, int32_t id, const CRange& text);
bool removeMarkers(CWpDocument& document, int32_t id);

// Selects the text of a bookmark and shows it. False without such a bookmark, without its marks, and in a
// document that nobody edits.
bool goTo(CWpDocument& document, const RefString& name);

}  // namespace kx
