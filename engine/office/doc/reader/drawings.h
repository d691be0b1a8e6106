// Pictures, shapes and text boxes. Those that float lie in the drawings of the table stream and have an
// anchor in a plex; those in the line lie in the stream "Data". What cannot be read of one costs that one
// alone.
#pragma once

#include <memory>
#include <unordered_map>

#include "engine/office/art/apply_shape.h"
#include "engine/office/doc/reader/story.h"
#include "engine/office/doc/records/shape_records.h"
#include "engine/xwp/model/page_setup.h"

namespace kx::doc {

class DocDrawings {
public:
    // Gives the document its background colour. Throws DamagedData.
    explicit DocDrawings(DocToXwpConverter& converter);

    // The frames are on no page, and null where there is nothing to show. May yield.
    std::unique_ptr<CFrame> createInlinePicture(uint32_t fcPic, const StoryContext& context);
    std::unique_ptr<CFrame> createAnchoredObject(Cp cp, const StoryContext& context);
    // For a background that is more than a colour.
    std::unique_ptr<CFrame> createBackground(const CPageSize& page);

private:
    void readDrawings(ByteReader bytes);
    void readTextBoxes(Structure plex, TextPart part);
    PictureSource* findBlip(uint32_t index);
    std::unique_ptr<CFrame> createObjectFrame(const art::COfficeArtShape& shape, const VxRect& box,
                                              const StoryContext& context, const art::BlipFinder& blips);
    void attachTextBoxText(CFrame& frame, uint32_t spid, const StoryContext& context);
    std::unique_ptr<CFrame> createInlineShape(const VxRect& box, size_t end, const StoryContext& context);

    DocToXwpConverter& m_converter;
    art::COfficeArtReader m_drawingGroup;
    art::BlipFinder m_storedBlips;
    std::unordered_map<uint32_t, size_t> m_shapeOrder;    // by spid: the index among the drawings' shapes
    std::unordered_map<uint32_t, CpRange> m_txbxEntries;  // by spid
    const art::COfficeArtShape* m_background = nullptr;
    Plex m_mainAnchors;
    Plex m_headerAnchors;
};

}  // namespace kx::doc
