// A place in the text that stays on its character while the layout breaks, joins and removes lines.
#pragma once

#include "engine/xwp/model/location.h"

namespace kx {

// It is in CWpDocument::m_TrackedPlaces for as long as it lives. The editor's cuts and insertions
// move it too, those of char_edit.h do not. It is cleared when its line is destroyed.
class TrackedPlace : public CLocation {
public:
    explicit TrackedPlace(CWpDocument& document, const CLocation& place = {});
    ~TrackedPlace();
    TrackedPlace(const TrackedPlace&) = delete;
    TrackedPlace& operator=(const TrackedPlace&) = delete;

private:
    CWpDocument& m_Document;
};

}  // namespace kx
