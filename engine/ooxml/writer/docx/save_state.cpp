/*
 * Keeps what all parts of a DOCX file share while it is saved: ids, style names, picture parts and
 * relationships. A DocxWriter first gathers what the source file already uses, so that new ids and
 * names stay clear of it. Each PartWriter then opens one part in the shared package and asks the
 * DocxWriter for styles, pictures and ids while text is written. These requests are recorded in
 * the DocxWriter, so parts that list what the text has used, such as the styles, have to come
 * after the text.
 */
#include "engine/ooxml/writer/docx/save_state.h"

#include <algorithm>

#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/office/word/file_marks.h"
#include "engine/ooxml/docx_reader/parts/format_styles.h"
#include "engine/ooxml/docx_reader/parts/settings.h"
#include "engine/ooxml/docx_reader/parts/styles.h"
#include "engine/ooxml/package/link_target.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/docx/note_origins.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/ooxml/writer/picture_part.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/table/table_style.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/link_place.h"

namespace kx::docx_writer {

namespace {

// Those after all ids in the main part, whatever they are for, and in this other part: the lines between text
// and notes have ids like these.
NewIds NewIdsIn(SourceFile& file, std::string_view kind) {
    NewIds ids;
    // Without a `kind`, or when the file has no such part, the second entry is null and adds no
    // ids.
    for (const SourceFilePart* part : {&file.main(), kind.empty() ? nullptr : file.findChild(kind)})
        for (const std::string_view id : ValuesOf("w:id", part ? part->root().text : std::string_view()))
            ids.leaveOut(id);
    return ids;
}

// `known` selects which of the id maps of the source text is used. `first` counts only without a
// file; with one, new ids follow those found in it.
FileIds IdsIn(SourceFile& file, std::unordered_map<int32_t, int32_t> docx::SourceText::Ids::*known,
              int32_t first, std::string_view kind = {}) {
    return file ? FileIds(file.text().ids.*known, NewIdsIn(file, kind)) : FileIds({}, NewIds(first));
}

// False for a note that has only its own mark and line breaks, and for one without paragraphs.
bool HoldsMoreThanMarks(const CWpDocument& document, const std::vector<Paragraph>& note) {
    return std::ranges::any_of(note, [&](const Paragraph& paragraph) {
        return std::ranges::any_of(paragraph.getChars(document), [](const CTextChar& cell) {
            return cell.getKind() != CharKind::note && !IsLineBreakChar(cell);
        });
    });
}

// Several references to a note have a text each in the model, so all but the first get a note of their own.
FileIds NoteIdsIn(const CWpDocument& document, SourceFile& file,
                  std::unordered_map<int32_t, int32_t> docx::SourceText::Ids::*known,
                  const std::unordered_map<int32_t, int32_t>& formerNumbers, const NotesByNumber& texts,
                  std::string_view kind) {
    if (!file) return FileIds({}, NewIds(1));
    std::unordered_map<int32_t, int32_t> ids;
    // Each former number must have an id in the file, since at() throws for one that is missing.
    for (const auto& [number, former] : formerNumbers) ids[number] = (file.text().ids.*known).at(former);
    std::set<int32_t> taken;
    // The first text to claim an id keeps it. If numbers 1 and 2 both lead to id 7, then 1 keeps
    // 7, and 2 loses its entry and later gets a new id from FileIds::find. A repeated note without
    // text of its own goes on sharing the 7.
    for (const auto& [number, text] : texts) {
        const auto id = ids.find(number);
        if (id != ids.end() && !taken.insert(id->second).second && HoldsMoreThanMarks(document, text))
            ids.erase(id);
    }
    return FileIds(std::move(ids), NewIdsIn(file, kind));
}

// For "styles" the middle of the type is "wordprocessingml.styles+xml".
std::string ContentType(std::string_view type) {
    return OfficeContentType("wordprocessingml." + std::string(type) + "+xml");
}

}  // namespace

// An id of 12 moves the next one to at least 13. Ids above kLastBefore are only remembered one by
// one, because going on behind them would soon run out of numbers, and INT32_MAX + 1 would
// overflow. What cannot be read as a number counts as 0.
void NewIds::leaveOut(std::string_view id) {
    const int32_t taken = ParseBounded(id).value_or(0);
    if (taken > kLastBefore)
        m_taken.insert(taken);
    else
        m_next = std::max(m_next, taken + 1);
}

// The set holds only ids above kLastBefore, so the loop skips nothing until the counter gets that
// far. The counter moves past each id it returns, so none is given twice.
int32_t NewIds::take() {
    while (m_taken.contains(m_next)) ++m_next;
    return m_next++;
}

// Whether a drawing could move that text runs over, if it no longer went along with text that another pushes
// aside.
static bool HasPushedDrawings(CWpDocument& document) {
    const DocumentFilter* origin = document.m_pDocFilter.get();
    if (origin && !origin->pushesDrawings()) return false;
    bool hasPushed = false, hasPushing = false;
    for (const CFrame& frame : document.m_Frames) {
        // Frames that are inline or have no anchor line neither push text nor are run over by it.
        if (!frame.m_pAnchorLine || frame.isInline()) continue;
        (frame.m_nWrapMode == WrapMode::none ? hasPushed : hasPushing) = true;
    }
    // One kind alone is not enough: there must be a drawing that text runs over and another that
    // pushes text aside.
    return hasPushed && hasPushing;
}

// With a file, its settings part decides, and the defaults of DocxSettings hold if it has none.
// Without one, both rules get the same answer from the drawings in the model.
static LayoutRules LayoutRulesOf(CWpDocument& document, SourceFile& file) {
    if (!file) {
        const bool isOlder = HasPushedDrawings(document);
        return {.tablesAlignByText = isOlder, .pushesDrawings = isOlder};
    }
    docx::DocxSettings settings;
    if (file.findChild("settings")) file.package().parseMainChild({&settings}, "settings");
    return {settings.tablesAlignByText, settings.pushesDrawings};
}

// Members are initialised in the order of their declaration in the class, and later ones read
// earlier ones: `rules`, `formerNotes` and the ids need `file`, the note ids also need `text` and
// `formerNotes`, and the two FormatStyles need `namedStyles`. Moving a declaration could make one
// of them read a member that does not exist yet. Without `takesOverFile`, `source` and `fileMarks`
// are null.
DocxWriter::DocxWriter(CWpDocument& saved, bool takesOverFile)
    : document(saved),
      source(takesOverFile && saved.m_nTypeCode == DocumentType::docx ? saved.m_pPackage.get() : nullptr),
      fileMarks(takesOverFile ? word::FileMarks::of(saved) : nullptr),
      file(saved, source),
      rules(LayoutRulesOf(saved, file)),
      text(CollectDocumentText(saved)),
      formerNotes(FindFormerNotes(saved, text, file)),
      namedStyles(saved, source, static_cast<bool>(file)),
      paragraphStyles({"Para", Utf16ToUtf8(docx::kParagraphFormats)}, namedStyles.source()),
      characterStyles({"Character", Utf16ToUtf8(docx::kTextFormats)}, namedStyles.source()),
      numberingInstances(saved, FirstFreeListIds(file)),
      bookmarkIds(IdsIn(file, &docx::SourceText::Ids::bookmarks, 1)),
      commentIds(IdsIn(file, &docx::SourceText::Ids::comments, 0, "comments")),
      footnoteIds(NoteIdsIn(saved, file, &docx::SourceText::Ids::footnotes, formerNotes.footnotes,
                            text.footnotes, "footnotes")),
      endnoteIds(NoteIdsIn(saved, file, &docx::SourceText::Ids::endnotes, formerNotes.endnotes, text.endnotes,
                           "endnotes")) {}

// Searches the markup as text instead of building a tree. Each match is read as an element of its
// own, beginning at its tag, to get at the "id".
void DocxWriter::leaveOutDrawingsOf(const SourceFilePart& part) {
    constexpr std::string_view kDrawing = "<wp:docPr";
    const std::string_view markup = part.root().text;
    for (size_t at = 0; (at = markup.find(kDrawing, at)) != markup.npos; at += kDrawing.size())
        drawingIds.leaveOut(XmlSource{markup.substr(at)}.attribute("id").value_or(""));
}

// For "styles" this opens "word/styles.xml" and relates it from the main part.
CStream& DocxWriter::openPart(const std::string& kind) {
    const std::string name = partName(kind);
    pkg.relate(kMainPart, OfficeRelationshipType(kind), name);
    return pkg.openPart(name, ContentType(kind));
}

// `source` is here the part to be continued and hides the member of that name; the package is
// reached through `file`. The XML declaration is written first, so `text` must not bring its own.
void DocxWriter::continuePart(const SourceFilePart& source, const std::string& kind, std::string_view text) {
    constexpr std::string_view kDeclaration =
        "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\r\n";
    CStream& part = openPart(kind);
    part.write(kDeclaration.data(), kDeclaration.size());
    part.write(text.data(), text.size());
    const std::string name = partName(kind);
    // The relationships keep their ids, since the copied text refers to them by these. A link to a
    // part that the package lacks is dropped, while one that does not lead to a part keeps its
    // target as it is.
    for (const OpcRelationship& link : file.package().relationshipsOf(source.name()).all()) {
        if (link.isExternal)
            pkg.relateExternal(name, link.type, link.target, link.id);
        else if (!LeadsToPart(link) || file.package().hasItem(link.target))
            pkg.relate(name, link.type,
                       LeadsToPart(link) ? pkg.copyPart(file.package(), link.target) : link.target, link.id);
    }
}

// Pictures of the file keep their names.
std::string DocxWriter::newPictureStem() {
    for (;;) {
        // The dot in the comparison keeps "image1" from being taken for "image10.png". With
        // image1.png and image2.jpeg in the source, the first new stem ends in "image3", whatever
        // extension it will get.
        const std::string stem = "word/media/image" + std::to_string(++lastPicture);
        const auto isTaken = [&](const ZipItem& item) { return item.name.starts_with(stem + '.'); };
        if (!source || std::ranges::none_of(source->itemRecords(), isTaken)) return stem;
    }
}

// The index is one into the pool of paragraph attributes. That of characterStyle belongs to
// another pool, so the two cannot be exchanged.
std::string DocxWriter::paragraphStyle(int32_t attrIndex) {
    return paragraphStyles.find(attrIndex, [&](XmlElementNode& style) {
        WriteParagraphFormat(style.addChildElement("w:pPr"), document.m_ParaAttrPool.get(attrIndex));
    });
}

std::string DocxWriter::characterStyle(int32_t attrIndex) {
    return characterStyles.find(attrIndex, [&](XmlElementNode& style) {
        writeRunProperties(style.addChildElement("w:rPr"), document, document.m_CharAttrPool.get(attrIndex));
    });
}

// The stack of a list is built at the first request and kept under the address of the list. Frames
// added to the list later do not lead to a new one.
const DrawingStack& DocxWriter::stackOf(const CFrameList& frames) {
    return m_stacks.try_emplace(&frames, frames, file ? fileMarks : nullptr).first->second;
}

// A frame without an owner list is looked up among the floating frames of the document.
const DrawingStack& DocxWriter::stackOf(const CFrame& frame) {
    return stackOf(frame.getOwnerList() ? *frame.getOwnerList() : document.m_Frames);
}

void DocxWriter::addTableStyle(XmlElementNode& properties, int32_t look, const docx::DocxStyle* former) {
    // A table that had just the default style is treated as one without a former style, so no copy
    // of the default is made.
    if (former && Utf16ToUtf8(former->name) == kTableStyle.name) former = nullptr;
    TableStyle style{StyledRows::fromStyleId(look), getTableStyleName(look), idOf(kTableStyle)};
    if (!former && !style.rows.hasAny()) return addStyle(properties, "w:tblStyle", kTableStyle);
    std::string id = "TableStyle" + std::to_string(look);
    if (former) {
        // A former style that is already such a copy is taken apart first, or names would grow
        // with every save. "Look (Grid)" gives back "Grid", and "TableStyle5-TableGrid" gives
        // "TableGrid". With look 5 the new id is then "TableStyle5-TableGrid" again. Without
        // brackets, or without a hyphen in the id, the whole string stays, as npos + 1 is 0.
        std::string name = Utf16ToUtf8(former->name), suffix = former->styleId;
        if (findTableStyleByName(former->name) != 0) {  // a copy itself
            name = name.substr(name.find('(') + 1, name.rfind(')') - name.find('(') - 1);
            suffix = suffix.substr(suffix.find('-') + 1);
        }
        style = {{}, style.name + " (" + name + ')', former->styleId};
        id += '-' + suffix;
    }
    // If the kept styles already have one of this name, its id is used and nothing is added.
    // Otherwise the style is registered once, and further tables with the same id share it.
    if (const std::string inSource = namedStyles.findInSource(StyleUse::table, style.name); !inSource.empty())
        id = inSource;
    else
        tableStyles.try_emplace(id, std::move(style));
    AddValue(properties, "w:tblStyle", id);
}

// With kept styles the lookup goes by name, because the ids in that file need not be ours.
std::string DocxWriter::idOf(const BuiltInStyle& style) const {
    return namedStyles.source().empty() ? std::string(style.id)
                                        : namedStyles.findInSource(style.use, style.name);
}

void DocxWriter::addStyle(XmlElementNode& properties, std::string_view element,
                          const BuiltInStyle& style) const {
    // The element is left out rather than made to refer to a style that the document does not
    // have.
    if (const std::string id = idOf(style); !id.empty()) AddValue(properties, element, id);
}

void DeclareNamespaces(XmlElementNode& root) {
    for (const char* prefix : {"xmlns:ve", "xmlns:o", "xmlns:r", "xmlns:m", "xmlns:v", "xmlns:wp",
                               "xmlns:w10", "xmlns:w", "xmlns:wne"})
        root.addNamespace(prefix);
}

// `m_name` must stay declared before `m_xml`: the part is opened under `m_name`, and the parameter
// has been moved from by then.
PartWriter::PartWriter(DocxWriter& state, std::string name, std::string_view type, std::string_view rootName,
                       const SourceFilePart* source)
    : save(state),
      m_name(std::move(name)),
      m_source(source),
      m_xml(state.pkg.openPart(m_name, ContentType(type)), rootName) {
    DeclareNamespaces(root());
    if (!source) return;
    // Has to happen before new drawings of this part take their ids, since kept markup may stand
    // beside them.
    save.leaveOutDrawingsOf(*source);
    // Our own declarations are already there and win. Only attributes and prefixes that the root
    // still lacks are taken from the source.
    for (const XmlSource::Attribute& each : source->root().attributes())
        if (!root().findAttribute(each.name)) root().addAttribute(each.name, std::string(each.value));
    for (const auto& [name, address] : source->namespaces())
        if (!root().findAttribute(name)) root().addAttribute(name, address);
}

std::string PartWriter::addRelationship(std::string_view kind, std::string_view part) {
    return save.pkg.relate(m_name, OfficeRelationshipType(kind), part);
}

std::string PartWriter::relatePicture(const ExportedPicture& picture) {
    const std::span<const uint8_t> bytes = picture.bytes.span();
    // A reference into the shared map, so a part found or made below is reused by all other parts
    // with this picture. It stays empty after a failure, and the next call tries again.
    std::string& part = save.pictureParts[picture.id];
    // Pictures with the same bytes in the source package are copied from there; only others become
    // new parts with new names.
    if (part.empty() && save.source)
        if (const std::string own = FindPicturePart(*save.source, bytes); !own.empty())
            part = save.pkg.copyPart(*save.source, own);
    if (part.empty()) part = AddPicturePart(save.pkg, save.newPictureStem(), bytes);
    if (part.empty()) return {};
    // The relationship id, unlike the picture's part, belongs to this part alone. The slash sets
    // these keys apart from those of relateAddress, which begin with the kind.
    std::string& id = m_idsByTarget['/' + part];
    return id.empty() ? id = addRelationship("image", part) : id;
}

// One relationship serves all uses of an address in this part, but the same address under another
// kind gets its own.
std::string PartWriter::relateAddress(const std::string& address, std::string_view kind) {
    std::string& id = m_idsByTarget[std::string(kind) + '@' + address];
    return id.empty() ? id = save.pkg.relateExternal(m_name, OfficeRelationshipType(kind), address) : id;
}

std::string PartWriter::addressOf(const CHyperlink& link) const {
    const std::string target = Utf16ToUtf8(link.m_strTarget);
    // A link to the top ignores any target that it has, and a link without a target is treated the
    // same way.
    if (link.m_nLinkType == LinkType::documentTop || target.empty()) return "#_top";
    const std::optional<std::u16string_view> place = getLinkedPlace(save.document, link);
    return place ? '#' + Utf16ToUtf8(*place) : target;
}

void PartWriter::writeFrameText(CFrame& frame, XmlElementNode& textBox, XmlSource inFile) {
    // While the story is written, inTextBox() is true, so that shapes with text and notes inside
    // are deferred to the surrounding story. It is a depth and not a flag, so an inner call does
    // not end the state of the outer one.
    const ScopedValue inside(m_textBoxDepth, m_textBoxDepth + 1);
    StoryWriter(*this, textBox.addChildElement("w:txbxContent"), inFile)
        .writeText(CollectParagraphs(frame.getFirstLine()));
}

void PartWriter::finishShape(CFrame& frame, XmlElementNode& shape) {
    if (SideOfColumn(frame)) shape.addAttribute("o:allowoverlap", "f");
    if (const CHyperlink* link = FindFrameLink(save.document, frame))
        shape.addAttribute("href", addressOf(*link));
}

// Null also if the field is missing or is no CHyperlink, as the cast then fails, and for a memo.
// finishShape writes no "href" in these cases.
const CHyperlink* FindFrameLink(const CWpDocument& document, const CFrame& frame) {
    if (!frame.m_bHasHyperlink) return nullptr;
    const auto* link =
        dynamic_cast<const CHyperlink*>(document.m_FieldList->findFrameHyperlink(frame.getId()));
    return link && link->m_nLinkType != LinkType::memo ? link : nullptr;
}

}  // namespace kx::docx_writer
