/*
 * Reads and writes the atom that holds a slide's transition and its hidden flag. What the
 * direction byte means depends on the kind of transition, and SetDirection alone knows it.
 * DirectionCode finds the byte for writing by trying codes through SetDirection, so the two
 * directions share one set of rules.
 */
#include "engine/ppt/read/show_info.h"

#include <algorithm>

#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

namespace {

using Kind = SlideTransition::Kind;

constexpr uint16_t fManualAdvance = 1, fHidden = 4, fAutoAdvance = 0x400;
constexpr uint8_t kSmoothFade = 23;

void SetDirection(size_t code, SlideTransition& transition) {
    using enum SlideTransition::Direction;
    constexpr SlideTransition::Direction kWays[] = {left,   up,      right,    down,
                                                    leftUp, rightUp, leftDown, rightDown};
    switch (transition.kind) {
        using enum SlideTransition::Kind;
        case cut:
            transition.throughBlack = code == 1;
            break;
        case blinds:
            transition.direction = code == 0 ? vertical : horizontal;
            break;
        case checker:
        case randomBar:
        case comb:
            transition.direction = code == 0 ? horizontal : vertical;
            break;
        case cover:
        case pull:
        case strips:
        case wipe:
        case push:
            // Codes from 8 on leave the direction as it was.
            if (code < std::size(kWays)) transition.direction = kWays[code];
            break;
        case split:
            // Two bits in one code: 2 for the orientation and 1 for in or out, so 3 is vertical
            // and in. The low bit is read by the case below.
            transition.orientation = code & 2 ? vertical : horizontal;
            [[fallthrough]];
        case zoom:
            transition.direction = code & 1 ? in : out;
            break;
        case wheel:
            transition.spokes = static_cast<int32_t>(code);
            break;
        default:
            break;
    }
}

uint8_t DirectionCode(const SlideTransition& transition) {
    constexpr uint8_t kLastCode = 8, kFirstOfStrips = 4;
    // Strips run diagonally, which are the codes 4 to 7, and a wheel has at least one spoke.
    const uint8_t first = transition.kind == Kind::strips ? kFirstOfStrips : transition.kind == Kind::wheel;
    for (uint8_t code = first; code <= kLastCode; ++code) {
        SlideTransition read = transition;
        SetDirection(code, read);
        // A code fits when applying it changes nothing, so kinds that ignore the byte get 0. If no
        // code up to 7 fits, eight spokes give 8 and all else the first code.
        if (read == transition && code != kLastCode) return code;
    }
    return transition.spokes == kLastCode ? kLastCode : first;
}

}  // namespace

std::optional<ShowInfo> ReadSlideShowSlideInfoAtom(ByteReader atom) {
    constexpr size_t kUsedSize = 13;
    // The fields read below take 4 + 4 + 1 + 1 + 2 + 1 bytes.
    if (atom.left() < kUsedSize) return {};
    const int32_t slideTime = atom.i32();
    atom.skip(sizeof(uint32_t));  // soundIdRef
    const uint8_t direction = atom.u8(), effect = atom.u8();
    const uint16_t switches = atom.u16();

    SlideTransition transition;
    // Two codes share Kind::fade: 23 is the smooth one, and the code equal to Kind::fade goes
    // through black.
    transition.kind = effect == kSmoothFade ? Kind::fade : static_cast<Kind>(effect);
    transition.throughBlack = static_cast<Kind>(effect) == Kind::fade;
    transition.speed = std::min(SlideTransition::Speed{atom.u8()}, SlideTransition::Speed::fast);
    transition.advancesOnClick = switches & fManualAdvance;
    transition.advanceTime = switches & fAutoAdvance ? slideTime : 0;
    // Needs the kind, and for a cut replaces throughBlack.
    SetDirection(direction, transition);
    return ShowInfo{transition, (switches & fHidden) != 0};
}

void WriteShowInfo(CStream& out, const ShowInfo& info) {
    const SlideTransition& transition = info.transition;
    const bool fadesSmoothly = transition.kind == Kind::fade && !transition.throughBlack;
    // Kinds that come before cut are written as cut.
    const uint8_t effect =
        fadesSmoothly ? kSmoothFade : static_cast<uint8_t>(std::max(transition.kind, Kind::cut));
    const uint16_t switches = (transition.advancesOnClick ? fManualAdvance : 0) |
                              (info.isHidden ? fHidden : 0) | (transition.advanceTime > 0 ? fAutoAdvance : 0);
    art::WriteRecord(out, RT_SlideShowSlideInfoAtom, 0, 0, [&] {
        out << transition.advanceTime << uint32_t{0} << DirectionCode(transition) << effect << switches
            << static_cast<uint32_t>(transition.speed);
    });
}

}  // namespace kx::ppt
