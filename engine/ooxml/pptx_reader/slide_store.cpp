/*
 * Opens a presentation and gives access to its slide lists, shared styles, masters and layouts.
 * The constructor parses the main part through startElement and then hands out keys, which are
 * positions in m_templates; the content of a master or layout is read when templateAt first needs
 * it. Another task may run during a read, so each cache is checked again afterwards and keeps the
 * result that came first, because others may hold pointers to it.
 */
#include "engine/ooxml/pptx_reader/slide_store.h"

#include <charconv>

#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/part_name.h"

namespace kx::pptx {

namespace {

// ST_SlideSizeCoordinate, in twips.
constexpr int32_t kSmallestSlide = 1440, kLargestSlide = 80640;
constexpr uint32_t kFirstMadeUpId = 0x80000000;

void AddEntry(std::vector<SlidePartEntry>& list, const ElementEvent& event) {
    SlidePartEntry entry{0, std::string(AttributeReader(event).text("r:id"))};
    const std::string_view id = event.attributes.find("id").value_or("");
    std::from_chars(id.data(), id.data() + id.size(), entry.id);
    // from_chars leaves the 0 in place for a missing, unreadable or too large number, so all of
    // these get a made-up id. The third entry of a list would get 0x80000002.
    if (entry.id == 0) entry.id = kFirstMadeUpId + static_cast<uint32_t>(list.size());
    list.push_back(std::move(entry));
}

}  // namespace

SlideStore::SlideStore(std::unique_ptr<OpcPackage> package) : m_package(std::move(package)) {
    const bool isWhole = m_package->parseMainDocumentPart({this});
    // A presentation part that breaks off is still accepted if at least one slide was listed
    // before the damage.
    if (!m_isPresentation || (!isWhole && m_slides.empty())) throw DamagedData("no presentation part");
    // Each master takes its key before its layouts, in the order of the list. With 11 layouts
    // under the first master, that one has key 0, its layouts have 1 to 11, and the second master
    // has 12. Key 0 also serves slides without a layout, so this order must stay. A master whose
    // part is not found gets no key.
    for (const SlidePartEntry& entry : m_masters) {
        const std::string master = m_package->findPart({{"slideMaster", entry.relationshipId}});
        if (master.empty()) continue;
        keyOf(master, true);
        for (const std::string& layout : m_package->findParts(master, "slideLayout")) keyOf(layout, false);
        YieldToNextTask();
    }
}

void SlideStore::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "presentation") {
        m_isPresentation = true;
        SetIfGiven(m_firstSlideNumber, attributes.number("firstSlideNum", 0, 9999));
    } else if (name == "defaultTextStyle") {
        HandChildrenTo(m_defaultTextStyle, event);
    } else if (name != "sldIdLst" && name != "sldMasterIdLst") {
        // The two lists are let through above so that their entries arrive here. Entries and other
        // elements are skipped, as their attributes are all that is read from them.
        event.skip = true;
        m_isModifyProtected |= name == "modifyVerifier";
        if (name == "sldId") AddEntry(m_slides, event);
        if (name == "sldMasterId") AddEntry(m_masters, event);
        if (name != "sldSz") return;
        // A side that is missing or not positive keeps its default. Others are brought into the
        // range of 1 to 56 inches, so 720 twips become 1440.
        for (auto [side, field] : {std::pair{"cx", &m_slideSize.x}, {"cy", &m_slideSize.y}})
            if (const int32_t length = dml::ReadTwips(attributes, side).value_or(0); length > 0)
                *field = std::clamp(length, kSmallestSlide, kLargestSlide);
    }
}

StoredBytes SlideStore::picture(const std::string& part) const {
    // The function shares ownership of the package, so the picture can be read even after the
    // store is gone.
    return StoredBytes(
        [package = m_package, part] { return SharedBytes(package->openItem(part)->readRest()); });
}

dml::TableStyleList& SlideStore::readTableStyles() {
    if (!m_tableStyles) {
        dml::TableStyleList styles;
        m_package->parseMainChild({&styles}, "tableStyles");
        // A list that another task has stored during the parse stays, since references to it may
        // have been given out.
        if (!m_tableStyles) m_tableStyles = std::move(styles);
    }
    return *m_tableStyles;
}

int32_t SlideStore::keyOf(const std::string& partName, bool isMaster) {
    // The count is taken before the slot is added, so a new part gets the index that its slot is
    // about to have. A known part keeps its first key and its first isMaster.
    const auto [place, isNew] = m_keys.emplace(PartKey(partName), templateCount());
    if (isNew) m_templates.push_back({partName, isMaster});
    return place->second;
}

std::unique_ptr<SlideTemplate> SlideStore::readTemplate(int32_t key) {
    // This reference is still used after keyOf below may have added a slot. That works because
    // push_back on a deque leaves references to its elements valid; a vector would not do.
    const Slot& slot = m_templates[static_cast<size_t>(key)];
    auto result = std::make_unique<SlideTemplate>();
    result->key = key;
    result->partName = slot.partName;
    if (slot.isMaster) {
        readMaster(*result);
        return result;
    }
    m_package->parseItem(slot.partName, {&result->part});
    const std::string master = m_package->findPart(slot.partName, {{"slideMaster"}});
    // Without a master of its own, a layout gets the one with key 0. If key 0 is a layout, as when
    // no master is listed, the test of isMaster leaves the master null, and keeps a layout from
    // being read as its own master without end.
    const int32_t masterKey = master.empty() ? 0 : keyOf(master, true);
    if (m_templates[static_cast<size_t>(masterKey)].isMaster) result->master = &templateAt(masterKey);
    readOwnTheme(slot.partName, result->master, result->part);
    return result;
}

void SlideStore::readMaster(SlideTemplate& master) {
    m_package->parseItem(master.partName, {&master.part});
    m_package->parseItem(m_package->findPart(master.partName, {{"theme"}}), {&master.theme});
    // The map is in the master's part and the colours are in the theme's, so they are joined here.
    master.theme.colorScheme.map = master.part.colorMap.value_or(dml::DmlColorMap());
}

const SlideTemplate* SlideStore::masterOfNotes(const std::string& notesPart) {
    // The first notes master found serves all later calls, whichever notes page they name. A
    // failed search is not remembered.
    if (m_notesMaster) return m_notesMaster.get();
    auto master = std::make_unique<SlideTemplate>();
    master->partName = m_package->findPart(notesPart, {{"notesMaster"}});
    if (master->partName.empty()) return nullptr;
    readMaster(*master);
    if (!m_notesMaster) m_notesMaster = std::move(master);  // another task may have read it
    return m_notesMaster.get();
}

void SlideStore::readOwnTheme(const std::string& partName, const SlideTemplate* base,
                              SlidePartHandler& part) {
    const std::string changes = m_package->findPart(partName, {{"themeOverride"}});
    if (changes.empty()) return;
    // The changes go into a copy, as the theme beneath is shared with other slides. If they cannot
    // be parsed, part.theme stays empty.
    auto theme = std::make_shared<dml::DmlTheme>(ThemeOf(base));
    if (m_package->parseItem(changes, {theme.get()})) part.theme = std::move(theme);
}

const dml::DmlTheme& ThemeOf(const SlideTemplate* base) {
    static const dml::DmlTheme kNone;
    // The nearest override wins, and otherwise the theme of the last template in the chain is
    // used. For a layout without a master, that is its own empty theme.
    for (; base; base = base->master) {
        if (base->part.theme) return *base->part.theme;
        if (!base->master) return base->theme;
    }
    return kNone;
}

const SlideTemplate& SlideStore::templateAt(int32_t key) {
    if (key < 0 || key >= templateCount()) throw DamagedData("no such master or layout");
    // Reading a layout comes back to this method for its master, and may add slots; the reference
    // survives both. The slot is filled after reading has succeeded, so a later call tries again
    // after an exception.
    Slot& slot = m_templates[static_cast<size_t>(key)];
    if (!slot.content) {
        std::unique_ptr<SlideTemplate> content = readTemplate(key);
        // Another task may have read it meanwhile, and have pointers to that one.
        if (!slot.content) slot.content = std::move(content);
    }
    return *slot.content;
}

const SlideTemplate* SlideStore::templateOfSlide(const std::string& slidePart) {
    const std::string layout = m_package->findPart(slidePart, {{"slideLayout"}});
    if (layout.empty() && m_templates.empty()) return nullptr;
    return &templateAt(layout.empty() ? 0 : keyOf(layout, false));
}

}  // namespace kx::pptx
