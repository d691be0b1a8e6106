/*
 * Walks nested OfficeArt records and builds trees of shapes, along with the id clusters and blips
 * of the whole file. readDrawing descends through readGroup, which hands each shape container to
 * readShape and hangs the members of a group below it; readDggContainer fills the tables that
 * findBlip looks into. OwnContainer, ShapeIdOf and CountShapes answer simple questions from the
 * raw records, without building any shapes.
 */
#include "engine/office/art/art_reader.h"

#include "engine/common/numbers.h"

namespace kx::art {

namespace {

// Bounds the recursion of readGroup, and so the stack that a file can use. Depth 64 is still read,
// 65 throws.
constexpr int kDeepestGroup = 64;

// Some writers use 16-bit numbers.
std::optional<VxRect> ReadRect(ByteReader body) {
    constexpr size_t kSides = 4;
    if (body.left() < kSides * sizeof(int16_t)) return {};
    // The size tells the width of the numbers: 8 to 15 bytes are read as four 16-bit values, 16 or
    // more as 32-bit ones, and fewer than 8 give no rectangle.
    const bool isSmall = body.left() < kSides * sizeof(int32_t);
    const auto next = [&]() -> int32_t { return isSmall ? body.i16() : body.i32(); };
    // A braced list is evaluated from left to right, which keeps the order of the reads.
    return VxRect{next(), next(), next(), next()};
}

// The first shape of a group's container is the group itself.
void readGroup(ByteReader body, std::vector<COfficeArtShape>& siblings, int depth) {
    if (depth > kDeepestGroup) throw DamagedData("groups of shapes are nested too deeply");
    std::vector<COfficeArtShape>* members = &siblings;
    // The body of the drawing itself, at depth 0, has no such first shape. If the first record is
    // no valid shape, isFirst is still cleared, and the members join the siblings.
    for (bool isFirst = depth > 0; const auto record = NextRecord(body); isFirst = false) {
        if (record->type == kSpgrContainer) readGroup(record->body, *members, depth + 1);
        auto shape = record->type == kSpContainer ? COfficeArtReader::readShape(record->body) : std::nullopt;
        if (!shape) continue;
        COfficeArtShape& added = members->emplace_back(std::move(*shape));
        // From here on the records go to the group's children. The pointer stays valid because
        // this call adds nothing more to `siblings`, which could move its elements. The patriarch
        // is left out, so its members stay beside it.
        if (isFirst && added.has(added.kGroup) && !added.has(added.kPatriarch)) members = &added.children;
    }
}

// Searches depth first, a group before its members; of duplicate ids the first one wins.
const COfficeArtShape* Find(const std::vector<COfficeArtShape>& shapes, uint32_t spid) {
    for (const COfficeArtShape& shape : shapes) {
        if (shape.spid == spid) return &shape;
        if (const COfficeArtShape* member = Find(shape.children, spid)) return member;
    }
    return nullptr;
}

}  // namespace

std::optional<Record> OwnContainer(const Record& shape) {
    // A copy of the reader, so the caller's record isn't consumed.
    ByteReader members = shape.body;
    const std::optional<Record> own = shape.type == kSpgrContainer ? NextRecord(members) : shape;
    return own && own->type == kSpContainer ? own : std::nullopt;
}

uint32_t ShapeIdOf(const Record& shape) {
    const std::optional<Record> own = OwnContainer(shape);
    // Without an own container the reader is empty and the loop ends at once. An FSP too short for
    // an id is passed over.
    for (ByteReader parts = own ? own->body : ByteReader(); const auto part = NextRecord(parts);)
        if (part->type == kFSP && part->body.left() >= sizeof(uint32_t)) return ByteReader(part->body).u32();
    return 0;
}

// The container of a group's own shape counts too: a group of two shapes gives 3.
uint32_t CountShapes(ByteReader group) {
    uint32_t count = 0;
    while (const auto record = NextRecord(group))
        count += record->type == kSpgrContainer ? CountShapes(record->body) : record->type == kSpContainer;
    return count;
}

ShapePose COfficeArtShape::poseIn(const VxRect& anchor) const {
    // Rounded to whole degrees and brought into 0 to 359: -45 becomes 315.
    const int32_t degrees = ToInt(RoundHalfAwayD(properties.getFixed(Property::rotation).value_or(0)));
    return ShapePose::fromFile(anchor, false, (degrees % 360 + 360) % 360, has(kFlipH), has(kFlipV));
}

void COfficeArtReader::readFileIds(ByteReader body) {
    constexpr size_t kFixedSize = 16, kClusterSize = 8;
    if (body.left() < kFixedSize) return;
    spidMax = body.u32();
    const uint32_t cidcl = body.u32();  // the number of clusters plus one
    cspSaved = body.u32();
    cdgSaved = body.u32();
    // Ends at the stated count or at the end of the bytes, whichever comes first. Adding 1 on the
    // left avoids an underflow when cidcl is 0; a cidcl of 3 reads two clusters.
    while (clusters.size() + 1 < cidcl && body.left() >= kClusterSize)
        clusters.push_back({body.u32(), body.u32()});
}

void COfficeArtReader::readDggContainer(ByteReader body) {
    while (const auto record = NextRecord(body)) {
        if (record->type == kFDGG) readFileIds(record->body);
        if (record->type == kBStoreContainer) blips = readBlipStore(record->body);
    }
}

void COfficeArtReader::readDrawing(ByteReader body) { readGroup(body, shapes, 0); }

std::optional<COfficeArtShape> COfficeArtReader::readShape(ByteReader body) {
    COfficeArtShape shape;
    bool hasIds = false;
    while (auto record = NextRecord(body)) {
        ByteReader& bytes = record->body;
        switch (record->type) {
            case kFSP:
                // A truncated FSP drops the whole shape, whatever was read before.
                if (bytes.left() < 2 * sizeof(uint32_t)) return {};
                hasIds = true;
                // The type isn't in the body but in the instance field of the record's header.
                shape.shapeType = record->instance;
                shape.spid = bytes.u32();
                shape.flags = bytes.u32();
                break;
            case kFOPT:
            case kSecondaryFOPT:
            case kTertiaryFOPT:
                shape.properties.read(*record);
                break;
            case kFSPGR:
                shape.groupRect = ReadRect(bytes);
                break;
            case kChildAnchor:
                shape.childAnchor = ReadRect(bytes);
                break;
            case kClientAnchor:
                shape.clientAnchor = bytes.bytes(bytes.left());
                break;
            case kClientTextbox:
                shape.clientTextbox = bytes.bytes(bytes.left());
                break;
            case kClientData:
                shape.clientData = bytes.bytes(bytes.left());
                break;
            default:
                break;
        }
    }
    if (!hasIds) return {};
    return shape;
}

const COfficeArtShape* COfficeArtReader::findShape(uint32_t spid) const { return Find(shapes, spid); }

const CBlipEntry* COfficeArtReader::findBlip(uint32_t pib) const {
    // Indexes start at 1, and 0 means no picture: pib 1 is blips[0].
    return pib >= 1 && pib <= blips.size() ? &blips[pib - 1] : nullptr;
}

}  // namespace kx::art
