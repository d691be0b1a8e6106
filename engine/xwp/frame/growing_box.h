// Text boxes that grow with their text: new ones, and those whose file says that they are as wide as their
// words. They have room for words, and move back from the edge of their page. Other boxes of files stay where
// they are.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/frame/frame.h"

namespace kx {

class CWpDocument;

constexpr int32_t kRoomForWords = 4320;  // twips

// Whether it is such a box, on a page or beside its text.
bool movesBackOntoPage(const CFrame& box);
// Whether this box of a slide is one by the way it stands there: upright, whole, and in no group.
bool mayGrowWithWords(const CFrame& box);
// Where its corner is as long as there is room.
VxPoint getOwnCorner(const CFrame& box);
// The rectangle within the page, as far as it has room there.
VxRect moveBackOntoPage(const CFrame& box, const VxRect& rect);
// Where it stands with another size. On a slide, the edge stays that its text is aligned to, or the middle,
// and the box gets the offsets for that.
VxRect placeWithSize(CFrame& box, VxRect resized);
// How long its lines may be: up to the edge of the paper, which is not seen in the continuous view.
int32_t getRoomForWords(const CWpDocument& document, const CFrame& box);

// While one of these exists, the offsets of anchored boxes name the places where they are seen.
class BoxesInPlace {
public:
    explicit BoxesInPlace(CWpDocument& document);
    ~BoxesInPlace();
    BoxesInPlace(const BoxesInPlace&) = delete;
    BoxesInPlace& operator=(const BoxesInPlace&) = delete;

private:
    struct Place {
        CFrame* frame;
        VxPoint offset;
        HorzRelative across;
        VertRelative down;
        InlineAlign align;
    };
    std::vector<Place> m_before;
};

}  // namespace kx
