/*
 * Saves a presentation, either by copying its file or by writing the records page by page. For
 * each page PptRecordWriter merges the changes into the original slide, or writes a new one if
 * there is no original or it cannot be used. The records go to m_file and the list entries to
 * m_lists. Only after the last page can finish() tell which old records are no longer needed,
 * write the document container from the lists and have the file assembled.
 */
#include "engine/ppt/write/save.h"

#include <algorithm>
#include <set>

#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/office/art/copy_records.h"
#include "engine/ppt/edit/new_slides.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/ppt/read/ppt_reader.h"
#include "engine/ppt/write/document_container.h"
#include "engine/ppt/write/file_layout.h"
#include "engine/ppt/write/resave.h"
#include "engine/xwp/model/document.h"

namespace kx::ppt {

namespace {

// Slides and masters have separate ranges of ids. Those of masters have the highest bit set.
constexpr uint32_t kFirstSlideId = 256, kFirstMasterId = 0x80000001;

const PptSourceFile* FindSource(const CWpDocument& document) {
    const SlideFilter* filter = GetSlideFilter(document);
    // Null for a new presentation and for one that another reader has loaded; both are written as
    // new files.
    const auto* reader = filter ? dynamic_cast<const PptReader*>(&filter->loader()) : nullptr;
    return reader ? &reader->document() : nullptr;
}

// Without the paper code, which slides in a file do not have.
CPageSize PaperOf(const CWpDocument& document) {
    constexpr uint8_t kOwnSize = 11;
    CPageSize size = document.m_Pages.getPage(1)->m_Size;
    if (SlideSizeOf(document) == document.m_szSlide) size.paperCode = kOwnSize;
    return size;
}

// A damaged record gets the length that it has: with another one it would take in the entries behind it.
void AppendListed(Bytes& list, const SlidePersistEntry& entry) {
    CMemStream records;
    art::CopyRecords(records, entry.records, [](const art::Record&) { return false; });
    std::ranges::copy(records.getBuffer(), std::back_inserter(list));
}

// Slides, notes and masters of the original file keep their ids, since links and custom shows refer to them.
class PptRecordWriter {
public:
    // Call writeSlide for the pages in their order, then finish once.
    explicit PptRecordWriter(CWpDocument& document);

    void writeSlide(CPage& page);
    void finish(const std::string& path);

private:
    struct Master {
        uint32_t id = 0;
        ColorScheme scheme;
    };

    Master masterOf(const CPage& slide);
    void noteSlide(const CPage& page, uint32_t id);
    void writeNewSlide(CPage& page);
    void writeNewNotes(CPage& page, const SlideIds& ids);
    bool writeResavedSlide(CPage& page);
    void list(Bytes& list, const SlidePersistEntry& entry, const std::optional<Bytes>& record, uint32_t id,
              bool keepsOutline);
    void listNew(Bytes& list, const Bytes& record, uint32_t id);
    std::optional<References> findReferences() const;
    void removeUnusedObjects();

    // Keep the order of these five members, as each of the later ones is built from some before
    // it.
    CWpDocument& m_document;
    const PptSourceFile* m_source = FindSource(m_document);
    DocumentTables m_tables{m_source};
    PageWriter m_pages{m_document, m_tables};
    PptBinaryWriter m_file{m_source};
    SlideLists m_lists;
    std::map<const CPage*, Master> m_masters;
    // How many pages have come from the slide so far. The first one keeps the original ids, the
    // others count as copies.
    std::map<int32_t, uint32_t> m_copies;   // by source slide
    std::set<uint32_t> m_listed;            // persist ids of the source
    uint32_t m_lastId = kFirstSlideId - 1;  // of slides and notes
    uint32_t m_firstSlideId = 0;
};

PptRecordWriter::PptRecordWriter(CWpDocument& document) : m_document(document) {
    if (!m_source) {
        // The masters' styles name the first two.
        m_tables.fontIndex({FaceOfNewText(document)});
        // The index of a font follows from the order of these calls.
        for (const char16_t* name : {u"Arial", u"Times New Roman"}) m_tables.fontIndex({name});
        return;
    }
    for (const auto* entries : {&m_source->slides, &m_source->notes}) {
        for (const SlidePersistEntry& entry : *entries) {
            // Slides and notes share one sequence. Ids from 0x80000000 on are ignored: with 256,
            // 300 and 0x80000005 the last is 300 and the next new one 301.
            if (entry.slideId < kFirstMasterId - 1) m_lastId = std::max(m_lastId, entry.slideId);
        }
    }
}

void PptRecordWriter::listNew(Bytes& list, const Bytes& record, uint32_t id) {
    const uint32_t persistId = m_file.newPersistId();
    m_file.set(persistId, record);
    AppendSlidePersistAtom(list, persistId, id);
}

void PptRecordWriter::list(Bytes& list, const SlidePersistEntry& entry, const std::optional<Bytes>& record,
                           uint32_t id, bool keepsOutline) {
    // Another id means a copy, which must come with a record, since the original one belongs to
    // the first page. The original entry is not marked as listed here.
    if (id != entry.slideId) return listNew(list, *record, id);
    m_listed.insert(entry.persistId);
    // Without a new record the one that m_file took from the source stays in place.
    if (record) m_file.set(entry.persistId, *record);
    // The original entry also has the outline texts. Once these are in the shapes only the atom is
    // written, or the texts would be there twice.
    if (keepsOutline)
        AppendListed(list, entry);
    else
        AppendSlidePersistAtom(list, entry.persistId, id);
}

PptRecordWriter::Master PptRecordWriter::masterOf(const CPage& slide) {
    constexpr uint32_t kBlue = 0xFF0000;
    const CPage* page = slide.getMasterPage(&m_document);
    // Filled only for masters that are written here. The page may be null, which serves as a key
    // like any other.
    if (const auto known = m_masters.find(page); known != m_masters.end()) return known->second;
    if (m_source && !m_source->masters.empty()) {
        SlideFilter& filter = *GetSlideFilter(m_document);
        const SlideFilter::Master* master = page ? filter.findMaster(m_document, page->m_Slide.id) : nullptr;
        // A slide whose master is not found gets the first one of the file, with a default scheme.
        if (!master) return {m_source->masters[0].slideId};
        return {static_cast<uint32_t>(master->record.id),
                static_cast<PptReader&>(filter.loader()).schemeOf(page->m_Slide.id)};
    }
    // Counts the masters written so far: the first is 0x80000001, the second 0x80000002. The new
    // one is added to the map at the end, after its id has been taken.
    Master master{kFirstMasterId + static_cast<uint32_t>(m_masters.size())};
    if (const SchemeColors* colors = ColorsOfMaster(m_document, page))
        master.scheme.colors = *colors;
    else
        master.scheme.colors[kLinkColor] = kBlue;  // as the editor shows links in a new presentation
    if (!m_lists.masters) m_lists.masters.emplace();
    listNew(*m_lists.masters, m_pages.writeMainMasterContainer(page, master.scheme), master.id);
    return m_masters[page] = master;
}

void PptRecordWriter::noteSlide(const CPage& page, uint32_t id) {
    // The set is still empty for the first page only, so this has to come before the insertion.
    if (m_lists.slideIds.empty()) m_firstSlideId = id;
    m_lists.slideIds.insert(id);
    const std::string number = std::to_string(page.m_nPageNumber);
    // If several pages come from one source slide, the first keeps the place. Slide 256 on page 1
    // gives "256,1,Slide 1".
    m_lists.places.try_emplace(page.m_Slide.sourceSlide,
                               Utf8ToUtf16(std::to_string(id) + ',' + number + ",Slide " + number));
}

void PptRecordWriter::writeNewNotes(CPage& page, const SlideIds& ids) {
    // Written once, for the first new notes, and not at all if the source has a notes master. The
    // id in m_lists is no longer 0 after that.
    if (m_lists.newNotesMaster == 0 && !(m_source && m_source->hasNotesMaster)) {
        m_lists.newNotesMaster = m_file.newPersistId();
        m_file.set(m_lists.newNotesMaster, m_pages.writeNotesMaster());
    }
    listNew(m_lists.notes, m_pages.writeNotesContainer(*page.getPlaceholderFrame(), ids.slide), ids.notes);
}

void PptRecordWriter::writeNewSlide(CPage& page) {
    const Master master = masterOf(page);
    // The braces are evaluated from left to right, so after 255 the slide becomes 256 and its
    // notes 257. Without notes their id is 0.
    const SlideIds ids{++m_lastId, master.id, page.getPlaceholderFrame() ? ++m_lastId : 0};
    noteSlide(page, ids.slide);
    listNew(m_lists.slides, m_pages.writeSlideContainer(page, ids, master.scheme), ids.slide);
    if (ids.notes != 0) writeNewNotes(page, ids);
}

// Returns false for a slide that is damaged in the original file, and has been copied or edited since.
bool PptRecordWriter::writeResavedSlide(CPage& page) {
    const uint32_t copies = ++m_copies[page.m_Slide.sourceSlide];
    const bool isCopy = copies > 1;
    m_lists.mostCopies = std::max(m_lists.mostCopies, copies);
    // SlideResaver compares a copy with the original, which needs the page's content.
    if (isCopy) LoadSlideIntoPage(m_document, page.m_nPageNumber);
    SlideResaver slide(m_document, m_tables, *m_source, page, isCopy);
    // A damaged slide that nobody has touched goes on, and its record is kept as it is. Returning
    // here leaves no trace in the lists, so the slide can still be written as a new one.
    if (slide.isUnreadable &&
        (isCopy || page.getPlaceholderFrame() || !FramesOfPage(m_document, page).empty()))
        return false;

    // The first page keeps the id of the source slide, a copy takes the next free one.
    SlideIds ids{.slide = isCopy ? ++m_lastId : slide.entry.slideId};
    // Notes get a new id if they are written new or belong to a copy; otherwise they keep theirs.
    if (slide.needsNewNotes() || (slide.notesEntry && isCopy))
        ids.notes = ++m_lastId;
    else if (slide.notesEntry)
        ids.notes = slide.notesEntry->slideId;
    noteSlide(page, ids.slide);

    // Has to run before the entry is listed, as it sets hasMovedOutline. The same goes for the
    // notes below.
    const std::optional<Bytes> record = slide.rewriteSlide(ids);
    list(m_lists.slides, slide.entry, record, ids.slide, !slide.hasMovedOutline);
    // Tested first, because rewriteNotes needs the text placeholder whose absence this reports.
    if (slide.needsNewNotes()) {
        writeNewNotes(page, ids);
    } else if (slide.notesEntry) {
        const std::optional<Bytes> notes = slide.rewriteNotes(ids);
        list(m_lists.notes, *slide.notesEntry, notes, ids.notes, !slide.hasMovedOutline);
    }
    return true;
}

void PptRecordWriter::writeSlide(CPage& page) {
    // Invisible slides may be unloaded when other tasks run.
    const NoYield noYield;
    // The conditions are tested in this order: writeResavedSlide needs a source and a slide number
    // from it.
    if (!m_source || page.m_Slide.sourceSlide == 0 || !writeResavedSlide(page))
        writeNewSlide(*LoadSlideIntoPage(m_document, page.m_nPageNumber));
}

// Nothing if a record is damaged: it may refer to anything.
std::optional<References> PptRecordWriter::findReferences() const try {
    References found = m_file.findReferences();
    ByteReader document = m_source->container.body();
    // `at` is the start of the record, so the part that is added includes its header. The old
    // slide lists are skipped because they still name deleted slides; the new lists are added
    // below.
    for (size_t at = 0; const auto record = art::NextRecord(document); at = document.position()) {
        if (record->type != RT_SlideListWithText) found.add(document.partAt(at, document.position() - at));
    }
    for (const SlidePersistEntry& master : m_source->masters) found.add(master.records);
    // The outline texts in the lists can have references of their own.
    for (const Bytes* list : {&m_lists.slides, &m_lists.notes}) found.add(ByteReader(*list));
    return found;
} catch (const DamagedData&) {
    NoteCaughtError("references of a presentation");
    return {};
}

// Embedded ones have records of their own.
void PptRecordWriter::removeUnusedObjects() {
    std::set<uint32_t> unused, used;
    for (const auto& [id, storage] : m_source->externals.storages())
        (m_tables.isReferred(&References::objects, id) ? used : unused).insert(storage);
    // Several ids can share a storage, so it goes only if none of them is referred to. If ids 1
    // and 2 both have storage 40 and only 2 is in use, 40 is in both sets and stays.
    for (const uint32_t storage : unused) {
        if (!used.contains(storage)) m_file.remove(storage);
    }
}

void PptRecordWriter::finish(const std::string& path) {
    const SlideSource* slides = GetSlideSource(m_document);
    if (const SlideFilter* filter = GetSlideFilter(m_document)) m_file.password = filter->loader().password();
    // Has to outlive the copying below, which reads from it through a ByteReader if there is no
    // source.
    const Bytes empty = EmptyDocument(PaperOf(m_document), slides ? slides->firstSlideNumber : 1);
    if (m_source) {
        if (SlideSizeOf(m_document) != m_document.m_szSlide) m_lists.newSize = PaperOf(m_document);
        for (const auto* entries : {&m_source->slides, &m_source->notes}) {
            for (const SlidePersistEntry& entry : *entries) {
                // Slides and notes that no page has claimed: they were deleted, or have been
                // written as new ones.
                if (!m_listed.contains(entry.persistId)) m_file.remove(entry.persistId);
            }
        }
        // Comes after the removal, since deleted slides would otherwise keep their pictures and
        // objects in use, and before removeUnusedObjects, which asks for the result.
        m_tables.references = findReferences();
        removeUnusedObjects();
    } else if (m_document.m_pDocFilter) {
        m_file.properties = m_document.m_pDocFilter->properties();
    }
    // The document record is made last because it takes in the finished lists and the tables, to
    // which the pages have been adding.
    m_file.set(
        m_file.documentId(),
        copyDocumentContainer(m_source ? m_source->container.body() : ByteReader(empty), m_lists, m_tables));
    m_file.assembleCompoundFile(path, m_tables, m_firstSlideId);
}

}  // namespace

void PptFileSave(CWpDocument& document, const std::string& path) {
    if (!document.m_bSlides) throw EngineError(kErrorUnknownFileKind, "only a presentation is saved as one");
    // If the file could be copied as a whole, no record is written at all.
    if (FindSource(document) && CopyDocumentFile(document, path)) return;

    PptRecordWriter writer(document);
    for (const auto& page : document.m_Pages) {
        writer.writeSlide(*page);
        ProgressTick();
        // Other tasks run between two pages, not within one, as writeSlide holds a NoYield.
        YieldToNextTask();
    }
    writer.finish(path);
}

}  // namespace kx::ppt
