#include "engine/ooxml/docx_reader/paragraph.h"

#include <algorithm>

#include "engine/office/common/line_heights.h"
#include "engine/ooxml/docx_reader/line_spacing.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::docx {

namespace {

constexpr int32_t kPageInDigits = 132;
// Links in black are painted blue; this is the black of one that does not want to stand out.
constexpr uint32_t kQuietLinkColor = 0x010101;

bool IsEastAsian(char16_t code) {
    return (code >= 0x1100 && code <= 0x11FF) || (code >= 0x2E80 && code <= 0x2FDF) ||
           (code >= 0x3040 && code <= 0xD7A3) || (code >= 0xF900 && code <= 0xFAFF) ||
           (code >= 0xFE30 && code <= 0xFE4F);
}

bool IsPageField(std::string_view instruction) {
    instruction.remove_prefix(std::min(instruction.find_first_not_of(' '), instruction.size()));
    return instruction.substr(0, instruction.find_first_of(" \\*")) == "PAGE";
}

CCharAttr AsPlainText(CCharAttr look, uint8_t subKind = 0) {
    look.kind = CharKind::text;
    look.subKind = subKind;
    return look;
}

}  // namespace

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
    if (m_link && look.textColor == 0 && !(look.effects & kUnderline)) look.textColor = kQuietLinkColor;
    if (const CHyperlink* field = m_link ? m_link : m_comment) {
        look.kind = CharKind::field;
        look.subKind = FieldMarkSubKind(*field, kFieldText);
    }
    return m_lastLook = look;
}

int32_t DocxParagraph::intern(const CCharAttr& look) const {
    return m_model.document.m_CharAttrPool.findOrAdd(look);
}

// ---- Text

void DocxParagraph::appendText(std::u16string_view text, const CCharAttr& look) {
    if (text.empty() || hidesText()) return;
    const int32_t attrIndex = intern(look);
    for (char16_t code : text) {
        m_cells.add({attrIndex, code});
        m_hasEastAsianText |= IsEastAsian(code);
    }
    if (!m_largestLook || look.size > m_largestLook->size) m_largestLook = look;
    for (CHyperlink* field : {m_link, m_comment})
        if (field) field->m_strDisplay += RefString(text);
}

void DocxParagraph::appendBreak(TextSubKind kind, CCharAttr look) {
    m_cells.add({intern(AsPlainText(look, kind)), kParagraphMark});
    m_hasBreaks = true;
    const VxRect area = m_model.sections.textArea();
    m_height += (area.bottom - area.top) / 2;
}

void DocxParagraph::appendFrame(std::unique_ptr<CFrame> frame, const CCharAttr& look) {
    if (!frame) return;
    if (frame->isInline()) m_height += frame->getHeight();
    m_cells.add(adoptAnchoredFrame(m_model.document, std::move(frame), intern(look)));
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
    const int32_t code = section.pageNumberFormat == NumberFormat::upperRoman   ? kPageUpperRoman
                         : section.pageNumberFormat == NumberFormat::lowerRoman ? kPageLowerRoman
                                                                                : kPageInDigits;
    if (section.pageNumberInDashes) appendText(u"-", m_lastLook);
    m_cells.add({intern(AsPlainText(m_lastLook, kPageNumberText)), code});
    if (section.pageNumberInDashes) appendText(u"-", m_lastLook);
}

void DocxParagraph::openLink(const ElementEvent& event) {
    const AttributeReader attributes(event);
    closeField(m_link);
    m_inContentsLink = attributes.text("w:anchor").starts_with("_Toc");
    if (std::string_view id = attributes.text("r:id"); !id.empty())
        m_link =
            ConvertHyperlink(m_model.document, m_model.reader.package.getHyperlinkTarget(event.partName, id));
    if (m_link) m_cells.add(FieldMark(*m_link, kFieldStart));
}

void DocxParagraph::openComment(const ElementEvent& event) {
    const std::optional<std::u16string> text =
        m_model.reader.comments.takeText(AttributeReader(event).number("w:id").value_or(0));
    if (!text) return;
    closeComment();
    m_comment = &ConvertComment(m_model.document, *text);
    m_cells.add(FieldMark(*m_comment, kFieldStart));
}

void DocxParagraph::closeComment() { closeField(m_comment); }

void DocxParagraph::closeField(CHyperlink*& field) {
    if (field) m_cells.add(FieldMark(*std::exchange(field, nullptr), kFieldEnd));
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
        m_cells.add(*mark);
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

int32_t DocxParagraph::internParagraphAttr(const CCharAttr& mark, bool isListItem) {
    CParaAttr attr = m_model.attributes.convertParaProps(props());
    if (isListItem && props().beforeAutospacing == true) attr.spaceBefore = 0;
    if (isListItem && props().afterAutospacing == true) attr.spaceAfter = 0;
    attr.pageBreakBefore &= m_context.isBody;

    const CCharAttr& largest = m_largestLook.value_or(mark);
    const DocxSectionProps& section = m_model.sections.current();
    const bool hasGrid = m_context.isBody && section.docGridType != DocxSectionProps::Grid::none;
    const FontScript script = m_hasEastAsianText ? FontScript::eastAsian : FontScript::latin;
    convertLineSpacing(props(),
                       {largest.size, NaturalLineHeightPercent(m_model.document, largest, script),
                        hasGrid ? section.linePitch : 0},
                       attr);

    // An average letter is half as wide as its font is high.
    const int64_t lineCount =
        1 + int64_t{m_cells.getCount()} * largest.size / 2 / std::max<int32_t>(m_context.width, largest.size);
    const double extra = ImportLineSpacingExtra(attr.lineRule, attr.lineValue, largest.size);
    m_height += lineCount * ToInt(largest.size + extra) + attr.spaceBefore + attr.spaceAfter;
    return m_model.document.m_ParaAttrPool.findOrAdd(attr);
}

CLine& DocxParagraph::appendTo(CLineList& lines, const CTextCharArray& lead) {
    const CCharAttr mark = lookOf(m_own.markRunProps);
    CLine& first = *lines.append(std::make_unique<CLine>());
    const bool isListItem =
        props().numPr.numId && m_model.lists.convertNumbering(props().numPr, runPropsOf(m_own.markRunProps),
                                                              m_context.backdrop, first);
    first.m_nParaAttr = internParagraphAttr(mark, isListItem);
    first.m_nStyleId = m_model.attributes.findEngineStyleId(inherited().style);
    first.m_bParaStart = first.m_bParaEnd = true;

    first.m_Chars.append(lead);
    first.m_Chars.append(m_cells);
    // A break at the end is the paragraph's mark, so that the next page does not begin with an empty line.
    if (m_cells.isEmpty() || !IsLineBreakChar(*m_cells.getLast()))
        first.m_Chars.add({intern(mark), kParagraphMark});
    if (m_hasBreaks || !lead.isEmpty()) divideAtBreaks(lines, first);
    for (CLine* line = &first; line; line = line->getNextInList()) rebindAnchors(m_model.document, *line);
    return first;
}

void DocxParagraph::divideAtBreaks(CLineList& lines, CLine& first) {
    CParaAttr continued = m_model.document.m_ParaAttrPool.get(first.m_nParaAttr);
    continued.pageBreakBefore = false;
    for (int32_t index = first.getCharCount() - 2; index >= 0; --index) {
        if (!IsLineBreakChar(*first.getChar(index))) continue;
        CLine& rest = *lines.insertAfter(&first, std::make_unique<CLine>(first.m_Chars.splitOff(index + 1)));
        rest.m_nParaAttr = m_model.document.m_ParaAttrPool.findOrAdd(continued);
        rest.m_nStyleId = first.m_nStyleId;
        rest.m_bParaStart = rest.m_bParaEnd = true;
    }
}

}  // namespace kx::docx
