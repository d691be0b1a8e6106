#include "engine/html/clipboard.h"

#include "engine/common/clipboard_folders.h"
#include "engine/common/task/task.h"
#include "engine/html/export/page_writer.h"
#include "engine/html/filter.h"
#include "engine/xwp/cells/copied_cells.h"
#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/clip/fit_to_place.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/host/scratch_document.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"

namespace kx::html {

namespace {

// The table that is all there is, else null.
CTable* findOnlyTable(CWpDocument& page) {
    CTable* table = nullptr;
    for (const CLine* line = getFirstLine(page); line; line = line->getNextLine()) {
        for (const CTextChar& cell : line->m_Chars) {
            const CFrame* frame = cell.getAnchoredFrame(&page);
            if (frame && frame->getTable() && !table)
                table = frame->getTable();
            else if (frame || (IsPlainTextCharacter(cell) && !cell.isWordBreak(Separators::whitespace)))
                return nullptr;
        }
    }
    return table;
}

// `around` is the text that this comes into, null without any.
void LoadMarkup(std::string_view markup, const TextAround* around, CWpDocument& page) {
    // The byte-order mark overrides a META element with the character set of the original page.
    const auto filter = OpenHtmlPage({.bytes = std::string("\xEF\xBB\xBF").append(markup)},
                                     PageSource::ofClipboard(), around);
    while (!filter->load(page, DocumentFilter::kAllPages)) {
    }
}

// The last paragraph is joined with the one at the caret, unless it contains a table or belongs to a list.
// Null when there is no content.
std::unique_ptr<CClipContent> ClipOfPage(CWpDocument& page) {
    CLine& last = *getLastLine(page);
    const int32_t end = last.getCharCount() - (last.m_Holds.table ? 0 : 1);
    const CRange range({getFirstLine(page), 0}, {&last, end});
    if (range.countCells() == 0) return nullptr;
    auto clip = std::make_unique<CClipContent>(page, range);
    clip->isWholeText = last.m_nBulletId != 0;
    return clip;
}

// For the column and the paragraph at the caret. Null when there is no content.
std::unique_ptr<CClipContent> ReadClip(std::string_view markup, CWpDocument& target) {
    CLine* place = target.m_Caret->getLine();
    const int32_t width = place ? place->getFrame()->getWidth() : 0;
    ScratchDocument page(DocumentType::html);
    std::optional<TextAround> around;
    if (place) {
        const CCharAttr& letters = target.m_Caret->m_TypingAttr;
        around = {getSeenFormat(target, *place->getParaFirstLine()), letters.size};
        CCharAttr& usual = page.document.m_CharAttrPool.m_Default;
        for (int32_t CCharAttr::*font : {&CCharAttr::fontIdLatin, &CCharAttr::fontIdFar})
            if (const FontRecord* known = target.m_FontTable->getFont(letters.*font))
                usual.*font = page.document.m_FontTable->addFontByName(known->faceName);
    }
    page.document.m_bAddsSpaces = target.m_bAddsSpaces;
    CFrame& column = *findLastFrame(page.document);
    if (width > 0) column.m_rcFrame.right = WrapAdd(column.m_rcFrame.left, width);
    LoadMarkup(markup, around ? &*around : nullptr, page.document);
    // It fills the cells of another table, and is an object on a slide.
    const bool isObject = target.m_bSlides || GetEditedTable(target);
    if (CTable* table = isObject ? findOnlyTable(page.document) : nullptr)
        return copyTable(page.document, *table);
    return ClipOfPage(page.document);
}

// Objects without text are written one after the other, whatever their positions were.
void PutInLine(TextFragment& objects) {
    for (const CTextChar& anchor : objects.cells)
        for (const auto& held : objects.frames)
            if (held.frame->getId() == anchor.code) held.frame->m_nInlineMode = CFrame::kInline;
}

void AppendObjects(CWpDocument& page, TextFragment objects) {
    PutInLine(objects);
    CLine& last = *getLastLine(page);
    objects.cells.insertAt(0, CTextChar(last.getLastChar()->attrIndex, kParagraphMark));
    insertFragment(page, {&last, last.getCharCount() - 1}, std::move(objects));
}

}  // namespace

std::string ExportClipboardHtml(const CClipContent& clip, const std::string& folder) {
    ScratchDocument page(DocumentType::html);
    CClipContent::Imported copy = clip.importInto(page.document);
    if (clip.getKind() != CClipContent::Kind::text) PutInLine(copy.text);
    dropNotes(page.document, copy.text);
    // Without a paragraph mark of its own, the last paragraph uses the one of the empty page.
    if (const CTextChar* last = copy.text.cells.getLast(); last && IsLineBreakChar(*last))
        copy.text.cells.removeAt(copy.text.cells.getCount() - 1);
    CLine& first = *getFirstLine(page.document);
    copy.firstHead.applyTo(first);
    const CRange text = insertFragment(page.document, {&first, 0}, std::move(copy.text));
    renumberLabels(page.document, text);  // the list begins here
    for (const auto& objects : clip.objectsBeside)
        if (objects) AppendObjects(page.document, objects->importInto(page.document).text);

    const std::string markup =
        BuildHtmlFragment(page.document, [&](const ExportedPicture& picture, const std::string& name) {
            WriteClipboardFile(folder + '/' + name, picture.bytes.data(), picture.bytes.size());
            return folder + '/' + name;
        });
    const std::string path = folder + "/clip.html";
    WriteClipboardFile(path, markup.data(), markup.size());
    return path;
}

std::u16string sheetTextOfMarkup(std::string_view markup) {
    const NoYield noYield;
    ScratchDocument page(DocumentType::html);
    LoadMarkup(markup, nullptr, page.document);
    const std::unique_ptr<CClipContent> clip = ClipOfPage(page.document);
    return clip ? clip->toTextForSheet() : std::u16string();
}

bool pasteMarkupText(CWpDocument& document, std::string_view markup) {
    const std::unique_ptr<CClipContent> clip = ReadClip(markup, document);
    return clip && pasteClip(document, *clip);
}

}  // namespace kx::html
