/*
 * Takes over the fonts, object ids, picture count and id clusters of the source file and continues
 * them, so that numbers in copied records stay valid beside those given to new ones. Without a
 * source, the lists start empty. Fonts and links are found again by name or target, while each
 * call of newShapeId uses up another id.
 */
#include "engine/ppt/write/document_tables.h"

#include <algorithm>

#include "engine/common/text/wide_text.h"
#include "engine/ppt/read/ppt_records.h"
#include "engine/ppt/read/source_file.h"

namespace kx::ppt {

namespace {

constexpr uint32_t kIdsInCluster = 1024, kLastDrawingId = 0xFFE;

}  // namespace

DocumentTables::DocumentTables(const PptSourceFile* source) {
    if (!source) return;
    sourceFonts = RecordsOf(BodyOf(source->environment, RT_FontCollection), RT_FontEntityAtom).size();
    for (size_t i = 0; i < sourceFonts; ++i) fonts.push_back({source->fontName(i)});
    if (ByteReader seed =
            BodyOf(BodyOf(source->container.body(), RT_ExternalObjectList), RT_ExternalObjectListAtom);
        seed.left() >= sizeof(uint32_t))
        lastObjectId = seed.u32();
    lastObjectId = std::max(lastObjectId, source->externals.lastId());
    externals = &source->externals;

    const art::COfficeArtReader& group = source->drawingGroup;
    sourceBlips = static_cast<uint32_t>(group.blips.size());
    sourcePicturesSize = source->pictures ? static_cast<uint32_t>(source->pictures->getSize()) : 0;
    clusters = group.clusters;
    // Some programs use ids beyond the clusters in their list.
    clusters.resize(
        std::max<size_t>(clusters.size(), std::min(group.spidMax / kIdsInCluster, kLastDrawingId)));
    m_sourceClusters = clusters.size();
    m_sourceDrawings = group.cdgSaved;
    for (const auto& cluster : clusters) m_sourceDrawings = std::max(m_sourceDrawings, cluster.drawing);
    m_lastDrawing = m_sourceDrawings = std::min(m_sourceDrawings, kLastDrawingId);
}

// The name is cut before the search because new names are stored cut; a longer one would otherwise
// be added again on each call.
uint16_t DocumentTables::fontIndex(FontEntityRecord font) {
    constexpr size_t kLongestName = 31;
    font.faceName = WStrCut(font.faceName, kLongestName);
    const auto index = std::ranges::find(fonts, font.faceName, &FontEntityRecord::faceName) - fonts.begin();
    if (index == std::ssize(fonts)) fonts.push_back(std::move(font));
    return static_cast<uint16_t>(index);
}

uint32_t DocumentTables::hyperlinkId(const std::u16string& target) {
    const auto [link, isNew] = newHyperlinks.try_emplace(target);
    return isNew ? link->second = ++lastObjectId : link->second;
}

// An index of 0 means no picture and stays. With 5 blips in the source, 2 becomes 7. A second call
// on the same table would add the 5 again.
void DocumentTables::renumberBlips(art::CShapePropTable& table) const {
    for (const art::Property id : {art::Property::pib, art::Property::fillBlip}) {
        if (const uint32_t index = table.get(id).value_or(0)) table.addBlipId(id, index + sourceBlips);
    }
}

// A cluster's position in the list fixes its ids. With 4 source clusters, the first new one is the
// fifth, and its ids start at 5 * 1024 = 5120.
uint32_t DocumentTables::newShapeId(uint32_t drawing) {
    const bool hasRoom = clusters.size() > m_sourceClusters && clusters.back().drawing == drawing &&
                         clusters.back().shapeCount < kIdsInCluster;
    if (!hasRoom) clusters.push_back({drawing, 0});
    ++newShapes;
    return lastShapeId =
               static_cast<uint32_t>(clusters.size()) * kIdsInCluster + clusters.back().shapeCount++;
}

}  // namespace kx::ppt
