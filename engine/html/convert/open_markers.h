// The markers that have begun and not ended: B, EM, A and their like (see parse/element.h).
//
// Each changes the format of its parent element for all following content. A marker that is still open at the
// end of a child element stays active after it, as in a browser.
#pragma once

#include <memory>
#include <vector>

#include "engine/html/convert/format.h"

namespace kx::html {

class OpenMarkers {
public:
    explicit OpenMarkers(FontNames& fonts) : m_fonts(fonts) {}

    // `format` is that of the element around the marker.
    void begin(Tag tag, std::shared_ptr<const CssComputedValues> css, Format& format);
    // Returns what the CSS says of the marker that has ended; null when there is none.
    std::shared_ptr<const CssComputedValues> end(Tag tag, Format& format);
    // Behind a child of the element with this format.
    void leaveChild(Format& format);

    // Whether one of them hides what follows.
    bool areHiding() const;

    // The text of a frame neither ends a marker around it nor leaves one open. What the first answers is for
    // the second.
    size_t enterFrame() { return std::exchange(m_first, m_open.size()); }
    void leaveFrame(size_t first);

private:
    struct Marker {
        Tag tag;
        std::shared_ptr<const CssComputedValues> css;
        int32_t depth = 0;  // of the format that it changes
        CCharAttr lookBefore, lookAfter;
        int32_t colorDepthBefore = 0;
        bool hadNoSize = false;
        bool hasEnded = false;  // within a child of the element whose format it changes
    };

    void apply(Marker& marker, Format& format);
    void remove(size_t index, Format& format);

    FontNames& m_fonts;
    std::vector<Marker> m_open;
    size_t m_first = 0;  // of this text
};

}  // namespace kx::html
