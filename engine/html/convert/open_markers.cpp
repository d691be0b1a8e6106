/*
 * Keeps a stack of open inline markers such as B or A and applies each to the format of the
 * element around it. The look before and after is stored, so that end can take a marker out of the
 * middle and apply the later ones anew. One that ends inside a child element is only flagged, and
 * leaveChild finishes the job on the parent's own format. A frame works on the part of the stack
 * from m_first on.
 */
#include "engine/html/convert/open_markers.h"

#include <algorithm>

namespace kx::html {

namespace {

uint16_t EffectOf(Tag tag) {
    using enum Tag;
    switch (tag) {
        case b:
        case strong:
            return kBold;
        case i:
        case em:
        case cite:
        case dfn:
            return kItalic;
        case s:
        case strike:
        case del:
            return kStrikeThrough;
        case u:
        case ins:
            return kUnderline;
        default:
            return 0;
    }
}

// Takes back what a marker has changed, unless it has been changed again.
void Revert(CCharAttr& look, const CCharAttr& with, const CCharAttr& without) {
    const auto revert = [&](auto... members) {
        ((look.*members == with.*members ? void(look.*members = without.*members) : void()), ...);
    };
    revert(&CCharAttr::size, &CCharAttr::size2, &CCharAttr::fontIdFar, &CCharAttr::fontIdLatin,
           &CCharAttr::letterSpacing, &CCharAttr::spacingInTwips, &CCharAttr::textColor,
           &CCharAttr::backColor, &CCharAttr::shaded, &CCharAttr::allCaps);
    // Only the bits that the marker switched go back: if it set bold and italic was added since,
    // italic stays.
    const int changed = with.effects ^ without.effects;
    look.effects = static_cast<uint16_t>((look.effects & ~changed) | (without.effects & changed));
}

}  // namespace

void OpenMarkers::begin(Tag tag, std::shared_ptr<const CssComputedValues> css, Format& format) {
    constexpr size_t kMostOpen = 64;  // a page that ends none of them would take ever longer
    if (m_open.size() - m_first < kMostOpen) apply(m_open.emplace_back(tag, std::move(css)), format);
}

void OpenMarkers::apply(Marker& marker, Format& format) {
    // Taken anew on each call, so a marker carried out of a child belongs to the parent's depth
    // from then on.
    marker.depth = format.depth;
    marker.lookBefore = format.look;
    marker.colorDepthBefore = format.colorDepth;
    marker.hadNoSize = format.hasNoSize;
    format.look.effects |= EffectOf(marker.tag);
    ApplyTextStyle(*marker.css, m_fonts, format);
    marker.lookAfter = format.look;
}

std::shared_ptr<const CssComputedValues> OpenMarkers::end(Tag tag, Format& format) {
    const auto isWanted = [tag](const Marker& marker) { return marker.tag == tag && !marker.hasEnded; };
    size_t index = m_open.size();
    while (index > m_first && !isWanted(m_open[index - 1])) --index;
    if (index == m_first) return nullptr;
    Marker& marker = m_open[--index];
    // A copy, as remove destroys the marker.
    const std::shared_ptr<const CssComputedValues> css = marker.css;
    // At another depth lookBefore belongs to the format of another element, so only the marker's
    // own changes are undone here.
    if (marker.depth == format.depth) {
        remove(index, format);
    } else {
        marker.hasEnded = true;
        Revert(format.look, marker.lookAfter, marker.lookBefore);
        format.hasNoSize = marker.hadNoSize;
    }
    return css;
}

// Those that began later stay in force.
void OpenMarkers::remove(size_t index, Format& format) {
    format.look = m_open[index].lookBefore;
    format.colorDepth = m_open[index].colorDepthBefore;
    format.hasNoSize = m_open[index].hadNoSize;
    m_open.erase(m_open.begin() + static_cast<ptrdiff_t>(index));
    for (; index < m_open.size(); ++index) apply(m_open[index], format);
}

void OpenMarkers::leaveChild(Format& format) {
    for (size_t index = m_first; index < m_open.size();) {
        // The child's format is done with: its ended markers are just dropped, its open ones
        // applied to this format. After an erase the next marker has moved to the same index, so
        // that is not advanced.
        const bool isChilds = m_open[index].depth > format.depth;
        if (m_open[index].hasEnded && isChilds) {
            m_open.erase(m_open.begin() + static_cast<ptrdiff_t>(index));
        } else if (m_open[index].hasEnded && m_open[index].depth == format.depth) {
            remove(index, format);
        } else {
            if (isChilds) apply(m_open[index], format);
            ++index;
        }
    }
}

bool OpenMarkers::areHiding() const {
    // Goes over the whole stack, so a marker around a frame hides the text of the frame too.
    return std::ranges::any_of(
        m_open, [](const Marker& marker) { return marker.css->isHidden() && !marker.hasEnded; });
}

void OpenMarkers::leaveFrame(size_t first) {
    // Comes before m_first is replaced, since that still tells where the markers of this frame
    // begin.
    m_open.resize(m_first);
    m_first = first;
}

}  // namespace kx::html
