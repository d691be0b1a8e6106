// Reading a document aloud: the app asks for one line after the other (XwpReadAloud, edit_workers.h), and the
// view follows and underlines it.
#pragma once

#include <cstdint>

#include "engine/xwp/model/tracked_place.h"

namespace kx {

// Where a reading has got to.
struct ReadingAloud {
    explicit ReadingAloud(CWpDocument& document)
        : piece(document), next(document), limit(document), caret(document) {}

    TrackedPlace piece;  // the start of what is being spoken; it ends within its line
    int32_t length = 0;
    TrackedPlace next;
    TrackedPlace limit;  // the end of the selection that is read; without a line when all is read
    TrackedPlace caret;  // as the reading began: once the user has moved it, it begins anew there
};

}  // namespace kx
