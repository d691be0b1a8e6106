/*
 * Gives the space of a paragraph by its largest run, with the sizes of the file or in the scale of
 * the shown letters.
 */
#include "engine/ppt/model/paragraph_space.h"

#include <algorithm>

#include "engine/common/numbers.h"

namespace kx::ppt {

int32_t OwnSpace(const TextParagraph& paragraph, const TextSpacing& space) {
    int32_t size = 0;
    for (const TextRun& run : paragraph.runs)
        size = std::max(size, run.format.ownSize != 0 ? run.format.ownSize : run.format.size);
    return space.twips(size);
}

int32_t ShownSpace(const TextParagraph& paragraph, const TextSpacing& space) {
    const int32_t own = OwnSpace(paragraph, space);
    // The first run with an own size sets the scale for all: 240 at 300 shown for 400 gives 180.
    for (const TextRun& run : paragraph.runs)
        if (run.format.ownSize != 0) return MulDivRound(own, run.format.size, run.format.ownSize);
    return own;
}

}  // namespace kx::ppt
