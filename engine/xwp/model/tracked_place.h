// A place in the text that stays on its character while the layout breaks, joins and removes lines, such as
// the caret.
#pragma once

#include <vector>

#include "engine/xwp/model/location.h"

namespace kx {

// The editor's cuts and insertions move it too, those of char_edit.h do not.
class TrackedPlace : public CLocation {
public:
    explicit TrackedPlace(const CLocation& place = {});
    ~TrackedPlace();
    TrackedPlace(const TrackedPlace&) = delete;
    TrackedPlace& operator=(const TrackedPlace&) = delete;

    // Those of all documents, for whoever changes lines.
    static const std::vector<CLocation*>& all();
    // Clears those on a line that is destroyed.
    static void forget(const CLine& line);
};

}  // namespace kx
