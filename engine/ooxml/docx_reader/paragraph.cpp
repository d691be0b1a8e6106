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

namespace {

bool IsPageField(std::string_view instruction) {
    instruction.remove_prefix(std::min(instruction.find_first_not_of(' '), instruction.size()));
    return instruction.substr(0, instruction.find_first_of(" \\*")) == "PAGE";
}

}  // namespace

DocxParagraph::DocxParagraph(DocxModel& model, const StoryContext& context)
    : m_model(model), m_context(context), m_text(model.document) {}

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
    return m_lastLook = word::LookInFields(look, m_link, m_comment);
}

// ---- Text

void DocxParagraph::appendText(std::u16string_view text, const CCharAttr& look) {
    if (text.empty() || hidesText()) return;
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

bool DocxParagraph::hidesText() const {
    return std::ranges::any_of(m_fields,
                               [](const Field& field) { return !field.showsResult || field.isPageNumber; });
}

void DocxParagraph::addFieldInstruction(std::string_view text) {
    if (!m_fields.empty()) m_fields.back().instruction += text;
}

void DocxParagraph::separateField() {
    if (m_fields.empty()) return;
    m_fields.back().showsResult = true;
    m_fields.back().isPageNumber = m_context.inHeaderFooter && IsPageField(m_fields.back().instruction);
}

// The field may have begun in a paragraph before; only its result can reach so far.
void DocxParagraph::endField() {
    if (m_fields.empty()) return;
    separateField();
    const bool isPageNumber = m_fields.back().isPageNumber;
    m_fields.pop_back();
    if (isPageNumber && !hidesText()) insertPageNumberField();
}

void DocxParagraph::insertPageNumberField() {
    const DocxSectionProps& section = m_model.sections.current();
    if (section.pageNumberInDashes) appendText(u"-", m_lastLook);
    m_text.appendPageNumber(section.pageNumberFormat, m_lastLook);
    if (section.pageNumberInDashes) appendText(u"-", m_lastLook);
}

void DocxParagraph::openLink(const ElementEvent& event) {
    const AttributeReader attributes(event);
    closeField(m_link);
    m_inContentsLink = attributes.text("w:anchor").starts_with("_Toc");
    if (std::string_view id = attributes.text("r:id"); !id.empty())
        m_link =
            ConvertHyperlink(m_model.document, m_model.reader.package.getHyperlinkTarget(event.partName, id));
    if (m_link) append(FieldMark(*m_link, kFieldStart));
}

void DocxParagraph::openComment(const ElementEvent& event) {
    const std::optional<std::u16string> text =
        m_model.reader.comments.takeText(AttributeReader(event).number("w:id").value_or(0));
    if (!text) return;
    closeComment();
    m_comment = &word::AddComment(m_model.document, *text);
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
        beginField();
        addFieldInstruction(AttributeReader(event).text("w:instr"));
        separateField();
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

CLine& DocxParagraph::appendTo(CLineList& lines, const CTextCharArray& lead) {
    CLine& first = *lines.append(std::make_unique<CLine>());
    const bool isListItem =
        props().numPr.numId && m_model.lists.convertNumbering(props().numPr, runPropsOf(m_own.markRunProps),
                                                              m_context.backdrop, first);
    m_text.finish(first, lead, formatOf(isListItem), m_context.width);
    return first;
}

}  // namespace kx::docx
