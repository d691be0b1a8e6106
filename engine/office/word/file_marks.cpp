/*
 * Stores marks and drawings of a file, and decides when writing whether they still fit the edited
 * document. A reader adds a mark, puts the returned id into the text, and notes the end of a field
 * when its result is complete. Drawings are kept by the lasting id of their frame, with hashes and
 * a snapshot taken at that time. Writers look both up again and compare them with the present text
 * or frame, so nothing has to be updated during editing.
 */
#include "engine/office/word/file_marks.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/common/text/letter_case.h"
#include "engine/office/word/drawing_look.h"
#include "engine/office/word/note_marks.h"
#include "engine/xwp/export/content_hash.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_list.h"

namespace kx::word {

// Stays 0 for a frame without members.
static size_t HashMembers(const CWpDocument& document, CFrame& group) {
    size_t hash = 0;
    if (const CFrameList* members = group.getChildren())
        for (CFrame& member : *members) hash = CombinedHash(hash, HashContent(document, member));
    return hash;
}

void TrackedChange::addNote(CWpDocument& document, CCharAttr look, NoteSubKind kind,
                            std::unique_ptr<CLineList> text) {
    look.hidden = false;
    // The code of the mark is the index that the note is about to get, so the mark must be made
    // before the note is appended.
    hiddenText.add(CTextChar::make(static_cast<int32_t>(hiddenNotes.size()),
                                   document.m_CharAttrPool.findOrAdd(LookOfNoteMark(look)), CharKind::note,
                                   kind));
    hiddenNotes.push_back(std::move(text));
}

const CHyperlink* TrackedChange::findComment(std::optional<int32_t> id) const {
    const auto found =
        std::ranges::find(hiddenComments, id, [](const auto& comment) { return comment->m_nId; });
    return found == hiddenComments.end() ? nullptr : found->get();
}

const FileMarks* FileMarks::of(const CWpDocument& document) {
    // The cast gives null when there is no filter, and also when the filter is of another class.
    return dynamic_cast<const FileMarks*>(document.m_pDocFilter.get());
}

int32_t FileMarks::add(FileMark mark) {
    m_marks.push_back(std::move(mark));
    // The first mark has the id -1, the second -2. Marks are only appended to a deque, so pointers
    // from find() stay valid when more are added.
    return -static_cast<int32_t>(m_marks.size());
}

FileMark* FileMarks::find(int32_t id) {
    // The id -3 gives the index 2. The calculation has 64 bits because the lowest 32-bit id can't
    // be negated in 32.
    const int64_t index = -int64_t{id} - 1;
    return isId(id) && index < std::ssize(m_marks) ? &m_marks[static_cast<size_t>(index)] : nullptr;
}

MarkedText FileMarks::meaningOfMark(int32_t id) const {
    const FileMark* mark = find(id);
    if (!mark) return MarkedText::other;
    switch (mark->kind) {
        case FileMark::Kind::field:
            return mark->form ? MarkedText::other : MarkedText::fieldResult;
        case FileMark::Kind::wrapper:
            // A wrapper without a tracked change is only an element around the text and has no
            // meaning of its own.
            if (!mark->change) return MarkedText::other;
            return mark->isDeletion() ? MarkedText::deletion : MarkedText::insertion;
        case FileMark::Kind::markup:
            return mark->content.starts_with("<m:") ? MarkedText::formula : MarkedText::other;
        default:
            return MarkedText::other;
    }
}

std::u16string_view FileMarks::promptOfMark(int32_t id) const {
    constexpr FileMark::Kind kControls[] = {FileMark::Kind::wrapper, FileMark::Kind::block,
                                            FileMark::Kind::cells};
    const FileMark* mark = find(id);
    // The kind is checked as well, since `text` holds other things for other marks, such as the
    // result of a date field. The returned view points into the mark.
    const bool isPrompt = mark && std::ranges::count(kControls, mark->kind) > 0 &&
                          mark->content.find("<w:showingPlcHdr") != std::string::npos;
    return isPrompt ? mark->text : std::u16string_view();
}

void FileMarks::addDrawing(const CWpDocument& document, CFrame& frame, FileDrawing drawing) {
    // Without markup there is nothing that could be kept after an edit, so no snapshot is taken,
    // and findEditedDrawing() returns nothing for such a frame.
    const auto look = drawing.markup.empty() ? nullptr : std::make_shared<const DrawingLook>(frame);
    m_drawings[getLastingId(frame)] = {std::move(drawing), HashContent(document, frame),
                                       HashLinkAndPicture(document, frame), HashMembers(document, frame),
                                       look};
}

bool FileMarks::copyDrawing(int32_t frameId, int32_t copyId) {
    const auto kept = m_drawings.find(frameId);
    if (kept == m_drawings.end() || kept->second.drawing.markup.empty()) return false;
    // Copied before the insertion below, which can rehash the map and invalidate the iterator. The
    // hashes and the snapshot remain those of the original, so the copied frame is compared with
    // what the original was like when it was read.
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
    // Any change of the hashed content counts here. What can be kept in spite of a change is up to
    // findEditedDrawing().
    if (kept == m_drawings.end() || kept->second.content != HashContent(document, frame)) return nullptr;
    return &kept->second.drawing;
}

std::optional<EditedDrawing> FileMarks::findEditedDrawing(const CWpDocument& document, CFrame& frame) const {
    const auto found = m_drawings.find(getLastingId(frame));
    if (found == m_drawings.end()) return std::nullopt;
    const KeptDrawing& kept = found->second;
    // An edit flag other than these two rules out keeping the markup, whatever the comparisons
    // below would say.
    const bool isWhole = (frame.m_nEditFlags & ~(kTextEdited | kObjectEdited)) == 0;
    if (!isWhole || !kept.look || !kept.look->isStillOf(frame) ||
        kept.linkAndPicture != HashLinkAndPicture(document, frame))
        return std::nullopt;
    const DrawingPlace &was = kept.look->place(), is(frame);
    // The text of a diagram is not in the markup.
    const std::string& markup = kept.drawing.markup;
    // This can be true for text that is unchanged: a single frame needs only a text body, and a
    // group only text in its markup. For a group without any there, changed members are the sign.
    const bool mayHaveNewText = frame.getChildren() ? markup.find("txbxContent") != markup.npos ||
                                                          kept.members != HashMembers(document, frame)
                                                    : frame.getTextBody() != nullptr;
    // An inline frame never counts as moved, even if its stored offsets differ.
    return EditedDrawing{&kept.drawing, !was.isSamePlace(is) && !frame.isInline(), was.size != is.size,
                         mayHaveNewText, kept.look->isBehindText() != frame.m_bBehindText};
}

bool HasMoreThanFileMarks(const CTextCharArray& cells) {
    return std::ranges::any_of(cells, [](const CTextChar& cell) {
        return cell.getKind() != CharKind::bookmark || !FileMarks::isId(cell.code);
    });
}

// Other programs bring the result of such a field up to date by themselves.
static bool RenewsItself(std::string_view instruction) {
    constexpr std::string_view kNames[] = {"DATE", "TIME", "CREATEDATE", "SAVEDATE", "PRINTDATE", "EQ"};
    // The name is the first run of ASCII letters and must match as a whole, whatever its case: "
    // date \@ ..." gives "date", which is found, but "DATES" would not be.
    const auto start = std::ranges::find_if(instruction, IsAsciiLetter),
               end = std::find_if_not(start, instruction.end(), IsAsciiLetter);
    return std::ranges::any_of(kNames, [&](std::string_view name) {
        return std::ranges::equal(std::string_view(start, end), name, {}, ToSmallLetter, ToSmallLetter);
    });
}

static std::u16string TextOf(std::span<const CTextChar> cells) {
    std::u16string text;
    for (const CTextChar& cell : cells)
        if (IsPlainTextCharacter(cell)) text += static_cast<char16_t>(cell.code);
    return text;
}

void FileMarks::noteFieldEnd(int32_t id, const CTextCharArray& cells) {
    const CTextChar* last = cells.getLast();
    FileMark* field = find(id);
    if (!field || !last) return;
    const auto isStart = [id](const CTextChar& cell) {
        return cell.code == id && cell.getKind() == CharKind::bookmark;
    };
    // If the last cell is the field's start mark, nothing stands between the two marks. This works
    // only while the end mark has not been appended yet.
    field->isSilent = isStart(*last);
    // The text is kept only for fields that renew themselves, as IsFieldAlive() compares it for no
    // others.
    if (RenewsItself(field->content))
        field->text = TextOf({std::ranges::find_if(cells, isStart), cells.end()});
}

std::span<const CTextChar> CellsOfFileMark(std::span<const CTextChar> cells, int32_t id) {
    const auto end = std::ranges::find_if(cells, [id](const CTextChar& cell) {
        return cell.code == id && cell.getKind() == CharKind::bookmark && (cell.getSubKind() & kBookmarkEnd);
    });
    // Without an end mark the result is as long as the input, and HasFileMarkEnd() relies on this.
    // The end mark itself is left out.
    return {cells.begin(), end};
}

bool HasFileMarkEnd(const CWpDocument& document, std::span<const CTextChar> cells,
                    std::span<const Paragraph> following, int32_t id) {
    const auto isWithin = [id](std::span<const CTextChar> cells) {
        // A shorter result means that the search stopped at an end mark.
        return CellsOfFileMark(cells, id).size() < cells.size();
    };
    // The following paragraphs are read only if the first cells don't have the mark.
    return isWithin(cells) || std::ranges::any_of(following, [&](const Paragraph& paragraph) {
               return isWithin(paragraph.getChars(document));
           });
}

bool HoldsText(std::span<const CTextChar> cells) {
    return std::ranges::any_of(cells, [](const CTextChar& cell) {
        // Fields are passed over like bookmarks, so a paragraph with nothing but these, a label
        // and a line break holds no text.
        const bool isMark = cell.getKind() == CharKind::bookmark || cell.getKind() == CharKind::field;
        return !isMark && !IsListLabelChar(cell) && !IsLineBreakChar(cell);
    });
}

bool IsFieldAlive(const FileMark& field, std::span<const CTextChar> rest, int32_t id) {
    const std::span<const CTextChar> result = CellsOfFileMark(rest, id);
    // The start mark was the last cell of its paragraph. There is nothing to compare here, so the
    // field counts as alive.
    const bool isInNextParagraph = rest.empty();
    // If a date field was read with "3 May" and the text is now "4 May", the field is dropped and
    // the typed date stays as plain text.
    if (!isInNextParagraph && RenewsItself(field.content) && TextOf(result) != field.text) return false;
    // An empty result means that the user has deleted it, unless the field had none when it was
    // read.
    return isInNextParagraph || !result.empty() || field.isSilent;
}

}  // namespace kx::word
