#include "engine/xwp/model/tracked_place.h"

#include "engine/xwp/model/document.h"

namespace kx {

TrackedPlace::TrackedPlace(CWpDocument& document, const CLocation& place)
    : CLocation(place), m_Document(document) {
    m_Document.m_TrackedPlaces.push_back(this);
}

TrackedPlace::~TrackedPlace() { std::erase(m_Document.m_TrackedPlaces, static_cast<CLocation*>(this)); }

}  // namespace kx
