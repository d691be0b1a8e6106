/*
 * Turns the elements of one paragraph into characters in m_text, and these into lines. Runs are
 * handed to m_run, while fields, links, tracked changes, formulas and content controls put marks
 * around their text, by which a save can write them again. Formats are merged when first needed
 * and kept in m_inherited. Fields and links still open at the end of the paragraph go to
 * openFields of the context, where later paragraphs find them. closeFields can still append text,
 * so it has to come before appendTo, which finishes the text.
 */
#include "engine/ooxml/docx_reader/paragraph.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/common/xml/kept_markup.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/common/xml/xml_source.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/office/common/line_heights.h"
#include "engine/office/word/links.h"
#include "engine/ooxml/docx_reader/content_control.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/docx_reader/parts/deleted_text.h"
#include "engine/ooxml/docx_reader/parts/empty_element.h"
#include "engine/ooxml/docx_reader/parts/kept_fallback.h"
#include "engine/ooxml/docx_reader/parts/tracked_change.h"
#include "engine/ooxml/docx_reader/place_marks.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::docx {

namespace {

// The elements that are saved again by means of marks around their text.
constexpr std::string_view kMarked[] = {"del",       "moveFrom",   "ins",      "moveTo",    "oMath", "bdo",
                                        "oMathPara", "sdtContent", "smartTag", "customXml", "dir"};
// Each of these must be in kMarked as well, or endElement would not close the mark that
// startElement opens.
constexpr std::string_view kWrappers[] = {"smartTag", "customXml", "dir", "bdo"};

// The first character of a "w:fldSimple", which is saved as a field of several characters.
std::string FirstCharacterOf(const ElementEvent& field) {
    return ElementText([&](XmlElementNode& root) {
        XmlElementNode& character = root.addChildElement("w:fldChar").addAttribute("w:fldCharType", "begin");
        // Copied only where given, so that the saved character has no empty attributes.
        for (const char* name : {"w:fldLock", "w:dirty"})
            if (const std::string_view value = AttributeReader(field).text(name); !value.empty())
                character.addAttribute(name, std::string(value));
    });
}

}  // namespace

DocxParagraph::DocxParagraph(DocxModel& model, const StoryContext& context, DocxParaProps own)
    : m_model(model),
      m_context(context),
      m_own(std::move(own)),
      m_text(model.document),
      m_fields(context.inHeaderFooter) {}

// ---- Formats

const DocxParagraph::Inherited& DocxParagraph::inherited() {
    // The merged formats stay until startElement meets the next "w:pPr" and resets them; a
    // reference to them is not valid beyond that.
    if (m_inherited) return *m_inherited;
    const DocxReader& reader = m_model.reader;
    const DocxStyle* style = reader.styles.find(m_own.styleId, DocxStyle::Type::paragraph);
    Inherited& all = m_inherited.emplace(
        Inherited{style, reader.styles.docDefaults.paraProps, reader.styles.docDefaults.runProps});
    // Later formats win: document defaults, then the table, then the paragraph style, and last the
    // paragraph's own properties. The context may have no table formats, and the style may be
    // unknown.
    for (const DocxFormats* formats : {m_context.tableFormats, style ? &style->formats : nullptr}) {
        if (!formats) continue;
        all.paragraph.applyOver(formats->paraProps);
        all.run.applyOver(formats->runProps);
    }
    ApplyParaProps(all.paragraph, m_own, reader.numbering);
    return all;
}

// Starts from the run format of the paragraph, then applies the character style, then the run's
// own properties. If the paragraph style is bold and the run says it is not, the run wins. An
// unknown character style is passed over.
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
    // Clear shading lets the backdrop of the context show through. Other shading replaces it, so
    // on a dark page a lightly shaded paragraph is treated as light.
    const bool isShaded = shading && !shading->isClear;
    const Backdrop backdrop = !isShaded                   ? m_context.backdrop
                              : shading->needsLightText() ? Backdrop::dark
                                                          : Backdrop::light;
    CCharAttr look = m_model.attributes.convertRunProps(runPropsOf(own), backdrop);
    if (!own.styleId.empty())
        look.styleId = m_model.attributes.findEngineStyleId(
            m_model.reader.styles.find(own.styleId, DocxStyle::Type::character));
    if (m_inContentsLink)
        look = word::LookInContents(m_model.document, look,
                                    m_model.attributes.findEngineStyleId(inherited().style), backdrop);
    // Remembered for insertPageNumberField, as a page number comes with no look of its own.
    return m_lastLook.emplace(look);
}

// ---- Text

void DocxParagraph::appendText(std::u16string_view text, const CCharAttr& look) {
    // Text hidden by a field is not lost: m_fields collects it, and endUnendedField may show it if
    // the field turns out to have no end.
    if (m_fields.hideText()) m_fields.hideRunText(Utf16ToUtf8(text));
    if (text.empty() || m_fields.hideText()) return;
    // An entry of the table of contents is not shown as a link; the marks around it preserve the link for a
    // save.
    const CField* link = m_inContentsLink ? nullptr : m_link;
    m_text.appendText(text, look, link ? link : m_context.comments->innermost());
    // The link collects its text even in a table of contents, where the characters themselves are
    // not tied to it.
    if (m_link) m_link->m_strDisplay += RefString(text);
}

void DocxParagraph::appendAlignedTab(TabKind place, int32_t leader, const CCharAttr& look) {
    m_alignedTabs.push_back({.tabLeader = leader, .tabKind = place});
    appendText(u"\t", look);
}

// When there are no other tabs, those to the edges have stops of their own.
void DocxParagraph::setAlignedTabs(CParaAttr& attr) const {
    // Applies when the aligned tabs are all the tabs of the paragraph and none is to the left. The
    // stops of the paragraph are then replaced by one per kind, with the leader of the first such
    // tab. For a width of 9000 the centre stop is at 4500 and the right one at 9000, which keeps
    // them in ascending order.
    const auto tabs = std::ranges::count_if(cells(), [](const CTextChar& cell) { return cell.code == '\t'; });
    if (m_alignedTabs.empty() || std::ssize(m_alignedTabs) != tabs ||
        std::ranges::count(m_alignedTabs, TabKind::left, &TabStop::tabKind) > 0)
        return;
    attr.tabs.clear();
    for (TabKind kind : {TabKind::center, TabKind::right}) {
        const auto first = std::ranges::find(m_alignedTabs, kind, &TabStop::tabKind);
        if (first == m_alignedTabs.end()) continue;
        attr.tabs.push_back(*first);
        attr.tabs.back().tabPos = kind == TabKind::center ? m_context.width / 2 : m_context.width;
    }
}

void DocxParagraph::appendBreak(TextSubKind kind, const CCharAttr& look) {
    m_text.appendBreak(kind, look, m_model.sections.page());
}

void DocxParagraph::append(const CTextCharArray& marks) {
    for (const CTextChar& mark : marks) append(mark);
}

void DocxParagraph::appendFrame(std::unique_ptr<CFrame> frame, const CCharAttr& look) {
    m_text.appendFrame(std::move(frame), look);
}

// Here start is the number of cells before the drawing was read. No new cell means that the markup
// is kept behind a sign; exactly one new cell with an anchored frame ties the markup to that
// frame. In other cases the markup is not kept.
void DocxParagraph::keepDrawing(int32_t start, word::FileDrawing drawing) {
    if (cells().getCount() == start) {  // nothing of it is shown
        const int32_t sign = beginSign();
        return endSign(sign, std::move(drawing.markup), drawing.part);
    }
    CFrame* frame =
        cells().getCount() == start + 1 ? cells().getLast()->getAnchoredFrame(&m_model.document) : nullptr;
    if (frame) m_model.fileMarks.addDrawing(m_model.document, *frame, std::move(drawing));
}

// Formulas on lines of their own.
void DocxParagraph::beginFormulas() {
    // Formulas set the alignment of a paragraph only if no text is shown before them. Once set
    // here, "w:jc" inside the formula properties can change it.
    if (!m_text.showsText()) m_formulaAlign = m_model.reader.settings.formulaAlign;
    m_formulasStart = cells().getCount();
}

// Most programs write a line break between two of them.
bool DocxParagraph::needsLineForFormula() const {
    // Goes back from the end to where the formulas began and passes over marks. The first
    // character found decides: a line break means that no other is needed, text means that one is.
    // With nothing before it, a first formula gets none.
    for (int32_t index = cells().getCount(); m_formulasStart && --index >= *m_formulasStart;) {
        const CTextChar& cell = *cells().getAt(index);
        if (cell.code == kLineBreak || IsPlainTextCharacter(cell)) return cell.code != kLineBreak;
    }
    return false;
}

void DocxParagraph::beginFormula(ElementEvent& event) {
    // The first look is the base that later ones are copied from. MathRun::look is an index into
    // this list, so one entry has to be added for each look that the formula reports.
    m_formulaLooks.assign(1, {});
    m_formulaLooks.front().latinFont = {"Cambria Math", false};
    event.target = &m_formula.emplace([this](ElementEvent& look) {
        m_formulaLooks.push_back(DocxRunProps(m_formulaLooks.front()));
        HandChildrenTo(m_formulaLooks.back(), look);
    });
}

void DocxParagraph::appendFormula() {
    // A run without a look of its own takes that of the run before it, or at the start that of the
    // first run that has one. For the looks none, 2, none, 3 the text is shown with 2, 2, 2, 3. If
    // no run has a look, the base at 0 is used.
    const MathRuns runs = m_formula->runs();
    m_formula.reset();
    const auto isText = [](const MathRun& run) { return run.look != MathRun::kLikeNeighbour; };
    const auto first = std::ranges::find_if(runs, isText);
    int32_t own = first == runs.end() ? 0 : first->look;
    CCharAttr look = lookOf(m_formulaLooks[own]);
    for (const MathRun& run : runs) {
        if (isText(run) && run.look != own) look = lookOf(m_formulaLooks[own = run.look]);
        // Italics and script positions come from the formula alone, so those of the look are
        // cleared before the effects of the run are added.
        look.effects = static_cast<uint16_t>((look.effects & ~(kItalic | kScript)) | run.effects);
        appendText(run.text, look);
    }
}

// ---- Fields and links

// The text of a check box or drop-down list comes from the data of its first character.
void DocxParagraph::beginField(const FormField& form, std::string character, const CCharAttr& look) {
    // There is no field in a page number.
    if (m_fields.showsResult() && m_fields.isPageNumber()) endUnendedField();
    const std::u16string shown = form.data() ? form.data()->shownText() : u"";
    // A field without form data begins as usual. A form field with nothing to show also begins as
    // a field, but takes its data along. One with text to show is written here at once.
    if (!form.data()) return m_fields.begin(std::move(character));
    if (shown.empty()) return m_fields.begin(std::move(character), true, form.data());
    const int32_t mark = openFileMark({.kind = word::FileMark::Kind::markup,
                                       .fieldBegin = std::move(character),
                                       .text = shown,
                                       .form = form.data()});
    appendText(shown, look);
    closeFileMark(mark);
    // The mark already has the first character, so this field begins with an empty one. It is
    // still needed, as the file will send the separator and the end.
    m_fields.begin({}, false);
}

void DocxParagraph::separateField() {
    m_fields.separate();
    // A field becomes a link only if no other link is open, or if the open one merely continues
    // from an earlier paragraph and can be closed for it. Other fields are kept by a mark.
    const std::optional<word::LinkTarget> target =
        m_fields.isEmpty() || (m_link && !m_continuesLink) ? std::nullopt : m_fields.linkTarget();
    if (!target) return keepField();
    endFormerLink();
    openLink(*target);
    // Tells endField that the link ends with this field.
    m_fields.link() = m_link;
}

void DocxParagraph::keepField() {
    // Both separateField and endField come here, and a mark other than 0 shows that the field has
    // been kept already.
    if (m_fields.isEmpty() || m_fields.mark() != 0) return;
    if (std::optional<word::FileMark> kept = m_fields.keptField())
        m_fields.mark() = openFileMark(std::move(*kept));
}

void DocxParagraph::endField() {
    // With no field open in this paragraph, the end belongs to the innermost one left open by
    // earlier paragraphs. If there is none either, the stray end is ignored.
    if (m_fields.isEmpty()) {
        std::vector<ContinuedField>& before = *m_context.openFields;
        if (before.empty()) return;
        if (before.back().link) closeLink();
        closeFileMark(before.back().mark);
        before.pop_back();
        return;
    }
    // A field may end without a separator. It is separated here, so that its instruction is kept
    // all the same.
    if (!m_fields.showsResult()) {
        m_fields.separate();
        keepField();
    }
    // Mark and link are read first, because m_fields.end() ends the field that has them.
    const int32_t mark = m_fields.mark();
    if (m_fields.link()) closeLink();
    if (const std::optional<PageField> field = m_fields.end()) insertPageNumberField(*field);
    // Comes before the closing mark is appended, so the cells passed on end with the text of the
    // field.
    m_model.fileMarks.noteFieldEnd(mark, cells());
    closeFileMark(mark);
}

void DocxParagraph::insertPageNumberField(const PageField& field) {
    const CCharAttr look = m_lastLook ? *m_lastLook : lookOf({});
    if (field.isCount) return m_text.appendPageCount(look);
    m_text.appendPageNumber(field.format, look);
}

void DocxParagraph::openLink(const ElementEvent& event) {
    const AttributeReader attributes(event);
    const std::string_view id = attributes.text("r:id"), anchor = attributes.text("w:anchor");
    std::string address = id.empty() ? "" : m_model.reader.package.getHyperlinkTarget(event.partName, id);
    // The target "a.docx" with the anchor "Part2" gives "a.docx#Part2", and an anchor alone gives
    // "#Part2". An address that already has a "#" is left as it is.
    if (!anchor.empty() && address.find('#') == std::string::npos) address.append("#").append(anchor);

    // Has to come before m_inContentsLink is set, since closeLink clears it.
    endFormerLink();
    m_inContentsLink = anchor.starts_with("_Toc");
    m_link = ConvertHyperlink(m_model.document, address);
    if (!m_link) return;
    append(FieldMark(*m_link, kFieldStart));
    const auto text = [&](const char* name) { return std::string(attributes.text(name)); };
    keepLinkDetails({{"w:tgtFrame", text("w:tgtFrame")},
                     {"w:tooltip", text("w:tooltip")},
                     {"w:docLocation", text("w:docLocation")},
                     {"w:history", text("w:history")}});
}

void DocxParagraph::openLink(const word::LinkTarget& target) {
    m_inContentsLink = target.type == LinkType::bookmark && target.address.starts_with(u"_Toc");
    // The field list of the document has the link; m_link merely points to it while the link is
    // open.
    m_link = static_cast<CHyperlink*>(&m_model.document.m_FieldList->addField(target.createHyperlink()));
    append(FieldMark(*m_link, kFieldStart));
    keepLinkDetails({{"w:tgtFrame", Utf16ToUtf8(target.frame)}, {"w:tooltip", Utf16ToUtf8(target.tip)}});
}

// Continues a link that has begun in an earlier paragraph. It has marks of its own in each.
void DocxParagraph::continueLink() {
    // Called at the start of each run, so a paragraph without runs gets no link marks. The search
    // goes from the innermost open field outwards, and does nothing when a link is open here
    // already.
    const std::vector<ContinuedField>& open = *m_context.openFields;
    const auto field = std::find_if(open.rbegin(), open.rend(), [](const auto& each) { return each.link; });
    if (m_link || field == open.rend()) return;
    m_sharesLink = m_continuesLink = true;
    const CHyperlink& begun = *field->link;
    openLink({begun.m_nLinkType, std::u16string(begun.m_strTarget.view())});
    auto& details = m_model.sourceText.links;
    // The new link has an id of its own, so the details are stored a second time under it. They
    // are copied first, because the source is in the same map that is being changed.
    if (const auto known = details.find(begun.m_nId); known != details.end())
        details.insert_or_assign(m_link->m_nId, SourceText::LinkDetails(known->second));
}

// Links are not within each other: a file may lack the end of one.
void DocxParagraph::endFormerLink() {
    closeLink();
    // The entries stay and lose just their links: their fields still need an end, but later
    // paragraphs must not continue the link.
    for (ContinuedField& field : *m_context.openFields) field.link = nullptr;
}

void DocxParagraph::keepLinkDetails(std::initializer_list<std::pair<const char*, std::string>> attributes) {
    SourceText::LinkDetails details{m_link->m_strTarget, attributes};
    // Attributes without a value are dropped, and a link with none left gets no entry at all.
    std::erase_if(details.attributes, [](const auto& each) { return each.second.empty(); });
    if (!details.attributes.empty()) m_model.sourceText.links[m_link->m_nId] = std::move(details);
}

void DocxParagraph::closeLink() {
    if (m_link) append(FieldMark(*std::exchange(m_link, nullptr), kFieldEnd));
    // Cleared even without an open link, as openLink may have set the flag for an address that
    // gave no link.
    m_inContentsLink = m_continuesLink = false;
}

// Some programs leave out the end of a field, and what it hides would never show.
void DocxParagraph::endUnendedField() {
    // The hidden text is taken out before the field ends, and shown only afterwards: while the
    // field is open, appendText would hide it again.
    const std::string hidden = m_fields.takeTextBehindInstruction();
    if (m_fields.isPageNumber() || !hidden.empty()) endField();
    if (!hidden.empty()) appendText(Utf8ToUtf16(hidden), lookOfEnd());
}

bool DocxParagraph::isInFieldCode(const ElementEvent& element) {
    // Inside code that has been found already, the position of the tag decides. Otherwise an
    // element that is more than text makes skipFieldCode look whether the open field has code to
    // be kept whole.
    return element.reader.tagStart() < m_openCode.end ||
           (IsMoreThanText(XmlLocalName(element.name)) && skipFieldCode(element.partName));
}

// Framed paragraphs and those that end a section are not joined with the next one.
bool DocxParagraph::skipFieldCode(const std::string& part) {
    const std::optional<size_t> start = m_fields.startOfCode();
    std::optional<DocxFieldCode> code = start ? m_model.fieldCodes.find(part, *start) : std::nullopt;
    // Zero for lastParagraph means that the code ends in this paragraph, and then frames and
    // sections do not matter.
    if (!code || (code->lastParagraph != 0 && (m_own.hasSectPr || props().frame()))) return false;
    const int32_t mark = openFileMark({.kind = word::FileMark::Kind::field,
                                       .content = std::move(code->instruction),
                                       .code = std::move(code->markup),
                                       .part = part,
                                       .isSilent = !code->hasResult});
    m_fields.skipCode(mark, code->hasResult);
    // Code without a result has no text to enclose, so its mark ends at once. Otherwise it stays
    // open until the field ends.
    if (!code->hasResult) closeFileMark(mark);
    // From here on isInFieldCode skips what starts before this end.
    m_openCode = {mark, code->lastParagraph, code->end};
    return true;
}

void DocxParagraph::closeFields(const ElementEvent& paragraph) {
    // Code that runs on into later paragraphs has to be found before endUnendedField, which would
    // take the field for one whose end is missing.
    skipFieldCode(paragraph.partName);
    endUnendedField();
    for (const ContinuedField& field : m_fields.continued()) {
        m_context.openFields->push_back(field);
        m_sharesLink |= field.link != nullptr;
    }
    // The marks of a link do not reach beyond the paragraph. continueLink opens new ones in a
    // later paragraph, from the entries just added.
    closeLink();
}

// ---- Marks for saving

bool DocxParagraph::isMarkDeleted() const {
    return m_own.markRunProps.change && m_own.markRunProps.change->isDeletion;
}

bool DocxParagraph::isMarkHidden() { return runPropsOf(m_own.markRunProps).vanish == true; }

int32_t DocxParagraph::markEnd(bool isJoined) {
    word::FileMark mark{.kind = word::FileMark::Kind::paragraphEnd};
    if (m_own.markRunProps.change) mark.change = *m_own.markRunProps.change;
    // The former formats of the paragraph mark come before those of the paragraph in the content.
    // If both are given, the change noted is that of the paragraph.
    for (const std::shared_ptr<FormerProps>& former : {m_own.markRunProps.former, m_own.former}) {
        if (!former) continue;
        mark.formatChange = former->changedBy;
        mark.content += WithoutNumbers(former->markup);
    }
    // Returns 0 when there is nothing to preserve; a joined paragraph needs the mark even then, to
    // show where it ended.
    if (!mark.change && !mark.formatChange && !isJoined) return 0;
    return openFileMark(std::move(mark));
}

word::JoinedParagraph DocxParagraph::joinedFormat() {
    return {m_text.internParaAttr(formatOf()), m_model.attributes.findEngineStyleId(inherited().style),
            m_model.document.m_CharAttrPool.findOrAdd(lookOfEnd())};
}

int32_t DocxParagraph::openFileMark(word::FileMark mark) {
    // The data stays in fileMarks, and the text gets just a character with the id.
    const int32_t id = m_model.fileMarks.add(std::move(mark));
    append(BookmarkMark(id, kBookmarkStart));
    return id;
}

void DocxParagraph::closeFileMark(int32_t id) {
    // Lets callers pass on the 0 that stands for no mark.
    if (word::FileMarks::isId(id)) append(BookmarkMark(id, kBookmarkEnd));
}

// The state words of such an element are its mark, 0 for none, and the position of its text.
void DocxParagraph::startMarked(ElementEvent& event, std::optional<word::FileMark> mark) {
    event.data1 = mark ? openFileMark(std::move(*mark)) : 0;
    // Counted after the opening mark is appended, so that the mark is not taken for part of the
    // text.
    event.data2 = cells().getCount();
    event.wantEnd = true;
}

void DocxParagraph::startMarkup(ElementEvent& event) {
    // endMarked takes the recorded markup for marks of kind markup, so recording and this kind
    // have to go together.
    KeepMarkup(event.reader);
    startMarked(event, word::FileMark{word::FileMark::Kind::markup});
}

void DocxParagraph::noteText(word::FileMark& mark, int32_t start) {
    if (mark.kind != word::FileMark::Kind::wrapper)
        mark.styleId = m_model.attributes.findEngineStyleId(inherited().style);
    // A wrapper notes each character, inner marks included, but no looks. Other kinds leave out
    // the marks and note one look per character, so text and looks keep the same length.
    for (int32_t index = start; index < cells().getCount(); ++index) {
        const CTextChar& cell = *cells().getAt(index);
        const bool isInner = cell.getKind() == CharKind::bookmark;  // the mark of a formula on its line
        if (mark.kind != word::FileMark::Kind::wrapper && isInner) continue;
        mark.text += static_cast<char16_t>(cell.code);
        if (mark.kind != word::FileMark::Kind::wrapper) mark.looks.push_back(cell.attrIndex);
    }
}

void DocxParagraph::endMarked(ElementEvent& event) {
    const auto id = static_cast<int32_t>(event.data1);
    word::FileMark* mark = m_model.fileMarks.find(id);
    // Content controls without properties have no mark, and there is nothing to close.
    if (!mark) return;
    noteText(*mark, static_cast<int32_t>(event.data2));
    if (mark->kind == word::FileMark::Kind::markup) {
        std::string markup = TakeMarkup(event.reader);
        // Needs the markup before it is moved into the mark on the next line.
        if (mark->change) noteDeletedText(*mark->change, markup);
        mark->content = std::move(markup);
        mark->part = event.partName;
    }
    closeFileMark(id);
}

// Deleted text is not among the cells; it is read out of the kept markup into the change. Notes
// that it refers to are taken from the same parts as those of shown text, and become part of the
// change too.
void DocxParagraph::noteDeletedText(word::TrackedChange& change, const std::string& markup) {
    CWpDocument& document = m_model.document;
    DeletedText deleted(markup);
    for (DeletedText::Piece& piece : deleted.pieces) {
        CCharAttr look = m_model.attributes.convertRunProps(runPropsOf(piece.look));
        look.hidden = false;
        std::ranges::replace(piece.text, u'\n', char16_t{kLineBreak});
        if (piece.footnote)
            change.addNote(document, look, kFootnoteRef, m_model.footnotes.readHiddenNote(*piece.footnote));
        else if (piece.endnote)
            change.addNote(document, look, kEndnoteRef, m_model.endnotes.readHiddenNote(*piece.endnote));
        else if (piece.commentStart)
            beginDeletedComment(change, *piece.commentStart);
        else if (const CHyperlink* comment = change.findComment(piece.commentEnd))
            change.hiddenText.add(FieldMark(*comment, kFieldEnd));
        else
            change.hiddenText.append({piece.text.data(), static_cast<int32_t>(piece.text.size()),
                                      document.m_CharAttrPool.findOrAdd(look)});
    }
}

void DocxParagraph::beginDeletedComment(word::TrackedChange& change, int32_t id) {
    const std::optional<DocxComment> read = m_model.reader.comments.take(id);
    if (!read) return;
    std::shared_ptr<CHyperlink> comment = word::MakeLink(LinkType::memo, RefString(read->text));
    comment->m_nId = id;
    comment->m_strAuthor = RefString(read->author);
    comment->m_strInitials = RefString(read->initials);
    comment->m_strDate = RefString(read->date);
    // The mark is made while comment still holds the link, which is moved away on the next line.
    change.hiddenText.add(FieldMark(*comment, kFieldStart));
    change.hiddenComments.push_back(std::move(comment));
}

void DocxParagraph::beginLook(const DocxRunProps& run) {
    // Looks do not nest: a new one ends the one before it.
    endLook();
    if (m_fields.hideText() || (!run.former && run.details.empty())) return;
    word::FileMark mark{.kind = word::FileMark::Kind::look, .content = run.details};
    if (run.former) {
        mark.content += run.former->markup;
        mark.formatChange = run.former->changedBy;
    }
    m_look = openFileMark(std::move(mark));
}

int32_t DocxParagraph::beginSign() {
    // Returns 0 while a field hides its text, and endSign then finds no mark and does nothing.
    return m_fields.hideText() ? 0 : openFileMark({word::FileMark::Kind::sign});
}

void DocxParagraph::endSign(int32_t id, std::string markup, const std::string& part) {
    word::FileMark* mark = m_model.fileMarks.find(id);
    if (!mark) return;
    // Goes back to just behind the opening mark, whose code is the id. With the cells x, mark, y
    // the count is 3 and start becomes 2, so the text noted is y.
    int32_t start = cells().getCount();
    while (start > 0 && cells().getAt(start - 1)->code != id) --start;
    noteText(*mark, start);
    mark->content = std::move(markup);
    mark->part = part;
    closeFileMark(id);
}

// ---- Elements

void DocxParagraph::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // The properties are read even where the rest is field code, because the format of the
    // paragraph depends on them.
    if (name != "pPr" && (event.skip = isInFieldCode(event))) return;
    if (name == "r") {
        continueLink();
        HandChildrenTo(m_run.emplace(*this, event.reader.tagStart()), event);
        event.wantEnd = true;
    } else if (name == "pPr") {
        // The properties about to be read change m_own, so formats merged before are out of date.
        m_inherited.reset();
        HandChildrenTo(m_own, event);
    } else if (name == "hyperlink") {
        openLink(event);
        event.wantEnd = true;
    } else if (name == "fldSimple") {
        // Goes through the same calls as a field of several characters: begin, instruction,
        // separator. endElement adds the end.
        m_fields.begin(FirstCharacterOf(event));
        m_fields.addHiddenText(AttributeReader(event).text("w:instr"));
        separateField();
        event.wantEnd = true;
    } else if (name == "del" || name == "moveFrom") {
        startMarkup(event);
        m_model.fileMarks.find(static_cast<int32_t>(event.data1))->change = ReadTrackedChange(event);
        // The content is not read as shown text; endMarked gets it from the markup.
        event.target = nullptr;
    } else if (std::ranges::count(kWrappers, name) > 0) {
        startMarked(event, word::FileMark{word::FileMark::Kind::wrapper, EmptyElement(event)});
    } else if (name == "oMath" || name == "oMathPara") {
        if (name == "oMathPara") beginFormulas();
        // The break is added before the mark opens, so it does not count as part of the formula.
        if (needsLineForFormula()) appendText(std::u16string(1, kLineBreak), lookOfEnd());
        startMarkup(event);
        if (name == "oMath") beginFormula(event);
    } else if (name == "jc") {
        if (m_formulaAlign) m_formulaAlign = FormulaAlignFrom(event);
    } else if (name == "ins" || name == "moveTo") {
        startMarked(event, word::FileMark{.kind = word::FileMark::Kind::wrapper,
                                          .content = EmptyElement(event),
                                          .change = ReadTrackedChange(event)});
    } else if (IsControlProperties(name) || IsTagProperties(name)) {
        KeepChange(event);
    } else if (name == "sdtContent") {
        std::optional<word::FileMark> control;
        // Emptied as they are used, or the next control without properties would get those of this
        // one.
        if (const std::string properties = std::exchange(m_controlProperties, {}); !properties.empty())
            control = ControlInLine(properties);
        startMarked(event, std::move(control));
    } else if (std::optional<CTextChar> mark = m_model.bookmarks.read(event)) {
        append(*mark);
    } else if (const CTextCharArray marks = m_context.comments->read(m_model, event); !marks.isEmpty()) {
        append(marks);
    } else if (const std::optional<CTextChar> mark = ReadPlaceMark(m_model, event)) {
        append(*mark);
    } else if (!FollowKeptFallback(event)) {
        // Other properties are skipped, but those of "oMathPara" have to be entered to reach the
        // alignment in "jc".
        event.skip = name.ends_with("Pr") && name != "oMathParaPr";
    }
}

void DocxParagraph::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "r") {
        // The places depend on m_look, so they are taken before endLook.
        for (const SourceRun& run : m_run->places(m_look)) m_model.sourceText.addRun(event.partName, run);
        endLook();
    } else if (name == "fldSimple") {
        endField();
    } else if (std::ranges::find(kMarked, name) != std::end(kMarked)) {
        // The text of the formula has to be appended before endMarked, which notes it and closes
        // the mark. The target tells the element of the formula itself from others that end
        // meanwhile.
        if (m_formula && event.target == &*m_formula) appendFormula();
        if (name == "oMathPara") m_formulasStart.reset();
        endMarked(event);
    } else if (IsControlProperties(name)) {
        AddControlProperties(m_controlProperties, TakeMarkup(event.reader));
    } else if (IsTagProperties(name)) {
        AddTagProperties(m_model.fileMarks.find(static_cast<int32_t>(event.data1)), TakeMarkup(event.reader));
    } else if (name == "AlternateContent") {
        if (std::string unshown = TakeUnshown(event); !unshown.empty())
            openFileMark({.kind = word::FileMark::Kind::markup,
                          .content = std::move(unshown),
                          .part = event.partName});
    } else if (name == "hyperlink") {
        closeLink();
    }
}

// ---- Lines

word::ParagraphFormat DocxParagraph::formatOf() {
    CParaAttr attr = m_model.attributes.convertParaProps(props(), sizeOfFirstChar());
    // A page break before the paragraph has no effect in notes, headers and footers.
    attr.pageBreakBefore &= m_context.isBody || m_context.isCell;
    if (m_formulaAlign) word::SetAlignment(attr, *m_formulaAlign);
    setAlignedTabs(attr);

    const DocxSectionProps& section = m_model.sections.current();
    const bool isInTable = m_context.isCell && !m_context.inHeaderFooter && !m_context.notes;
    const bool mayHaveGrid = m_context.isBody || (isInTable && m_model.reader.settings.snapsToGridInTables);
    // The line grid applies unless the paragraph turns it off; a missing snapToGrid counts as on.
    // With a pitch of 360, lineSpacing gets 360 if the paragraph snaps and 0 if not.
    const bool snaps =
        mayHaveGrid && section.docGridType != DocxSectionProps::Grid::none && props().snapToGrid != false;
    return {attr, props().lineSpacing(snaps ? section.linePitch : 0),
            m_model.attributes.findEngineStyleId(inherited().style), lookOfEnd()};
}

int32_t DocxParagraph::sizeOfFirstChar() {
    // A paragraph without plain text takes the size of its mark.
    const auto first = std::ranges::find_if(cells(), IsPlainTextCharacter);
    return first == cells().end() ? lookOfEnd().size : m_model.document.getCharAttr(*first).size;
}

CCharAttr DocxParagraph::lookOfEnd() { return lookOf(m_own.markRunProps); }

// A hidden paragraph mark hides the label only if all the text is hidden too.
void DocxParagraph::addLabel(CLine& line) {
    DocxRunProps mark = runPropsOf(m_own.markRunProps);
    if (m_text.showsText()) mark.vanish.reset();
    m_model.lists.convertNumbering(props().numPr, mark, m_context.backdrop, line);
}

std::unique_ptr<CLine> DocxParagraph::makeLabel() {
    // Adding a label counts an item of the list. So the line returned here has to be passed to
    // appendTo, which would otherwise count the paragraph again.
    if (!props().numPr.numId || !m_text.showsText()) return nullptr;
    auto line = std::make_unique<CLine>();
    addLabel(*line);
    return line->m_nBulletId != 0 ? std::move(line) : nullptr;
}

CLine& DocxParagraph::appendTo(CLineList& lines, const CTextCharArray& lead, std::unique_ptr<CLine> label) {
    const bool hasOwnLabel = !label && props().numPr.numId;
    CLine& first = *lines.append(label ? std::move(label) : std::make_unique<CLine>());
    // The label needs an empty line, so it is added before the text.
    if (hasOwnLabel) addLabel(first);
    m_text.finish(first, lead, formatOf(), m_context.width);
    return first;
}

}  // namespace kx::docx
