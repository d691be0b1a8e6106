/*
 * Turns a file embedded in a docx package, such as a web page or another docx, into lines of the
 * outer document. ReadChunk determines its kind, ReadText loads it into a scratch document and
 * takes out the text, and AppendParagraphs makes lines of the imported copy. The scratch document
 * lasts only as long as ReadText. An engine error is noted and gives null, like a file without
 * usable text.
 */
#include "engine/ooxml/docx_reader/chunk.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/stream/stream.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/task/task.h"
#include "engine/html/filter.h"
#include "engine/ooxml/docx_reader/filter.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/fit_to_place.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/plain_text.h"
#include "engine/xwp/host/scratch_document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/lookups.h"

namespace kx::docx {
namespace {

// Programs give them all kinds of names and types, so the first bytes decide where they can.
DocumentType KindOf(std::string_view bytes, std::string_view type) {
    const auto isOfType = [&](std::string_view word) { return type.find(word) != type.npos; };
    // These bytes win over any stated type, so every zip file is tried as a docx.
    if (bytes.starts_with("PK\x03\x04")) return DocumentType::docx;
    if (bytes.starts_with("{\\rtf") || isOfType("rtf")) return DocumentType::none;
    // Has to come before the test for HTML, because a message can have "<html" within its first
    // 1024 bytes.
    if (isOfType("rfc822") || isOfType("multipart") || bytes.starts_with("MIME-Version:"))
        return DocumentType::mht;
    if (isOfType("html") || bytes.substr(0, 1024).find("<html") != bytes.npos) return DocumentType::html;
    return isOfType("text/plain") ? DocumentType::plainText : DocumentType::none;
}

std::unique_ptr<DocumentFilter> OpenChunk(CWpDocument& document, HeapBlock file) {
    const std::string_view bytes = AsText(file.span());
    switch (document.m_nTypeCode) {
        case DocumentType::html:
            return OpenHtmlPage({.bytes = std::string(bytes)});
        case DocumentType::mht:
            return OpenMhtMessage(bytes);
        case DocumentType::plainText:
            return OpenPlainText(file.span());
        // Only docx gets here, since ReadChunk has already returned for files of no known kind.
        default:
            return OpenDocxPackage(
                document, std::make_unique<OpcPackage>(std::make_shared<CMemStream>(std::move(file))));
    }
}

std::unique_ptr<CClipContent> ReadText(DocumentType kind, HeapBlock file, int32_t width, bool addsSpaces) {
    ScratchDocument chunk(kind);
    CWpDocument& document = chunk.document;
    // A docx brings its own page layout. Other kinds get a column as wide as the place for the
    // text: with left at 100 and a width of 5000, right becomes 5100.
    if (kind != DocumentType::docx) {
        document.m_bAddsSpaces = addsSpaces;
        CFrame& column = *findLastFrame(document);
        column.m_rcFrame.right = WrapAdd(column.m_rcFrame.left, width);
    }
    document.m_pDocFilter = OpenChunk(document, std::move(file));
    while (!document.m_pDocFilter->load(document, DocumentFilter::kAllPages)) {
    }
    // Lines that belong to notes are skipped from the end, so that the range ends in the body
    // text.
    CLine* last = getLastLine(document);
    while (last && last->m_nNoteId != 0) last = last->getPrevLine();
    if (!last) return nullptr;
    const CRange text({getFirstLine(document), 0}, {last, last->getCharCount()});
    // A single cell is no more than an empty paragraph, and counts as no text.
    return text.countCells() > 1 ? std::make_unique<CClipContent>(document, text) : nullptr;
}

bool HoldsTable(const CWpDocument& document, const CLine& line) {
    return std::ranges::any_of(line.m_Chars, [&](const CTextChar& cell) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        return frame && frame->getTable() && frame->isInline();
    });
}

void AppendParagraphs(CWpDocument& document, const ParagraphHead& firstHead, TextFragment text,
                      CLineList& lines) {
    // The notes are taken out before dropNotes, so that their text can follow the body as ordinary
    // paragraphs.
    std::vector<NoteText> notes = std::move(text.notes);
    dropNotes(document, text);
    putObjectsBack(document, text, nullptr);
    ParagraphHead head = firstHead;
    auto nextHead = text.heads.begin();
    for (auto cell = text.cells.begin(); cell != text.cells.end();) {
        CLine& line = *lines.append(std::make_unique<CLine>());
        // The break belongs to the line that it ends. Cells "a", "b", break, "c" give two lines,
        // and the second gets a paragraph mark below with the attributes of "c".
        do line.m_Chars.add(*cell);
        while (!IsLineBreakChar(*cell++) && cell != text.cells.end());
        if (!IsLineBreakChar(*line.getLastChar()))
            line.m_Chars.add({line.getLastChar()->attrIndex, kParagraphMark});
        // Each line holds a whole paragraph for now and has no place on a page yet.
        line.m_bParaStart = line.m_bParaEnd = true;
        line.setUnplaced();
        head.applyTo(line);
        line.m_Holds.table = HoldsTable(document, line);
        rebindAnchors(document, line);
        // The first paragraph has firstHead, the second heads[0], the third heads[1]. When they
        // run out, the last head is continued.
        head = nextHead != text.heads.end() ? *nextHead++ : head.continued(document);
    }
    for (NoteText& note : notes) AppendParagraphs(document, note.firstHead, std::move(note.text), lines);
}

}  // namespace

std::unique_ptr<CLineList> ReadChunk(DocxModel& model, const std::string& part, int32_t width) {
    const OpcPackage& package = model.reader.package;
    // Loading a docx yields between its styles (DocxAttributes::convertStyle). No other task may
    // run while the scratch document is the current one.
    const NoYield whileScratchIsCurrent;
    try {
        HeapBlock file = package.openItem(part)->readRest();
        const DocumentType kind = KindOf(AsText(file.span()), package.contentTypes().getContentType(part));
        // A package could hold itself. The document of a chunk has no name, and shows no other documents.
        const bool isNested = kind == DocumentType::docx && model.document.m_Name.isEmpty();
        if (kind == DocumentType::none || isNested) return nullptr;
        const std::unique_ptr<CClipContent> text =
            ReadText(kind, std::move(file), width, model.document.m_bAddsSpaces);
        if (!text) return nullptr;
        CClipContent::Imported copy = text->importInto(model.document);
        auto lines = std::make_unique<CLineList>();
        AppendParagraphs(model.document, copy.firstHead, std::move(copy.text), *lines);
        return lines;
    } catch (const EngineError&) {
        NoteCaughtError("embedded text");
        return nullptr;
    }
}

}  // namespace kx::docx
