// The bookmarks of a document. Where one is, the marks in the text tell, which carry its id.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/ref_string.h"
#include "engine/xwp/model/location.h"

namespace kx {

struct CBookmark {
    int32_t m_nId = 0;
    RefString m_strName;
    CLocation m_Start;  // where the marks were last found
    CLocation m_End;
};

class CBookmarkList {
public:
    CBookmark* findById(int32_t id) const;

private:
    std::vector<std::unique_ptr<CBookmark>> m_Bookmarks;
    int32_t m_nNextId = 0;
};

}  // namespace kx
