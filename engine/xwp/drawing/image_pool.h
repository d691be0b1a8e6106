// The pictures of a document, each stored once however often it is shown.
//
// Frames, undo records and the clipboard share an entry through a PooledImage. The picture is destroyed with
// the last of these pointers.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/xwp/drawing/picture_data.h"

namespace kx {

struct CImagePoolEntry {
    int32_t m_nId = 0;  // from 1; unique among the living entries of its pool
    std::unique_ptr<CPictureData> m_pPicture;
};
using PooledImage = std::shared_ptr<CImagePoolEntry>;

class CImagePool {
public:
    // The entry with the same bytes when there is one, else a new one. Null for null.
    PooledImage addImage(std::unique_ptr<CPictureData> picture);
    PooledImage addImage(StoredBytes encoded);
    // The same for a picture of another document.
    PooledImage adopt(const PooledImage& other);

    PooledImage findById(int32_t id) const;  // null for none
    std::vector<PooledImage> getImages() const;

private:
    PooledImage findEqual(CPictureData& picture, size_t hash);

    int32_t m_nLastId = 0;
    std::map<int32_t, std::weak_ptr<CImagePoolEntry>> m_ById;
    std::unordered_multimap<size_t, int32_t> m_ByContent;
};

}  // namespace kx
