/*
 * Sets up a document for its type: first the flags, then the parts and default formats that depend
 * on them, and at last the pages. initDocument runs the steps in that order, and the helpers read
 * what earlier steps left in the document. The document must already have its first page, master
 * page and alternative page, its font table, style list and field list, because these are used
 * without a check.
 */
#include "engine/xwp/host/document_init.h"

#include "engine/common/platform.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/style_list.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

// Documents of these types get default pages only when the caller asks for PageDefaults::always.
bool HasPagesOfItsOwn(DocumentType type) {
    return IsSlideType(type) || type == DocumentType::doc || type == DocumentType::docx ||
           type == DocumentType::note;
}

// Whether the format of a link's text has its colour and line.
bool SaysHowLinksLook(DocumentType type) {
    return type == DocumentType::doc || type == DocumentType::docx || type == DocumentType::html ||
           type == DocumentType::mht;
}

// Word's files have the number alone, raised, and count endnotes i, ii, iii.
void SetWordNoteNumbers(CWpDocument& document) {
    for (CNoteSettings* notes : {&document.m_FootnoteSettings, &document.m_EndnoteSettings}) {
        notes->suffix = RefString();
        notes->raised = true;
    }
    document.m_EndnoteSettings.numberFormat = static_cast<uint8_t>(NumberFormat::lowerRoman);
}

void SetDefaultAttributes(CWpDocument& document) {
    constexpr uint16_t kSlideFontSize = 360;
    constexpr double kSingleSlideSpacing = 120, kDocxSpacing = 130;
    const WpDefaults& defaults = GetWpDefaults();
    CCharAttr& letters = document.m_CharAttrPool.m_Default = defaults.defaultCharAttr;
    // The font id belongs to this document's font table, so it is set after the shared defaults
    // have been copied over the whole attribute.
    letters.fontIdFar = letters.fontIdLatin = document.m_FontTable->addFontByName(defaults.defaultFontName);
    if (document.m_bSlides) letters.size = letters.size2 = kSlideFontSize;

    CParaAttr paragraph;
    if (document.m_nTypeCode == DocumentType::docx) paragraph.lineValue = kDocxSpacing;
    // This replaces the whole pool. The changes to m_Default further down must come later or they
    // would be lost.
    document.m_ParaAttrPool = CParaAttrPool(paragraph);
    if (document.m_bSlides) document.m_ParaAttrPool.m_Default.lineValue = kSingleSlideSpacing;
    // Styles have a line value of their own, so they are brought in line once the default for the
    // type is settled: 130 for docx, 120 for slides.
    for (const auto& style : *document.m_StyleList)
        style->paraFormat.attr.lineValue = document.m_ParaAttrPool.m_Default.lineValue;
    if (document.m_bRightToLeft) {
        document.m_ParaAttrPool.m_Default.align = ParaAlign::right;
        document.m_ParaAttrPool.m_Default.rightToLeft = true;
    }
    document.m_bEastAsianBreaks = defaults.lineBreakListsOn;
    document.m_bHangingPunctuation = defaults.hangingListOn;
}

void SetDefaultFormat(CPage& page) {
    page.m_Size = GetWpDefaults().pageSize;
    page.m_Setup = GetWpDefaults().pageSetup;
}

void setupDefaultPages(CWpDocument& document) {
    CPage& page = *document.m_Pages.getPage(1);
    CPage& master = *document.m_MasterPages.getPage(1);
    SetDefaultFormat(page);
    SetDefaultFormat(master);
    if (document.m_bSlides) {
        document.m_szSlide = {14425, 10819};
        page.m_Size.width = document.m_szSlide.x;
        page.m_Size.height = document.m_szSlide.y;
        // Slides stop here, without column frames or a first text.
        return;
    }
    makeColumnFrames(master);
    CFrame* column = makeColumnFrames(page);
    // In continuous view the text begins in the column of the alternative page, although the
    // normal page has got its columns too. For that reason setupLongPage is called on that page
    // before this function.
    if (document.m_bContinuousView) column = document.m_AltPages.getPage(1)->m_pColumns->getFirst();
    initFrameText(document, *column);
}

}  // namespace

void initDocument(CWpDocument& document, DocumentType type, PageDefaults pages) {
    // The type, m_bSlides and m_bRightToLeft have to be set before SetDefaultAttributes, which
    // chooses font size, line spacing and alignment by them.
    document.m_nTypeCode = type;
    document.m_bSlides = document.m_bSlideText = IsSlideType(type);
    document.m_bCompatLayout = HasPagesOfItsOwn(type) && !document.m_bSlides;
    // Spaces between paragraphs add up exactly where the compatible layout is off: a docx shares
    // them, an html page adds them.
    document.m_bAddsSpaces = !document.m_bCompatLayout;
    document.m_FieldList->m_bUnderlinesLinks = !SaysHowLinksLook(type);
    if (type == DocumentType::doc || type == DocumentType::docx) SetWordNoteNumbers(document);
    document.m_bContinuousView =
        type == DocumentType::plainText || type == DocumentType::html || type == DocumentType::mht;
    document.m_bRightToLeft = IsRightToLeftLocale();
    document.m_Numbering = MakePart<CNumberingTable>();
    document.m_CmdEngine = MakePart<CCmdEngine>(document);

    SetDefaultAttributes(document);
    attachEditor(document);
    if (!document.m_bSlides) setupLongPage(*document.m_AltPages.getPage(1));
    // A plain text or html document gets its pages here in either mode, a docx just with
    // PageDefaults::always.
    if (pages == PageDefaults::always || !HasPagesOfItsOwn(type)) setupDefaultPages(document);
    // Comes last, when the pages and their first text are in place.
    document.m_CmdEngine->updatePages();
}

}  // namespace kx
