/*
 * Carries the slides of a presentation over into a new package, where pages can be reordered,
 * repeated, left out or replaced. The constructors read the slide order and reserve the names that
 * the pages and the caller's parts will have. The copy functions put parts into a queue, which
 * copyPlanned empties, writing each part and queueing what its relationships lead to. m_taken
 * holds the names given out, and m_ownNames the new names of parts that a page needs for itself.
 * Copying adds content types, so writeContentTypes belongs at the end.
 */
#include "engine/ooxml/package/pptx_source.h"

#include <algorithm>

#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/office/crypto/package_decryptor.h"
#include "engine/ooxml/package/link_target.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/package/part_text.h"

namespace kx {

namespace {

// Parts that several slides can share. Of all other parts, each slide needs its own copy.
constexpr std::string_view kShared[] = {"slideLayout", "slideMaster", "notesMaster", "theme",
                                        "image",       "audio",       "video",       "media"};

// Found by their type, for not all of them are linked from the presentation.
constexpr std::string_view kCustomTypes[] = {
    "application/vnd.openxmlformats-officedocument.custom-properties+xml",
    "application/vnd.openxmlformats-officedocument.customXmlProperties+xml",
    "application/vnd.openxmlformats-officedocument.drawingml.diagramStyle+xml",
    "application/vnd.openxmlformats-officedocument.drawingml.diagramLayout+xml",
    "application/vnd.openxmlformats-officedocument.drawingml.diagramData+xml",
    "application/vnd.openxmlformats-officedocument.drawingml.diagramColors+xml",
    "application/vnd.openxmlformats-officedocument.themeOverride+xml",
};

constexpr std::string_view kSlideType =
    "application/vnd.openxmlformats-officedocument.presentationml.slide+xml";

// The last piece of the type's address, "slide" for one that ends in "/relationships/slide".
std::string_view KindOf(const OpcRelationship& link) {
    return std::string_view(link.type).substr(link.type.rfind('/') + 1);
}

// Reads the order of the slides: the ids of their relationships.
class SlideListReader : public ElementHandler {
public:
    std::vector<std::string> ids;

    void startElement(ElementEvent& event) override {
        std::string_view name = XmlLocalName(event.name);
        // Only the way down to the list is entered. An sldId is skipped too, but its attributes
        // are at hand in this very event.
        event.skip = name != "presentation" && name != "sldIdLst";
        if (name != "sldId") return;
        for (XmlAttribute attribute : event.attributes) {
            // An sldId has two ids: a plain "id", which is its number, and one with a prefix, as
            // in "r:id", which names the relationship. Only the second is wanted.
            if (attribute.name != "id" && XmlLocalName(attribute.name) == "id")
                ids.emplace_back(attribute.value);
        }
    }
};

}  // namespace

// This one owns the opened package, while the other constructor borrows the caller's, which must
// outlive this object. The pages must be set before readSource, which reserves a name for each.
PptxSourcePackage::PptxSourcePackage(const Utf8Text& path, std::vector<int> slideOfPage,
                                     PackageWriter& output)
    : m_opened(OpenOfficePackage(path)),
      m_package(m_opened.get()),
      m_output(output),
      m_slideOfPage(std::move(slideOfPage)) {
    readSource();
}

PptxSourcePackage::PptxSourcePackage(OpcPackage& package, std::vector<int> slideOfPage, PackageWriter& output)
    : m_package(&package), m_output(output), m_slideOfPage(std::move(slideOfPage)) {
    readSource();
}

void PptxSourcePackage::readSource() {
    SlideListReader slides;
    m_package->parseMainDocumentPart({&slides});
    m_slideIds = std::move(slides.ids);
    // A slide that cannot be found still gets an empty entry, so that the same index serves
    // m_slideIds and m_slides.
    for (const std::string& id : m_slideIds) m_slides.push_back(m_package->findPart({{"slide", id}}));
    const OpcRelationshipList& links = m_package->relationshipsOf(m_package->mainPart());
    const OpcRelationship* slide = links.findFirstByType(OfficeRelationshipType("slide"));
    // New links to slides take the type that the source uses, so that they match its other
    // relationships.
    m_slideLinkType = slide ? slide->type : OfficeRelationshipType("slide");
    // The defaults by extension are taken over at once. Entries for single parts follow through
    // copyType when the part is copied.
    for (const ContentTypeDefault& entry : m_package->contentTypes().defaults()) {
        m_contentTypes.addDefault(entry.extension, entry.contentType);
    }
    // The caller writes these.
    std::string main = m_package->mainPart();
    copyType(main, main);
    for (const std::string& name : {main, getRelationshipPartUri(main), std::string("[Content_Types].xml")})
        take(name);
    for (int page = 1; page <= static_cast<int>(m_slideOfPage.size()); ++page) {
        // Reserved before any copying, so that newPartName cannot give the name of a later page to
        // another part.
        take(SlidePartName(page));
        m_contentTypes.addOverride(SlidePartName(page), kSlideType);
    }
}

std::string PptxSourcePackage::SlidePartName(int page) {
    return "ppt/slides/slide" + std::to_string(page) + ".xml";
}

// Pages and slides count from 1, and `at` throws for a page outside the list. With the slides {3,
// 0, 3}, pages 1 and 3 show the third slide, and page 2 has no source and gives an empty name, as
// does a number beyond the last slide.
std::string PptxSourcePackage::sourceSlide(int page) const {
    auto slide = static_cast<size_t>(m_slideOfPage.at(static_cast<size_t>(page) - 1));
    return slide == 0 || slide > m_slides.size() ? std::string() : m_slides[slide - 1];
}

// False when there is such a part already.
bool PptxSourcePackage::take(const std::string& name) { return m_taken.insert(PartKey(name)).second; }

std::string PptxSourcePackage::newPartName(std::string_view like) {
    std::string_view suffix = getSuffix(like), stem = like.substr(0, like.size() - suffix.size());
    while (!stem.empty() && stem.back() >= '0' && stem.back() <= '9') stem.remove_suffix(1);
    // "ppt/charts/chart12.xml" is tried as chart1.xml, chart2.xml and so on.
    for (int number = 1;; ++number) {
        std::string name = std::string(stem).append(std::to_string(number)).append(suffix);
        // `take` comes last because it reserves the name. It also rules out names that are planned
        // but not yet written.
        if (!m_package->hasItem(name) && !m_output.hasPart(name) && take(name)) return name;
    }
}

// True if an earlier page shows the same slide: with {3, 0, 3} for page 3, but not for page 1.
// Page 0 stands for parts that belong to no page.
bool PptxSourcePackage::isSecondCopy(int page) const {
    if (page == 0) return false;
    auto own = m_slideOfPage.begin() + (page - 1);
    return std::find(m_slideOfPage.begin(), own, *own) != own;
}

// The new target of a link to a slide. If the slide was deleted, the link refers to its own page.
std::string PptxSourcePackage::slideFor(const std::string& slide, int page) const {
    // The own page is asked first, so that a link from a repeated slide to itself stays on its
    // copy and does not lead to the first one.
    if (page != 0 && IsSamePart(sourceSlide(page), slide)) return SlidePartName(page);
    for (int other = 1; other <= static_cast<int>(m_slideOfPage.size()); ++other) {
        if (IsSamePart(sourceSlide(other), slide)) return SlidePartName(other);
    }
    return SlidePartName(std::max(page, 1));
}

// Whether the slide of another page has this part, too.
bool PptxSourcePackage::isOfOtherSlide(const std::string& part, int page) const {
    const std::string own = sourceSlide(page);
    for (int other = 1; other <= static_cast<int>(m_slideOfPage.size()); ++other) {
        const std::string slide = sourceSlide(other);
        // Pages with the same slide do not count as others; isSecondCopy covers them.
        if (slide.empty() || IsSamePart(slide, own)) continue;
        for (const OpcRelationship& link : m_package->relationshipsOf(slide).all())
            if (LeadsToPart(link) && IsSamePart(link.target, part)) return true;
    }
    return false;
}

// The name of a part that belongs to the page alone.
std::string PptxSourcePackage::ownNameFor(const std::string& part, int page) {
    if (const auto own = m_ownNames.find({page, part}); own != m_ownNames.end()) return own->second;
    // A part with new content may keep its name if no other slide uses it. Otherwise this page
    // gets a copy under a new name, and the other slide can keep the former content.
    const bool isChanged = page != 0 && m_substitutes.contains(PartKey(part));
    if (!isSecondCopy(page) && !(isChanged && isOfOtherSlide(part, page))) return part;
    return m_ownNames[{page, part}] = newPartName(part);
}

// The links that the copy has, with everything planned that they lead to.
OpcRelationshipList PptxSourcePackage::linksOf(const Copy& copy, bool withNotes,
                                               const std::set<std::string>& unused) {
    // Links to slides lead to the new pages, shared parts keep their names, and other parts get
    // the name that fits the page. A link that leads to no part, or to one that the package lacks,
    // is passed on unchanged.
    OpcRelationshipList links(copy.name);
    for (OpcRelationship link : m_package->relationshipsOf(copy.source).all()) {
        if (unused.contains(link.id)) continue;
        std::string target = link.target;
        auto isTarget = [&](const std::string& slide) { return IsSamePart(slide, target); };
        if (LeadsToPart(link) && std::any_of(m_slides.begin(), m_slides.end(), isTarget)) {
            link.target = slideFor(target, copy.page);
        } else if (LeadsToPart(link) &&
                   std::find(std::begin(kShared), std::end(kShared), KindOf(link)) != std::end(kShared)) {
            planShared(target);
        } else if (LeadsToPart(link) && m_package->hasItem(target)) {
            // Must be asked before ownNameFor, which enters the name.
            bool isKnown = m_ownNames.contains({copy.page, target});
            link.target = ownNameFor(target, copy.page);
            // A part that keeps its name is new if the name was still free. For a renamed one
            // newPartName has already taken the name, so `take` would fail, and the former entry
            // decides.
            bool isNew = link.target == target ? take(target) : !isKnown;
            if (isNew) copyType(target, link.target);
            // Without notes the link and the content type are still made, but the notes page is
            // not queued, which leaves its content to the caller.
            if (isNew && (withNotes || KindOf(link) != "notesSlide")) {
                m_planned.push_back({target, link.target, copy.page});
            }
        }
        links.addRelationship(std::move(link));
    }
    return links;
}

std::set<std::string> PptxSourcePackage::linksOfFormerContent(const std::string& part) const {
    std::set<std::string> ids;
    const auto other = m_substitutes.find(PartKey(part));
    if (other == m_substitutes.end() || !m_package->hasItem(getRelationshipPartUri(part))) return ids;
    const std::string former = ReadXmlPart(*m_package, part);
    // A link counts as unused if the former text names it and the new one does not. One that
    // neither names is kept, since a part can depend on a relationship by its type alone, as a
    // slide does on its layout.
    for (const OpcRelationship& link : m_package->relationshipsOf(part).all())
        if (NamesRelationship(former, link.id) && !NamesRelationship(other->second, link.id))
            ids.insert(link.id);
    return ids;
}

void PptxSourcePackage::planShared(const std::string& part) {
    // The name is taken only if the part exists. A part taken earlier is not queued again, however
    // many slides use it.
    if (!m_package->hasItem(part) || !take(part)) return;
    copyType(part, part);
    m_planned.push_back({part, part});
}

void PptxSourcePackage::copyPlanned() {
    while (!m_planned.empty()) {
        // Taken out of the queue before linksOf runs, which adds to the same queue.
        Copy copy = std::move(m_planned.front());
        m_planned.pop_front();
        // Has to come before copyItem, which removes the new content from m_substitutes.
        const std::set<std::string> unused = linksOfFormerContent(copy.source);
        copyItem(copy.source, copy.name);
        if (m_package->hasItem(getRelationshipPartUri(copy.source)))
            writeRelationships(copy.source, copy.name, linksOf(copy, true, unused));
    }
}

// Writes the relationships exactly as they are in the source when they say the same.
void PptxSourcePackage::writeRelationships(const std::string& source, const std::string& name,
                                           const OpcRelationshipList& links) {
    const std::string part = getRelationshipPartUri(name);
    copyType(getRelationshipPartUri(source), part);
    // Only a part that keeps its name can reuse the source's relationships, for the name of their
    // own part follows from it.
    if (name == source && links == m_package->relationshipsOf(source))
        copyItem(part, part);
    else
        links.write(m_output.openPart(part));
}

void PptxSourcePackage::copyType(const std::string& source, const std::string& name) {
    const ContentTypeOverride* type = m_package->contentTypes().findOverride(source);
    // A part without an entry of its own gets its type from the defaults by extension, which the
    // output has already.
    if (type) m_contentTypes.addOverride(name, type->contentType);
}

// Must be called before the part is copied, as the content is looked up at that moment. The key
// makes any spelling of the name fit.
void PptxSourcePackage::substitute(const std::string& part, std::string content) {
    m_substitutes[PartKey(part)] = std::move(content);
}

void PptxSourcePackage::copyItem(const std::string& source, const std::string& name) {
    // Taken out and so used once: a later copy of the same source part gets the content of the
    // package again.
    if (const auto other = m_substitutes.extract(PartKey(source))) {
        m_output.openPart(name).write(other.mapped().data(), other.mapped().size());
        return;
    }
    std::unique_ptr<CStream> data = OpenForCopy(*m_package, source);
    m_output.openPart(name).copyFrom(*data, data->getSize());
    ProgressTick();
    YieldToNextTask();
}

void PptxSourcePackage::copyPackageRelationships() {
    OpcRelationshipList links;
    for (const OpcRelationship& link : m_package->relationshipsOf().all()) {
        // A signature would be reported as broken, and a picture of the first slide may show what was
        // deleted.
        if (link.type.ends_with("/digital-signature/origin") || KindOf(link) == "thumbnail") continue;
        if (LeadsToPart(link)) planShared(link.target);
        links.addRelationship(link);
    }
    copyPlanned();
    writeRelationships("", "", links);
}

void PptxSourcePackage::copyPresentationRelationships(OpcRelationshipList& output) {
    for (const OpcRelationship& link : m_package->relationshipsOf(m_package->mainPart()).all()) {
        // The source's slides are left out here, as their number and order can differ;
        // presentationLink makes the link for each new page.
        if (KindOf(link) == "slide" || KindOf(link) == "notesSlide") continue;
        if (LeadsToPart(link)) planShared(link.target);
        output.addRelationship(link);
    }
    copyPlanned();
}

void PptxSourcePackage::writePresentationRelationships(const OpcRelationshipList& links) {
    const std::string main = m_package->mainPart();
    writeRelationships(main, main, links);
}

void PptxSourcePackage::writeContentTypes() {
    const std::string part = "[Content_Types].xml";
    // Without any change in the types, the source's own list is copied instead of written anew.
    if (m_contentTypes == m_package->contentTypes())
        copyItem(part, part);
    else
        m_contentTypes.write(m_output.openPart(part));
}

OpcRelationship PptxSourcePackage::presentationLink(int page) const {
    OpcRelationship link{{}, m_slideLinkType, SlidePartName(page)};
    auto slide = static_cast<size_t>(m_slideOfPage.at(static_cast<size_t>(page) - 1));
    // Ids must be unique among the relationships of a part, so only the first page of a slide
    // keeps the source's id. With the slides {2, 2}, page 1 gets the id of slide 2, and page 2 an
    // empty one, as does a page without a source.
    if (slide != 0 && slide <= m_slideIds.size() && !isSecondCopy(page)) link.id = m_slideIds[slide - 1];
    return link;
}

void PptxSourcePackage::copyCustomParts() {
    for (const ContentTypeOverride& entry : m_package->contentTypes().overrides()) {
        bool isCustom = std::find(std::begin(kCustomTypes), std::end(kCustomTypes), entry.contentType) !=
                        std::end(kCustomTypes);
        if (isCustom) planShared(entry.partUri);
    }
    copyPlanned();
}

// Takes a slide over with its relationships and all that they lead to, notes included. Its name
// was reserved in readSource, so it goes straight into the queue.
void PptxSourcePackage::copySlide(int page) {
    m_planned.push_back({sourceSlide(page), SlidePartName(page), page});
    copyPlanned();
}

// For a slide whose content the caller writes: the parts it leads to are copied, but its own
// relationships are returned and not written, so that the caller can add to them. Links with an id
// in `unused` are left out, and so is what only they lead to.
OpcRelationshipList PptxSourcePackage::copySlideRelationships(int page, bool withNotes,
                                                              const std::set<std::string>& unused) {
    OpcRelationshipList links = linksOf({sourceSlide(page), SlidePartName(page), page}, withNotes, unused);
    copyPlanned();
    return links;
}

void PptxSourcePackage::copyShared(const std::string& part) {
    planShared(part);
    copyPlanned();
}

OpcRelationshipList PptxSourcePackage::copyNotesRelationships(int page) {
    std::string notes = m_package->findPart(sourceSlide(page), {{"notesSlide"}});
    // For a repeated slide, ownNameFor returns the name that the link from the slide received.
    // copySlideRelationships must therefore run first; otherwise the name would be known when it
    // gets there, and the notes page would have no content type entry.
    OpcRelationshipList links = linksOf({notes, ownNameFor(notes, page), page});
    copyPlanned();
    return links;
}

}  // namespace kx
