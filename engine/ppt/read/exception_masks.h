// The bits of the masks that tell which fields a paragraph or character exception has. For a group of flags,
// only the first bit is listed.
#pragma once

namespace kx::ppt {

// PFMasks of [MS-PPT]
struct PFMasks {
    enum Bit {
        bulletFlags = 0,
        bulletFont = 4,
        bulletColor = 5,
        bulletSize = 6,
        bulletChar = 7,
        leftMargin = 8,
        indent = 10,
        align = 11,
        lineSpacing = 12,
        spaceBefore = 13,
        spaceAfter = 14,
        defaultTabSize = 15,
        fontAlign = 16,
        wrapFlags = 17,
        tabStops = 20,
        textDirection = 21,
        bulletBlip = 23,
        bulletScheme = 24,
        bulletHasScheme = 25,
    };
};

// CFMasks of [MS-PPT]
struct CFMasks {
    enum Bit {
        fontStyle = 0,
        typeface = 16,
        size = 17,
        color = 18,
        position = 19,
        pp10ext = 20,
        oldEATypeface = 21,
        ansiTypeface = 22,
        symbolTypeface = 23,
    };
};

}  // namespace kx::ppt
