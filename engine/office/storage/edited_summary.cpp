/*
 * Opens a stream of a compound file for writing the edited document anew. Streams outside the
 * root, and those that kOutdated does not name, come straight from the file. The others are read
 * into memory, changed there in place, so that their length stays, and handed out as a memory
 * stream; the file itself is not written.
 */
#include "engine/office/storage/edited_summary.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/document_properties.h"
#include "engine/office/storage/property_set.h"

namespace kx {

namespace {

struct OutdatedProperty {
    std::u16string_view stream;
    const PropertyFormat& set;
    uint32_t id;
    std::u16string_view name = {};  // for a set whose ids have names
};
constexpr OutdatedProperty kOutdated[] = {
    {u"\5SummaryInformation", FMTID_SummaryInformation, 17},             // PIDSI_THUMBNAIL
    {u"\5DocumentSummaryInformation", FMTID_DocSummaryInformation, 12},  // GKPIDDSI_HEADINGPAIR
    {u"\5DocumentSummaryInformation", FMTID_DocSummaryInformation, 13},  // GKPIDDSI_DOCPARTS
    {u"\5DocumentSummaryInformation", FMTID_UserDefinedProperties, 0, u"_PID_HLINKS"},
};

// Ids of named properties differ from file to file, so the set's dictionary tells the id. Without
// the set or the name there is nothing to remove.
std::optional<uint32_t> FindId(std::span<const uint8_t> summary, const OutdatedProperty& property) {
    if (property.name.empty()) return property.id;
    const std::optional<PropertySet> set = PropertySet::read(ByteReader(summary), property.set);
    if (!set) return std::nullopt;
    const std::map<std::u16string, uint32_t> names = set->names();
    const auto found = names.find(std::u16string(property.name));
    return found != names.end() ? std::optional(found->second) : std::nullopt;
}

}  // namespace

std::shared_ptr<CStream> openForEdited(const CompoundFile& file, const CompoundDirEntry& entry) {
    const auto isHere = [&](const OutdatedProperty& property) {
        return IsSameEntryName(entry.name, property.stream);
    };
    if (entry.storage != CompoundDirEntry::kRoot || std::ranges::none_of(kOutdated, isHere))
        return file.open(entry);
    HeapBlock summary = file.open(entry)->readRest();
    // Each change has a try of its own: damage in one set must not keep the outdated values in
    // another.
    try {
        constexpr uint32_t PIDSI_LASTSAVE_DTM = 13;
        replaceTime(summary.span(), FMTID_SummaryInformation, PIDSI_LASTSAVE_DTM, CurrentFileTime());
    } catch (const DamagedData&) {
        NoteCaughtError("document properties");
    }
    // Several entries may name the same stream, and each pass works on the bytes that the last one
    // left.
    for (const OutdatedProperty& property : kOutdated) {
        if (!isHere(property)) continue;
        try {
            if (const auto id = FindId(summary.span(), property))
                removeProperty(summary.span(), property.set, *id);
        } catch (const DamagedData&) {  // so no reader finds it there
            NoteCaughtError("document properties");
        }
    }
    return std::make_shared<CMemStream>(std::move(summary));
}

}  // namespace kx
