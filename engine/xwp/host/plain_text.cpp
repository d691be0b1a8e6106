#include "engine/xwp/host/plain_text.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <map>
#include <tuple>
#include <unordered_set>
#include <utility>

#include "engine/common/errors.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/task/task.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/plain_characters.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/host/original_lines.h"
#include "engine/xwp/host/text_encoding.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/numbering.h"

namespace kx {

// ---- Reading

namespace {

// The direction is taken from the first letter. Nothing without a letter.
std::optional<bool> RunsRightToLeft(std::u16string_view paragraph) {
    for (char16_t code : paragraph) {
        const Script script = ScriptClass(code);
        if (script != Script::neutral && script != Script::digit && code > u' ')
            return script == Script::arabic || script == Script::hebrew;
    }
    return {};
}

class PlainTextFilter : public DocumentFilter {
public:
    explicit PlainTextFilter(DecodedText file) : m_text(std::move(file.text)), m_encoding(file.encoding) {}

    const TextEncoding& encoding() const { return m_encoding; }

    bool load(CWpDocument& document, int32_t) override {
        constexpr size_t kPortion = 32 * 1024;
        CLineList& lines = *findLastFrame(document)->getLineList();
        if (std::exchange(m_isUnread, false)) lines.removeAll();  // the empty paragraph of a new document
        const size_t end = m_place + kPortion;
        while (m_place <= std::min(end, m_text.size()))
            lines.append(MakeParagraph(document, takeParagraph()));
        const bool isDone = m_place > m_text.size();
        // Long texts need the memory themselves.
        if (m_place > m_text.size() / 2)
            m_text = m_text.substr(std::min(std::exchange(m_place, 0), m_text.size()));
        return isDone;
    }

private:
    // The text after the last line end is a paragraph, too, even if it is empty.
    std::u16string_view takeParagraph() {
        const size_t start = m_place, end = std::min(m_text.find_first_of(u"\r\n", start), m_text.size());
        m_place = end + (m_text.compare(end, 2, u"\r\n") == 0 ? 2 : 1);
        return std::u16string_view(m_text).substr(start, end - start);
    }

    static std::unique_ptr<CLine> MakeParagraph(CWpDocument& document, std::u16string_view text) {
        CCharAttr letters = document.m_CharAttrPool.m_Default;
        const int32_t leftToRight = document.m_CharAttrPool.findOrAdd(letters);
        CTextCharArray cells(text.data(), static_cast<int32_t>(text.size()), leftToRight);
        YieldToNextTask();
        letters.rightToLeft = true;
        for (CTextChar& cell : cells) {
            if (IsHebrewOrArabic(cell.code)) cell.attrIndex = document.m_CharAttrPool.findOrAdd(letters);
        }
        YieldToNextTask();
        cells.add({leftToRight, kParagraphMark});

        CParaAttr paragraph = document.m_ParaAttrPool.m_Default;
        paragraph.rightToLeft = RunsRightToLeft(text).value_or(paragraph.rightToLeft);
        paragraph.align = paragraph.rightToLeft ? ParaAlign::right : ParaAlign::left;
        auto line = std::make_unique<CLine>(std::move(cells));
        line->m_nParaAttr = document.m_ParaAttrPool.findOrAdd(paragraph);
        line->m_bParaStart = line->m_bParaEnd = true;
        line->setUnplaced();
        return line;
    }

    std::u16string m_text;
    TextEncoding m_encoding;
    size_t m_place = 0;
    bool m_isUnread = true;
};

}  // namespace

std::unique_ptr<DocumentFilter> OpenTextDocument(CWpDocument&, const std::string& path, const std::string&) {
    return OpenPlainText(CFile(path, FileMode::read).readRest().span());
}

std::unique_ptr<DocumentFilter> OpenPlainText(std::span<const uint8_t> text) {
    return std::make_unique<PlainTextFilter>(DecodeTextFile(text));
}

// ---- Writing

namespace {

bool HasText(const CFrame& frame) {
    if (const CFrameList* members = frame.getChildren())
        return std::any_of(members->begin(), members->end(), HasText);
    const CLineList* text = frame.getLineList();
    return frame.getTable() ||
           (text && !std::all_of(text->begin(), text->end(), std::mem_fn(&CLine::isBlank)));
}

// Floating frames with text, by the last line of the paragraph after which they are written; by null if there
// is none.
using TextBeside = std::multimap<const CLine*, const CFrame*>;

TextBeside CollectTextBeside(CWpDocument& document) {
    std::vector<const CFrame*> frames;
    for (const CFrame& frame : document.m_Frames) {
        if (!frame.m_pAnchorLine && !frame.isInline() && frame.m_pPage && HasText(frame))
            frames.push_back(&frame);
    }
    std::ranges::stable_sort(frames, {}, [](const CFrame* frame) { return getReadingPlace(*frame); });
    TextBeside text;
    for (const CFrame* frame : frames) {
        CLocation place;
        text.emplace(mapPointToText(*frame, place) ? place.line->getParaLastLine() : nullptr, frame);
    }
    return text;
}

class PlainTextWriter {
public:
    PlainTextWriter(const CWpDocument& document, const TextEncoding& encoding, CStream& file)
        : m_document(document), m_characters(document), m_encoding(encoding), m_file(file) {}

    // Returns false if the encoding lacks a character of the text.
    bool writeDocument(const CLine* line, const TextBeside& beside, const CLine* footnotes) {
        m_file.write(m_encoding.mark().data(), m_encoding.mark().size());
        for (; line; line = line->getNextLine()) {
            writeLine(*line);
            writeBeside(line, beside);
        }
        writeBeside(nullptr, beside);
        for (line = footnotes; line; line = line->getNextLine()) writeLine(*line);
        flush();
        return !m_lacksCharacter;
    }

private:
    void writeLine(const CLine& line) {
        const bool hidesLabel = m_document.m_bSlideText && IsEmptyItem(line);
        for (const CTextChar& cell : line.m_Chars) {
            if (hidesLabel && IsListLabelChar(cell)) continue;
            if (IsLineEndChar(cell)) {
                endLine();
                for (const CFrame* frame : std::exchange(m_floating, {})) writeFrame(*frame);
            } else if (const CFrame* frame = cell.getAnchoredFrame(&m_document)) {
                if (frame->isInline() || !HasText(*frame))
                    writeFrame(*frame);
                else
                    m_floating.push_back(frame);
            } else {
                for (char16_t unit : m_characters.read(line.getPage(), cell)) put(unit);
            }
        }
    }

    void writeBeside(const CLine* line, const TextBeside& beside) {
        for (auto [at, end] = beside.equal_range(line); at != end; ++at) writeFrame(*at->second);
    }

    void writeFrame(const CFrame& frame) {
        if (!m_written.insert(&frame).second) return;  // in a damaged file it is anchored in itself
        if (CTable* table = frame.getTable()) {
            writeCells(*table);
        } else if (const CFrameList* members = frame.getChildren()) {
            for (const CFrame& member : *members) writeFrame(member);
        } else if (const CLineList* text = frame.getLineList()) {
            if (m_isInLine) endLine();
            // The text of a cell that a page break divides goes on in its pieces.
            for (const CLine* line = text->getFirst(); line; line = line->getNextLine()) {
                m_written.insert(line->getFrame());
                writeLine(*line);
            }
        } else {
            put(u' ');
        }
    }

    // All parts of the table, because the text of a cell may be as a whole in a later one than the cell.
    void writeCells(CTable& table) {
        for (CTableCell* cell = getCellAtEdge(table, Side::after); cell;
             cell = getCellBeside(*cell, Side::after))
            if (const CFrame* text = getTextFrameOf(*cell, Side::after)) writeFrame(*text);
    }

    // Line ends are only written before further text: the last paragraph mark has none in the file.
    void endLine() {
        putLineEnd();
        m_hasLineEnd = true;
        m_isInLine = false;
    }

    void putLineEnd() {
        constexpr size_t kPortion = 8 * 1024;
        if (!std::exchange(m_hasLineEnd, false)) return;
        m_text += m_encoding.lineEnd;
        if (m_text.size() >= kPortion) flush();
    }

    void put(char16_t unit) {
        putLineEnd();
        m_text += unit;
        m_isInLine = true;
    }

    void flush() {
        const std::optional<std::string> bytes = m_encoding.encode(m_text);
        if (bytes) m_file.write(bytes->data(), bytes->size());
        m_lacksCharacter |= !bytes;
        m_text.clear();
    }

    const CWpDocument& m_document;
    PlainCharacters m_characters;
    const TextEncoding& m_encoding;
    CStream& m_file;
    std::u16string m_text;  // whole lines, until they are written
    bool m_lacksCharacter = false;
    std::unordered_set<const CFrame*> m_written;
    std::vector<const CFrame*> m_floating;  // anchored in the current line: their text follows it
    bool m_hasLineEnd = false;
    bool m_isInLine = false;
};

// Empty for none. After "save as" in another format, the document's path is that of a file without plain
// text.
std::string FindOwnFile(const CWpDocument& document, const std::string& path) {
    if (document.m_nTypeCode != DocumentType::plainText || !document.m_pDocFilter) return {};
    const FileVersion& own = document.m_pDocFilter->file;
    using Path = std::filesystem::path;
    return Path(own.path()).extension() == Path(path).extension() && own.isOnDisk() ? own.path() : "";
}

// The file without its byte order mark, if it has more than text; else empty.
std::string ReadOriginal(const std::string& path, const TextEncoding& encoding) {
    if (path.empty()) return {};
    const HeapBlock bytes = CFile(path, FileMode::read).readRest();
    const std::string_view file = AsText(bytes.span()), mark = encoding.mark();
    if (!file.starts_with(mark) || !HasMoreThanText(file.substr(mark.size()), encoding)) return {};
    return std::string(file.substr(mark.size()));
}

bool WriteAs(const TextEncoding& encoding, CWpDocument& document, const std::string& path,
             const std::string& original) {
    FileReplacement target(path);
    CMemStream edited;
    CStream& file = original.empty() ? static_cast<CStream&>(target.file()) : edited;
    PlainTextWriter writer(document, encoding, file);
    if (!writer.writeDocument(getFirstLine(document), CollectTextBeside(document),
                              findNoteLine(document, NoteKind::footnote, 1)))
        return false;
    if (!original.empty()) {
        const std::string_view mark = encoding.mark(), text = AsText(edited.getBuffer()).substr(mark.size());
        const std::string merged = std::string(mark) + WithOriginalLines(text, original, encoding);
        target.file().write(merged.data(), merged.size());
    }
    target.file().seek(0);
    if (!encoding.isRecognizedIn(target.file())) return false;
    YieldToNextTask();  // a cancelled save ends here, before the old file is replaced
    target.commit();
    return true;
}

}  // namespace

void SavePlainText(CWpDocument& document, const std::string& path) {
    const std::string own = FindOwnFile(document, path);
    if (!own.empty() && !document.m_bModified) return CopyFileForSave(own, path);
    const auto* reader = dynamic_cast<const PlainTextFilter*>(document.m_pDocFilter.get());
    try {
        if (reader && WriteAs(reader->encoding(), document, path, ReadOriginal(own, reader->encoding())))
            return;
    } catch (const std::exception& error) {
        // A text that fills the memory leaves none to compare it with its file.
        if (ErrorCodeOf(error) != kErrorOutOfMemory || document.m_nLoadStatus >= 0) throw;
        NoteCaughtError("a text in its own encoding");
    }
    WriteAs(TextEncoding(), document, path, {});
}

}  // namespace kx
