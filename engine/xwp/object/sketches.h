// Drawings that consist of several strokes of the pen.
//
// The endless page can be wider than the paper, which is saved and printed. There, new strokes that the paper
// would cut off stay beside the words for which they were drawn; on paper they stand where it shows them,
// together with those beside them.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

namespace kx {

class CFrame;
class CPage;
class CWpDocument;

// A stroke of the sketch to which another one belongs. Null where a new sketch begins.
const CFrame* findSketchAround(const CWpDocument& document, const CPage& page, const CFrame& stroke);

// For good, before the paper is shown. One step of the history. Whether any was moved.
bool bringSketchesOntoPaper(CWpDocument& document);

// While one of these exists, they are on paper. The document must not be edited meanwhile.
class SketchesOnPaper {
public:
    explicit SketchesOnPaper(CWpDocument& document);
    ~SketchesOnPaper();
    SketchesOnPaper(const SketchesOnPaper&) = delete;
    SketchesOnPaper& operator=(const SketchesOnPaper&) = delete;

private:
    CWpDocument& m_document;
    std::vector<std::pair<int32_t, int32_t>> m_shifts;  // by the strokes' ids
};

}  // namespace kx
