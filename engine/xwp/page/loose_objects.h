// Objects without an anchor, as the pages of notes have them, when their page gets another size: what it
// would cut off comes back onto it.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/page/object_place.h"

namespace kx {

class CPage;
class CWpDocument;

class LooseObjects {
public:
    // To be made before the change, within its step of the history.
    explicit LooseObjects(CWpDocument& document);
    // After it. Objects near each other, such as the strokes of a word, move together, and push others aside
    // where they would hide them. If the page has no room for all, they all get smaller. Recorded.
    void adapt();

private:
    struct Member {
        int32_t frame;
        VxPoint corner;  // before the text on the new page was laid out, which may move it
    };
    struct Picture {
        std::vector<Member> frames;
        VxRect seen;  // of the whole; on its page
        std::optional<ObjectPlace> across, down;
    };
    struct Page {
        int32_t number;
        VxRect area;
        std::vector<Picture> pictures;
    };
    void adapt(const CPage& page, std::vector<Picture>& pictures);

    CWpDocument& m_document;
    std::vector<Page> m_pages;
};

}  // namespace kx
