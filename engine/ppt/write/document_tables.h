// The tables to which the slides refer by number. Each one continues that of the original file.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/common/stream/file.h"
#include "engine/office/art/art_reader.h"
#include "engine/office/art/blip_store_writer.h"
#include "engine/ppt/read/references.h"

namespace kx::ppt {

class ExternalObjects;
class PptSourceFile;

struct FontEntityRecord {
    std::u16string faceName;
    uint8_t charSet = 0;
    uint8_t pitchAndFamily = 0;
};

class DocumentTables {
public:
    // `source` is null for a new file.
    explicit DocumentTables(const PptSourceFile* source = nullptr);

    uint16_t fontIndex(FontEntityRecord font);
    uint32_t hyperlinkId(const std::u16string& target);
    // Converts the indexes returned by `blips` to those of the file.
    void renumberBlips(art::CShapePropTable& table) const;

    // Whether an entry of the source is still needed.
    bool isReferred(std::set<uint32_t> References::*table, uint32_t id) const {
        return !references || ((*references).*table).contains(id);
    }
    uint32_t newDrawingId() { return ++m_lastDrawing; }
    // New shapes get ids from separate clusters, also in existing drawings ([MS-ODRAW] 2.2.46).
    uint32_t newShapeId(uint32_t drawing);

    std::vector<FontEntityRecord> fonts;
    size_t sourceFonts = 0;
    std::map<std::u16string, uint32_t> newHyperlinks;
    const ExternalObjects* externals = nullptr;  // of the source
    uint32_t lastObjectId = 0;
    // There may be more than memory.
    const std::shared_ptr<CStream> newPictures = std::make_shared<CFile>(CFile::temporary());
    art::BlipStoreWriter blips{*newPictures};
    uint32_t sourceBlips = 0;
    // To the entries of the source, once that is known. All others are left out.
    std::optional<References> references;
    uint32_t sourcePicturesSize = 0;
    std::vector<art::COfficeArtReader::IdCluster> clusters;
    uint32_t lastShapeId = 0;
    uint32_t newShapes = 0;
    uint32_t newDrawings() const { return m_lastDrawing - m_sourceDrawings; }

private:
    size_t m_sourceClusters = 0;
    uint32_t m_sourceDrawings = 0;
    uint32_t m_lastDrawing = 0;
};

}  // namespace kx::ppt
