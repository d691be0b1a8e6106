// One slide, master or notes page of a binary presentation: its records, and its shapes in the slide model.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/ppt/model/slide.h"
#include "engine/ppt/read/slide_context.h"

namespace kx::ppt {

struct SlideEntry {
    enum Flag : uint16_t { kMasterObjects = 1, kMasterScheme = 2, kMasterBackground = 4 };

    // Throws DamagedData.
    SlideEntry(const PptSourceFile& document, const SlidePersistEntry& listed);

    const SlidePersistEntry& entry;
    PersistObject records;
    art::COfficeArtReader drawing;
    std::optional<ColorScheme> scheme;

    // ---- Of its SlideAtom
    SlideLayoutType layout = SlideLayoutType::blank;
    uint32_t masterId = 0;
    uint32_t notesId = 0;
    uint16_t flags = 0;

    bool follows(Flag flag) const { return (flags & flag) != 0; }
};

class ShapeReader {
public:
    // `masters` are the masters of the slide, which may contain the master shapes of its shapes.
    ShapeReader(const SlideContext& context, std::vector<const SlideEntry*> masters)
        : m_context(context), m_masters(std::move(masters)) {}

    // Also reads its background, unless it has that of its master.
    void readShapes(const SlideEntry& slide, bool isMaster, SlideRecord& target);
    // Adds the date, footer and number of a master that the slide shows but does not have itself.
    void readFooters(const SlideEntry& master, SlideRecord& target);

private:
    std::optional<SlideShape> readShapeRecord(const art::COfficeArtShape& source, bool isMember);
    void readShapeText(const art::COfficeArtShape& source, const art::CShapePropTable& table,
                       SlideShape& shape) const;
    void readClientData(ByteReader data, SlideShape& shape);
    const art::COfficeArtShape* findMasterShape(const art::COfficeArtShape& shape) const;

    const SlideContext& m_context;
    std::vector<const SlideEntry*> m_masters;
    bool m_isMaster = false;
    std::vector<std::pair<int32_t, BuildStep>> m_builds;  // with their position in the order
};

}  // namespace kx::ppt
