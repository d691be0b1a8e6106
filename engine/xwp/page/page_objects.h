// The objects on pages whose format the user changes, or one that gets another size. Files say of many that
// they are in the middle or at the far edge, or as wide as their column; the model only has where that is.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

class CFrame;
class CWpDocument;

class PageObjects {
public:
    // To be made before the change.
    explicit PageObjects(CWpDocument& document);
    // For another width of one object.
    PageObjects(CWpDocument& document, const CFrame& resized);
    // After it: tables have the same share of their column, and others do not reach into the next one; what
    // floated in the middle, or at the right or lower edge, is there again, and what was whole on its page is
    // not beyond the edge of it.
    // This is recorded, but changes no selection.
    void adapt();

private:
    CWpDocument& m_document;
    struct Table {
        int32_t frame;
        int32_t room;   // in its column
        int32_t share;  // of that (DocumentFilter::shareOfColumn)
    };
    // What a floating object is placed by, along one axis.
    enum class Area : uint8_t { page, margins, column };
    struct Place {
        int32_t frame;
        Area area;
        bool isAcross;
        bool isMiddle;     // else the far edge
        int32_t distance;  // from there
    };
    static int32_t distanceFrom(const CFrame& frame, const Place& place);
    void notePlace(const CFrame& frame, bool isAcross);

    std::vector<Table> m_tables;
    std::vector<Place> m_places;
    std::vector<int32_t> m_seenWhole;
};

}  // namespace kx
