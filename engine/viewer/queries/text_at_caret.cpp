/*
 * Reads the caret, the selection and the text around them out of the document and packs the
 * answers into protocol structs and UTF-8 strings for the app. The character queries start from a
 * gathered format, whose `attr` holds the values and whose `mask` tells which of them hold for the
 * whole selection; the paragraph queries start from the first line that a command would change.
 * Both link queries go through LinkAt(), which tries a link field first and then a word that reads
 * like an address. Nothing is kept here between calls, but ShowPrevCaret() changes the editing
 * state and GetHyperlinkInfoAtPoint() writes to the context.
 */
#include "engine/viewer/queries/text_at_caret.h"

#include <algorithm>
#include <cmath>

#include "engine/common/lengths.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/text_document/linked_place.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/format/char_flags.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/link_recognition.h"
#include "engine/xwp/text/style_list.h"
#include "engine/xwp/text/tracked_text.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

// ---- The caret

namespace {

// None for one on another page than the single one that is shown.
CaretState StateInView(const CWpDocument& document) {
    const CCaret& caret = *document.m_Caret;
    const CCmdEngine& view = *document.m_CmdEngine;
    const CaretState state = getCaretState(caret);
    const bool isInText = state == CaretState::caret || state == CaretState::selection;
    // Page visibility matters only in the single-page layout; in other layouts, and for states
    // outside text, the caret's own state is passed on. The test for text also has to come before
    // getLine() is used below.
    if (!isInText || view.m_nLayoutMode != LayoutMode::singlePage) return state;
    const CPage* page = caret.getLine()->getPage();
    return page && !view.isPageVisible(page->m_nPageNumber) ? CaretState::none : state;
}

}  // namespace

VxCaretInfo GetCaretInfo(CWpDocument& document, const EngineContext& context) {
    const VxRect rect = getCaretRect(*document.m_Caret);
    const WpDocumentHost* host = GetDocumentHost(context);
    // The app can only draw an upright caret.
    const CaretState state = context.rotation == 0 ? StateInView(document) : CaretState::none;
    // The rectangle is filled in even if the mode is none, so the app has to look at the mode
    // before it draws. Without a host, `hasOnlyMoved` is false.
    return {.position = rect.topLeft(),
            .size = {rect.right - rect.left, rect.bottom - rect.top},
            .mode = static_cast<uint8_t>(state),
            .hasOnlyMoved = host && host->view.onlyCaretMoved};
}

std::optional<VxCharPosition> GetCaretDocPosition(CWpDocument& document) {
    if (document.m_Caret->getMode() != CaretMode::caret) return {};
    const std::optional<CDocPosition> position = PositionOf(document, document.m_Caret->getLocation());
    if (!position) return {};
    return VxCharPosition{position->paraOrdinal, position->charOffset};
}

int32_t GetCaretTextEdge(CWpDocument& document) {
    enum : int32_t { kWithin = 0, kStart = 1, kEnd = 2 };
    const CCaret& caret = *document.m_Caret;
    // The mode is tested first, so the frame is only looked at for a plain caret. Cells answer 0
    // even at the edges of their text.
    if (caret.getMode() != CaretMode::caret || caret.getFrame()->m_nType == FrameType::cell) return kWithin;
    const CRange text = getFlowAt(caret.getLocation());
    // In an empty text the start and the end are the same position, and the start wins: the answer
    // is 1, not 2.
    if (caret.getLocation().isSamePosition(text.start)) return kStart;
    return caret.getLocation().isSamePosition(text.end) ? kEnd : kWithin;
}

std::optional<VxRect> GetCaretWordArea(CWpDocument& document) {
    const CCaret& caret = *document.m_Caret;
    if (caret.getMode() != CaretMode::caret) return {};
    const CRange word = getWordAt(caret.getLocation());
    // A word range that is not filled means that the caret touches no word, for instance between
    // two spaces.
    if (word.getState() != CRange::State::filled) return {};
    // The area is put together from two caret rectangles: left and top come from the one before
    // the first character, right and bottom from the one after the last.
    const VxRect start = CaretRectAt(caret, word.start);
    const VxRect end = CaretRectAt(caret, word.end);
    return VxRect{start.left, start.top, end.right, end.bottom};
}

bool IsCaretShown(CWpDocument& document) { return document.m_Caret->isShown(); }

bool ShowPrevCaret(CWpDocument& document) {
    const CLocation last = document.m_Caret->getLocation();
    // The location can outlive the caret's stay in the text, which is what makes the return
    // possible. An invalid one leaves the document as it is.
    if (last.isValid()) editTextAt(document, last);
    return last.isValid();
}

bool IsStartOfSentence(CWpDocument& document) { return isAtSentenceStart(*document.m_Caret); }

// ---- Text

// For keyboards, which replace what they read.
static std::optional<std::string> TextBeside(const CWpDocument& document, Side side, int32_t count) {
    // The character handed to getTextBeside() to stand for objects. Since keyboards replace what
    // they read by counting characters, an object has to take up a place in the string too.
    constexpr char16_t kObjectReplacement = 0xFFFC;
    if (!document.m_Caret->isInText()) return {};
    return Utf16ToUtf8(getTextBeside(*document.m_Caret, side, count, kObjectReplacement));
}

std::optional<std::string> GetCaretAfterString(CWpDocument& document, int32_t count) {
    return TextBeside(document, Side::after, count);
}

std::optional<std::string> GetCaretBeforeString(CWpDocument& document, int32_t count) {
    return TextBeside(document, Side::before, count);
}

// The text of a table is where the table is.
static std::u16string TextWithTables(const CWpDocument& document, const CRange& range) {
    std::u16string text;
    if (!range.isValid()) return text;
    CLocation from = range.start;
    for (const auto& [line, start, end] : range.getLineParts()) {
        for (int32_t i = start; i < end; ++i) {
            if (line->getChar(i)->getKind() != CharKind::anchor) continue;
            // The range covers just this one anchor. If it yields no cells, the anchor belongs to
            // something other than a table; `from` stays put and the anchor remains part of the
            // current stretch.
            const std::vector<int32_t> cells = getCellIdsIn(document, {{line, i}, {line, i + 1}});
            if (cells.empty()) continue;
            text += CRange(from, {line, i}).getText();
            for (const int32_t id : cells)
                text += TextWithTables(document, getWholeText(*document.findFrameById(id)));
            from = {line, i + 1};
        }
    }
    return text + CRange(from, range.end).getText();
}

std::string GetMarkString(CWpDocument& document) {
    std::u16string text;
    // Three cases: selected cells give their whole texts one after the other, without a separator
    // added here; selected drawing objects give an empty string; otherwise the range of the caret
    // is used.
    if (areFramesSelected(document) && document.m_ObjectSelection.isEmpty())
        for (const int32_t id : getTargetFrameIds(document))
            text += TextWithTables(document, getWholeText(*document.findFrameById(id)));
    else if (document.m_ObjectSelection.isEmpty())
        text = TextWithTables(document, document.m_Caret->getRange());
    return Utf16ToUtf8(text);
}

std::string GetSelectionText(CWpDocument& document) {
    return Utf16ToUtf8(getSelectedText(*document.m_Caret));
}
std::vector<VxRect> GetTextMarkRectInfo(CWpDocument& document) {
    return getSelectionRects(*document.m_Caret);
}

// ---- Attributes

namespace {

// The codes of VxParagraphInfo::horizontalAlignment.
int32_t AlignmentCode(ParaAlign align) { return static_cast<int32_t>(std::min(align, ParaAlign::justify)); }

// FontEvent::flags.
uint32_t FlagsOf(const CCharFormat& format) {
    uint32_t flags = 0;
    for (const CharFlag& flag : kCharFlags) {
        // An effect counts only if it is both set and uniform. If half of a selection is bold, its
        // mask bit is missing and the flag stays off.
        if ((SeenEffects(format.attr) & flag.effect) && (format.mask & flag.mask)) flags |= flag.flag;
    }
    return flags;
}

int32_t Points(int32_t twips) { return MulDivRound(twips, 1, kTwipsPerPoint); }

// Bits of VxFontInfo::mask.
uint32_t UniformValuesOf(const CCharFormat& format) {
    constexpr std::pair<uint32_t, uint32_t> kBits[] = {
        {kMaskFonts | kMaskFontLatin, 0x1},
        {kMaskSizes | kMaskSizeLatin, FontEvent::kSetsSize | FontEvent::kSetsSizeOfLatin},
        {kMaskPlain, 0x10},
        {kMaskTextColor, FontEvent::kSetsTextColor}};
    uint32_t bits = 0;
    // Unlike the other bits, this one also needs the text to be shaded: a selection that is
    // uniformly without highlight does not set it.
    if (format.attr.shaded && (format.mask & kMaskShaded)) bits |= FontEvent::kSetsHighlight;
    for (const auto& [fields, bit] : kBits) {
        // One common field of a pair is enough, so a size that is uniform for Latin text alone
        // still sets the size bits.
        if (format.mask & fields) bits |= bit;
    }
    return bits;
}

// Whether the character at the caret is drawn with the font for East Asian text. At the start of a text that
// is the first one.
bool IsInEastAsianFont(const CCaret& caret) {
    if (!caret.isInText()) return false;
    const CLocation& place = caret.getLocation();
    // Elsewhere it is the character before the caret that decides. In an empty text there is no
    // character on either side, and the result is false.
    const CTextChar* beside = place.getCharAround(isAtTextStart(place) ? Side::after : Side::before);
    return beside && UsesEastAsianFont(beside->code);
}

// The first line that a paragraph command would change, or null.
const CLine* FirstTargetLine(CWpDocument& document) {
    const CLine* first = nullptr;
    // The callback is run for all target ranges and cannot stop the walk, so it keeps the first
    // line it was given and ignores the later ones.
    forEachTargetRange(document, [&](const CRange& range) { first = first ? first : range.start.line; });
    return first;
}

}  // namespace

VxFontInfo GetFontAttInfo(CWpDocument& document) {
    constexpr int32_t kNewTextSurplus = 280;
    const CCaret& caret = *document.m_Caret;
    const CCharFormat format = gatherCharFormat(document);
    const CCharAttr& attr = format.attr;
    const FontRecord* font =
        document.m_FontTable->getFont(IsInEastAsianFont(caret) ? attr.fontIdFar : attr.fontIdLatin);
    // If the caret is not in a text yet, new text will get the app's default font.
    const bool isUnwritten = !caret.isInText() && attr == document.m_CharAttrPool.m_Default;

    // The surplus is in twips, so it adds 280 / 20 = 14 points: a default size of 200 twips is
    // reported as 24. The cast drops fractions, so 210 twips in written text become 10 points.
    return {.font = isUnwritten ? "Roboto"
                    : font      ? Utf16ToUtf8(font->faceName)
                                : "",
            .size = static_cast<uint16_t>((attr.size + (isUnwritten ? kNewTextSurplus : 0)) / kTwipsPerPoint),
            .flags = FlagsOf(format),
            .mask = UniformValuesOf(format),
            .textColor = SeenColor(attr),
            .highlightColor = attr.backColor};
}

VxParagraphInfo GetParaAttInfo(CWpDocument& document) {
    constexpr int32_t kTop = 4;
    const CLine* line = FirstTargetLine(document);
    // Without a line to change, the app gets the default values of the struct.
    if (!line) return {};
    const CParaAttr attr = swapSlideIndents(document, getSeenFormat(document, *line));
    const CFrame& frame = *line->getFrame();
    const CLine* caretLine = document.m_Caret->getLine();
    // Lengths leave here as whole points. The hanging flag is taken from the rounded indent, so it
    // always agrees with `firstLine`: -5 twips round to 0 and do not count as hanging.
    // `lineSpacing` is a percentage or a length in points, depending on `lineSpacingRule`.
    // `lineHeight` belongs to the caret's line, which need not be the line the other values come
    // from, and is -1 if the caret has none.
    return {.verticalAlignment = kTop + static_cast<int32_t>(frame.m_nTextAnchor),
            .horizontalAlignment = AlignmentCode(attr.align),
            .leftMargin = Points(attr.leftIndent),
            .rightMargin = Points(attr.rightIndent),
            .firstLineType = Points(attr.firstIndent) < 0,
            .firstLine = Points(attr.firstIndent),
            .lineSpacingRule = static_cast<int32_t>(attr.lineRule),
            .lineSpacing = attr.lineRule == LineRule::percent ? ToInt(std::round(attr.lineValue))
                                                              : Points(ToInt(attr.lineValue)),
            .spaceBefore = Points(attr.spaceBefore),
            .spaceAfter = Points(attr.spaceAfter),
            .lineHeight = caretLine ? caretLine->getHeight(document) : -1,
            .direction = attr.rightToLeft,
            .textFlow = frame.m_nTextDirection + 1};
}

VxBulletInfo GetBulletType(CWpDocument& document) {
    const std::optional<ListInfo> list = getParagraphBulletInfo(document);
    // `mode` is 0 for bullets and 1 for numbering; a paragraph outside a list gets the default
    // struct.
    return list ? VxBulletInfo{.mode = !list->isBullet, .type = list->preset} : VxBulletInfo();
}

// A file that was saved here has the offered styles under their names.
int32_t GetCurrentFontStyle(CWpDocument& document) {
    constexpr int32_t kOfferedStyles = 7;
    const CLine* line = FirstTargetLine(document);
    const CStyle* own = line ? document.m_StyleList->findMeant(line->m_nStyleId) : nullptr;
    if (own && own->name.view() == u"Normal") return 0;  // also where it was pasted
    // Styles are compared by address, so both sides have to come from findMeant(). The ids start
    // at 1 and the app's list at 0: a match at id 3 returns 2.
    for (int32_t id = 1; own && id <= kOfferedStyles; ++id)
        if (document.m_StyleList->findMeant(id) == own) return id - 1;
    return -1;
}

// Looks at the attributes for typing, not at those of the selected text.
bool IsItalicAtCaret(CWpDocument& document) { return document.m_Caret->m_TypingAttr.effects & kItalic; }

VxHighlight CheckHighlightArea(CWpDocument& document) {
    const CCaret& caret = *document.m_Caret;
    if (!caret.isInText()) return VxHighlight::unknown;
    const CCharFormat format = gatherCharFormat(document);
    // With a selection the text itself decides, without one the attributes that typed text would
    // get.
    const bool isHighlighted = caret.hasSelection() ? format.attr.shaded : caret.m_TypingAttr.shaded;
    // Has to come before the answer below: for a mixed selection `shaded` does not speak for all
    // of the text.
    if (caret.hasSelection() && !(format.mask & kMaskShaded)) return VxHighlight::some;
    return isHighlighted ? VxHighlight::all : VxHighlight::none;
}

int32_t GetFontStyleCount(CWpDocument& document) { return document.m_StyleList->getCount(); }

std::optional<VxStyleInfo> GetFontStyleAttr(CWpDocument& document, int32_t id) {
    const CStyle* style = document.m_StyleList->findById(id);
    if (!style) return {};
    // The style's format is resolved first, so the values below are the effective ones and not
    // just those the style sets itself.
    const CCharFormat format = document.m_StyleList->resolveCharFormat(*style);
    return VxStyleInfo{
        .name = Utf16ToUtf8(style->name),
        .id = style->id,
        .size = format.attr.size / kTwipsPerPoint,
        .flags = FlagsOf(format),
        .textColor = format.attr.textColor,
        .highlightColor = format.attr.backColor,
        .alignment = AlignmentCode(document.m_StyleList->resolveParaFormat(*style).attr.align)};
}

// ---- Links

namespace {

// The app opens what it is told, so links within the document are none for it.
VxHyperlinkInfo InfoOf(const CWpDocument& document, const CField* field, const std::u16string& shown) {
    // The cast also takes care of a null field, which comes out as no link.
    const auto* link = dynamic_cast<const CHyperlink*>(field);
    if (!link || link->m_nLinkType == LinkType::memo) return {};
    // A link that a user has made has the kind of a web address, also one to a place.
    if (link->m_strTarget.view().starts_with(u'#') || !TargetWithin(document, *link).empty()) return {};
    // `shown` is the text in the document; a linked object has none and passes an empty string, so
    // the link's stored display text is used.
    return {.isLink = true,
            .text = shown.empty() ? Utf16ToUtf8(link->m_strDisplay) : Utf16ToUtf8(shown),
            .address = Utf16ToUtf8(link->m_strTarget)};
}

// The link at the character before a position, or at the first one of its paragraph.
VxHyperlinkInfo LinkAt(const CWpDocument& document, CLocation place, int32_t& fieldId) {
    // The index is kept from before the step back, because getLinkText() below is asked about the
    // original position while the field is looked up one character earlier.
    const int32_t index = place.index;
    const CTextChar* before = place.getCharAround(Side::before);
    // Stepping back lets a caret right behind a link still find it. A line break is not crossed,
    // as the character before it belongs to another line.
    if (before && !IsLineBreakChar(*before)) place.moveBack();
    if (const CRange field = getFieldAt(place); field.getState() == CRange::State::filled) {
        // The first character of a field carries its id as the code. `fieldId` is written only
        // here, so callers can tell from their own initial value whether a field was found.
        fieldId = field.start.getCharAround(Side::after)->code;
        return InfoOf(document, document.m_FieldList->findById(fieldId), field.getText());
    }
    std::u16string word;
    if (!place.line->getLinkText(index, word)) return {};
    const std::u16string address = AddressOfWord(word);
    // A word that is no address is still returned as text, with `isLink` false.
    return {.isLink = !address.empty(), .text = Utf16ToUtf8(word), .address = Utf16ToUtf8(address)};
}

}  // namespace

std::optional<VxHyperlinkInfo> GetHyperlinkInfo(CWpDocument& document) {
    const CCaret& caret = *document.m_Caret;
    if (!caret.isInText()) {
        const CFrame* frame = document.m_ObjectSelection.getFirstFrame();
        // The count is tested first, which keeps an empty selection from reaching the null frame.
        if (document.m_ObjectSelection.getCount() != 1 || !frame->m_bHasHyperlink) return {};
        return InfoOf(document, document.m_FieldList->findFrameHyperlink(frame->getId()), {});
    }
    if (selectionHasInlineFrame(caret, true)) return {};
    int32_t fieldId = 0;
    // For a selection its end counts: a link is found if the last selected character is part of
    // it.
    const VxHyperlinkInfo link = LinkAt(document, caret.getRange().end, fieldId);
    // A field that was found but is not offered as a link, such as one to a place in the document,
    // also ends here. Only a selection without any field goes on, to offer its text for a new
    // link.
    if (link.isLink || fieldId != 0 || !caret.hasSelection()) return link;
    return VxHyperlinkInfo{.text = Utf16ToUtf8(getSelectionTextForLink(caret)), .needsRedraw = true};
}

VxHyperlinkInfo GetHyperlinkInfoAtPoint(CWpDocument& document, EngineContext& context, VxPoint point) {
    const CLocation place = locateTextInView(document, ScreenToView(context, point));
    int32_t fieldId = -1;
    const VxHyperlinkInfo link = place.isValid() ? LinkAt(document, place, fieldId) : VxHyperlinkInfo();
    // Works as a toggle: the first tap on field 7 stores 7, a second one stores -1 again.
    // Recognised words have no field, so they leave -1 as well.
    context.link.selected = link.isLink && fieldId != context.link.selected ? fieldId : -1;
    return link;
}

}  // namespace kx
