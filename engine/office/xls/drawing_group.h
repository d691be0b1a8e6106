// The drawing group of an XLS file: the pictures of all sheets, and the allocation of shape ids. The pictures
// stay in a stream until they are needed, because they may take more than the memory.
#pragma once

#include <memory>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/office/art/art_reader.h"

namespace kx::xls {

class BiffRecordStream;

class DrawingGroup {
public:
    // The content of an MsoDrawingGroup record, of which there may be several.
    void add(BiffRecordStream& records);
    // Must be called after the last one. False if zeros stand in place of a picture. Throws EngineError if
    // the group is damaged.
    bool finish();

    size_t pictureCount() const { return m_pictures.size(); }
    // From 0. The encoded picture; empty if the entry has none.
    HeapBlock readPicture(size_t index) const;
    // The whole OfficeArtFBSE, to be copied.
    HeapBlock readEntry(size_t index) const;
    const std::vector<art::COfficeArtReader::IdCluster>& idClusters() const { return m_idClusters; }

private:
    struct Entry {
        size_t start;
        size_t size;
        size_t blip;  // where its picture begins
    };

    std::unique_ptr<CStream> m_stream;
    std::vector<Entry> m_pictures;
    std::vector<art::COfficeArtReader::IdCluster> m_idClusters;
};

}  // namespace kx::xls
