/*
 * Splits the text insets of a frame into the share its form takes and the text's own share, and
 * joins them again. m_rcTextInset holds the sum, so getOwnTextInsets must be called while the old
 * size and form are in place, and fitTextIntoForm after the change.
 */
#include "engine/xwp/frame/text_room.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"

namespace kx {

static FrameInsets InsetsOfForm(const CFrame& frame) {
    const CPresetShape* form = frame.m_nType == FrameType::textBox ? frame.m_pShapeAttr.get() : nullptr;
    if (!form || form->m_nKind == CPresetShape::kRectangle) return {};
    const int32_t width = frame.getWidth(), height = frame.getHeight();
    const CWpDocument* document = frame.getOwnerDocument();
    // Outside slides the insets come from the form's stored rectangles, on slides from the
    // geometry of its outline. An empty room there counts as no insets.
    if (!document || !document->m_bSlides)
        return form->m_rcText == form->m_rcExtent ? FrameInsets() : form->getTextInsets(width, height);
    if (form->m_nKind == CPresetShape::kPlainBox) return {};
    const ShapeRect room = form->toShapeItem({0, 0, width, height}).geometry.outline().text;
    if (room.left >= room.right || room.top >= room.bottom) return {};
    FrameInsets insets{ToInt(room.left), ToInt(room.top), ToInt(width - room.right),
                       ToInt(height - room.bottom)};
    // The room is mirrored with the form, and below one that is upside down so is the text.
    if (frame.isFlippedHorizontal() != frame.isFlippedVertical()) std::swap(insets.left, insets.right);
    return insets;
}

FrameInsets getOwnTextInsets(const CFrame& frame) {
    const FrameInsets &all = frame.m_rcTextInset, form = InsetsOfForm(frame);
    if (form == FrameInsets()) return all;
    // An inset smaller than the form's share gives 0: 300 with 200 taken leaves 100, 150 leaves
    // none.
    const auto beyond = [](int32_t inset, int32_t taken) { return std::max(WrapSub(inset, taken), 0); };
    return {beyond(all.left, form.left), beyond(all.top, form.top), beyond(all.right, form.right),
            beyond(all.bottom, form.bottom)};
}

void fitTextIntoForm(CFrame& frame, const FrameInsets& own) {
    const FrameInsets form = InsetsOfForm(frame);
    // If a left share of 200 grows to 400, an own inset of 100 moves the stored value from 300 to
    // 500.
    frame.m_rcTextInset = {WrapAdd(form.left, own.left), WrapAdd(form.top, own.top),
                           WrapAdd(form.right, own.right), WrapAdd(form.bottom, own.bottom)};
}

}  // namespace kx
