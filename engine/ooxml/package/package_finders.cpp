// Finds the parts of a package by their type.
#include "engine/common/platform.h"
#include "engine/common/stream/local_path.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_name.h"

namespace kx {

namespace {

// Written out in full, since this type is passed to the lookup as it stands and not built from a
// short kind by OfficeRelationshipType.
constexpr std::string_view kNoteRelationship =
    "http://schemas.openxmlformats.org/tavlo/2012/relationships/tavlo";

// An id picks one exact relationship, whose type must still fit, so the id of an image does not
// pass for that of a chart. The index counts only when there is no id, among the relationships of
// the wanted type; one past the end gives null.
const OpcRelationship* FindLink(const OpcRelationshipList& list, const PartLink& link) {
    std::string type = OfficeRelationshipType(link.kind);
    if (!link.id.str().empty()) {
        const OpcRelationship* found = list.findById(link.id.str());
        return found && found->hasType(type) ? found : nullptr;
    }
    auto found = list.getRelationshipsByType(type);
    return link.index < found.size() ? found[link.index] : nullptr;
}

}  // namespace

std::string OpcPackage::mainPart() {
    const OpcRelationship* main = relationshipsOf().findFirstByType(OfficeRelationshipType("officeDocument"));
    return main ? main->target : std::string();
}

std::string OpcPackage::notePart() {
    const OpcRelationship* note = relationshipsOf().findFirstByType(kNoteRelationship);
    return note ? note->target : std::string();
}

// Follows the links as a chain: each is looked up in the relationships of the part that the one
// before led to, so slide, slideLayout, slideMaster ends at the master. One missing or external
// link, or a target that the package lacks, makes the whole result empty.
std::string OpcPackage::findPart(std::string_view from, PartLinks links) {
    std::string part(from);
    for (const PartLink& link : links) {
        const OpcRelationship* next = part.empty() ? nullptr : FindLink(relationshipsOf(part), link);
        if (!next || next->isExternal || !hasItem(next->target)) return {};
        part = next->target;
    }
    return part;
}

std::vector<std::string> OpcPackage::findParts(std::string_view from, std::string_view kind) {
    std::vector<std::string> parts;
    if (from.empty()) return parts;
    for (const OpcRelationship* found :
         relationshipsOf(from).getRelationshipsByType(OfficeRelationshipType(kind))) {
        if (!found->isExternal && hasItem(found->target)) parts.push_back(found->target);
    }
    return parts;
}

std::string OpcPackage::getSlideMasterIdOfSlide(const Utf8Text& slideId) {
    std::string master = findPart({{"slide", slideId}, {"slideLayout"}, {"slideMaster"}});
    std::string main = mainPart();
    if (master.empty()) return {};
    for (const OpcRelationship* found :
         relationshipsOf(main).getRelationshipsByType(OfficeRelationshipType("slideMaster"))) {
        // The presentation may spell the master's name otherwise than the layout does, so the
        // targets are compared as parts and not as text.
        if (IsSamePart(found->target, master)) return found->id;
    }
    return {};
}

bool OpcPackage::parseSheet(ElementBinding handler, const Utf8Text& id, bool& isChartsheet) {
    std::string sheet = findPart({{"worksheet", id}});
    // True as soon as no worksheet has the id, even if no chartsheet has it either, so it means
    // something only when the call succeeds.
    isChartsheet = sheet.empty();
    if (isChartsheet) sheet = findPart({{"chartsheet", id}});
    if (!parseItem(sheet, handler)) return false;
    for (std::string_view kind : {"drawing", "comments"}) {
        // The results are ignored here: a sheet counts as parsed even if one of its drawings or
        // comments does not.
        for (const std::string& part : findParts(sheet, kind)) parseItem(part, handler);
    }
    return true;
}

bool OpcPackage::parseSheetChart(ElementBinding handler, const Utf8Text& sheetId, const Utf8Text& chartId,
                                 bool isChartsheet) {
    bool isParsed = false;
    std::string sheet = findPart({{isChartsheet ? "chartsheet" : "worksheet", sheetId}});
    for (const std::string& drawing : findParts(sheet, "drawing")) {
        // The chart's id belongs to the relationships of a drawing, not to those of the sheet, so
        // each drawing is asked for it.
        std::string chart = findPart(drawing, {{"chart", chartId}});
        if (!chart.empty()) isParsed = parseItem(chart, handler);
    }
    return isParsed;
}

std::string OpcPackage::getExternalLinkPath(const Utf8Text& linkId) {
    std::string link = findPart({{"externalLink", linkId}});
    std::string name;
    if (link.empty()) return name;
    for (const OpcRelationship* found :
         relationshipsOf(link).getRelationshipsByType(OfficeRelationshipType("externalLinkPath"))) {
        name = DecodePercents(GetFileNameFromPath(OpcUri(found->target).resolvedPath()));
    }
    return name;
}

// Unlike findPart, this returns the target as it stands, external or not, without asking whether
// the package has it.
std::string OpcPackage::getHyperlinkTarget(std::string_view part, const Utf8Text& id) {
    const OpcRelationship* link = FindLink(relationshipsOf(part), {"hyperlink", id});
    return link ? link->target : std::string();
}

std::string OpcPackage::getMediaTarget(std::string_view part, const Utf8Text& id, bool isAudio) {
    const OpcRelationship* link = FindLink(relationshipsOf(part), {isAudio ? "audio" : "video", id});
    if (!link) return {};
    constexpr std::string_view kFile = "file:///";
    size_t file = link->target.find(kFile);
    return DecodePercents(file == std::string::npos ? link->target
                                                    : link->target.substr(file + kFile.size()));
}

}  // namespace kx
