/*
 * Registers each place from construction to destruction in one global list of addresses, through
 * which code that changes lines can reach and clear them.
 */
#include "engine/xwp/model/tracked_place.h"

namespace kx {

static std::vector<CLocation*> g_Places;

TrackedPlace::TrackedPlace(const CLocation& place) : CLocation(place) { g_Places.push_back(this); }
TrackedPlace::~TrackedPlace() { std::erase(g_Places, static_cast<CLocation*>(this)); }

const std::vector<CLocation*>& TrackedPlace::all() { return g_Places; }

void TrackedPlace::forget(const CLine& line) {
    for (CLocation* place : g_Places)
        if (place->line == &line) place->clear();
}

}  // namespace kx
