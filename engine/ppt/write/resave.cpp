/*
 * Rewrites the records of a slide and its notes by copying the original ones and replacing what
 * has changed. The constructor finds the entries and, unless the slide is untouched, keeps its
 * state as read from the file in m_asRead. rewriteSlide and rewriteNotes compare that state with
 * the page through a PptDrawingRewriter and pass it to rewrite, which goes through the records of
 * the page. Without m_asRead they return nothing, and the original record stays. hasMovedOutline
 * is about the latest of the two calls, so it has to be read before the next one.
 */
#include "engine/ppt/write/resave.h"

#include <algorithm>

#include "engine/ppt/edit/slide_filter.h"
#include "engine/ppt/read/show_info.h"
#include "engine/ppt/read/slide_reader.h"
#include "engine/ppt/write/animation_patch.h"
#include "engine/ppt/write/copied_shapes.h"
#include "engine/ppt/write/drawing_patch.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx::ppt {

namespace {

// Offsets in the bodies of the atoms: the first two in the SlideAtom, where the flags directly
// follow the 4 bytes of the notes id, the last in the NotesAtom.
constexpr size_t kNotesIdAt = 16, kFlagsAt = 20, kSlideIdAt = 0;

// 0 for none, and for a damaged slide.
uint32_t NotesIdOf(const PptSourceFile& source, const SlidePersistEntry& slide) try {
    const PersistObject object = source.directory.read(slide.persistId);
    return BodyOf(object.body(), RT_SlideAtom).partAt(kNotesIdAt, sizeof(uint32_t)).u32();
} catch (const DamagedData&) {
    NoteCaughtError("save");
    return 0;
}

bool CanHoldShapes(const PptSourceFile& source, const SlidePersistEntry& page) {
    const PersistObject object = source.directory.read(page.persistId);
    // The shapes are in the group container inside the drawing. Without one there is nothing that
    // changed shapes could be merged into.
    return FindRecord(BodyOf(BodyOf(object.body(), RT_Drawing), art::kDgContainer), art::kSpgrContainer)
        .has_value();
}

// [MS-PPT] 2.5.1: those of the slide or of the document, without the dropped ones.
void WriteFooters(CStream& out, ByteReader container, const std::set<PlaceholderType>& dropped) {
    // The container may be the document's. The slide then gets its own copy of it, with the same
    // date format and texts but without the flags of the dropped placeholders.
    const HeaderFooterInfo info = HeaderFooterInfo::read(container);
    uint16_t flags = info.flags;
    for (const auto& [type, flag] : HeaderFooterInfo::kPlaceholders) {
        if (dropped.contains(type)) flags &= ~flag;
    }
    art::WriteContainer(out, RT_HeadersFooters, 0, [&] {
        WriteAtom(out, RT_HeadersFootersAtom, 0, info.dateFormat, flags);
        // The old atom is left out because the new one has just been written; the texts are
        // copied.
        CopyRecords(out, container,
                    [](const art::Record& record) { return record.type == RT_HeadersFootersAtom; });
    });
}

}  // namespace

// Source slides are counted from 1. With 0 the index would wrap around and at() would throw, so
// the caller has to sort out new slides first.
SlideResaver::SlideResaver(CWpDocument& document, DocumentTables& tables, const PptSourceFile& source,
                           CPage& page, bool isCopy)
    : entry(source.slides.at(page.m_Slide.sourceSlide - 1)),
      m_document(document),
      m_tables(tables),
      m_source(source),
      m_page(page),
      m_isCopy(isCopy) {
    const uint32_t notesId = NotesIdOf(source, entry);
    const auto notes = std::ranges::find(source.notes, notesId, &SlidePersistEntry::slideId);
    // A notes page that is listed but has no record is treated as missing, so new notes can be
    // made for it.
    if (notesId != 0 && notes != source.notes.end() && source.directory.open(notes->persistId))
        notesEntry = &*notes;
    try {
        // A copy is read even if nothing was edited, since it needs a record of its own with other
        // ids.
        if (!isCopy && GetSlideFilter(document)->isAsInFile(page)) return;
        isUnreadable = !CanHoldShapes(source, entry);
        if (!isUnreadable) m_asRead.emplace(document, page);
    } catch (const DamagedData&) {
        NoteCaughtError("save");
        isUnreadable = true;
    }
}

bool SlideResaver::hasOtherShowInfo() const {
    // Needs m_asRead. The public methods return early without it.
    return m_page.m_Transition != m_asRead->transition || m_page.m_Slide.isHidden != m_asRead->isHidden;
}

// Also writes the SlideShowSlideInfoAtom after it, if that has changed.
bool SlideResaver::rewriteSlideAtom(CStream& out, const art::Record& atom, const SlideIds& ids,
                                    bool hasOtherBackground) const {
    // False makes the caller copy the atom unchanged.
    if (atom.body.left() < kFlagsAt + sizeof(uint32_t)) return false;
    ByteReader fields = atom.body;
    WriteLike(out, atom, [&] {
        WriteBytes(out, fields.bytes(kNotesIdAt));
        fields.skip(sizeof ids.notes);
        uint32_t flags = fields.u32();
        // The flag is cleared for a background of the slide's own, and set again if the page has
        // none now and shows its master's. With an unchanged background it stays as in the file.
        if (hasOtherBackground) flags &= ~uint32_t{SlideEntry::kMasterBackground};
        if (hasOtherBackground && !FindBackground(&m_page)) flags |= SlideEntry::kMasterBackground;
        WriteBytes(out << ids.notes << flags, fields);
    });
    if (hasOtherShowInfo())
        WriteShowInfo(out, {m_page.m_Transition.value_or(SlideTransition()), m_page.m_Slide.isHidden});
    return true;
}

Bytes SlideResaver::rewrite(const SlidePersistEntry& listed, PptDrawingRewriter& rewriter,
                            const SlideIds& ids) {
    constexpr uint16_t kSlideFooters = 3;
    const PersistObject object = m_source.readPage(listed);
    const std::vector<art::Record> drawings = RecordsOf(object.body(), RT_Drawing);
    // The list entry of a copy is written without outline texts, so these have to move into its
    // shapes.
    rewriter.movesOutline = m_isCopy;
    // The drawing is made before any record is copied: the atoms in front of it depend on the
    // dropped footers, the deleted shapes and the background, which are known only afterwards.
    Bytes drawing = rewriter.rewriteDrawing(drawings.empty() ? nullptr : &drawings[0]);
    hasMovedOutline = rewriter.movesOutline;

    const ByteReader footers =
        FindRecord(object.body(), RT_HeadersFooters)
            .value_or(BodyOf(m_source.container.body(), RT_HeadersFooters, kSlideFooters));
    const bool dropsFooters = !rewriter.droppedFooters.empty();
    Bytes page = Capture([&](CStream& out) {
        // The function returns true for a record that it has replaced or dropped, and false for
        // one to be copied as it is.
        RewriteContainer(out, {object, object.body()}, [&](const art::Record& record) {
            switch (record.type) {
                case RT_SlideAtom:
                    return rewriteSlideAtom(out, record, ids, rewriter.hasOtherBackground());
                case RT_NotesAtom:
                    return CopyWithWord(out, record, kSlideIdAt, ids.slide);
                case RT_SlideShowSlideInfoAtom:
                    // If it has changed, rewriteSlideAtom has written the new one already.
                    return hasOtherShowInfo();
                case RT_HeadersFooters:
                    return dropsFooters;
                case RT_ProgTags:
                    if (rewriter.deletedShapes.empty()) return false;
                    CopyWithoutAnimationsOf(out, record, rewriter.deletedShapes);
                    return true;
                case RT_Drawing:
                    // Written here and not in place of the old record, because the page may have
                    // had none and used the document's.
                    if (dropsFooters) WriteFooters(out, footers, rewriter.droppedFooters);
                    // Emptied on first use, so a second drawing record does not repeat the shapes.
                    WriteBytes(out, std::exchange(drawing, {}));
                    return true;
                default:
                    return false;
            }
        });
    });
    // The copied records still have the shape ids of the original slide.
    if (m_isCopy) renumberShapes(page, m_tables);
    return page;
}

std::optional<Bytes> SlideResaver::rewriteSlide(const SlideIds& ids) {
    hasMovedOutline = false;
    if (!m_asRead) return {};
    PptDrawingRewriter drawing(m_document, m_tables, m_source, entry, m_asRead->frames(),
                               FramesOfPage(m_document, m_page));
    drawing.setBackground(m_asRead->background.get(), FindBackground(&m_page));
    drawing.texts = m_asRead->texts;
    return rewrite(entry, drawing, ids);
}

bool SlideResaver::needsNewNotes() const {
    // A slide without m_asRead is unchanged or unreadable and gets no new notes from here.
    return m_asRead && m_page.getPlaceholderFrame() && (!notesEntry || !m_asRead->notes);
}

std::optional<Bytes> SlideResaver::rewriteNotes(const SlideIds& ids) {
    hasMovedOutline = false;
    if (!m_asRead) return {};
    std::vector<CFrame*> before, now;
    // For empty notes, the frame was created when the user added text.
    std::unique_ptr<CFrame> edited;
    if (const CFrame* notes = m_page.getPlaceholderFrame()) {
        // Starts from the frame as read and replaces its lines, so only the text can differ. If
        // the page has no notes frame, both lists stay empty.
        edited = m_asRead->notes->clone();
        edited->setLineList(notes->getLineList()->copyAll());
        before = {m_asRead->notes.get()};
        now = {edited.get()};
    }
    // Requires notesEntry and, if the page has notes, a text placeholder in the original. Callers
    // have to ask needsNewNotes first.
    PptDrawingRewriter drawing(m_document, m_tables, m_source, *notesEntry, before, now);
    return rewrite(*notesEntry, drawing, ids);
}

}  // namespace kx::ppt
