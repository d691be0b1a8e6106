/*
 * Copies tags while leaving out the animations of the given shapes. Pruned works from the
 * innermost records outwards: each container is rewritten from its pruned children, and what was
 * lost among them decides whether it goes too. Empty bytes are the signal for a removed record.
 */
#include "engine/ppt/write/animation_patch.h"

namespace kx::ppt {

namespace {

// [MS-PPT] 2.13.24
enum AnimationRecord : uint16_t {
    RT_VisualShapeAtom = 0x2AFB,
    RT_BuildList = 0x2B02,
    RT_BuildAtom = 0x2B03,
    RT_TimeExtTimeNodeContainer = 0xF144,
    RT_TimeSubEffectContainer = 0xF145,
};
constexpr uint8_t kContainerVersion = 0xF;
constexpr int32_t kDeepest = 64;

// [MS-PPT] 2.8.68 and 2.8.3
bool NamesOneOf(art::Record atom, const std::set<uint32_t>& shapes) {
    constexpr uint32_t TL_ET_ShapeType = 1;
    if (atom.body.left() < 3 * sizeof(uint32_t) ||
        (atom.type != RT_VisualShapeAtom && atom.type != RT_BuildAtom))
        return false;
    // The record was passed by value, so reading here does not move the body that is copied later.
    atom.body.skip(sizeof(uint32_t));
    // The read must stay on the left of the `||`. For a build atom its value does not matter, but
    // it has to be consumed to reach the shape id.
    const bool isShape = atom.body.u32() == TL_ET_ShapeType || atom.type == RT_BuildAtom;
    return isShape && shapes.contains(atom.body.u32());
}

// Returns nothing for a removed record. A time node is removed when its last child node is, or any other of
// its parts.
Bytes Pruned(const art::Record& record, const std::set<uint32_t>& shapes, int32_t depth) {
    if (NamesOneOf(record, shapes)) return {};
    const bool holdsRecords = record.version == kContainerVersion || record.type == RT_BinaryTagDataBlob;
    // Records nested too deeply are copied whole, which bounds the recursion.
    if (!holdsRecords || depth > kDeepest) return Capture([&](CStream& out) { CopyRecord(out, record); });
    const bool isList = record.type == RT_BuildList || record.type == RT_BinaryTagDataBlob;
    bool hasLostPart = false, hasLostNode = false, hasNode = false;
    const Bytes copy = Capture([&](CStream& out) {
        RewriteContainer(out, record, [&](const art::Record& child) {
            const Bytes kept = Pruned(child, shapes, depth + 1);
            if (child.type == RT_TimeExtTimeNodeContainer)
                (kept.empty() ? hasLostNode : hasNode) = true;
            else if (child.type != RT_TimeSubEffectContainer)
                hasLostPart = hasLostPart || kept.empty();
            WriteBytes(out, kept);
            return true;
        });
    });
    // A node with two child nodes survives the loss of one, but not of both. Lists stay even when
    // emptied, and a lost sub-effect does not count.
    return !isList && (hasLostPart || (hasLostNode && !hasNode)) ? Bytes() : copy;
}

}  // namespace

void CopyWithoutAnimationsOf(CStream& out, const art::Record& tags, const std::set<uint32_t>& shapes) {
    RewriteContainer(out, tags, [&](const art::Record& tag) {
        // Only the PP10 tag is pruned; others are left to RewriteContainer.
        if (ReadUnits(BodyOf(tag.body, RT_CString)) != kPP10Tag) return false;
        WriteBytes(out, Pruned(tag, shapes, 0));
        return true;
    });
}

}  // namespace kx::ppt
