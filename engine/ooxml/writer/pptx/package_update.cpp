/*
 * Saves an edited presentation on the basis of the package it was read from. The constructor finds
 * the source slide of each page, or 0 for a new one. writeParts then updates the properties,
 * copies relationships, settles the slide ids and links in m_list, and copies, rewrites or newly
 * writes each slide. The presentation part comes last and starts from its old text, because it
 * needs m_list and the notes master that a slide may have added.
 */
#include "engine/ooxml/writer/pptx/package_update.h"

#include <algorithm>
#include <numeric>

#include "engine/common/errors.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/text_match.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/pptx_reader/slide_store.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/picture_part.h"
#include "engine/ooxml/writer/pptx/presentation_parts.h"
#include "engine/ooxml/writer/pptx/slide_parts.h"
#include "engine/ooxml/writer/pptx/slide_rewriter.h"
#include "engine/ooxml/writer/xml_merge.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/xwp/model/document.h"

namespace kx::pptx {

namespace {

// The highest slide id that the format allows; the ids of masters and layouts lie above it.
constexpr uint32_t kLastSlideId = 0x7FFFFFFF;

// A slide that is missing in the original file is written as a new one.
std::vector<int> SourceSlidesOf(const CWpDocument& document, SlideStore& store) {
    const std::span<const SlidePartEntry> entries = store.getList(SlideStore::List::slides);
    std::vector<int> slides;
    for (const auto& page : document.m_Pages) {
        const int slide = page->m_Slide.sourceSlide;
        // Source slides count from 1. With 3 entries, 0 and 4 both give 0, and so does 2 if its
        // part is missing. The result has one item per page, at the page's number less 1.
        const bool isThere = slide >= 1 && slide <= std::ssize(entries) &&
                             !store.partOf(entries[static_cast<size_t>(slide - 1)]).empty();
        slides.push_back(isThere ? slide : 0);
    }
    return slides;
}

// [MS-PPTX] 2.3.1.25: sections list all slides in order. A slide that was not moved, or only within its
// section, stays there; any other is added to the section of the slide before it.
std::string WithSlidesInSections(XmlSource list, const std::vector<uint32_t>& ids) {
    const std::vector<XmlSource> sections = list.children("section");
    // Each id becomes a string of one character, so that MatchItems can compare the old order with
    // the new one as texts.
    std::vector<std::u32string> before, now;
    std::map<char32_t, size_t> sectionOf;
    for (size_t i = 0; i < sections.size(); ++i)
        for (const XmlSource& slide : sections[i].descendants("sldId"))
            sectionOf[before.emplace_back(1, static_cast<char32_t>(slide.number("id")))[0]] = i;
    // Without this there might be no section at all, and slides[section] below would be out of
    // range.
    if (before.empty()) return std::string(list.text);
    for (const uint32_t id : ids) now.emplace_back(1, id);
    const std::vector<MatchedItem> origins = MatchItems(before, now);

    const std::string_view name = list.qualifiedName();
    // For p14:sectionLst this gives "p14:", so the new elements use the prefix that the list
    // already has.
    const std::string prefix(name.substr(0, name.size() - list.name().size()));
    std::vector<std::string> slides(sections.size());
    for (size_t i = 0, section = 0; i < ids.size(); ++i) {
        // The nearest kept slide from here on sets the latest section allowed, since sections
        // follow the order of the slides. Say A has 256 and 257, B has 258 and 259, and 259 moves
        // to the front while the others are kept: the next kept slide is 256 in A, so 259 cannot
        // stay in B and goes to A.
        const auto next =
            std::find_if(origins.begin() + i, origins.end(), [](auto each) { return each.isKept; });
        // With no kept slide left, the limit lies past the last section and excludes none.
        const size_t latest = next != origins.end() ? sectionOf[before[next->index][0]] : sections.size();
        // The section never goes back. A new slide has no section of its own and joins the current
        // one, which is the first section at the start.
        if (const auto own = sectionOf.find(ids[i]); own != sectionOf.end() && own->second <= latest)
            section = std::max(section, own->second);
        slides[section] += '<' + prefix + "sldId id=\"" + std::to_string(ids[i]) + "\"/>";
    }
    // Hands out one collected list per section, in document order. Of a section's old content only
    // its extLst is kept.
    return list.withDescendants("section", [&, next = slides.begin()](XmlSource section) mutable {
        const std::string content = next != slides.end() ? *next++ : "";
        return section.withContent('<' + prefix + "sldIdLst>" + content + "</" + prefix + "sldIdLst>" +
                                   std::string(section.child("extLst").text));
    });
}

}  // namespace

// m_source is built from m_sourceSlides, so that member has to be declared before it.
PptxPackageUpdater::PptxPackageUpdater(CWpDocument& document, SlideStore& store, OpcWriter& output)
    : m_store(store),
      m_package(document, output, &store.package()),
      m_sourceSlides(SourceSlidesOf(document, store)),
      m_source(store.package(), m_sourceSlides, output.files()),
      m_presentation(store.package().mainPart()),
      m_notesMaster(store.package().findPart({{"notesMaster"}})) {
    // Lets a picture with the same bytes in the source package be used again. Its part is copied
    // at once, as the slide that used it may be gone. An empty name means that there is none.
    m_package.findPicture = [this](std::span<const uint8_t> bytes) {
        const std::string part = FindPicturePart(m_source.package(), bytes);
        if (!part.empty()) m_source.copyShared(part);
        return part;
    };
}

void PptxPackageUpdater::writeParts(const std::string& path) {
    OpcWriter& writer = m_package.writer;
    writer.addContentTypes(m_source.contentTypes());
    updateAppProperties();
    updateCoreProperties();
    m_source.copyPackageRelationships();
    m_source.copyPresentationRelationships(writer.linksOf(m_presentation));
    // Adds to the links that the line above has copied, and settles the slide ids before any slide
    // is written.
    listSlides();
    for (int number = 1; CPage* page = m_package.document.m_Pages.getPage(number); ++number) {
        writeSlide(*page, number);
        ProgressTick();
        YieldToNextTask();
    }
    writer.addContentTypes(m_source.contentTypes());
    // Has to wait for the slides, since writing one may create a notes master that this part must
    // list.
    writePresentation(path);
}

// What the file says of its slides is true for those that it had.
void PptxPackageUpdater::updateAppProperties() try {
    constexpr std::string_view kOfFormerSlides[] = {"Notes", "HiddenSlides", "HeadingPairs", "TitlesOfParts"};
    std::vector<int> former(m_store.getList(SlideStore::List::slides).size());
    std::iota(former.begin(), former.end(), 1);
    OpcPackage& package = m_store.package();
    const OpcRelationship* own =
        package.relationshipsOf().findFirstByType(OfficeRelationshipType("extended-properties"));
    // Nothing changes while the pages are the old slides in the old order, such as 1, 2, 3 of 3.
    // With 1, 3 the count becomes 2 and the properties named above are dropped.
    if (m_sourceSlides == former || !own || !package.hasItem(own->target)) return;
    const std::string text = ReadXmlPart(package, own->target);
    const XmlSource root = XmlSource::RootOf(text);
    const std::string updated = root.withChildren([&](XmlSource property) {
        if (property.name() == "Slides") return property.withContent(std::to_string(m_sourceSlides.size()));
        const bool isFormer = std::ranges::count(kOfFormerSlides, property.name()) > 0;
        return std::string(isFormer ? "" : property.text);
    });
    m_source.substitute(own->target, Replaced(text, root.text, updated));
} catch (const DamagedData&) {
    // Damaged properties do not stop the saving; the part just gets no new text.
    NoteCaughtError("properties of a presentation");
}

void PptxPackageUpdater::updateCoreProperties() {
    OpcPackage& package = m_store.package();
    const CoreProperties core = ReadDocumentProperties(package).core;
    for (const OpcRelationship& link : package.relationshipsOf().all()) {
        // Compares the end of the type, so that the namespace before it does not matter.
        if (core.empty() || !link.type.ends_with("/core-properties")) continue;
        CMemStream part;
        WriteCorePart(part, ChangedNow(core));
        part.seek(0);
        const HeapBlock bytes = part.readRest();
        m_source.substitute(link.target, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    }
}

void PptxPackageUpdater::listSlides() {
    const std::span<const SlidePartEntry> entries = m_store.getList(SlideStore::List::slides);
    OpcRelationshipList& links = m_package.writer.linksOf(m_presentation);
    uint32_t lastId = kFirstSlideId - 1;
    // Passes over ids near the limit to leave room for counting up: with n pages lastId is at most
    // kLastSlideId - n - 1, so n new ids still end below kLastSlideId.
    for (const SlidePartEntry& entry : entries)
        if (entry.id < kLastSlideId - m_sourceSlides.size()) lastId = std::max(lastId, entry.id);
    m_list.resize(m_sourceSlides.size());
    // Slides from the file go first, so that their links are in the list before those of new
    // slides are added. An empty link id marks a new slide.
    for (const bool isOld : {true, false})
        for (size_t i = 0; i < m_list.size(); ++i) {
            OpcRelationship link = m_source.presentationLink(static_cast<int>(i + 1));
            if (link.id.empty() == isOld) continue;
            // Relies on presentationLink giving an id only to a page with a source slide, as 0
            // would make the index invalid.
            const uint32_t own = isOld ? entries[static_cast<size_t>(m_sourceSlides[i] - 1)].id : 0;
            const uint32_t id = isOld && own <= kLastSlideId ? own : ++lastId;
            // Not the id of a deleted slide, to which a custom show may still refer.
            if (!isOld) link.id = "rIdSlide" + std::to_string(id);
            m_list[i] = {id, links.addRelationship(link).id};
        }
}

void PptxPackageUpdater::writeSlide(CPage& page, int number) {
    CWpDocument& document = m_package.document;
    const std::string name = PptxSourcePackage::SlidePartName(number), source = m_source.sourceSlide(number);
    if (!source.empty() && ppt::GetSlideFilter(document)->isAsInFile(page)) return m_source.copySlide(number);
    // Keeps the frames loaded until the slide is written.
    const NoYield noYield;
    std::optional<SlidePartRewriter> rewriter;
    try {
        if (!source.empty()) rewriter.emplace(m_package, m_store.package(), source, page);
    } catch (const DamagedData&) {
        NoteCaughtError("save");
        // An unchanged page can still be copied from the damaged part. A changed one goes on
        // without a rewriter and is written as a new slide.
        if (!page.m_bChanged) return m_source.copySlide(number);
    }
    if (rewriter)
        writeRewrittenSlide(*rewriter, page, number);
    else
        writeNewSlide(page, name);
}

void PptxPackageUpdater::writeRewrittenSlide(SlidePartRewriter& rewriter, const CPage& page, int number) {
    // Comes before the slide is copied, so that its other parts are taken with their new content
    // even if the slide itself stays as it was.
    for (auto& [part, content] : rewriter.otherParts) m_source.substitute(part, std::move(content));
    if (!rewriter.hasOtherSlide() && !rewriter.needsNewNotes) return m_source.copySlide(number);
    const std::string name = PptxSourcePackage::SlidePartName(number);
    // Replaces the whole list of links, so whatever adds links to the slide, such as new notes,
    // has to come later.
    m_package.writer.linksOf(name) = m_source.copySlideRelationships(number, true, rewriter.unusedLinks());
    m_package.writePart(name, "slide", rewriter.slide());
    rewriter.flushMedia(name);
    if (rewriter.needsNewNotes) writeNewNotesSlide(page, name);
}

void PptxPackageUpdater::writeNewSlide(const CPage& page, const std::string& name) {
    m_package.relate(name, "slideLayout", LayoutTargetOfPage(page), kLayoutLinkId);
    writeSlidePart(m_package, page, name, SlideShapeWriter::Layout::ofSource);
    if (page.getPlaceholderFrame()) writeNewNotesSlide(page, name);
}

void PptxPackageUpdater::writeNewNotesSlide(const CPage& page, const std::string& slide) {
    // Created for the first slide that needs it and then remembered, so that later notes share it.
    // writePresentation adds the list entry kept here.
    if (m_notesMaster.empty()) {
        m_notesMaster = m_package.newPartName("ppt/notesMasters/notesMaster");
        m_newNotesMasterList =
            PresentationPartWriter(m_package, m_presentation).writeNotesMaster(m_notesMaster);
    }
    writeNotesPart(m_package, *page.getPlaceholderFrame(), slide, m_notesMaster);
}

// The layout that the editor shows behind the slide.
std::string PptxPackageUpdater::LayoutTargetOfPage(const CPage& page) {
    const std::string& own = page.m_Slide.layoutName;
    for (int32_t key = 0; key < m_store.templateCount(); ++key)
        if (const SlideTemplate& each = m_store.templateAt(key); each.master && each.partName == own)
            return own;
    // A page whose layout is not in the file falls back to the first layout of the first master.
    // The exception below is thrown outside the try of writeSlide, so it ends the saving.
    const std::string first = m_store.package().slideLayoutOfMaster(0, 0);
    if (first.empty()) throw DamagedData("a presentation without layouts");
    return first;
}

std::string PptxPackageUpdater::withSlideList(std::string root) const {
    std::string list;
    std::vector<uint32_t> ids;
    for (const auto& [id, link] : m_list) {
        list += IdListEntry("p:sldId", id, link);
        ids.push_back(id);
    }
    root = WithChild({root}, "sldIdLst", "<p:sldIdLst>" + list + "</p:sldIdLst>");
    // Custom shows refer to slides by link id; entries for slides that are gone would point
    // nowhere and are removed.
    root = XmlSource{root}.withDescendants("sld", [&](XmlSource shown) {
        const bool isThere =
            std::ranges::count(m_list, shown.attribute("r:id").value_or(""), &ListedSlide::link) > 0;
        return std::string(isThere ? shown.text : "");
    });
    return XmlSource{root}.withDescendants(
        "sectionLst", [&](XmlSource sections) { return WithSlidesInSections(sections, ids); });
}

void PptxPackageUpdater::writePresentation(const std::string& path) {
    const std::string source = ReadXmlPart(m_store.package(), m_presentation);
    const XmlSource own = XmlSource::RootOf(source);
    std::string root(own.text);
    // Compares links in order, so adding, deleting or moving a slide rebuilds the list, while
    // edits within slides leave it alone.
    if (!std::ranges::equal(m_list, m_store.getList(SlideStore::List::slides), {}, &ListedSlide::link,
                            &SlidePartEntry::relationshipId))
        root = withSlideList(root);
    if (!m_newNotesMasterList.empty()) root = WithChild({root}, "notesMasterIdLst", m_newNotesMasterList);
    if (const VxPoint size = ppt::SlideSizeOf(m_package.document); size != m_package.document.m_szSlide)
        root = WithChild({root}, "sldSz", SlideSizeText(size));
    // If nothing was replaced, the part keeps its source text exactly. The content type still
    // follows the path, which may name another kind of file.
    const std::string text = root == own.text ? source : WithNamespaces(Replaced(source, own.text, root));
    const std::string type = OfficeContentType("presentationml." + std::string(MainPartKind(path)) + "+xml");
    m_package.writer.openPart(m_presentation, type).write(text.data(), text.size());
}

}  // namespace kx::pptx
