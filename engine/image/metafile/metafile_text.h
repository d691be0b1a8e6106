// Text in metafiles, as both players draw it.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine/image/metafile/metafile_state.h"

namespace kx {

// The rectangle that a text may bring along, in the units of the records. As the options say, it is filled
// with the background colour, and texts are cut to it while this lives.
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

// Both align the text to a point in pixels, and answer its width there. `advances` are in the units of the
// records, one for each character or byte, or none.

int32_t drawTextW(MetafileCanvas& canvas, VxPoint point, std::u16string_view text,
                  std::span<const int32_t> advances = {});

// In the code page of the font.
int32_t drawTextA(MetafileCanvas& canvas, VxPoint point, std::string_view text,
                  std::span<const int32_t> advances = {});

}  // namespace kx
