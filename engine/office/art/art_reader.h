// Reads OfficeArt drawings into trees of shapes. Damaged records are skipped; groups that are nested too
// deeply throw DamagedData. The shapes and blip entries refer to the bytes that they were read from.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/office/art/blip_store.h"
#include "engine/office/art/property_table.h"
#include "engine/shape/geometry/group_transform.h"

namespace kx::art {

struct COfficeArtShape {
    // The flags of the OfficeArtFSP.
    enum Flags : uint32_t {
        kGroup = 1 << 0,
        kChild = 1 << 1,
        kPatriarch = 1 << 2,  // the root group of a drawing
        kDeleted = 1 << 3,
        kOleShape = 1 << 4,
        kHaveMaster = 1 << 5,
        kFlipH = 1 << 6,
        kFlipV = 1 << 7,
        kConnector = 1 << 8,
        kHaveAnchor = 1 << 9,
        kBackground = 1 << 10,
        kHaveSpt = 1 << 11,
    };

    uint32_t spid = 0;
    uint32_t flags = 0;
    int32_t shapeType = 0;              // MSOSPT
    CShapePropTable properties;         // from all its tables
    std::optional<VxRect> childAnchor;  // in the coordinates of its group
    std::optional<VxRect> groupRect;    // for a group: the coordinate space of its members
    std::vector<COfficeArtShape> children;

    // Bodies of the records that are defined by the host format; empty if missing.
    std::span<const uint8_t> clientAnchor;
    std::span<const uint8_t> clientTextbox;
    std::span<const uint8_t> clientData;

    bool has(Flags flag) const { return (flags & flag) != 0; }
    // Its position, rotation and flips, for the box of its anchor.
    ShapePose poseIn(const VxRect& anchor) const;
};

// The OfficeArtSpContainer of a shape, or of the group itself. Nothing for other records.
std::optional<Record> OwnContainer(const Record& shape);
uint32_t ShapeIdOf(const Record& shape);  // 0 without one
uint32_t CountShapes(ByteReader group);

class COfficeArtReader {
public:
    // OfficeArtIDCL
    struct IdCluster {
        uint32_t drawing = 0;
        uint32_t shapeCount = 0;
    };

    // ---- Each takes the body of its container
    void readDggContainer(ByteReader body);
    // Adds its shapes to `shapes`: the patriarch, followed by its members.
    void readDrawing(ByteReader body);
    // Nothing for a container without an OfficeArtFSP.
    static std::optional<COfficeArtShape> readShape(ByteReader body);

    // Also finds members of groups. Null when there is none.
    const COfficeArtShape* findShape(uint32_t spid) const;
    // Null for an invalid index.
    const CBlipEntry* findBlip(uint32_t pib) const;

    uint32_t spidMax = 0;
    uint32_t cspSaved = 0;
    uint32_t cdgSaved = 0;
    std::vector<IdCluster> clusters;
    std::vector<CBlipEntry> blips;
    std::vector<COfficeArtShape> shapes;

private:
    void readFileIds(ByteReader body);
};

}  // namespace kx::art
