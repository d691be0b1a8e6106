#include "engine/office/storage/edited_summary.h"

#include "engine/common/errors.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/property_set.h"

namespace kx {

std::shared_ptr<CStream> openForEdited(const CompoundFile& file, const CompoundDirEntry& entry) {
    constexpr std::u16string_view kSummary = u"\5SummaryInformation";
    constexpr uint32_t kThumbnail = 17;
    if (entry.storage != CompoundDirEntry::kRoot || !IsSameEntryName(entry.name, kSummary))
        return file.open(entry);
    HeapBlock summary = file.open(entry)->readRest();
    try {
        removeProperty(summary.span(), FMTID_SummaryInformation, kThumbnail);
    } catch (const DamagedData&) {  // so no reader finds a picture there
        NoteCaughtError("document properties");
    }
    return std::make_shared<CMemStream>(std::move(summary));
}

}  // namespace kx
