// Worker functions for the formats of characters, paragraphs and pages.

#include <algorithm>

#include "engine/api/protocol/app_codes.h"
#include "engine/common/lengths.h"
#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/view/zoom.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/char_flags.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/page/page_format.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

CCharFormat ChangeOf(CWpDocument& document, const FontEvent& event) {
    // Starts from the current format with an empty mask. The values serve as a base, above all for
    // the effects, which share one number, and only what enters the mask is marked as changed.
    CCharFormat change{gatherCharFormat(document).attr, 0};
    CCharAttr& attr = change.attr;
    // An empty name leaves the font alone, even if its bit is set. Otherwise the name goes into
    // the document's font table, and its id is used for both kinds of text.
    if ((event.mask & FontEvent::kSetsFont) && !event.font.empty()) {
        attr.fontIdFar = attr.fontIdLatin = document.m_FontTable->addFontByName(Utf8ToRefString(event.font));
        change.mask |= kMaskFonts | kMaskFontLatin;
    }
    // The size is kept in twips in 16 bits: 3276 points give 65520, which still fits, while 3277
    // would give 65540 and wrap around.
    constexpr int32_t kLargestSize = 3276;
    // Size 0 asks for the size of a fresh CCharAttr.
    const uint16_t size =
        event.size == 0 ? CCharAttr().size
                        : static_cast<uint16_t>(std::min<int32_t>(event.size, kLargestSize) * kTwipsPerPoint);
    // Either request fills both sizes. The masks below decide which of them count.
    if (event.mask & (FontEvent::kSetsSize | FontEvent::kSetsSizeOfLatin)) attr.size = attr.size2 = size;
    if (event.mask & FontEvent::kSetsSize) change.mask |= kMaskSizes;
    if (event.mask & FontEvent::kSetsSizeOfLatin) change.mask |= kMaskSizeLatin;
    if (event.mask & FontEvent::kSetsTextColor) {
        MakeTextColourChange(event.textColor).applyTo(attr);
        change.mask |= kMaskTextColor;
    }
    if (event.mask & FontEvent::kSetsHighlight) {
        MakeHighlightChange(event.highlightColor).applyTo(attr);
        change.mask |= kMaskBackColor | kMaskShaded;
    }
    for (const CharFlag& flag : kCharFlags) {
        if (!(event.mask & flag.request)) continue;
        const bool isOn = event.flags & flag.flag;
        // Switching on also clears what the effect excludes: with effects 5, effect 2 and excludes
        // 4, the result is 3. Switching off clears only its own bits, so 3 becomes 1. Each flag
        // works on the result of the one before, so their order in kCharFlags matters.
        attr.effects = static_cast<uint16_t>(isOn ? (attr.effects & ~flag.excludes) | flag.effect
                                                  : attr.effects & ~flag.effect);
        change.mask |= flag.mask;
    }
    return change;
}

// Fills all values, whether asked for or not, and lets the mask tell which are meant. Numbers out
// of range are moved to the nearest limit instead of being refused.
CParaFormat ChangeOf(const CWpDocument& document, const ParagraphEvent& event) {
    constexpr uint32_t kMaskSpacingValue = 0x4000;
    constexpr uint32_t kFields = kMaskAlign | kMaskLineSpacing | kMaskSpaceBefore | kMaskSpaceAfter |
                                 kMaskFirstIndent | kMaskLeftIndent | kMaskRightIndent | kMaskRightToLeft;
    constexpr auto kLastAlignment = static_cast<uint32_t>(ParaAlign::justify);
    static constexpr int32_t kMostPoints = 1584;
    constexpr int32_t kWidestSpacing = 200;
    constexpr int32_t kHighestPercent = 600;
    // Points become twips after the limit is applied, so the result lies between -31680 and 31680.
    const auto twips = [](int32_t points) {
        return std::clamp(points, -kMostPoints, kMostPoints) * kTwipsPerPoint;
    };

    // The bit for the spacing value is not among the fields. It is turned into the one for line
    // spacing, under which rule and value are set together.
    CParaFormat change{
        {}, (event.mask & kFields) | (event.mask & kMaskSpacingValue ? uint32_t{kMaskLineSpacing} : 0)};
    CParaAttr& attr = change.attr;
    // A code above the last ends as justify. So does a negative one, which becomes a large number
    // without a sign.
    attr.align =
        static_cast<ParaAlign>(std::min(static_cast<uint32_t>(event.horizontalAlignment), kLastAlignment));
    attr.leftIndent = twips(event.leftMargin);
    // In a note, text cannot start left of the margin.
    if (document.m_nTypeCode == DocumentType::note) attr.leftIndent = std::max(attr.leftIndent, 0);
    attr.rightIndent = twips(event.rightMargin);
    attr.firstIndent = twips(event.firstLine);
    attr.spaceBefore = std::max(twips(event.spaceBefore), 0);
    attr.spaceAfter = std::max(twips(event.spaceAfter), 0);
    attr.lineRule =
        static_cast<LineRule>(std::clamp(event.lineSpacingRule, 0, static_cast<int32_t>(LineRule::atLeast)));
    // Needs the rule set just before. A percentage is stored as it is, so 150 stays 150, while for
    // the other rules 18 points become 360 twips.
    attr.lineValue = attr.lineRule == LineRule::percent
                         ? std::clamp(event.lineSpacing, 0, kHighestPercent)
                         : twips(std::clamp(event.lineSpacing, 0, kWidestSpacing));
    attr.rightToLeft = event.direction != 0;
    return change;
}

// Each part is set only if its bit is in the mask. The others keep the state of a new
// PageFormatChange.
PageFormatChange ChangeOf(const PageSetupEvent& event) {
    constexpr uint16_t kOwnMargins = 3;
    PageFormatChange change;
    if (event.mask & PageSetupEvent::kPaper) change.paper = GetPaperPreset(event.paper);
    if (event.mask & PageSetupEvent::kMargins) {
        // The four measures of the event are read only for set 3. Any other set is looked up as a
        // preset.
        change.margins = event.marginSet != kOwnMargins
                             ? GetMarginPreset(event.marginSet)
                             : VxRect(MillimetresToTwips(event.left), MillimetresToTwips(event.top),
                                      MillimetresToTwips(event.right), MillimetresToTwips(event.bottom));
    }
    if (event.mask & PageSetupEvent::kOrientation) change.landscape = event.orientation != 0;
    if (event.mask & PageSetupEvent::kColumns) change.columns = event.columns;
    return change;
}

// Reads the low 16 bits as a number with a sign: 0xFFFF becomes -1, and 5 stays 5.
int32_t PresetOf(const ListEvent& list) { return static_cast<int16_t>(list.preset); }

// Formats may be chosen before anything is typed. So they make a missing caret, as typing does.
CWpDocument& DocumentToFormat(EngineContext& context) {
    CWpDocument& document = TextView(context).document;
    // On slides and with selected frames no caret is made.
    const bool needsCaret = !document.m_bSlides && !areFramesSelected(document);
    if (needsCaret && IsEditable(document)) ensureCaret(document);
    return document;
}

}  // namespace

// ---- Characters

int32_t XwpCharFormat(EngineContext& context, const FontEvent& format) {
    CWpDocument& document = DocumentToFormat(context);
    // Comes before ChangeOf, which can add a font to the document's table. Without a target, the
    // table is left alone.
    if (getTargetFrameIds(document).empty()) return 0;
    // Holds until the function returns and then restores the earlier setting, so later edits are
    // recorded as before.
    const ScopedValue unrecorded(GetWpSettings().undoSuppressed, !format.recordUndo);
    return applyCharFormat(document, ChangeOf(document, format));
}

// One entry for both halves of copying a format: it picks one up if capture is set and applies it
// otherwise. In web layout neither is done.
int32_t XwpFormatCopy(EngineContext& context, bool capture) {
    TextView view(context);
    return !view.isWebLayout() && (capture ? captureFormCopy(view.document) : pasteFormat(view.document));
}

int32_t XwpApplyStyleByIndex(EngineContext& context, const NumberEvent& style) {
    return applyStyleByIndex(DocumentToFormat(context), style.value);
}

// Common frame of the three link commands below. The edit is not even tried outside a note, and
// the view is repainted only if it succeeded.
template <typename Edit>
static int32_t EditLinkRun(EngineContext& context, Edit edit) {
    CWpDocument& document = TextView(context).document;
    if (document.m_nTypeCode != DocumentType::note || !edit(document)) return 0;
    RepaintXwpView(context);
    return 1;
}

int32_t XwpSelectLinkRun(EngineContext& context) {
    return EditLinkRun(context,
                       [](CWpDocument& document) { return selectLinkRun(*document.m_Caret, false); });
}

int32_t XwpRemoveLinkRun(EngineContext& context) { return EditLinkRun(context, removeLinkFromRun); }

int32_t XwpApplyLinkRun(EngineContext& context, const NumberEvent& link) {
    return EditLinkRun(context, [&](CWpDocument& document) {
        return applyLinkToRun(document, static_cast<uint32_t>(link.value));
    });
}

// ---- Paragraphs

int32_t XwpParagraphFormat(EngineContext& context, const ParagraphEvent& format) {
    constexpr int32_t kTop = 4, kBottom = 6, kLastFlow = 7;
    CWpDocument& document = DocumentToFormat(context);
    // One request can change the text direction, the vertical alignment and the paragraphs. The
    // group spans all three.
    const UndoGroup step(document);
    bool isChanged = false;
    if ((format.mask & kMaskTextFlow) && format.textFlow >= 1 && format.textFlow <= kLastFlow) {
        // The codes 1 to 7 become the directions 0 to 6. Code 0 and those above 7 are ignored.
        isChanged |= setFrameTextDirection(document, static_cast<uint8_t>(format.textFlow - 1));
    }
    if ((format.mask & kMaskVertAlign) && format.verticalAlignment >= kTop &&
        format.verticalAlignment <= kBottom) {
        // The codes 4 to 6 become the anchors 0 to 2.
        isChanged |=
            setFrameVerticalAlignment(document, static_cast<TextAnchor>(format.verticalAlignment - kTop));
    }
    // The call must stay on the left of the operator: behind isChanged it would be skipped once
    // the frame had changed.
    return applyParagraphChange(document, ChangeOf(document, format)) || isChanged;
}

int32_t XwpLineSpacingRule(EngineContext& context, const NumberEvent& exact) {
    return setLineSpacingRule(DocumentToFormat(context), exact.value ? LineRule::exact : LineRule::percent);
}

// The first four codes align across, in the order of the table, and those after them align in the
// height of the frame. Code 1 is right, and code 5 gives 5 - 4, so anchor 1.
int32_t XwpAlignment(EngineContext& context, TextAlignment alignment) {
    constexpr ParaAlign kAcross[] = {ParaAlign::left, ParaAlign::right, ParaAlign::center,
                                     ParaAlign::justify};
    CWpDocument& document = DocumentToFormat(context);
    const auto code = static_cast<size_t>(alignment);
    return code < std::size(kAcross)
               ? setAlignment(document, kAcross[code])
               : setFrameVerticalAlignment(document, static_cast<TextAnchor>(code - std::size(kAcross)));
}

int32_t XwpBullets(EngineContext& context, const ListEvent& list) {
    return setBullets(DocumentToFormat(context), PresetOf(list));
}

int32_t XwpNumbering(EngineContext& context, const ListEvent& list) {
    // Of the level, only whether it is 0 is passed on.
    return setNumbering(DocumentToFormat(context), PresetOf(list), list.level != 0);
}

int32_t XwpListLevel(EngineContext& context, bool increase) {
    CWpDocument& document = DocumentToFormat(context);
    return increase ? increaseListLevel(document) : decreaseListLevel(document);
}

// ---- Pages

int32_t XwpPageSetup(EngineContext& context, const PageSetupEvent& setup) {
    TextView view(context);
    // The rest of the document is loaded before the pages are set up anew.
    finishLoading(view.document);
    if (!setPageSetup(view.document, ChangeOf(setup))) return 0;
    // A zoom that fits the width of the text depends on paper and margins, so it is computed again
    // after the change. In other modes the zoom stays.
    if (view.engine.getZoomMode() == kFitTextWidth)
        view.engine.setZoom(ComputeFitZoom(context, FitMode::width), true);
    view.publishPages();
    return 1;
}

int32_t XwpSetPageColumns(EngineContext& context, const ColumnsEvent& columns) {
    CWpDocument& document = TextView(context).document;
    finishLoading(document);
    // Only a note takes columns this way. For other documents 0 is returned, though their loading
    // has been finished by then.
    return document.m_nTypeCode == DocumentType::note && setColumnsRecorded(document, columns.columns);
}

}  // namespace kx
