// The targets of shapes and texts in a binary presentation: addresses, and the files of movies and sounds.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "engine/common/stream/byte_reader.h"
#include "engine/office/art/art_records.h"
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
    // Whether there are embedded objects, sounds or films among these.
    Contents contentsOf(const std::set<uint32_t>& ids) const;
    // The persist ids of embedded objects, by their ids.
    const std::map<uint32_t, uint32_t>& storages() const { return m_storages; }
    const std::map<uint32_t, std::u16string>& hyperlinks() const { return m_hyperlinks; }
    // Whether the target of a link is only in the summary.
    bool isNamedInSummary(uint32_t id) const { return m_inSummary.contains(id); }

private:
    std::map<uint32_t, std::u16string> m_hyperlinks;
    std::set<uint32_t> m_inSummary;
    std::map<uint32_t, SlideMedia> m_media;
    std::map<uint32_t, Contents> m_contents;
    std::map<uint32_t, uint32_t> m_storages;
};

// By which a page refers to an entry of the ExObjListContainer. Nothing for unknown and damaged ones.
std::optional<uint32_t> idOfExternalObject(const art::Record& entry);
// The same for one of the SoundCollectionContainer.
std::optional<uint32_t> idOfSound(const art::Record& sound);

// The targets in the property _PID_HLINKS of a document summary ([MS-OSHARED] 2.3.3.1.18), in their order and
// up to the first that is damaged.
std::vector<std::u16string> readHyperlinks(ByteReader summary);

}  // namespace kx::ppt
