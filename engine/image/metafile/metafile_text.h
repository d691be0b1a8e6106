// Text drawing for both players.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine/image/metafile/metafile_state.h"

namespace kx {

// The optional rectangle of a text, in logical units. Depending on the options it is filled with the
// background colour, and texts are clipped to it while this object exists.
class MetafileTextFrame {
public:
    enum Option : uint32_t { kFilled = 2, kClipped = 4 };
    MetafileTextFrame(MetafileCanvas& canvas, uint32_t options, const VxRect& box);
    ~MetafileTextFrame() { m_canvas.painter.setClipRect(m_clipBefore); }
    MetafileTextFrame(const MetafileTextFrame&) = delete;
    MetafileTextFrame& operator=(const MetafileTextFrame&) = delete;

private:
    MetafileCanvas& m_canvas;
    const VxRect m_clipBefore;
};

// Both align the text to a point in pixels, and return its width in pixels. `advances` are in logical units,
// one for each character or byte, or empty.

int32_t drawTextW(MetafileCanvas& canvas, VxPoint point, std::u16string_view text,
                  std::span<const int32_t> advances = {});

// `text` is in the code page of the font.
int32_t drawTextA(MetafileCanvas& canvas, VxPoint point, std::string_view text,
                  std::span<const int32_t> advances = {});

}  // namespace kx
