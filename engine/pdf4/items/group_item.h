// A transparency group (ISO 32000-1 11.4): items that are composited with the page as one object.
#pragma once

#include "engine/pdf4/items/display_item.h"

namespace kx::pdf {

struct GroupStyle {
    bool isIsolated = false;  // its items blend only with each other, not with the backdrop of the group
    bool isKnockout = false;
};

class PdfGroupItem final : public PdfDisplayItem {
public:
    static constexpr Kind kKind = Kind::group;

    PdfGroupItem(DisplayList children, GroupStyle style);

    Kind kind() const override { return kKind; }
    size_t memorySize() const override { return sizeof *this + MemorySizeOf(m_children); }
    void draw(const RenderContext& context) const override;

    const DisplayList& children() const { return m_children; }
    // Whether the appearance of its items depends on the backdrop of the group.
    bool blendsWithBackdrop() const { return m_childrenBlend && !m_style.isIsolated; }

private:
    DisplayList m_children;
    GroupStyle m_style;
    bool m_childrenBlend;
};

// Whether an item of the list has a blend mode that depends on the backdrop of the list.
bool BlendsWithBackdrop(const DisplayList& list);

}  // namespace kx::pdf
