// What the app calls the effects of characters.
#pragma once

#include <cstdint>

#include "engine/api/protocol/events_text.h"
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
    {FontEvent::kBold, FontEvent::kSetsBold, kBold, kMaskBold},
    {FontEvent::kItalic, FontEvent::kSetsItalic, kItalic, kMaskItalic},
    {FontEvent::kUnderline, FontEvent::kSetsUnderline, kUnderline, kMaskUnderline},
    {FontEvent::kStrikeThrough, FontEvent::kSetsStrikeThrough, kStrikeThrough, kMaskStrikeThrough},
    {FontEvent::kOutline, FontEvent::kSetsOutline, kOutline, kMaskOutline},
    {FontEvent::kSubscript, FontEvent::kSetsSubscript, kSubscript, kMaskScript, kSuperscript},
    {FontEvent::kSuperscript, FontEvent::kSetsSuperscript, kSuperscript, kMaskScript, kSubscript},
    {FontEvent::kEmboss, FontEvent::kSetsEmboss, kEmboss, kMaskEmboss, kImprint},
    {FontEvent::kImprint, FontEvent::kSetsImprint, kImprint, kMaskImprint, kEmboss},
};

}  // namespace kx
