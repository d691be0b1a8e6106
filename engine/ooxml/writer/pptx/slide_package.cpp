/*
 * Names new parts, adds pictures and charts to the package, and hands out relationship ids for a
 * single part. A request for a picture, link or chart gets its id at once, while the callback that
 * adds the target waits in PartRelations. flushMedia runs the callbacks just for the ids that the
 * finished XML names, so a shape written for comparison leaves no part behind. The callbacks go
 * back to SlidePackage, which keeps the reserved names and the known pictures for the whole
 * package.
 */
#include "engine/ooxml/writer/pptx/slide_package.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/package/pptx_source.h"
#include "engine/ooxml/writer/chart_frame.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/picture_part.h"
#include "engine/ooxml/writer/theme_writer.h"
#include "engine/ooxml/writer/xml_merge.h"
#include "engine/ppt/model/show_link.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/model/document.h"

namespace kx::pptx {

namespace {

std::string StemOf(std::string_view part) { return std::string(part.substr(0, part.rfind('.'))); }

std::string KeyOf(const ExportedPicture& picture) { return {picture.id.begin(), picture.id.end()}; }

}  // namespace

// Numbers are reserved without regard to the extension: with image1.png and image2.jpeg taken, the
// next picture is image3. The original's names are entered in the first call. A number that the
// writer turns out to use already stays reserved, and the loop goes on.
std::string SlidePackage::newPartName(const std::string& stem, std::string_view extension) {
    if (const OpcPackage* source = std::exchange(m_source, nullptr))
        for (const ZipItem& item : source->itemRecords()) m_takenStems.insert(PartKey(StemOf(item.name)));
    for (int number = 1;; ++number) {
        const std::string numbered = stem + std::to_string(number);
        if (m_takenStems.insert(PartKey(numbered)).second &&
            !writer.hasPart(numbered + std::string(extension)))
            return numbered + std::string(extension);
    }
}

void SlidePackage::writePart(const std::string& name, std::string_view kind, std::string_view xml) {
    const std::string text = WithNamespaces(xml);
    writer.openPart(name, OfficeContentType("presentationml." + std::string(kind) + "+xml"))
        .write(text.data(), text.size());
}

std::string SlidePackage::relate(const std::string& part, std::string_view kind, const std::string& target,
                                 std::string id) {
    return writer.relate(part, OfficeRelationshipType(kind), target, std::move(id));
}

std::string SlidePackage::addPicture(const ExportedPicture& picture) {
    // A reference into the map, so the name that is found or added below is remembered, and the
    // bytes are searched or stored once for each picture id.
    std::string& part = m_pictures[KeyOf(picture)];
    if (part.empty() && findPicture) part = findPicture(picture.bytes.span());
    if (part.empty()) part = AddPicturePart(writer, newPartName("ppt/media/image", ""), picture.bytes.span());
    return part;
}

std::string SlidePackage::addChart(const OpcChartSource& chart, const std::string& look,
                                   const std::string& slide) {
    const std::string source = chart.chartPart();
    std::string copy;
    // CopyPart asks here for the names of the copied parts. The one given to the chart itself is
    // also kept in `copy`, by which addPart recognizes the part that gets the look.
    const auto newName = [&](const std::string& original) {
        const std::string_view extension = getSuffix(original);
        if (original == source) return copy = newPartName("ppt/charts/chart", extension);
        return newPartName(extension == ".xlsx" ? "ppt/embeddings/Microsoft_Excel_____" : "ppt/charts/part",
                           extension);
    };
    const auto addPart = [&](const std::string& name, const std::string& contentType, CStream& bytes) {
        CStream& part = writer.openPart(name, contentType);
        const std::string painted = name == copy ? ChartPartWithLook(*chart.getPackage(), source, look) : "";
        if (painted.empty()) return part.copyFrom(bytes, bytes.getSize());
        part.write(painted.data(), painted.size());
    };
    const auto addLink = [&](const std::string& from, OpcRelationship link) {
        writer.linksOf(from).addRelationship(std::move(link));
    };
    PartCopies copies;
    try {
        CopyPart(*chart.getPackage(), source, copies, {newName, addPart, addLink});
    } catch (const DamagedData&) {
        NoteCaughtError("damaged chart");  // the copy has what can be read of it
    }
    dml::DmlTheme theme;
    if (m_source) {
        const std::string own = m_source->findPart(slide, {{"slideLayout"}, {"slideMaster"}, {"theme"}});
        m_source->parseItem(own.empty() ? m_source->findPart({{"slideMaster"}, {"theme"}}) : own, {&theme});
    }
    KeepThemeOfChart(writer, copy, chart.chart().surroundings, theme);
    return copy;
}

PartRelations::PartRelations(SlidePackage& package, const OpcRelationshipList& existing)
    : m_package(package) {
    for (const OpcRelationship& link : existing.all()) m_takenIds.insert(link.id);
}

// One key has one id within the part, and the callback of a later request with the same key is
// dropped. With rId1 and rId3 taken, new keys get rId2 and then rId4. The new ids need not enter
// m_takenIds, because m_lastNumber only grows.
std::string PartRelations::idOf(const std::string& key, Add add) {
    std::string& id = m_ids[key];
    if (!id.empty()) return id;
    do id = "rId" + std::to_string(++m_lastNumber);
    while (m_takenIds.contains(id));
    m_waiting.emplace_back(id, std::move(add));
    return id;
}

PartRelations::Link PartRelations::linkTo(std::u16string_view target) {
    const std::string address = Utf16ToUtf8(target);
    if (address.empty()) return {};
    const std::optional<ppt::ShowLink> inShow = ppt::ShowLink::parse(target);
    if (!inShow)
        return {idOf("link " + address, [this, address](const std::string& part, const std::string& id) {
            m_package.writer.relateExternal(part, OfficeRelationshipType("hyperlink"), address, id);
        })};
    if (inShow->jump != ppt::ShowLink::Jump::slide)
        return {"", "ppaction://hlinkshowjump?jump=" +
                        std::string(ppt::ShowLink::kNames[static_cast<size_t>(inShow->jump)])};
    // The link has the slide's key in the source, but the part is named by the page's present
    // number, so the link follows a slide that was moved.
    const auto slide = std::ranges::find_if(
        document().m_Pages, [&](const auto& page) { return page->m_Slide.sourceSlide == inShow->slide; });
    if (slide == document().m_Pages.end()) return {};
    const std::string part = PptxSourcePackage::SlidePartName((*slide)->m_nPageNumber);
    const auto add = [this, part](const std::string& from, const std::string& id) {
        m_package.relate(from, "slide", part, id);
    };
    return {idOf("slide " + part, add), "ppaction://hlinksldjump"};
}

std::string PartRelations::imageRelationship(const ExportedPicture& picture) {
    const auto add = [this, picture](const std::string& part, const std::string& id) {
        m_package.writer.relate(part, OfficeRelationshipType("image"), m_package.addPicture(picture), id);
    };
    // try_emplace leaves an existing entry alone, so a picture that is asked for again keeps its
    // number; the third different one gets 3.
    return m_pictureNumbers.try_emplace(idOf("image " + KeyOf(picture), add), m_pictureNumbers.size() + 1)
        .first->first;
}

std::string PartRelations::chartRelationship(const OpcChartSource& chart, const std::string& look) {
    // The look is in the key because it is painted into the copy: one chart with two looks needs
    // two parts. The address of the package tells apart charts whose parts have the same name in
    // different packages.
    const std::string key =
        std::to_string(reinterpret_cast<uintptr_t>(chart.getPackage())) + chart.chartPart() + look;
    // The chart is captured by reference, so it must live until flushMedia.
    return idOf(key, [this, &chart, look](const std::string& part, const std::string& id) {
        m_package.writer.relate(part, OfficeRelationshipType("chart"), m_package.addChart(chart, look, part),
                                id);
    });
}

// m_waiting is not cleared, so this is to be called once, with the final XML; a second call would
// add the same relationships again.
void PartRelations::flushMedia(const std::string& part, std::string_view xml) const {
    for (const auto& [id, add] : m_waiting)
        if (NamesRelationship(xml, id)) add(part, id);
}

}  // namespace kx::pptx
