#include "engine/office/word/drawing_look.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>
#include <utility>

#include "engine/shape/geometry/group_transform.h"
#include "engine/xwp/drawing/preset_shape.h"

namespace kx::word {
namespace {

const CPresetShape* PresetOf(const CFrame& frame) {
    return frame.getChildren() || frame.getTable() ? nullptr
                                                   : dynamic_cast<const CPresetShape*>(frame.getDrawObject());
}

bool HaveSameShadow(const CDrawAttr& a, const CDrawAttr& b) {
    if (!a.m_Shadow || !b.m_Shadow) return !a.m_Shadow == !b.m_Shadow;
    return a.m_Shadow->equals(*b.m_Shadow) && a.m_Shadow->opacity == b.m_Shadow->opacity &&
           a.m_Shadow->shadowType == b.m_Shadow->shadowType;
}

bool HaveSamePaint(const CDrawAttr& a, const CDrawAttr& b) {
    return a.m_Stroke.equals(b.m_Stroke) && a.m_Stroke.opacity == b.m_Stroke.opacity &&
           a.m_Fill.equals(b.m_Fill) && a.m_Fill.opacity == b.m_Fill.opacity && HaveSameShadow(a, b);
}

bool HaveSameForm(const CPresetShape& a, const CPresetShape& b) {
    const auto form = [](const CPresetShape& shape) {
        return std::tie(shape.m_nRotation, shape.m_bFlipH, shape.m_bFlipV, shape.m_nKind,
                        shape.m_AdjustValues, shape.m_Geometry, shape.m_ShadowRecord, shape.m_Perspective,
                        shape.m_Object3D, shape.m_Scene3D, shape.m_TextPath);
    };
    return form(a) == form(b);
}

auto TurnOf(const CDrawAttr& drawing) {
    return std::tuple(drawing.m_nRotation, drawing.m_bFlipH, drawing.m_bFlipV);
}

bool StandsTheSame(const FrameProperties& a, const FrameProperties& b) {
    const auto standing = [](const FrameProperties& frame) {
        return std::tie(frame.m_nType, frame.m_nInlineMode, frame.m_nWrapMode, frame.m_nWrapSide,
                        frame.m_rcWrapDist, frame.m_bBehindText, frame.m_bVerticalText,
                        frame.m_nTextDirection, frame.m_nTextAnchor, frame.m_nAutofit);
    };
    return standing(a) == standing(b) && a.m_strTag.view() == b.m_strTag.view();
}

// A member is resized together with its group.
bool HasSizeInGroup(VxPoint was, const CFrame& member, VxPoint groupWas, const CFrame& group) {
    constexpr int32_t kMostRounding = 10;
    double scaleX = double(group.getWidth()) / std::max(groupWas.x, 1);
    double scaleY = double(group.getHeight()) / std::max(groupWas.y, 1);
    if (IsSideways(member.getRotation() - group.getRotation() + 360)) std::swap(scaleX, scaleY);
    const VxPoint size = VxPoint::fromDoubles(was.x * scaleX, was.y * scaleY);
    return std::abs(size.x - member.getWidth()) <= kMostRounding &&
           std::abs(size.y - member.getHeight()) <= kMostRounding;
}

}  // namespace

DrawingPlace::DrawingPlace(const CFrame& frame)
    : horizontal(frame.m_nHorzRelative),
      vertical(frame.m_nVertRelative),
      offset(frame.m_nPosX, frame.m_nPosY),
      size(frame.getWidth(), frame.getHeight()) {}

DrawingLook::DrawingLook(const CFrame& frame)
    : m_place(frame), m_frame(frame), m_picture(frame.getPictureAttr()) {
    if (const CDrawObject* drawing = frame.getDrawObject()) m_drawing = drawing->clone();
    if (const CFrameList* members = frame.getChildren())
        for (const CFrame& member : *members) m_members.emplace_back(member);
}

bool DrawingLook::isStillOf(const CFrame& frame) const {
    const auto isSameMember = [&](const DrawingLook& look, const CFrame& member) {
        return look.m_place.isSamePlace(DrawingPlace(member)) && look.isStillOf(member) &&
               HasSizeInGroup(look.m_place.size, member, m_place.size, frame);
    };
    if (const CFrameList* members = frame.getChildren())
        return !m_members.empty() && StandsTheSame(m_frame, frame) &&
               std::equal(m_members.begin(), m_members.end(), members->begin(), members->end(), isSameMember);
    const CDrawObject* drawing = frame.getDrawObject();
    if (!drawing || !m_drawing || !HaveSamePaint(*m_drawing, *drawing) || !StandsTheSame(m_frame, frame) ||
        m_picture != frame.getPictureAttr())
        return false;
    const CPresetShape* shape = PresetOf(frame);
    const auto* former = dynamic_cast<const CPresetShape*>(m_drawing.get());
    if (shape || former) return shape && former && HaveSameForm(*former, *shape);
    return frame.m_bPictureFrame && TurnOf(*m_drawing) == TurnOf(*drawing);
}

}  // namespace kx::word
