// Pictures, shapes and text boxes. Floating ones are in the drawings of the table stream, with an anchor in a
// plex; inline ones are in the stream "Data". If one is damaged, only that one is left out.
#pragma once

#include <memory>
#include <unordered_map>

#include "engine/office/art/apply_shape.h"
#include "engine/office/doc/reader/story.h"
#include "engine/office/doc/records/shape_records.h"
#include "engine/xwp/model/page_setup.h"

namespace kx::doc {

// The drawing group, then the drawings. Throws DamagedData.
void ReadDrawings(ByteReader dggInfo, art::COfficeArtReader& drawings);

class DocDrawings {
public:
    // Sets the document's background colour. Throws DamagedData.
    explicit DocDrawings(DocToXwpConverter& converter);

    // The returned frames are not on a page yet, and null if there is nothing to show. May yield.
    std::unique_ptr<CFrame> createInlinePicture(uint32_t fcPic, const StoryContext& context);
    // That of an embedded object without a picture in "Data".
    std::unique_ptr<CFrame> createObjectPicture(uint32_t number);
    std::unique_ptr<CFrame> createAnchoredObject(Cp cp, const StoryContext& context);
    // For a background that is not just a colour.
    std::unique_ptr<CFrame> createBackground(const CPageSize& page);

private:
    void readTextBoxes(Structure plex, TextPart part);
    PictureSource* findBlip(uint32_t index);
    std::unique_ptr<CFrame> createObjectFrame(const art::COfficeArtShape& shape, const VxRect& box,
                                              const StoryContext& context, const art::BlipFinder& blips);
    void attachTextBoxText(CFrame& frame, uint32_t spid, const StoryContext& context);
    std::unique_ptr<CFrame> createInlineShape(VxRect box, size_t end, const StoryContext& context);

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
