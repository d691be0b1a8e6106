/*
 * Turns a note package into a document in two stages. The constructor reads the side parts and
 * then the master pages, which need the background found there. After that, step() runs the parse
 * of the main part, whose handlers gather the elements of one page in a small tree. When the next
 * page or the end comes, the tree goes to readPage, which fills a CPage and lets a Story convert
 * the content. Damage in a side part is noted in m_isDamaged and thrown only at the end, when the
 * readable rest is already in the document.
 */
#include "engine/note/reader/note_reader.h"

#include "engine/common/errors.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/note/format/note_fields.h"
#include "engine/note/format/note_names.h"
#include "engine/note/format/note_numbering.h"
#include "engine/note/format/note_pages.h"
#include "engine/note/format/note_settings.h"
#include "engine/note/reader/note_objects.h"
#include "engine/note/settings_text.h"
#include "engine/note/stored_files.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/layout/pages.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/numbering.h"

namespace kx::note {

namespace {

enum Place : intptr_t { kOutsideBody, kInBody };

bool IsPage(Element element) { return element.name() == "tv:page"; }

// Older notes store the password as it was typed, which may be no XML. It is not needed here.
PartTree ReadSettingsPart(const OpcPackage& package, const std::string& part) {
    PartTree settings(package, part);
    if (settings.isComplete() || !package.hasItem(part)) return settings;
    try {
        const HeapBlock bytes = package.openItem(part)->readRest();
        std::string text(bytes.data(), bytes.data() + bytes.size());
        PatchNoteLockText(text, "");
        CMemStream xml(AsBytes(text));
        return PartTree(xml);
    } catch (const DamagedData&) {
        // The incomplete tree of the first attempt goes back, and parseSideParts records the
        // damage from it.
        return settings;
    }
}

}  // namespace

TvkDocumentReader::TvkDocumentReader(CWpDocument& target, OpcPackage& source)
    : document(target),
      package(source),
      frames{target, source},
      styles(target),
      sideStories(*this),
      m_mainPart(source.mainPart()),
      m_parse(source.parseItemInSteps(m_mainPart, {this})),
      m_body(*this, {.part = m_mainPart, .isBody = true, .allowsNotes = true}) {
    if (!m_parse) throw DamagedData("a note without its main part");
    parseSideParts();
    readMasterPages();
}

TvkDocumentReader::~TvkDocumentReader() = default;

PartTree TvkDocumentReader::readPart(const std::string& name) {
    PartTree tree(package, name);
    // A missing part is no damage here; callers that cannot do without one test its root
    // themselves.
    m_isDamaged |= package.hasItem(name) && !tree.isComplete();
    return tree;
}

void TvkDocumentReader::parseSideParts() {
    // Comes first because nameOf depends on it: while nothing is damaged, no link means that the
    // note has no such part, but after any damage the usual part name is tried instead.
    m_isDamaged |= !readPart(getRelationshipPartUri(m_mainPart)).root();
    const auto nameOf = [&](const NotePart& part) {
        const std::string linked = package.findPart(m_mainPart, {{part.relationship}});
        return linked.empty() && m_isDamaged ? part.name : linked;
    };
    const PartTree settings = ReadSettingsPart(package, nameOf(kSettingsPart));
    m_isDamaged |= !settings.isComplete();
    // Old ids run from m_lowestOldId up to but not including m_endOfOldIds. With 5 as the last id
    // and 40 from the settings, 6 to 39 can be restored, and m_nLastFrameId rises to 40 to keep
    // new frames out of that range. The lower end must be taken before the rise.
    m_lowestOldId = document.m_nLastFrameId + 1;
    m_endOfOldIds = ReadSettings(settings.root(), document);
    document.m_nLastFrameId = std::max(document.m_nLastFrameId, m_endOfOldIds);
    const auto pictureOf = [&](const NotePart& part, std::string_view id) {
        return ReadPooledPicture(*this, nameOf(part), id);
    };
    document.m_pBackgroundImage =
        pictureOf(kSettingsPart, settings.root()["tv:backgroundPicture"].text("r:id"));

    // Any of the other parts may be missing, and any of them may have the background in it.
    const auto read = [&](const NotePart& part, auto take) {
        PartTree tree = readPart(nameOf(part));
        take(tree.root());
        // The element refers to nodes of this tree, so the tree moves into a member that lives as
        // long as the reader. If several parts have a background, the last one read wins.
        if (const Element background = tree.root()["tv:background"]) {
            m_background = {background, nameOf(part)};
            m_backgroundPart = std::move(tree);
        }
        YieldToNextTask();
    };
    read(kFontPart, [&](Element root) { styles.buildFontTable(root); });
    read(kNumberingPart, [&](Element root) {
        buildNumbering(
            root, styles, [&](std::string_view id) { return pictureOf(kNumberingPart, id); },
            *document.m_Numbering);
    });
    read(kBookmarkPart, [&](Element root) { ReadBookmarkList(root, *document.m_BookmarkList); });
    read(kFieldPart, [&](Element root) { buildFieldList(root, *document.m_FieldList); });
    read(kStylesPart, [&](Element root) { styles.buildAttributePools(root); });
    ReadBackgroundColour(*this, m_background);
}

void TvkDocumentReader::readMasterPages() {
    const std::string part = package.notePart();
    const PartTree masters = readPart(part);
    m_isDamaged |= !masters.root();
    const std::vector<Element> elements = masters.root()["tv:body"].childList();
    // Each run from one tv:page up to the next is a master page; elements before the first tv:page
    // are passed over. The children page, a, b, page, c give the runs page, a, b and page, c.
    for (auto page = std::ranges::find_if(elements, IsPage); page != elements.end();) {
        const auto next = std::find_if(page + 1, elements.end(), IsPage);
        readPage({std::exchange(page, next), next}, part, true);
    }
}

// ---- The body

bool TvkDocumentReader::step(int32_t pageLimit) {
    m_pageLimit = pageLimit;
    const SaxReaderContext::State state = m_parse->run();
    if (state != SaxReaderContext::State::suspended) {
        // m_begun holds the master list too, so a note with nothing but master pages passes and
        // gets an empty page from finish().
        if (m_begun.empty() && !m_gathered) throw DamagedData("a note without pages");
        finish();
    }
    // Runs in each step and ahead of the exceptions below, so the pages read so far have their
    // footnotes.
    sideStories.handOverFootnotes();
    if (state == SaxReaderContext::State::suspended) return false;
    if (state == SaxReaderContext::State::failed) throw DamagedData("the main part is no sound XML");
    if (m_isDamaged) throw DamagedData("a part of the note is missing or damaged");
    return true;
}

void TvkDocumentReader::startElement(ElementEvent& event) {
    if (event.data1 != kInBody) {
        if (event.name == "tv:body") event.data1 = kInBody;
        return;
    }
    if (event.name == "tv:page") {
        const bool hadPage = m_gathered != nullptr;
        finishGatheredPage();
        // The count is at least 1 from the start, since the list begins with an empty page;
        // hadPage and the first line show that something was really read. With a limit of 3, the
        // start of the fourth page converts the third and then suspends.
        const bool hasEnough = document.m_Pages.getCount() >= m_pageLimit && getFirstLine(document);
        if (hadPage && hasEnough && !m_body.isInParagraph()) event.reader.suspend();
    }
    // Any element of the body can start a tree, so content without a tv:page is gathered as well.
    // The builder refers to the tree and is replaced together with it.
    if (!m_gathered) m_builder.emplace(*(m_gathered = std::make_unique<XmlElementNode>("tv:body")));
    m_builder->startElement(event);
    event.target = &*m_builder;
}

void TvkDocumentReader::endElement(ElementEvent& event) {
    if (m_builder && event.target == &*m_builder) m_builder->endElement(event);
}

void TvkDocumentReader::finishGatheredPage() {
    // Emptying m_gathered makes startElement begin a new tree, while the local pointer keeps the
    // nodes alive for readPage.
    const std::unique_ptr<XmlElementNode> gathered = std::move(m_gathered);
    if (!gathered) return;
    const std::vector<Element> elements = Element(*gathered).childList();
    const int32_t kind = elements.front()["tv:pagePr"].number("tv:pageKind").value_or(0);
    readPage(elements, m_mainPart, kind == kBackdropMaster || kind == kTextMaster);
    ProgressTick();
}

void TvkDocumentReader::finish() {
    finishGatheredPage();
    if (!m_begun.contains(&document.m_Pages)) readPage({}, m_mainPart, false);
    m_body.finish();
    if (!getFirstLine(document))
        initFrameText(document, *document.m_Pages.getPage(1)->m_pColumns->getFirst());
    // The endnotes are appended behind the last line, so there must be one by now.
    sideStories.handOverEndnotes();
}

// ---- A page

// Content before the first tv:page gets a page of the default format.
void TvkDocumentReader::readPage(std::span<const Element> elements, const std::string& part, bool isMaster) {
    const Element element = !elements.empty() && IsPage(elements.front()) ? elements.front() : Element();
    CPage& page = beginPage(isMaster ? document.m_MasterPages : document.m_Pages);
    ReadPageProperties(element, page);
    readPageFiles(element, part, page);
    sideStories.readPageFurniture(element, part, page);
    // A placeholder for the section that the layout will find there.
    if (element["tv:followsSection"]) page.m_pSection = std::make_shared<CSectionBreak>();

    CLineList unused;
    CLineList* lines = &unused;
    if (isMaster && element["tv:pagePr"].number("tv:pageKind") != kTextMaster) {
        m_hasPageArt |= AddPageArt(*this, element, m_background, page);
    } else {
        CFrame& column = *makeColumnFrames(page);
        restoreId(column, element["tv:pagePr"].number("tv:id"));
        ReadNamedValues(element, column);
        lines = column.getLineList();
        // Set once a master page with art has been read, so such a page affects only the pages
        // read after it.
        page.m_bShowsMasterFrames |= m_hasPageArt;
    }
    // Ordinary pages share m_body because a paragraph may run on from one to the next; a master
    // page has a Story of its own that is finished at once.
    if (!isMaster) return m_body.readPage(elements, page, *lines);

    Story text(*this, {.part = part, .ignoresLines = lines == &unused});
    text.readPage(elements, page, *lines);
    text.finish();
}

// Each list has an empty page at first.
CPage& TvkDocumentReader::beginPage(CPageList& pages) {
    // The insertion succeeds only the first time, when the existing page is used; later calls
    // append one.
    return m_begun.insert(&pages).second ? *pages.getPage(1) : *pages.append(std::make_unique<CPage>());
}

void TvkDocumentReader::readPageFiles(Element element, const std::string& part, CPage& page) {
    const auto pathOf = [&](Element reference) -> RefString {
        const OpcRelationship* link = package.relationshipsOf(part).findById(reference.text("r:id"));
        if (!link) return {};
        const std::string path(link->isExternal ? reference.find("tv:path").value_or(link->target)
                                                : link->target);
        StoredFiles& stored = StoredFiles::of(document);
        stored.distrust(path);
        if (package.hasItem(path)) stored.remember(path, path);
        return Utf8ToRefString(path);
    };
    if (const Element history = element["tv:DrawHistory"]) page.m_DrawHistory = pathOf(history);
    for (Element record : element.children("tv:tavloRecord")) {
        if (RefString path = pathOf(record); !path.isEmpty()) page.m_VoiceRecords.push_back(std::move(path));
    }
}

// ---- Frames

void TvkDocumentReader::restoreId(CFrame& frame, std::optional<int32_t> id) {
    // An empty id compares as less than any number, so the first test also returns for a missing
    // one and *id is valid after it. Only ids in range are inserted, and a second frame with the
    // same id fails there.
    if (id < m_lowestOldId || id >= m_endOfOldIds || !m_restoredIds.insert(*id).second) return;
    frame.setId(frame.m_nOrderId = *id);
}

CFrame& TvkDocumentReader::addFrame(CFrameList& list, std::unique_ptr<CFrame> frame) {
    if (frame->m_nZOrderKey == CFrameList::kTop) return *list.append(std::move(frame));
    std::multimap<int32_t, int32_t>& ids = m_idsByRank[&list];
    // The user may have deleted or grouped frames since the last step.
    CFrame* above = nullptr;
    // upper_bound skips equal ranks, so frames of one rank keep their reading order. After ranks
    // 10 and 20, another 10 goes in right before the 20.
    for (auto next = ids.upper_bound(frame->m_nZOrderKey); !above && next != ids.end(); ++next) {
        above = list.findById(next->second);
        // A frame that now belongs to another list is no place to insert here, and the search goes
        // on to the next entry.
        if (above && above->getOwnerList() != &list) above = nullptr;
    }
    // The map keeps the id as it is now, so restoreId has to come before addFrame.
    ids.emplace(frame->m_nZOrderKey, frame->getId());
    return *(above ? list.insertBefore(above, std::move(frame)) : list.append(std::move(frame)));
}

}  // namespace kx::note
