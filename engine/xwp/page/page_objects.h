// The objects on pages whose format the user changes. Files say of many that they are in the middle, or as
// wide as their column; the model only has where that is.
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
    // After it: tables that filled their column still do, and others do not reach into the next one; what
    // floated in the middle is in the middle, and what was whole on its page is not beyond the edge of it.
    // This is recorded, but changes no selection.
    void adapt();

private:
    CWpDocument& m_document;
    struct Table {
        int32_t frame;
        int32_t room;  // in its column
        bool fillsColumn;
    };
    std::vector<Table> m_tables;
    std::vector<int32_t> m_centred;  // frames
    std::vector<int32_t> m_seenWhole;
};

}  // namespace kx
