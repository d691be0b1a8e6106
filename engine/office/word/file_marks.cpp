#include "engine/office/word/file_marks.h"

#include <algorithm>

#include "engine/office/word/drawing_look.h"
#include "engine/xwp/export/content_hash.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"

namespace kx::word {

static size_t HashMembers(const CWpDocument& document, CFrame& group) {
    size_t hash = 0;
    if (const CFrameList* members = group.getChildren())
        for (CFrame& member : *members) hash = CombinedHash(hash, HashContent(document, member));
    return hash;
}

const FileMarks* FileMarks::of(const CWpDocument& document) {
    return dynamic_cast<const FileMarks*>(document.m_pDocFilter.get());
}

int32_t FileMarks::add(FileMark mark) {
    m_marks.push_back(std::move(mark));
    return -static_cast<int32_t>(m_marks.size());
}

FileMark* FileMarks::find(int32_t id) {
    const int64_t index = -int64_t{id} - 1;
    return isId(id) && index < std::ssize(m_marks) ? &m_marks[static_cast<size_t>(index)] : nullptr;
}

bool FileMarks::isAroundChange(int32_t id) const {
    const FileMark* mark = find(id);
    return mark && mark->kind == FileMark::Kind::wrapper && mark->change;
}

bool FileMarks::isAroundResult(int32_t id) const {
    const FileMark* mark = find(id);
    return mark && mark->kind == FileMark::Kind::field && !mark->form;
}

void FileMarks::addDrawing(const CWpDocument& document, CFrame& frame, FileDrawing drawing) {
    const auto look = drawing.markup.empty() ? nullptr : std::make_shared<const DrawingLook>(frame);
    m_drawings[getLastingId(frame)] = {std::move(drawing), HashContent(document, frame),
                                       HashLinkAndPicture(document, frame), HashMembers(document, frame),
                                       look};
}

bool FileMarks::copyDrawing(int32_t frameId, int32_t copyId) {
    const auto kept = m_drawings.find(frameId);
    if (kept == m_drawings.end() || kept->second.drawing.markup.empty()) return false;
    KeptDrawing copy = kept->second;
    copy.drawing.isCopy = true;
    m_drawings[copyId] = std::move(copy);
    return true;
}

bool FileMarks::isCopy(const CFrame& frame) const {
    const auto kept = m_drawings.find(getLastingId(frame));
    return kept != m_drawings.end() && kept->second.drawing.isCopy;
}

bool FileMarks::isInFrontOf(const CFrame& frame, size_t start) const {
    const auto kept = m_drawings.find(getLastingId(frame));
    return kept != m_drawings.end() && kept->second.drawing.markup.empty() &&
           kept->second.drawing.start == start;
}

const FileDrawing* FileMarks::findDrawing(const CWpDocument& document, CFrame& frame) const {
    const auto kept = m_drawings.find(getLastingId(frame));
    if (kept == m_drawings.end() || kept->second.content != HashContent(document, frame)) return nullptr;
    return &kept->second.drawing;
}

std::optional<EditedDrawing> FileMarks::findEditedDrawing(const CWpDocument& document, CFrame& frame) const {
    const auto found = m_drawings.find(getLastingId(frame));
    if (found == m_drawings.end()) return std::nullopt;
    const KeptDrawing& kept = found->second;
    const bool isWhole = (frame.m_nEditFlags & ~(kTextEdited | kObjectEdited)) == 0;
    if (!isWhole || !kept.look || !kept.look->isStillOf(frame) ||
        kept.linkAndPicture != HashLinkAndPicture(document, frame))
        return std::nullopt;
    const DrawingPlace &was = kept.look->place(), is(frame);
    // The text of a diagram is not in the markup.
    const std::string& markup = kept.drawing.markup;
    const bool mayHaveNewText = frame.getChildren() ? markup.find("txbxContent") != markup.npos ||
                                                          kept.members != HashMembers(document, frame)
                                                    : frame.getTextBody() != nullptr;
    return EditedDrawing{&kept.drawing, !was.isSamePlace(is) && !frame.isInline(), was.size != is.size,
                         mayHaveNewText, kept.look->isBehindText() != frame.m_bBehindText};
}

bool HasMoreThanFileMarks(const CTextCharArray& cells) {
    return std::ranges::any_of(cells, [](const CTextChar& cell) {
        return cell.getKind() != CharKind::bookmark || !FileMarks::isId(cell.code);
    });
}

void FileMarks::noteFieldEnd(int32_t id, const CTextCharArray& cells) {
    const CTextChar* last = cells.getLast();
    if (FileMark* field = find(id); field && last)
        field->isSilent = last->code == id && last->getKind() == CharKind::bookmark;
}

std::span<const CTextChar> CellsOfFileMark(std::span<const CTextChar> cells, int32_t id) {
    const auto end = std::ranges::find_if(cells, [id](const CTextChar& cell) {
        return cell.code == id && cell.getKind() == CharKind::bookmark && (cell.getSubKind() & kBookmarkEnd);
    });
    return {cells.begin(), end};
}

bool HasFileMarkEnd(std::span<const CTextChar> cells, std::span<const Paragraph> following, int32_t id) {
    const auto isWithin = [id](std::span<const CTextChar> cells) {
        return CellsOfFileMark(cells, id).size() < cells.size();
    };
    return isWithin(cells) || std::ranges::any_of(following, [&](const Paragraph& paragraph) {
               return isWithin(paragraph.getChars());
           });
}

bool HoldsText(std::span<const CTextChar> cells) {
    return std::ranges::any_of(cells, [](const CTextChar& cell) {
        const bool isMark = cell.getKind() == CharKind::bookmark || cell.getKind() == CharKind::field;
        return !isMark && !IsListLabelChar(cell) && !IsLineBreakChar(cell);
    });
}

bool IsFieldAlive(const FileMark& field, std::span<const CTextChar> rest, int32_t id) {
    const bool isInNextParagraph = rest.empty();
    return isInNextParagraph || !CellsOfFileMark(rest, id).empty() || field.isSilent;
}

}  // namespace kx::word
