#include "engine/ppt/write/resave.h"

#include <algorithm>

#include "engine/ppt/edit/frames.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/ppt/read/slide_reader.h"
#include "engine/ppt/write/drawing_patch.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx::ppt {

namespace {

constexpr size_t kNotesIdAt = 16, kSlideIdAt = 0;

// [MS-PPT] 2.5.1: those of the slide or of the document, without some.
void WriteFooters(CStream& out, ByteReader container, const std::set<PlaceholderType>& dropped) {
    const HeaderFooterInfo info = HeaderFooterInfo::read(container);
    uint16_t flags = info.flags;
    for (const auto& [type, flag] : HeaderFooterInfo::kPlaceholders) {
        if (dropped.contains(type)) flags &= ~flag;
    }
    art::WriteContainer(out, RT_HeadersFooters, 0, [&] {
        WriteAtom(out, RT_HeadersFootersAtom, 0, info.dateFormat, flags);
        CopyRecords(out, container,
                    [](const art::Record& record) { return record.type == RT_HeadersFootersAtom; });
    });
}

}  // namespace

SlideResaver::SlideResaver(CWpDocument& document, DocumentTables& tables, const DocumentRecords& source,
                           CPage& page, bool isCopy)
    : entry(source.slides.at(page.m_Slide.sourceSlide - 1)),
      m_document(document),
      m_tables(tables),
      m_source(source),
      m_page(page),
      m_isCopy(isCopy) {
    m_notesId = static_cast<uint32_t>(std::max(page.m_Slide.notesId, 0));
    const auto notes = std::ranges::find(source.notes, m_notesId, &SlideEntry::slideId);
    if (m_notesId != 0 && notes != source.notes.end() && source.directory.open(notes->persistId))
        notesEntry = &*notes;
    if (isCopy || !GetSlideFilter(document)->isAsInFile(page)) readAgain();
}

SlideResaver::~SlideResaver() {
    for (const int32_t field : m_fieldIds) m_document.m_FieldList->removeById(field);
}

void SlideResaver::readAgain() {
    SlideFilter& filter = *GetSlideFilter(m_document);
    SlideRecord slide;
    try {
        slide = filter.loadSlide(m_page.m_Slide.sourceSlide);
    } catch (const DamagedData&) {
        NoteCaughtError("save");
        isUnreadable = true;
        return;
    }
    const SlideFilter::Master* master = filter.findMaster(m_document, slide.masterKey);
    const ShapeFillFormat background =
        slide.background.value_or(master ? master->background : PlainBackground());
    FrameConverter converter(m_document, m_page, background);
    for (const SlideShape& shape : slide.shapes) converter.ConvertShapeToFrame(shape, m_asRead);
    if (slide.notes) m_notesAsRead = converter.ConvertNotesPlaceholders(*slide.notes);
    m_fieldIds = std::move(converter.text.fieldIds);
    for (const auto& frame : m_asRead) {
        if (!frame->getLineList()) layoutFrameContent(m_document, *frame);
    }
    m_mayBeEdited = true;
}

Bytes SlideResaver::rewrite(const SlideEntry& listed, std::vector<CFrame*> asRead,
                            std::vector<CFrame*> edited, const SlideIds& ids) {
    constexpr uint16_t kSlideFooters = 3;
    const PersistObject object = m_source.directory.read(listed.persistId);
    const std::vector<art::Record> drawings = RecordsOf(object.body(), RT_Drawing);
    if (drawings.empty() && !edited.empty()) throw DamagedData("a slide without a drawing");
    PptDrawingRewriter rewriter(m_document, m_tables, m_source, listed, std::move(asRead), std::move(edited));
    const auto writeDrawing = [&](CStream& out) {
        if (!drawings.empty()) rewriter.rewriteDrawing(out, drawings[0]);
    };
    rewriter.movesOutline = m_isCopy;
    Bytes drawing = Capture(writeDrawing);
    if (rewriter.movesOutline && !m_isCopy) drawing = Capture(writeDrawing);
    hasMovedOutline = rewriter.movesOutline;

    const std::optional<ByteReader> ownFooters = FindRecord(object.body(), RT_HeadersFooters);
    const bool dropsFooters = !rewriter.droppedFooters.empty();
    return Capture([&](CStream& out) {
        RewriteContainer(out, {object, object.body()}, [&](const art::Record& record) {
            if (record.type == RT_SlideAtom) return CopyWithWord(out, record, kNotesIdAt, ids.notes);
            if (record.type == RT_NotesAtom) return CopyWithWord(out, record, kSlideIdAt, ids.slide);
            if (record.type == RT_HeadersFooters) return dropsFooters;
            if (record.type != RT_Drawing) return false;
            if (dropsFooters) {
                WriteFooters(
                    out,
                    ownFooters.value_or(BodyOf(m_source.container.body(), RT_HeadersFooters, kSlideFooters)),
                    rewriter.droppedFooters);
            }
            WriteBytes(out, std::exchange(drawing, {}));
            return true;
        });
    });
}

std::optional<Bytes> SlideResaver::rewriteSlide(const SlideIds& ids) {
    hasMovedOutline = false;
    if (!m_mayBeEdited) return {};
    std::vector<CFrame*> asRead;
    for (const auto& frame : m_asRead) asRead.push_back(frame.get());
    return rewrite(entry, std::move(asRead), FramesOfPage(m_document, m_page), ids);
}

bool SlideResaver::needsNewNotes() const {
    return m_page.getPlaceholderFrame() && (!notesEntry || (m_mayBeEdited && !m_notesAsRead));
}

std::optional<Bytes> SlideResaver::rewriteNotes(const SlideIds& ids) {
    hasMovedOutline = false;
    if (!m_mayBeEdited) return {};
    CFrame* notes = m_page.getPlaceholderFrame();
    if (!notes) return rewrite(*notesEntry, {}, {}, ids);
    // Notes that were empty got their frame when the user wrote them.
    const std::unique_ptr<CFrame> edited = m_notesAsRead->clone();
    edited->setLineList(notes->getLineList()->copyAll());
    return rewrite(*notesEntry, {m_notesAsRead.get()}, {edited.get()}, ids);
}

}  // namespace kx::ppt
