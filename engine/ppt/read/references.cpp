/*
 * Collects the numbers by which records point to pictures, objects and sounds. Pictures come from
 * OfficeArt property tables, the others from fixed offsets in the atoms of kPlaces. The results
 * are sets, so repeated numbers count once and further calls of add extend them.
 */
#include "engine/ppt/read/references.h"

#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

namespace {

// Where records have the number of an object or a sound in [MS-PPT]. A VisualShapeAtom can also name a shape
// there.
struct Place {
    uint16_t type;
    std::set<uint32_t> References::*table;
    size_t at;
};
constexpr uint16_t RT_VisualShapeAtom = 0x2AFB;
// An atom with two numbers has two rows, so the loop in add goes on after a match.
constexpr Place kPlaces[] = {
    {RT_ExternalObjectRefAtom, &References::objects, 0}, {RT_InteractiveInfoAtom, &References::objects, 4},
    {RT_InteractiveInfoAtom, &References::sounds, 0},    {RT_SlideShowSlideInfoAtom, &References::sounds, 4},
    {RT_AnimationInfoAtom, &References::sounds, 8},      {RT_VisualShapeAtom, &References::sounds, 8}};

// [MS-ODRAW] 2.2.7
void AddPictures(const art::Record& table, std::set<uint32_t>& pictures) {
    constexpr uint16_t fBid = 0x4000, fComplex = 0x8000;
    ByteReader entries = table.body;
    for (uint16_t count = table.instance; count > 0; --count) {
        const uint16_t id = entries.u16();
        const uint32_t value = entries.u32();
        // In a complex entry the value is the size of data after the table: 0x4104 with the value
        // 3 adds 3, 0xC104 adds nothing.
        if ((id & fBid) && !(id & fComplex)) pictures.insert(value);
    }
}

}  // namespace

void References::add(ByteReader records, const std::set<uint32_t>& deletedShapes) {
    const auto visit = [&](const art::Record& atom) {
        if (atom.type == art::kFOPT || atom.type == art::kSecondaryFOPT || atom.type == art::kTertiaryFOPT)
            AddPictures(atom, pictures);
        for (const Place& place : kPlaces) {
            if (atom.type == place.type && atom.body.left() >= place.at + sizeof(uint32_t))
                (this->*place.table).insert(atom.body.partAt(place.at, sizeof(uint32_t)).u32());
        }
    };
    ForEachAtom(records, visit, [&](const art::Record& container) {
        if (container.type != art::kSpContainer || deletedShapes.empty()) return true;
        ByteReader identity = BodyOf(container.body, art::kFSP);
        // A shape without a readable id is kept.
        return identity.left() < sizeof(uint32_t) || !deletedShapes.contains(identity.u32());
    });
}

}  // namespace kx::ppt
