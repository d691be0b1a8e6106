#include "engine/ooxml/docx_reader/paragraph.h"

#include <algorithm>

#include "engine/office/common/line_heights.h"
#include "engine/office/word/links.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::docx {

DocxParagraph::DocxParagraph(DocxModel& model, const StoryContext& context)
    : m_model(model), m_context(context), m_text(model.document), m_fields(context.inHeaderFooter) {}

// ---- Formats

const DocxParagraph::Inherited& DocxParagraph::inherited() {
    if (m_inherited) return *m_inherited;
    const DocxReader& reader = m_model.reader;
    const DocxStyle* style = reader.styles.find(m_own.styleId, DocxStyle::Type::paragraph);
    Inherited& all = m_inherited.emplace(
        Inherited{style, reader.styles.docDefaults.paraProps, reader.styles.docDefaults.runProps});
    for (const DocxFormats* formats : {m_context.tableFormats, style ? &style->formats : nullptr}) {
        if (!formats) continue;
        all.paragraph.applyOver(formats->paraProps);
        all.run.applyOver(formats->runProps);
    }
    ApplyParaProps(all.paragraph, m_own, reader.numbering);
    return all;
}

DocxRunProps DocxParagraph::runPropsOf(const DocxRunProps& own) {
    DocxRunProps all = inherited().run;
    if (!own.styleId.empty()) {
        if (const DocxStyle* style = m_model.reader.styles.find(own.styleId, DocxStyle::Type::character))
            all.applyOver(style->formats.runProps);
    }
    all.applyOver(own);
    return all;
}

CCharAttr DocxParagraph::lookOf(const DocxRunProps& own) {
    const std::optional<DocxShading>& shading = props().shading;
    const bool isShaded = shading && !shading->isClear;
    const Backdrop backdrop = !isShaded                   ? m_context.backdrop
                              : shading->needsLightText() ? Backdrop::dark
                                                          : Backdrop::light;
    CCharAttr look = m_model.attributes.convertRunProps(runPropsOf(own), backdrop);
    if (m_inContentsLink) {
        look.effects &= kBold;
        look.textColor = backdrop == Backdrop::dark ? look.textColor : 0;
    }
    // An entry of the table of contents is not shown as a link; the marks around it keep the link for a save.
    return m_lastLook = word::LookInFields(look, m_inContentsLink ? nullptr : m_link, m_comment);
}

// ---- Text

void DocxParagraph::appendText(std::u16string_view text, const CCharAttr& look) {
    if (text.empty() || m_fields.hideText()) return;
    m_text.appendText(text, look);
    for (CHyperlink* field : {m_link, m_comment})
        if (field) field->m_strDisplay += RefString(text);
}

void DocxParagraph::appendBreak(TextSubKind kind, const CCharAttr& look) {
    m_text.appendBreak(kind, look, m_model.sections.page());
}

void DocxParagraph::appendFrame(std::unique_ptr<CFrame> frame, const CCharAttr& look) {
    m_text.appendFrame(std::move(frame), look);
}

// ---- Fields, links and comments

void DocxParagraph::endField() {
    if (const std::optional<PageField> field = m_fields.end()) insertPageNumberField(*field);
}

void DocxParagraph::insertPageNumberField(const PageField& field) {
    if (field.isCount) return m_text.appendPageCount(m_lastLook);
    const DocxSectionProps& section = m_model.sections.current();
    if (section.pageNumberInDashes) appendText(u"-", m_lastLook);
    m_text.appendPageNumber(field.format.value_or(section.pageNumberFormat), m_lastLook);
    if (section.pageNumberInDashes) appendText(u"-", m_lastLook);
}

void DocxParagraph::openLink(const ElementEvent& event) {
    const AttributeReader attributes(event);
    const std::string_view id = attributes.text("r:id"), anchor = attributes.text("w:anchor");
    std::string address = id.empty() ? "" : m_model.reader.package.getHyperlinkTarget(event.partName, id);
    if (!anchor.empty() && address.find('#') == std::string::npos) address.append("#").append(anchor);

    closeField(m_link);
    m_inContentsLink = anchor.starts_with("_Toc");
    m_link = ConvertHyperlink(m_model.document, address);
    if (m_link) append(FieldMark(*m_link, kFieldStart));
}

void DocxParagraph::openComment(const ElementEvent& event) {
    const std::optional<DocxComment> comment =
        m_model.reader.comments.take(AttributeReader(event).number("w:id").value_or(0));
    if (!comment) return;
    closeComment();
    m_comment = &word::AddComment(m_model.document, comment->text);
    m_comment->m_strAuthor = RefString(comment->author);
    m_comment->m_strInitials = RefString(comment->initials);
    m_comment->m_strDate = RefString(comment->date);
    append(FieldMark(*m_comment, kFieldStart));
}

void DocxParagraph::closeComment() { closeField(m_comment); }

void DocxParagraph::closeField(CHyperlink*& field) {
    if (field) append(FieldMark(*std::exchange(field, nullptr), kFieldEnd));
}

void DocxParagraph::closeFields() {
    closeField(m_link);
    closeField(m_comment);
    m_inContentsLink = false;
}

// ---- Elements

void DocxParagraph::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "r") {
        HandChildrenTo(m_run.emplace(*this), event);
    } else if (name == "pPr") {
        m_inherited.reset();
        HandChildrenTo(m_own, event);
    } else if (name == "hyperlink") {
        openLink(event);
        event.wantEnd = true;
    } else if (name == "fldSimple") {
        m_fields.begin();
        m_fields.addInstruction(AttributeReader(event).text("w:instr"));
        m_fields.separate();
        event.wantEnd = true;
    } else if (name == "commentRangeStart") {
        openComment(event);
    } else if (name == "commentRangeEnd") {
        closeComment();
    } else if (std::optional<CTextChar> mark = m_model.bookmarks.read(event)) {
        append(*mark);
    } else if (!FollowFallback(event)) {
        event.skip = name == "del" || name == "moveFrom" || name.ends_with("Pr");
    }
}

void DocxParagraph::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "fldSimple") endField();
    if (name != "hyperlink") return;
    closeField(m_link);
    m_inContentsLink = false;
}

// ---- Lines

word::ParagraphFormat DocxParagraph::formatOf(bool isListItem) {
    CParaAttr attr = m_model.attributes.convertParaProps(props());
    if (isListItem && props().beforeAutospacing == true) attr.spaceBefore = 0;
    if (isListItem && props().afterAutospacing == true) attr.spaceAfter = 0;
    attr.pageBreakBefore &= m_context.isBody;

    const DocxSectionProps& section = m_model.sections.current();
    const bool snaps = m_context.isBody && section.docGridType != DocxSectionProps::Grid::none &&
                       props().snapToGrid != false;
    return {attr,
            {props().lineRule.value_or(DocxParaProps::SpacingRule::automatic),
             props().line.value_or(kSingleLineSpacing), snaps ? section.linePitch : 0},
            m_model.attributes.findEngineStyleId(inherited().style),
            lookOf(m_own.markRunProps)};
}

// A hidden mark hides the label only together with all the text.
bool DocxParagraph::addLabel(CLine& line) {
    DocxRunProps mark = runPropsOf(m_own.markRunProps);
    if (m_text.showsText()) mark.vanish.reset();
    return m_model.lists.convertNumbering(props().numPr, mark, m_context.backdrop, line);
}

CLine& DocxParagraph::appendTo(CLineList& lines, const CTextCharArray& lead) {
    CLine& first = *lines.append(std::make_unique<CLine>());
    const bool isListItem = props().numPr.numId && addLabel(first);
    m_text.finish(first, lead, formatOf(isListItem), m_context.width);
    return first;
}

}  // namespace kx::docx
