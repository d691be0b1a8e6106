/*
 * Gives a duplicated page new drawing and shape numbers by patching its bytes in place, so no
 * record changes length. One pass over the atoms maps the shape ids to new ones from the document
 * tables, and a second replaces them wherever kReferences says a record names a shape. With two
 * passes a reference is found whether it stands before or after its shape.
 */
#include "engine/ppt/write/copied_shapes.h"

#include <map>

#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

namespace {

// Where records have the ids of shapes ([MS-ODRAW] 2.2.37 to 2.2.39, [MS-PPT] 2.8.3 and 2.8.68).
struct ShapeReference {
    uint16_t type;
    size_t at;
    size_t count;
};
// {0xF012, 4, 3} covers the words at 4, 8 and 12, so a body under 16 bytes is skipped.
constexpr ShapeReference kReferences[] = {{art::kFSP, 0, 1}, {0xF012, 4, 3}, {0xF014, 4, 1},
                                          {0xF017, 4, 1},    {0x2AFB, 8, 1}, {0x2B03, 8, 1}};

}  // namespace

void renumberShapes(Bytes& page, DocumentTables& tables) {
    const auto placeOf = [&](ByteReader body) {
        return static_cast<size_t>(body.bytes(0).data() - page.data());
    };
    const auto put = [&](size_t place, uint32_t value, size_t size = sizeof(uint32_t)) {
        for (size_t i = 0; i < size; ++i) page[place + i] = static_cast<uint8_t>(value >> 8 * i);
    };
    const uint32_t drawing = tables.newDrawingId();
    std::map<uint32_t, uint32_t> ids;
    ForEachAtom(ByteReader(page), [&](const art::Record& atom) {
        ByteReader body = atom.body;
        if (atom.type == art::kFSP && body.left() >= sizeof(uint32_t))
            ids.try_emplace(body.u32(), tables.newShapeId(drawing));
    });
    ForEachAtom(ByteReader(page), [&](const art::Record& atom) {
        const size_t start = placeOf(atom.body);
        if (atom.type == art::kFDG && atom.body.left() >= 2 * sizeof(uint32_t)) {
            // The instance takes the upper 12 bits and the version the lower 4: drawing 5 with
            // version 2 gives 0x0052.
            put(start - art::RecordHeader::kSize, drawing << 4 | atom.version, sizeof(uint16_t));
            put(start + sizeof(uint32_t), tables.lastShapeId);
        }
        for (const ShapeReference& reference : kReferences) {
            const size_t size = reference.count * sizeof(uint32_t);
            if (atom.type != reference.type || atom.body.left() < reference.at + size) continue;
            ByteReader named = atom.body.partAt(reference.at, size);
            // Ids that no shape of the page has stay as they are.
            for (size_t place = start + reference.at; !named.atEnd(); place += sizeof(uint32_t))
                if (const auto id = ids.find(named.u32()); id != ids.end()) put(place, id->second);
        }
    });
}

}  // namespace kx::ppt
