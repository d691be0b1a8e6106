// Floating frames that their file aligns on the page, in a column or with a line. The model has only offsets
// (placement.h). These do for what is shown, but a header can stand on pages of several sizes.
#pragma once

#include <cstdint>
#include <unordered_map>

#include "engine/office/word/placement.h"

namespace kx {
class CPage;
class CWpDocument;
}  // namespace kx

namespace kx::word {

// Of one document, owned by its reader (CWpDocument::m_pDocFilter).
class AlignedFrames {
public:
    // Along each axis. Nothing where the file has an offset, and where the frame has been moved away since.
    struct Alignments {
        std::optional<AxisPlacement> horizontal;
        std::optional<AxisPlacement> vertical;
    };

    virtual ~AlignedFrames() = default;

    // For readers: applyAnchor, which also notes the alignments.
    static void place(const CWpDocument& document, const Room& room, const FloatingAnchor& anchor,
                      CFrame& frame);
    static Alignments find(const CWpDocument& document, const CFrame& frame);

protected:
    std::optional<int32_t> topOfTable(const CFrame& table,
                                      const CPage& page) const;  // DocumentFilter::alignedTop

private:
    static AlignedFrames* of(const CWpDocument& document);  // null for a document whose reader has none

    struct Place {
        Placement placement;
        VxPoint offset;
        VxPoint size;
    };
    std::unordered_map<int32_t, Place> m_places;  // by CFrame::m_nOrderId
};

// Whether an alignment says where a frame is on its page. One of a section's header is where the first page
// has its copy.
bool IsStillAligned(const CWpDocument& document, const CFrame& frame, const AxisPlacement& axis,
                    bool isAcross);

}  // namespace kx::word
