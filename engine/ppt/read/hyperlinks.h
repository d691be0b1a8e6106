// The targets of shapes and texts in a binary presentation: addresses, and the files of movies and sounds.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/common/stream/byte_reader.h"
#include "engine/ppt/model/shape.h"
#include "engine/xwp/model/contents.h"

namespace kx {
class CompoundFile;
}

namespace kx::ppt {

class ExternalObjects {
public:
    ExternalObjects() = default;
    // From the body of the ExObjListContainer. Damaged entries are left out. `slides` are the ids of the
    // slides, in their order.
    ExternalObjects(ByteReader list, const CompoundFile& file, std::span<const uint32_t> slides);

    // For the body of an InteractiveInfo container: an address, or that of a ShowLink. Empty for other
    // actions.
    std::u16string findHyperlink(ByteReader interactiveInfo) const;
    std::optional<SlideMedia> findMedia(uint32_t id) const;
    uint32_t lastId() const;
    // Whether there are embedded objects, sounds or films.
    Contents contents() const { return m_contents; }

private:
    std::map<uint32_t, std::u16string> m_hyperlinks;
    std::map<uint32_t, SlideMedia> m_media;
    Contents m_contents = 0;
};

// The targets in the property _PID_HLINKS of a document summary ([MS-OSHARED] 2.3.3.1.18), in their order and
// up to the first that is damaged.
std::vector<std::u16string> readHyperlinks(ByteReader summary);

}  // namespace kx::ppt
