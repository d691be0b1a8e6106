#include "engine/ooxml/writer/pptx/save.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/progress.h"
#include "engine/common/task.h"
#include "engine/common/xml_writer.h"
#include "engine/ooxml/package/pptx_source.h"
#include "engine/ooxml/pptx_reader/loader.h"
#include "engine/ooxml/pptx_reader/slide_store.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/pptx/new_parts.h"
#include "engine/ooxml/writer/pptx/slide_rewriter.h"
#include "engine/ooxml/writer/pptx/xml_source.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/xwp/model/document.h"

namespace kx::pptx {

namespace {

constexpr uint32_t kFirstSlideId = 256, kLastSlideId = 0x7FFFFFFF;

std::string SlideListEntry(uint32_t id, const std::string& relationId) {
    return "<p:sldId id=\"" + std::to_string(id) + "\" r:id=\"" + relationId + "\"/>";
}

// The notes pages that are new, and their master if that is.
struct NewNotes {
    std::string presentation;
    std::string master = {};
    std::string masterList = {};
    int count = 0;

    void add(SlidePackage& package, const CPage& page, const std::string& slide) {
        if (!page.getPlaceholderFrame()) return;
        if (master.empty()) {
            master = "ppt/notesMasters/" + package.freshPrefix + "notesMaster1.xml";
            masterList = WriteNotesMaster(package, master, presentation);
        }
        const std::string name =
            "ppt/notesSlides/" + package.freshPrefix + "notesSlide" + std::to_string(++count) + ".xml";
        package.writer.relate(slide, OfficeRelationshipType("notesSlide"), name);
        package.writer.relate(name, OfficeRelationshipType("notesMaster"), master);
        package.writer.relate(name, OfficeRelationshipType("slide"), slide);
        WriteNotesSlide(package, page.getPlaceholderFrame(), name);
    }
};

void WriteNewPackage(CWpDocument& document, OpcWriter& writer) {
    LoadAllSlides(document);
    SlidePackage package{document, writer, ""};
    NewNotes notes{"ppt/presentation.xml"};
    writer.relate("", OfficeRelationshipType("officeDocument"), notes.presentation);
    std::map<const CPage*, uint32_t> masters;
    std::string masterList, slideList;
    int number = 0;
    for (const auto& page : document.m_Pages) {
        const auto [master, isNew] = masters.emplace(page->getMasterPage(&document), masters.size() + 1);
        if (isNew) masterList += WriteMaster(package, master->first, master->second, notes.presentation);
        const std::string name = PptxSourcePackage::SlidePartName(++number);
        WriteNewSlide(package, *page, name, LayoutOfMaster(master->second));
        notes.add(package, *page, name);
        slideList += SlideListEntry(kFirstSlideId + static_cast<uint32_t>(number) - 1,
                                    writer.relate(notes.presentation, OfficeRelationshipType("slide"), name));
        ProgressTick();
    }
    auto side = [](int32_t twips) {
        return std::to_string(drawingml::ToEmu(std::clamp(twips, 1440, 80640)));
    };
    const SlideSource* source = GetSlideSource(document);
    WritePart(package, notes.presentation, "presentation.main",
              WithNamespaces("<p:presentation firstSlideNum=\"" +
                             std::to_string(source ? source->firstSlideNumber : 1) + "\"><p:sldMasterIdLst>" +
                             masterList + "</p:sldMasterIdLst>" + notes.masterList + "<p:sldIdLst>" +
                             slideList + "</p:sldIdLst><p:sldSz cx=\"" + side(document.m_szSlide.x) +
                             "\" cy=\"" + side(document.m_szSlide.y) +
                             "\"/><p:notesSz cx=\"6858000\" cy=\"9144000\"/></p:presentation>"));
    WriteCoreProperties(writer);
    WriteAppProperties(writer, [&](XmlElementNode& root) {
        root.addChildElement("Slides").addText(std::to_string(number));
    });
}

std::string TextOfPart(OpcPackage& package, const std::string& name) {
    const HeapBlock bytes = package.openItem(name)->readRest();
    return {bytes.span().begin(), bytes.span().end()};
}

std::string FreshPrefix(const OpcPackage& source) {
    for (int number = 1;; ++number) {
        std::string prefix = "new" + std::to_string(number) + '_';
        if (std::ranges::none_of(source.items(), [&](const ZipItem& item) {
                return item.name.find(prefix) != item.name.npos;
            }))
            return prefix;
    }
}

// A slide that is missing in the source is written as a new one.
std::vector<int> SourceSlidesOf(const CWpDocument& document, SlideStore& store) {
    const std::span<const SlideEntry> entries = store.getList(SlideStore::List::slides);
    std::vector<int> slides;
    for (const auto& page : document.m_Pages) {
        const int slide = page->m_Slide.sourceSlide;
        const bool isThere = slide >= 1 && slide <= std::ssize(entries) &&
                             !store.partOf(entries[static_cast<size_t>(slide - 1)]).empty();
        slides.push_back(isThere ? slide : 0);
    }
    return slides;
}

class PackageUpdate {
public:
    PackageUpdate(CWpDocument& document, SlideStore& store, OpcWriter& writer)
        : m_store(store),
          m_package{document, writer, FreshPrefix(store.package())},
          m_slides(SourceSlidesOf(document, store)),
          m_source(store.package(), m_slides, writer.files()),
          m_notes{store.package().mainPart(), store.package().findPart({{"notesMaster"}})} {}

    void write() {
        OpcWriter& writer = m_package.writer;
        writer.addContentTypes(m_source.contentTypes());
        m_source.copyPackageRelationships();
        m_source.copyPresentationRelationships(writer.linksOf(m_notes.presentation));
        const std::string slideList = listSlides();
        int number = 0;
        for (const auto& page : m_package.document.m_Pages) writeSlide(*page, ++number);
        writePresentation(slideList);
        writer.addContentTypes(m_source.contentTypes());
    }

private:
    // Slides of the source keep their ids and links, by which sections and shows name them.
    std::string listSlides() {
        const std::span<const SlideEntry> entries = m_store.getList(SlideStore::List::slides);
        OpcRelationshipList& links = m_package.writer.linksOf(m_notes.presentation);
        uint32_t lastId = kFirstSlideId - 1;
        for (const SlideEntry& entry : entries)
            if (entry.id < kLastSlideId - m_slides.size()) lastId = std::max(lastId, entry.id);
        std::vector<std::string> list(m_slides.size());
        for (const bool isOld : {true, false})
            for (size_t i = 0; i < m_slides.size(); ++i) {
                const OpcRelationship link = m_source.presentationLink(static_cast<int>(i + 1));
                if (link.id.empty() == isOld) continue;
                const uint32_t id = isOld ? entries[static_cast<size_t>(m_slides[i] - 1)].id : 0;
                list[i] = SlideListEntry(isOld && id <= kLastSlideId ? id : ++lastId,
                                         links.addRelationship(link).id);
                if (isOld) m_keptLinks.insert(link.id);
                m_hasOtherList |= m_slides[i] != static_cast<int>(i + 1);
            }
        m_hasOtherList |= m_slides.size() != entries.size();
        std::string text;
        for (const std::string& entry : list) text += entry;
        return WithNamespaces("<p:sldIdLst>" + text + "</p:sldIdLst>");
    }

    std::string layoutOf(const CPage& page) {
        const std::string& own = page.m_Slide.layoutName;
        for (int32_t key = 0; key < m_store.templateCount(); ++key)
            if (const SlideTemplate& each = m_store.templateAt(key); each.master && each.partName == own)
                return own;
        const std::string first = m_store.package().slideLayoutOfMaster(0, 0);
        if (first.empty()) throw DamagedData("a presentation without layouts");
        return first;
    }

    void writeSlide(CPage& page, int number) {
        CWpDocument& document = m_package.document;
        const std::string name = PptxSourcePackage::SlidePartName(number);
        const bool isInSource = m_slides[static_cast<size_t>(number - 1)] != 0;
        if (isInSource && (page.m_Slide.isUnread || ppt::GetSlideFilter(document)->isAsInFile(page)))
            return m_source.copySlide(number);
        std::optional<SlideRewriter> rewriter;
        try {
            if (isInSource) rewriter.emplace(m_package, page);
        } catch (const DamagedData&) {
            NoteCaughtError("save");
            if (FramesToWrite(document, page).empty() && !page.getPlaceholderFrame())
                return m_source.copySlide(number);
        }
        if (rewriter) return rewriteSlide(*rewriter, page, number);
        WriteNewSlide(m_package, page, name, layoutOf(page));
        m_notes.add(m_package, page, name);
    }

    void rewriteSlide(SlideRewriter& rewriter, CPage& page, int number) {
        const bool hasOtherShapes = rewriter.hasOtherShapes(), hasOtherNotes = rewriter.hasOtherNotes();
        if (!hasOtherShapes && !hasOtherNotes) return m_source.copySlide(number);
        const std::string name = PptxSourcePackage::SlidePartName(number);
        OpcRelationshipList& links = m_package.writer.linksOf(name) =
            m_source.copySlideRelationships(number, !hasOtherNotes);
        const std::string source = TextOfPart(m_store.package(), m_source.sourceSlide(number));
        WritePart(m_package, name, "slide", hasOtherShapes ? rewriter.rewrite(source, name) : source);
        if (!hasOtherNotes) return;
        const OpcRelationship* notes = links.findFirstByType(OfficeRelationshipType("notesSlide"));
        if (!notes) return m_notes.add(m_package, page, name);
        m_package.writer.linksOf(notes->target) = m_source.copyNotesRelationships(number);
        WriteNotesSlide(m_package, page.getPlaceholderFrame(), notes->target);
    }

    std::string withoutDeletedSlides(XmlSource shows) const {
        std::string content;
        for (const XmlSource& show : shows.children()) {
            const XmlSource list = show.child("sldLst");
            std::string kept;
            for (const XmlSource& slide : list.children())
                if (m_keptLinks.contains(std::string(slide.attribute("r:id").value_or(""))))
                    kept += slide.text;
            content += list.text.empty() ? std::string(show.text)
                                         : Replaced(show.text, list.text, list.withContent(kept));
        }
        return shows.withContent(content);
    }

    // Sections must list all slides in their order.
    static std::string WithoutSections(XmlSource extensions) {
        std::string content;
        for (const XmlSource& extension : extensions.children())
            if (extension.child("sectionLst").text.empty()) content += extension.text;
        return extensions.withContent(content);
    }

    void writePresentation(std::string slideList) {
        std::string text = TextOfPart(m_store.package(), m_notes.presentation);
        if (m_hasOtherList || !m_notes.masterList.empty()) {
            const XmlSource root = XmlSource::RootOf(text);
            std::string content;
            for (const XmlSource& child : root.children()) {
                const std::string_view name = child.name();
                if (name != "sldMasterIdLst") content += std::exchange(m_notes.masterList, {});
                if (!name.ends_with("MasterIdLst")) content += std::exchange(slideList, {});
                if (name == "custShowLst")
                    content += withoutDeletedSlides(child);
                else if (name == "extLst" && m_hasOtherList)
                    content += WithoutSections(child);
                else if (name != "sldIdLst")
                    content += child.text;
            }
            text = Replaced(text, root.text, root.withContent(content + m_notes.masterList + slideList));
        }
        const std::string type = m_store.package().contentTypes().getContentType(m_notes.presentation);
        m_package.writer.openPart(m_notes.presentation, type).write(text.data(), text.size());
    }

    SlideStore& m_store;
    SlidePackage m_package;
    std::vector<int> m_slides;  // of the source, for each page
    PptxSourcePackage m_source;
    NewNotes m_notes;
    std::set<std::string> m_keptLinks;
    bool m_hasOtherList = false;
};

}  // namespace

void PptxFileSave(CWpDocument& document, const std::string& path) {
    if (!document.m_bSlides) throw EngineError(kErrorUnknownFileKind, "only a presentation is saved as one");
    // Nothing may edit the slides between the first and the last.
    const NoYield noYield;
    const ppt::SlideFilter* filter = ppt::GetSlideFilter(document);
    OpcWriter writer;
    if (auto* loader = filter ? dynamic_cast<PptxLoader*>(&filter->loader()) : nullptr)
        PackageUpdate(document, loader->store(), writer).write();
    else
        WriteNewPackage(document, writer);
    writer.commit(path);
}

}  // namespace kx::pptx
