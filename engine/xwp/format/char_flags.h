// The flags of the app for character effects.
#pragma once

#include <cstdint>

#include "engine/xwp/model/char_attr.h"

namespace kx {

struct CharFlag {
    uint32_t flag;     // in FontEvent::flags: the effect is on
    uint32_t request;  // in FontEvent::mask: the request sets it
    uint16_t effect;
    uint32_t mask;
    uint16_t excludes = 0;
};

constexpr CharFlag kCharFlags[] = {
    {0x400, 0x20, kBold, kMaskBold},
    {0x200, 0x40, kItalic, kMaskItalic},
    {0x100, 0x80, kUnderline, kMaskUnderline},
    {0x80, 0x100, kStrikeThrough, kMaskStrikeThrough},
    {0x20, 0x200, kOutline, kMaskOutline},
    {0x2, 0x1000, kSubscript, kMaskScript, kSuperscript},
    {0x1, 0x2000, kSuperscript, kMaskScript, kSubscript},
    {0x8, 0x10000, kEmboss, kMaskEmboss, kImprint},
    {0x4, 0x20000, kImprint, kMaskImprint, kEmboss},
};

}  // namespace kx
