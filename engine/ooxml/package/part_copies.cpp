/*
 * Copies a part and everything reachable from it, using a list that grows while it is worked off.
 * Each part gets its new name when a link first mentions it, and its bytes and links when its turn
 * comes. The map of copies outlives a call, so parts shared by several copied parts are written
 * once.
 */
#include "engine/ooxml/package/part_copies.h"

#include <vector>

#include "engine/common/errors.h"
#include "engine/common/stream/stream.h"
#include "engine/ooxml/package/chart_lines.h"
#include "engine/ooxml/package/link_target.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/package/part_text.h"

namespace kx {

static std::unique_ptr<CStream> OpenCopy(OpcPackage& from, const std::string& part, const std::string& type) {
    if (!type.ends_with("drawingml.chart+xml")) return OpenForCopy(from, part);
    try {
        // StreamOf holds its own copy, so the text may go away here.
        return StreamOf(ReadChartForCopy(from, part));
    } catch (const DamagedData&) {
        NoteCaughtError("lines of a chart");
        return OpenForCopy(from, part);
    }
}

std::string CopyPart(OpcPackage& from, const std::string& part, PartCopies& copies,
                     const PartReceiver& receiver) {
    std::vector<std::pair<std::string, std::string>> waiting;
    const auto nameOf = [&](const std::string& original) {
        std::string& name = copies[{&from, PartKey(original)}];
        // A name is entered before its part is written, which ends cycles such as a slide and its
        // notes that link to each other. A part known from an earlier call never enters the list.
        if (!name.empty()) return name;
        name = receiver.newName(original);
        return waiting.emplace_back(original, name).second;
    };
    const std::string copy = nameOf(part);
    for (size_t i = 0; i < waiting.size(); ++i) {
        // Copied, not referenced: nameOf can add to the list below and move its elements.
        const auto [original, name] = waiting[i];
        const std::string type = from.contentTypes().getContentType(original);
        try {
            receiver.addPart(name, type.empty() ? "application/octet-stream" : type,
                             *OpenCopy(from, original, type));
        } catch (const DamagedData&) {
            // Other programs reject a file with damaged XML, but not one with a damaged picture or workbook.
            if (i == 0 || getExtension(original) == "xml") throw;
            NoteCaughtError("related part");
        }
        for (OpcRelationship link : from.relationshipsOf(original).all()) {
            // A link to an absent part is dropped, while one that leads to no part, such as a web
            // address, is passed on unchanged.
            if (LeadsToPart(link) && !from.hasItem(link.target)) continue;
            if (LeadsToPart(link)) link.target = nameOf(link.target);
            receiver.addLink(name, std::move(link));
        }
    }
    return copy;
}

}  // namespace kx
