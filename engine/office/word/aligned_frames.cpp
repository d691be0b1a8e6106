#include "engine/office/word/aligned_frames.h"

#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"

namespace kx::word {

AlignedFrames* AlignedFrames::of(const CWpDocument& document) {
    return dynamic_cast<AlignedFrames*>(document.m_pDocFilter.get());
}

AlignedFrames::Alignments AlignedFrames::find(const CWpDocument& document, const CFrame& frame) {
    const AlignedFrames* aligned = of(document);
    if (!aligned || frame.isInline() || !frame.m_pAnchorLine) return {};
    const auto found = aligned->m_places.find(frame.m_nOrderId);
    if (found == aligned->m_places.end()) return {};
    const auto& [placement, offset, size] = found->second;
    Alignments alignments;
    if (placement.horizontal.alignment && offset.x == frame.m_nPosX && size.x == frame.getWidth())
        alignments.horizontal = placement.horizontal;
    if (placement.vertical.alignment && offset.y == frame.m_nPosY && size.y == frame.getHeight())
        alignments.vertical = placement.vertical;
    return alignments;
}

void AlignedFrames::place(const CWpDocument& document, const Room& room, const FloatingAnchor& anchor,
                          CFrame& frame) {
    applyAnchor(room, anchor, frame);
    const Placement& placement = anchor.placement;
    AlignedFrames* aligned = of(document);
    if (aligned && (placement.horizontal.alignment || placement.vertical.alignment))
        aligned->m_places[frame.m_nOrderId] = {
            placement, {frame.m_nPosX, frame.m_nPosY}, {frame.getWidth(), frame.getHeight()}};
}

}  // namespace kx::word
