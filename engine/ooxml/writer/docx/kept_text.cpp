// Paragraphs and tables that are still as the file has them go back word by word; one that was changed keeps
// its properties (source_file.h).
#include <algorithm>

#include "engine/common/scoped_value.h"
#include "engine/office/word/file_marks.h"
#include "engine/office/word/paragraph_end.h"
#include "engine/ooxml/docx_reader/content_control.h"
#include "engine/ooxml/docx_reader/parts/format_styles.h"
#include "engine/ooxml/docx_reader/parts/styles.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/xwp/export/table_grid.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/style_list.h"

namespace kx::docx_writer {
namespace {

using word::FileMark;

// What is still open behind a stretch of text, less what was open before it.
int64_t CountOpenFields(std::string_view markup) {
    int64_t open = 0;
    for (const std::string_view type : ValuesOf("w:fldCharType", markup))
        open += type == "begin" ? 1 : type == "end" ? -1 : 0;
    return open;
}

bool IsInlineTable(const CFrame* frame) { return frame && frame->getTable() && frame->isInline(); }

// Most text has none of what is asked for.
std::vector<XmlSource> FindAll(XmlSource markup, std::string_view element) {
    return markup.text.find(element) == markup.text.npos ? std::vector<XmlSource>()
                                                         : markup.descendants(element);
}

std::vector<int32_t> IdsOf(XmlSource markup, std::string_view element) {
    std::vector<int32_t> ids;
    for (const XmlSource& each : FindAll(markup, element))
        ids.push_back(static_cast<int32_t>(each.number("w:id")));
    return ids;
}

// In a narrow cell it takes several lines.
std::u16string LabelOf(const CLine& first) {
    std::u16string label;
    for (const CLine* line = &first; line; line = line->getNextLine()) {
        for (const CTextChar& cell : line->m_Chars)
            if (IsListLabelChar(cell)) label += static_cast<char16_t>(cell.code);
        if (!line->getLastChar() || !IsListLabelChar(*line->getLastChar())) break;
    }
    label.resize(label.find_last_not_of(u" \t") + 1);
    return label;
}

// Whether the item's bullet has the size in its list of the file, if that names one. Numbers may have
// another: they would begin again in a list of their own.
bool HasSizeOfBullet(const CWpDocument& document, int32_t numId, const CLine& item) {
    const docx::SourceText* source = docx::SourceText::of(document);
    const std::optional<docx::DocxList> list =
        source ? source->numbering().resolveNumbering(numId) : std::nullopt;
    const docx::DocxNumLevel* level = list ? list->level(item.m_nLevel) : nullptr;
    const auto label = std::ranges::find_if(item.m_Chars, IsListLabelChar);
    if (!level || level->numFmt < NumberFormat::none || label == item.m_Chars.end()) return true;
    const int32_t size = document.getCharAttr(*label).size;
    return level->runProps.size.value_or(size) == size;
}

// Collects the labels of all list items in the frames that are anchored in a text, in the order in which a
// reader counts them.
void CollectLabels(const CWpDocument& document, std::span<const CTextChar> text,
                   std::vector<std::u16string>& labels);

void CollectLabels(const CWpDocument& document, CLine* first, std::vector<std::u16string>& labels) {
    for (const Paragraph& paragraph : CollectParagraphs(first)) {
        CollectLabels(document, paragraph.getChars(document), labels);
        if (paragraph.firstLine->m_nBulletId != 0) labels.push_back(LabelOf(*paragraph.firstLine));
    }
}

void CollectLabels(const CWpDocument& document, CFrame& frame, std::vector<std::u16string>& labels) {
    if (CTable* table = frame.getTable()) {
        const TableCellGrid grid = BuildTableCellGrid(*table);
        for (const TableGridRow& row : grid.rows)
            for (const TableGridCell& place : row.cells)
                if (place.cell && !place.isContinuation)
                    CollectLabels(document, getCellFirstLine(*place.cell), labels);
    } else if (const CFrameList* members = frame.getChildren()) {
        for (CFrame& member : *members) CollectLabels(document, member, labels);
    } else {
        CollectLabels(document, frame.getFirstLine(), labels);
    }
}

void CollectLabels(const CWpDocument& document, std::span<const CTextChar> text,
                   std::vector<std::u16string>& labels) {
    for (const CTextChar& cell : text)
        if (CFrame* frame = cell.getAnchoredFrame(&document)) CollectLabels(document, *frame, labels);
}

// Wraps the elements of a block in one element, so that they can be read as XML.
std::string Wrapped(std::string_view block) { return "<w:body>" + std::string(block) + "</w:body>"; }

// Whether something that the file does not have goes with the paragraph, or with one in its tables.
bool HoldsLooseFrames(const CWpDocument& document, const DocumentText& text, const Paragraph& paragraph) {
    if (text.looseFrames.empty()) return false;
    if (text.looseFrames.contains(paragraph.firstLine)) return true;
    for (const CTextChar& cell : paragraph.getChars(document)) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        for (const CTable* part = frame ? frame->getTable() : nullptr; part; part = GetNextTablePart(*part))
            for (const CFrame* inTable : part->getCellFrames())
                for (const Paragraph& each : CollectParagraphs(inTable->getFirstLine()))
                    if (HoldsLooseFrames(document, text, each)) return true;
    }
    return false;
}

}  // namespace

void StoryWriter::findOrigins(std::span<const std::span<const Paragraph>> sections) {
    const SourceFilePart* file = m_part.source();
    if (!file || !m_inFile) return;
    const size_t start = file->placeOf(m_inFile);
    m_origins = StoryOrigins(m_save.document, m_save.formerNotes, m_save.stackOf(m_save.document.m_Frames),
                             file->blocksWithin(start, start + m_inFile.text.size()), sections);
}

std::optional<size_t> StoryWriter::placeInFile(std::span<const Paragraph> text) const {
    for (; !text.empty(); text = text.first(text.size() - 1))
        if (const Origin origin = m_origins.find(text.back()); origin.block) return origin.block->start;
    return std::nullopt;
}

// Writes the first block again as the file has it. Returns the number of its paragraphs; 0, and writes
// nothing, if it has been changed. The last one of a section takes the section's properties.
size_t StoryWriter::writeKept(std::span<const Paragraph> rest, std::unique_ptr<XmlElementNode>& section) {
    const Origin origin = m_origins.find(rest.front());
    const auto count = origin.isKept ? static_cast<size_t>(origin.block->paragraphs) : 0;
    // A link around it would change it.
    if (count == 0 || count > rest.size() || !m_links.empty()) return 0;
    if (!countsAsInFile(*rest.front().firstLine)) return 0;
    m_following = rest.subspan(count);
    std::vector<CTextChar> cells;
    for (const Paragraph& paragraph : rest.first(count)) {
        if (HoldsLooseFrames(m_save.document, m_save.text, paragraph)) return 0;
        const std::vector<CTextChar> chars = paragraph.getChars(m_save.document);
        cells.insert(cells.end(), chars.begin(), chars.end());
    }
    std::optional<KeptText> text = keptMarkup(*origin.block, cells, section);
    if (!text) return 0;
    addKept(*origin.block, cells, *std::move(text));
    return count;
}

// Whether the markup needs nothing from the text around it that may have changed.
bool StoryWriter::isWholeInFile(std::span<const CTextChar> cells, XmlSource markup) const {
    const bool mustEndComments = m_following.empty() && m_endsComments;
    const auto wouldJoin = [this](const CTextChar& cell) {
        const FileMark* mark =
            cell.getKind() == CharKind::bookmark ? m_save.fileMarks->find(cell.code) : nullptr;
        return mark && word::WouldJoinNow(m_save.document, *mark, m_following);
    };
    return hasWholeFields(cells, markup.text) && !needsOtherNoteIds(markup) &&
           word::EndAttributeInFile(m_save.document, cells, m_following) == cells.back().attrIndex &&
           std::ranges::none_of(cells, wouldJoin) && !(mustEndComments && leavesCommentOpen(markup));
}

// Returns the markup of a block with the present properties of its section; nothing if it cannot be kept.
std::optional<StoryWriter::KeptText> StoryWriter::keptMarkup(const docx::SourceBlock& block,
                                                             std::span<const CTextChar> cells,
                                                             std::unique_ptr<XmlElementNode>& section) {
    const SourceFilePart& file = *m_part.source();
    std::string before;
    for (const docx::SourceRange& marks : block.before) before += file.textOf(marks);
    const std::string_view own = file.textOf(block), sectionEnd = file.textOf(block.sectionEnd);
    const std::string whole = Wrapped(before + std::string(own) + std::string(sectionEnd));
    if (!isWholeInFile(cells, {whole})) return std::nullopt;
    const bool hasSection = !FindAll({whole}, "sectPr").empty(), endsSection = m_following.empty() && section;
    if (hasSection != endsSection) return std::nullopt;
    // An empty paragraph with a section's end, after other text, would be read as that end alone.
    const bool hasOwnEnd = !hasSection || !sectionEnd.empty();
    if (!hasOwnEnd && m_lastBlock == Block::paragraph && !word::HoldsText(cells)) return std::nullopt;

    constexpr std::string_view kSection = "<w:sectPr/>";
    KeptText text{Wrapped(before), Wrapped(own), Wrapped(sectionEnd)};
    std::string& last = sectionEnd.empty() ? text.own : text.sectionEnd;
    if (endsSection) last = Replaced(last, FindAll({last}, "sectPr").back().text, kSection);
    for (std::string* each : {&text.before, &text.own, &text.sectionEnd}) {
        std::optional<std::string> linked = WithOwnLinks(m_part, std::move(*each), file.name());
        if (!linked) return std::nullopt;
        *each = *std::move(linked);
    }
    if (!countsAsInFile(cells, block)) return std::nullopt;
    if (endsSection)
        last.replace(last.rfind(kSection), kSection.size(), ElementText([&](XmlElementNode& root) {
                         root.appendChild(std::exchange(section, nullptr));
                     }));
    return text;
}

void StoryWriter::addKept(const docx::SourceBlock& block, std::span<const CTextChar> cells, KeptText text) {
    const auto table = std::ranges::find_if(
        cells, [&](const CTextChar& cell) { return IsInlineTable(cell.getAnchoredFrame(&m_save.document)); });
    const bool isTable = table != cells.end();
    if (isTable && m_lastBlock == Block::table &&
        !(m_lastKept && m_part.source()->areNeighbours(*m_lastKept, block)))
        writeEmptyParagraph();
    const auto add = [&](std::string markup) {
        markup = withWholeComments(std::move(markup));
        AddSource(container(), XmlSource{markup}.content());
        noteKept({}, {markup});
    };
    const ScopedValue inMarkup(m_markupHas, &block);
    m_rest = cells;
    m_isKeeping = true;
    add(std::move(text.before));
    startBlocks(cells);
    if (isTable) startBlocksAround(*table->getAnchoredFrame(&m_save.document));
    add(std::move(text.own));
    noteKept(cells, {});
    writeOtherBookmarks(cells);
    endBlocks(cells);
    add(std::move(text.sectionEnd));
    m_rest = {};
    m_isKeeping = false;
    m_lastKept = &block;
    m_lastBlock = isTable ? Block::table : Block::paragraph;
    m_lastTable = nullptr;
}

bool StoryWriter::endsAsInFile() const {
    if (!m_lastKept) return false;
    const SourceFilePart& file = *m_part.source();
    const size_t end = file.placeOf(m_inFile) + m_inFile.text.size();
    return FindAll({Wrapped(file.textOf({m_lastKept->end, end}))}, "p").empty();
}

// Whether all up to the end of a control that begins in the text before `cells` is as in the file.
bool StoryWriter::isKeptUpTo(std::span<const CTextChar> cells, int32_t control) const {
    if (!m_isKeeping) return false;
    if (word::CellsOfFileMark(cells, control).size() < cells.size()) return true;
    const auto isKeptIn = [&](std::span<const Paragraph> text) -> std::optional<bool> {
        for (const Paragraph& paragraph : text) {
            const std::vector<CTextChar> chars = paragraph.getChars(m_save.document);
            const std::span<const CTextChar> inControl = word::CellsOfFileMark(chars, control);
            const bool isEnd = inControl.size() < chars.size(),
                       isBehind = isEnd && std::ranges::all_of(inControl, [](const CTextChar&cell) {
                                      return cell.getKind() == CharKind::bookmark;
                                  });
            if (!isBehind && !m_origins.isKept(paragraph)) return false;
            if (isEnd) return true;
        }
        return std::nullopt;
    };
    std::optional<bool> isKept = isKeptIn(m_following);
    for (auto later = m_laterSections.begin(); !isKept && later != m_laterSections.end(); ++later)
        isKept = isKeptIn(*later);
    return isKept == true;
}

// An index in columns has sections of its own.
bool StoryWriter::hasMarkEnd(std::span<const CTextChar> rest, int32_t id) const {
    return word::HasFileMarkEnd(m_save.document, rest, m_following, id) ||
           std::ranges::any_of(m_laterSections, [&](std::span<const Paragraph> section) {
               return word::HasFileMarkEnd(m_save.document, {}, section, id);
           });
}

// Those in the file must go on ascending. Two references to one note have a text each in the model, which may
// be others now.
bool StoryWriter::needsOtherNoteIds(XmlSource markup) const {
    const auto ascend = [](const std::vector<int32_t>& before, const std::vector<int32_t>& ids) {
        const bool goesOn = before.empty() || ids.empty() || before.back() < ids.front();
        return goesOn && std::ranges::adjacent_find(ids, std::greater_equal()) == ids.end();
    };
    return !ascend(m_save.footnotes, IdsOf(markup, "footnoteReference")) ||
           !ascend(m_save.endnotes, IdsOf(markup, "endnoteReference"));
}

// A field may go on over several paragraphs, some of which are written anew.
bool StoryWriter::hasWholeFields(std::span<const CTextChar> cells, std::string_view markup) const {
    int64_t open = 0;
    for (size_t i = 0; i < cells.size(); ++i) {
        const CTextChar& cell = cells[i];
        const bool isMark = cell.getKind() == CharKind::bookmark && word::FileMarks::isId(cell.code);
        const FileMark* mark = isMark && m_save.fileMarks ? m_save.fileMarks->find(cell.code) : nullptr;
        if (!mark || mark->kind != FileMark::Kind::field) continue;
        if (cell.getSubKind() & kBookmarkStart) {
            ++open;
            if (!hasMarkEnd(cells.subspan(i), cell.code)) return false;
        } else {
            --open;
            const auto isStart = [&](const CTextChar& each) {
                return each.code == cell.code && each.getKind() == CharKind::bookmark;
            };
            if (std::ranges::none_of(cells.first(i), isStart) && !m_fileFields.contains(cell.code))
                return false;
        }
    }
    return CountOpenFields(markup) == open;
}

// Notes which notes, bookmarks, comments and fields the kept markup already has.
void StoryWriter::noteKept(std::span<const CTextChar> cells, XmlSource markup) {
    for (const CTextChar& cell : cells) {
        const uint8_t subKind = cell.getSubKind();
        const bool isMark = cell.getKind() == CharKind::bookmark && word::FileMarks::isId(cell.code);
        const FileMark* mark = isMark && m_save.fileMarks ? m_save.fileMarks->find(cell.code) : nullptr;
        if (!mark || mark->kind != FileMark::Kind::field) continue;
        if (subKind & kBookmarkStart)
            m_fileFields.try_emplace(cell.code);
        else
            m_fileFields.erase(cell.code);
    }
    for (const int32_t id : IdsOf(markup, "footnoteReference")) m_save.footnotes.push_back(id);
    for (const int32_t id : IdsOf(markup, "endnoteReference")) m_save.endnotes.push_back(id);
    for (const int32_t id : IdsOf(markup, "bookmarkStart")) {
        m_save.startedBookmarks.insert(bookmarkKey(id));
        m_save.openBookmarks.insert(bookmarkKey(id));
    }
    for (const int32_t id : IdsOf(markup, "bookmarkEnd")) m_save.openBookmarks.erase(bookmarkKey(id));
    for (const int32_t id : IdsOf(markup, "commentRangeStart")) {
        m_save.comments.try_emplace(id, nullptr);
        m_save.openComments.insert(id);
    }
    for (const int32_t id : IdsOf(markup, "commentRangeEnd")) m_save.openComments.erase(id);
    for (const int32_t id : IdsOf(markup, "commentReference")) {
        m_save.comments.try_emplace(id, nullptr);
        m_save.openComments.erase(id);
        m_save.unreferredComments.erase(id);
        m_save.endedComments.insert(id);
    }
}

std::string StoryWriter::keepMark(XmlSource mark) {
    const auto id = static_cast<int32_t>(mark.number("w:id"));
    const auto isOfMark = [&](const auto& known) {
        return known.second == id && m_save.document.m_BookmarkList->findById(known.first);
    };
    if (mark.name() == "bookmarkStart" && std::ranges::none_of(m_save.file.text().ids.bookmarks, isOfMark))
        return {};
    if (mark.name() == "bookmarkEnd" && !m_save.openBookmarks.contains(bookmarkKey(id))) return {};
    noteKept({}, {Wrapped(mark.text)});
    if (mark.name() == "commentRangeEnd" && !m_save.endedComments.contains(id))
        m_save.unreferredComments.insert(id);
    return std::string(mark.text);
}

bool StoryWriter::leavesCommentOpen(XmlSource markup) const {
    std::set<int32_t> open = openCommentsOfText();
    for (const int32_t id : IdsOf(markup, "commentRangeStart")) open.insert(id);
    for (const int32_t id : IdsOf(markup, "commentRangeEnd")) open.erase(id);
    return !open.empty();
}

// The file may refer to a comment behind the paragraph in which its range ends. What is written anew has both
// in one place. So when only one of the two is kept, it gets the other or goes.
std::string StoryWriter::withWholeComments(std::string text) {
    const std::vector<int32_t> references = IdsOf({text}, "commentReference");
    for (const int32_t id : IdsOf({text}, "commentRangeEnd")) {
        const std::string name = std::to_string(id);
        if (std::ranges::count(references, id) > 0 || m_origins.isKept(m_part.source()->placeOfComment(name)))
            continue;
        const size_t end = text.find("</w:p>", text.find("<w:commentRangeEnd"));
        if (end != text.npos) text.insert(end, "<w:r><w:commentReference w:id=\"" + name + "\"/></w:r>");
    }
    if (m_save.endedComments.empty()) return text;
    for (const char* name : {"commentRangeEnd", "commentReference"})
        if (text.find(name) != text.npos)
            text = XmlSource{text}.withDescendants(name, [&](XmlSource end) {
                const auto id = static_cast<int32_t>(end.number("w:id"));
                return std::string(m_save.endedComments.contains(id) ? "" : end.text);
            });
    return text;
}

// For an element of the file in a paragraph that is written anew. It refers to notes and comments by their
// ids there, of which those of notes must ascend.
std::string StoryWriter::withOwnNotes(std::string element) {
    if (element.find("Reference") == element.npos) return element;
    if (!m_save.file) return docx::WithoutNumbers(std::move(element));
    for (const auto& [name, ids, references] :
         {std::tuple("footnoteReference", &m_save.footnoteIds, &m_save.footnotes),
          {"endnoteReference", &m_save.endnoteIds, &m_save.endnotes}})
        element = XmlSource{element}.withDescendants(name, [&](XmlSource reference) {
            auto id = static_cast<int32_t>(reference.number("w:id"));
            if (!references->empty() && id <= references->back()) id = ids->copy(id);
            references->push_back(id);
            return reference.withNumber("w:id", id);
        });
    element = XmlSource{element}.withDescendants("commentReference", [&](XmlSource reference) {
        const auto id = static_cast<int32_t>(reference.number("w:id"));
        m_save.comments.try_emplace(id, nullptr);
        m_save.openComments.erase(id);
        m_save.unreferredComments.erase(id);
        return std::string(m_save.endedComments.insert(id).second ? reference.text : "");
    });
    return element;
}

// ---- Changed paragraphs

// What has been anchored in the paragraph since comes behind the frames that the file has in front of it.
void StoryWriter::putLeadFirst() {
    if (!m_origin.isOwn || m_origin.block->lead == 0 || !m_save.fileMarks) return;
    const auto frameOf = [&](const CTextChar& cell) { return cell.getAnchoredFrame(&m_save.document); };
    const auto isLead = [&](const CTextChar& cell) {
        const CFrame* frame = frameOf(cell);
        return frame && m_save.fileMarks->isInFrontOf(*frame, m_origin.block->start);
    };
    const auto isNew = [&](const CTextChar& cell) {
        const CFrame* frame = frameOf(cell);
        return frame && !frame->isInline() && !isLead(cell);
    };
    const auto first = std::ranges::find_if(m_chars, isNew);
    const auto end = std::find_if_not(first, m_chars.end(), frameOf);
    std::stable_partition(first, end, isLead);
}

// Finds framed paragraphs and floating tables that the file has in front of the paragraph, and the model as
// frames in it. None if one of them was changed or is gone.
StoryWriter::KeptLead StoryWriter::findKeptLead(std::span<const CTextChar> text) {
    if (!m_origin.isOwn || !m_save.fileMarks) return {};
    size_t count = 0;
    int32_t frames = 0;
    for (; count < text.size(); ++count) {
        CFrame* frame = text[count].getAnchoredFrame(&m_save.document);
        if (frame && !(m_save.fileMarks->isInFrontOf(*frame, m_origin.block->start) &&
                       m_save.fileMarks->findDrawing(m_save.document, *frame)))
            break;
        if (!frame && text[count].getKind() != CharKind::bookmark) break;
        frames += frame != nullptr;
    }
    while (count > 0 && !text[count - 1].getAnchoredFrame(&m_save.document)) --count;
    const SourceFilePart& file = *m_part.source();
    const std::string wrapped = Wrapped(file.textOf(*m_origin.block));
    const std::vector<XmlSource> elements = XmlSource{wrapped}.children();
    if (count == 0 || frames != m_origin.block->lead || elements.empty()) return {};
    const size_t start = wrapped.find('>') + 1,
                 end = static_cast<size_t>(elements.back().text.data() - wrapped.data());
    std::optional<std::string> markup =
        WithOwnLinks(m_part, Wrapped(wrapped.substr(start, end - start)), file.name());
    return markup ? KeptLead{count, *std::move(markup)} : KeptLead();
}

void StoryWriter::writeKeptLead(const KeptLead& lead, std::span<const CTextChar> text) {
    AddSource(container(), XmlSource{lead.markup}.content());
    noteKept({}, {lead.markup});
    writeOtherBookmarks(text.first(lead.count));
}

namespace {

struct FrameInFile {
    bool isTable = false;
    std::string_view properties;  // the w:framePr; empty when the style has it
    std::string_view style;
    std::string_view text = {};  // all its paragraphs

    bool continues(const FrameInFile& other) const {
        return !isTable && !other.isTable && properties == other.properties && style == other.style;
    }
};

// Returns the frames and tables in front of the last paragraph. Consecutive paragraphs with equal properties
// share a frame.
std::vector<FrameInFile> FramesInFile(XmlSource blocks) {
    std::vector<FrameInFile> frames;
    std::vector<XmlSource> elements = blocks.children();
    if (!elements.empty()) elements.pop_back();
    for (const XmlSource& element : elements) {
        FrameInFile frame{.isTable = element.name() == "tbl"};
        if (element.name() == "p") {
            frame.properties = element.child("pPr").child("framePr").text;
            if (frame.properties.empty())
                frame.style = element.child("pPr").child("pStyle").attribute("w:val").value_or("");
        } else if (!frame.isTable) {
            continue;
        }
        if (frames.empty() || !frame.continues(frames.back())) frames.push_back(frame);
        std::string_view& text = frames.back().text;
        const char* const start = text.empty() ? element.text.data() : text.data();
        text = {start, element.text.data() + element.text.size()};
    }
    return frames;
}

}  // namespace

// Framed paragraphs cannot hold a table.
static bool HoldsTable(const CWpDocument& document, const CFrame& frame) {
    return std::ranges::any_of(frame.getHeldFrames(document), &CFrame::getTable);
}

// The same for frames of which only the text was changed: they stay framed paragraphs.
size_t StoryWriter::writeChangedLead(std::span<const CTextChar> text) {
    if (!m_origin.isOwn || m_origin.block->lead == 0 || !m_save.fileMarks) return 0;
    std::vector<CFrame*> frames;
    size_t count = 0;
    for (; count < text.size() && std::ssize(frames) < m_origin.block->lead; ++count) {
        CFrame* frame = text[count].getAnchoredFrame(&m_save.document);
        if (!frame && text[count].getKind() != CharKind::bookmark) return 0;
        if (frame) frames.push_back(frame);
    }
    const std::string_view block = m_part.source()->textOf(*m_origin.block);
    const std::string wrapped = Wrapped(block);
    const std::vector<FrameInFile> inFile = FramesInFile({wrapped});
    const auto isSame = [&](const CFrame* frame, const FrameInFile& old) {
        const bool isMoved = frame->m_nEditFlags & ~(kTextEdited | kTextRestructured);
        return m_save.fileMarks->isInFrontOf(*frame, m_origin.block->start) &&
               old.isTable == (frame->getTable() != nullptr) &&
               (old.isTable || !(isMoved || HoldsTable(m_save.document, *frame)));
    };
    if (!std::ranges::equal(frames, inFile, isSame)) return 0;
    for (size_t i = 0; i < frames.size(); ++i) {
        if (inFile[i].isTable) {
            writeTable(*frames[i]);
            continue;
        }
        const std::string_view text = inFile[i].text;
        const auto place = static_cast<size_t>(text.data() - XmlSource{wrapped}.content().data());
        StoryWriter inFrame(m_part, container(), {block.substr(place, text.size())});
        inFrame.m_framePr = inFile[i].properties;
        inFrame.writeText(CollectParagraphs(frames[i]->getFirstLine()));
        m_lastBlock = Block::paragraph;
    }
    writeOtherBookmarks(text.first(count));
    return count;
}

void StoryWriter::placeInFrame(XmlElementNode& properties) const {
    constexpr std::string_view kBefore[] = {"w:pStyle", "w:keepNext", "w:keepLines", "w:pageBreakBefore"};
    size_t place = 0;
    for (const auto& property : properties.children()) {
        if (property->name() == "w:framePr") return;
        place += std::ranges::count(kBefore, property->name()) > 0;
    }
    for (std::unique_ptr<XmlElementNode>& frame : AdoptMarkup(m_part, m_framePr))
        properties.insertChild(place, std::move(frame));
}

// Writes the bookmarks that the kept markup does not have: new ones, and any that the file has after its last
// block.
void StoryWriter::writeOtherBookmarks(std::span<const CTextChar> cells) {
    for (const CTextChar& cell : cells)
        if (cell.getKind() == CharKind::bookmark && !word::FileMarks::isId(cell.code)) writeBookmark(cell);
}

// The tables of a block, without the tables within them.
static std::vector<XmlSource> TablesOf(std::string_view block) {
    std::vector<XmlSource> tables;
    while (!block.empty()) {
        const XmlSource element = XmlSource::RootOf(block);
        const std::vector<XmlSource> found =
            element.name() == "tbl" ? std::vector{element} : element.descendants("tbl");
        tables.insert(tables.end(), found.begin(), found.end());
        block.remove_prefix(static_cast<size_t>(element.text.data() + element.text.size() - block.data()));
    }
    return tables;
}

std::optional<TableInFile> StoryWriter::findTableInFile(const CFrame& table) const {
    const docx::SourceBlock* block = m_origin.isOwn ? m_origin.block : nullptr;
    if (!block) return std::nullopt;
    size_t count = 0, place = 0;
    for (const CTextChar& cell : m_chars) {
        const CFrame* frame = cell.getAnchoredFrame(&m_save.document);
        if (frame == &table) place = count;
        count += frame && frame->getTable();
    }
    const std::string_view markup = m_part.source()->textOf(*block);
    const std::vector<XmlSource> tables = TablesOf(markup);
    const std::span<const TableHash> contents = m_part.source()->tablesOf(*block);
    if (count != tables.size() || count != contents.size()) return std::nullopt;
    return TableInFile{tables[place], contents[place],
                       m_save.document.m_ParaAttrPool.get(block->look.attribute)};
}

// In the order of ECMA-376 17.3.1.26.
// clang-format off
constexpr std::string_view kParagraphProperties[] = {
    "pStyle", "keepNext", "keepLines", "pageBreakBefore", "framePr", "widowControl", "numPr",
    "suppressLineNumbers", "pBdr", "shd", "tabs", "suppressAutoHyphens", "kinsoku", "wordWrap",
    "overflowPunct", "topLinePunct", "autoSpaceDE", "autoSpaceDN", "bidi", "adjustRightInd", "snapToGrid",
    "spacing", "ind", "contextualSpacing", "mirrorIndents", "suppressOverlap", "jc", "textDirection",
    "textAlignment", "textboxTightWrap", "outlineLvl", "divId", "cnfStyle", "rPr"};
// clang-format on

// What the marks of the text tell of it does not count.
static std::string WithoutChanges(XmlSource properties) {
    return properties.withChildren([](XmlSource child) {
        constexpr std::string_view kChanges[] = {"ins",    "del",       "moveFrom", "moveTo",
                                                 "sectPr", "pPrChange", "rPrChange"};
        const bool isChange = std::ranges::count(kChanges, child.name()) > 0;
        return isChange                ? std::string()
               : child.name() == "rPr" ? WithoutChanges(child)
                                       : std::string(child.text);
    });
}

// Some programs write a property twice, each time with other attributes. The last value of each counts.
static std::string PropertyOf(XmlSource properties, std::string_view name) {
    std::string whole;
    for (const XmlSource& each : properties.children(name)) {
        std::string next(each.text);
        for (const auto& earlier : XmlSource{whole}.attributes())
            if (!each.attribute(earlier.name))
                next = XmlSource{next}.withAttribute(earlier.name, earlier.value);
        whole = std::move(next);
    }
    return whole;
}

// Whether a reader of the file will give the paragraph the label that it has, when it stays in its list.
bool StoryWriter::countsAsInFile(const CLine& first) {
    if (first.m_nBulletId == 0) return true;
    if (std::exchange(m_counted, &first) == &first) return m_countsAsInFile;
    const docx::SourceBlock* block = m_origins.find(first).block;
    m_countsAsInFile = block && HasSizeOfBullet(m_save.document, block->item.list, first) &&
                       m_save.file.lists().count(block->item.list, first.m_nLevel, LabelOf(first));
    if (m_countsAsInFile && block->item.list != 0)
        m_save.file.listIds()[first.m_nBulletId] = block->item.list;
    return m_countsAsInFile;
}

// The same for all frames in a text that is still as in the file.
bool StoryWriter::countsAsInFile(std::span<const CTextChar> text, const docx::SourceBlock& block) {
    std::vector<std::u16string> labels;
    CollectLabels(m_save.document, text, labels);
    std::vector<docx::DocxListCounters::Item> items;
    for (const docx::SourceBlock* item : m_part.source()->listItemsWithin(block))
        if (item != &block) items.push_back({item->item.list, item->look.level, std::nullopt});
    if (items.size() == labels.size())
        for (size_t i = 0; i < items.size(); ++i) items[i].label = labels[i];
    return m_save.file.lists().count(items);
}

// In a paragraph that the file has for nothing else. Its marks are behind the text before it. The section
// stays without its end when that cannot be read.
void StoryWriter::writeKeptSectionEnd() {
    const SourceFilePart& file = *m_part.source();
    const std::string end = Wrapped(file.textOf(m_origin.block->sectionEnd));
    const std::vector<XmlSource> sections = FindAll({end}, "sectPr");
    if (sections.size() != 1) return;
    const std::string properties =
        ElementText([&](XmlElementNode& root) { root.appendChild(std::exchange(m_section, nullptr)); });
    const std::string text = Replaced(end, sections.front().text, properties);
    const XmlSource paragraph = XmlSource{text}.child("p");
    AddSource(container(), paragraph.withContent(paragraph.child("pPr").text));
}

XmlSource StoryWriter::findElement() const {
    const SourceFilePart* file = m_part.source();
    if (m_joined)
        return file && m_joined->part == file->name() ? file->elementAt(m_joined->start) : XmlSource();
    if (!m_origin.block) return {};
    const std::string_view text = file->textOf(*m_origin.block);
    const std::string block = Wrapped(text);
    const std::vector<XmlSource> elements = XmlSource{block}.children();
    if (elements.empty() || elements.back().name() != "p") return {};
    const std::string_view last = elements.back().text;
    return {text.substr(static_cast<size_t>(last.data() - XmlSource{block}.content().data()), last.size())};
}

// Behind a paragraph of which nothing is seen, the label is that of the text's own one.
static bool GivesLabel(const word::JoinedParagraph* joined) { return joined && joined->list != 0; }

// The properties that it keeps say which list the paragraph is in.
bool StoryWriter::hasListOfFile() {
    if (!m_origin.block || m_line->m_nBulletId == 0) return false;
    const docx::ParagraphLook &old = m_origin.block->look, now(*m_line, m_mark);
    const bool keepsProperties = GivesLabel(m_joined)
                                     ? m_element && m_joined->list == now.list && m_joined->level == now.level
                                     : m_origin.block->item.isOfLastElement && old.style == now.style;
    return keepsProperties && old.list == now.list && old.level == now.level && countsAsInFile(*m_line);
}

// A new item is in the file's list that the ones around it are in, and so is one that was moved to another
// level, as long as that gives it its label. So a list stays one.
std::optional<DocxNumberingList::Reference> StoryWriter::findListOfFile() {
    const docx::SourceText* source = docx::SourceText::of(m_save.document);
    if (!m_save.file || !source || GivesLabel(m_joined)) return {};
    const docx::SourceBlock* block = m_origin.block;
    const bool isOfBlock = block && block->item.isOfLastElement && block->look.list == m_line->m_nBulletId;
    const auto known = m_save.file.listIds().find(m_line->m_nBulletId);
    if (!isOfBlock && known == m_save.file.listIds().end()) return {};
    const int32_t list = isOfBlock ? block->item.list : known->second;
    const std::optional<docx::DocxList> inFile = source->numbering().resolveNumbering(list);
    const bool counts = inFile && inFile->level(m_line->m_nLevel) &&
                        (isOfBlock ? countsAsInFile(*m_line)
                                   : HasSizeOfBullet(m_save.document, list, *m_line) &&
                                         m_save.file.lists().count(list, m_line->m_nLevel, LabelOf(*m_line)));
    if (!counts) return {};
    return DocxNumberingList::Reference{static_cast<size_t>(list), m_line->m_nLevel};
}

// Null when the file has no such paragraph here.
std::unique_ptr<XmlElementNode> StoryWriter::keptFormat() {
    const bool keepsLabel = !m_list && m_line->m_nBulletId != 0,
               isSame = m_joined ? keepsLabel || !GivesLabel(m_joined)
                                 : m_origin.block && m_origin.block->look.style == m_line->m_nStyleId;
    if (!isSame || !m_element) return nullptr;
    const XmlSource properties = m_element.child("pPr");
    std::string own = properties ? WithoutChanges(properties) : "<w:pPr/>";
    const bool hasFormula = !m_element.descendants("oMathPara").empty(),
               hasNewFormat = !m_joined && m_origin.block->look != docx::ParagraphLook(*m_line, m_mark);
    if (!m_joined && (m_list || m_continuesItem || hasFormula || hasNewFormat)) own = withNewFormat({own});
    std::vector<std::unique_ptr<XmlElementNode>> adopted = AdoptMarkup(m_part, own);
    if (adopted.size() != 1) return nullptr;
    std::unique_ptr<XmlElementNode>& kept = adopted.front();
    if (kept->children().empty() || kept->children().back()->name() != "w:rPr")
        kept->addChildElement("w:rPr");
    return std::move(kept);
}

// Whether the paragraph has its format from a style that is none in the model.
static bool HasFormatStyle(const CWpDocument& document, XmlSource properties) {
    const docx::SourceText* source = docx::SourceText::of(document);
    const docx::DocxStyle* style =
        source
            ? source->styles().find(std::string(properties.child("pStyle").attribute("w:val").value_or("")),
                                    docx::DocxStyle::Type::paragraph)
            : nullptr;
    return style && style->name.starts_with(docx::kParagraphFormats);
}

// All that such a style says is the model's, and the rest the paragraph's own.
std::string StoryWriter::withWholeFormat(XmlSource properties, bool hasOtherList) {
    constexpr std::string_view kInStyle[] = {
        "keepNext",   "keepLines", "pageBreakBefore",   "widowControl", "pBdr", "shd", "wordWrap",
        "snapToGrid", "jc",        "contextualSpacing", "textAlignment"};
    const std::string whole = ElementText([&](XmlElementNode& root) {
        writeWholeFormat(root.addChildElement("w:pPr"), m_line->m_nParaAttr,
                         m_save.document.m_CharAttrPool.get(m_mark.attrIndex),
                         hasOtherList ? takeNumbering() : nullptr);
    });
    std::string content;
    for (const std::string_view name : kParagraphProperties) {
        if (const XmlSource own = XmlSource{whole}.child(name))
            content += own.text;
        else if (std::ranges::count(kInStyle, name) == 0 && !(name == "numPr" && hasOtherList) &&
                 name != "tabs" && name != "bidi")
            content += PropertyOf(properties, name);
    }
    return properties.withContent(content);
}

// The properties in which the paragraph differs from what it was are those of the model.
std::string StoryWriter::withNewFormat(XmlSource properties) {
    const CWpDocument& document = m_save.document;
    const NamedStyle& style = m_style ? *m_style : m_save.namedStyles.standard();
    const docx::ParagraphLook &old = m_origin.block->look, now(*m_line, m_mark);
    const CParaAttr &oldAttr = document.m_ParaAttrPool.get(old.attribute),
                    &attr = document.m_ParaAttrPool.get(now.attribute);
    const auto spaceOf = [](const CParaAttr& each) {
        return std::tuple(each.spaceBefore, each.spaceAfter, each.automaticBefore, each.automaticAfter,
                          each.lineRule, each.lineValue);
    };
    const auto write = [&](const CParaAttr& each, const docx::ParagraphLook& look) {
        return ElementText([&](XmlElementNode& root) {
            XmlElementNode& written = root.addChildElement("w:pPr");
            const bool mayBeInList = look.list != 0 || style.isInList;
            WriteChangedFormat(written, each, style, m_part.tableFormats,
                               mayBeInList ? std::make_unique<XmlElementNode>("w:numPr") : nullptr, nullptr);
            writeMarkLook(written.addChildElement("w:rPr"), document.m_CharAttrPool.get(look.mark));
        });
    };
    const bool hasOtherList = m_list || m_continuesItem || old.list != now.list || old.level != now.level,
               hasOtherSpace = spaceOf(oldAttr) != spaceOf(attr);
    if (!m_style && HasFormatStyle(document, properties)) return withWholeFormat(properties, hasOtherList);
    const std::string before = write(oldAttr, old), after = write(attr, now);
    std::string content;
    for (const std::string_view name : kParagraphProperties) {
        const XmlSource changed = XmlSource{after}.child(name);
        if (name == "numPr" ? hasOtherList : name == "spacing" && hasOtherSpace)
            content += ElementText([&](XmlElementNode& root) {
                if (auto own = name == "numPr" ? takeNumbering() : spacingOf(attr))
                    root.appendChild(std::move(own));
            });
        else if ((name == "jc" && !properties.child(name)) ||
                 ((name == "ind" || name == "tabs") && hasOtherList))
            content += changed.text;  // which a formula or the former list gave it
        else
            content += changed.text == XmlSource{before}.child(name).text ? PropertyOf(properties, name)
                                                                          : std::string(changed.text);
    }
    return properties.withContent(content);
}

// Keeps the tip of a link and the window in which it opens. A link that leads elsewhere now has lost them.
void StoryWriter::keepLinkAttributes(XmlElementNode& element) const {
    if (!m_save.file) return;
    const auto& links = m_save.file.text().links;
    const auto known = links.find(m_links.back()->m_nId);
    if (known == links.end() || known->second.target != m_links.back()->m_strTarget) return;
    for (const auto& [name, value] : known->second.attributes) element.addAttribute(name, value);
}

// Null when the paragraph had no text with this look.
std::unique_ptr<XmlElementNode> StoryWriter::keptRunProperties(int32_t attrIndex) const {
    const bool isSame = m_joined || (m_origin.block && m_origin.block->look.style == m_line->m_nStyleId);
    if (!isSame || !m_element) return nullptr;
    const std::optional<XmlSource> own =
        m_part.source()->propertiesOfRun(m_element, attrIndex, docx::LetterKinds::of(m_text), m_lookMark);
    if (!own) return nullptr;
    std::vector<std::unique_ptr<XmlElementNode>> elements =
        AdoptMarkup(m_part, *own ? own->text : "<w:rPr/>");
    return elements.size() == 1 ? std::move(elements.front()) : nullptr;
}

}  // namespace kx::docx_writer
