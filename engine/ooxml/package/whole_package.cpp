/*
 * Tests a package by reading its parts to the end and throwing the bytes away. Damage shows as a
 * DamagedData exception from the reading, which becomes the answer false; other exceptions go on
 * to the caller.
 */
#include "engine/ooxml/package/whole_package.h"

#include <memory>

#include "engine/common/errors.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/ooxml/package/package.h"

namespace kx {

bool IsWhole(const OpcPackage& package) try {
    // Comes first, since it spares the long reading.
    if (package.lacksRelationships()) return false;
    constexpr size_t kSliceSize = 65536;  // between two yield points
    const auto slice = std::make_unique_for_overwrite<uint8_t[]>(kSliceSize);
    for (const ZipItem& item : package.itemRecords()) {
        if (item.isDirectory) continue;
        const std::unique_ptr<CStream> part = package.openItem(item.name);
        while (part->left() > 0) {
            part->read(slice.get(), kSliceSize);
            ProgressTick();
            YieldToNextTask();
        }
    }
    return true;
} catch (const DamagedData&) {
    NoteCaughtError("a part of a package");
    return false;
}

}  // namespace kx
