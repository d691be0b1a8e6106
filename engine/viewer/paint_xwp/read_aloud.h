// Reading a document aloud: the app asks for one line after the other (XwpReadAloud, edit_workers.h), and the
// view follows and underlines it.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/model/tracked_place.h"

namespace kx {

class CPage;

// The lines of a page as they are read: header, body, footer, and what floats on it. A table or text box that
// hangs in the text follows its line.
std::vector<CLine*> GetReadingLines(CWpDocument& document, const CPage& page);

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
