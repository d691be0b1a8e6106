// The transition to a slide, and whether it is hidden: the SlideShowSlideInfoAtom ([MS-PPT] 2.6.6).
#pragma once

#include <optional>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/xwp/model/slide_info.h"

namespace kx::ppt {

struct ShowInfo {
    SlideTransition transition;
    bool isHidden = false;
};

// From the body of the atom.
std::optional<ShowInfo> ReadSlideShowSlideInfoAtom(ByteReader atom);
// The whole atom.
void WriteShowInfo(CStream& out, const ShowInfo& info);

}  // namespace kx::ppt
