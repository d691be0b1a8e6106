#include "engine/ooxml/writer/docx/save_state.h"

#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/office/word/file_marks.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/ooxml/writer/picture_part.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"

namespace kx::docx_writer {
namespace {

std::string ContentType(std::string_view type) {
    return OfficeContentType("wordprocessingml." + std::string(type) + "+xml");
}

}  // namespace

DocxWriter::DocxWriter(CWpDocument& saved)
    : document(saved),
      source(saved.m_nTypeCode == DocumentType::docx ? saved.m_pPackage.get() : nullptr),
      fileMarks(word::FileMarks::of(saved)),
      text(CollectDocumentText(saved)),
      namedStyles(saved, source),
      numberingInstances(saved) {}

CStream& DocxWriter::openPart(const std::string& kind) {
    const std::string name = "word/" + kind + ".xml";
    pkg.relate(kMainPart, OfficeRelationshipType(kind), name);
    return pkg.openPart(name, ContentType(kind));
}

std::string DocxWriter::paragraphStyle(int32_t attrIndex) {
    paragraphAttrs.insert(attrIndex);
    return "Para" + std::to_string(attrIndex);
}

std::string DocxWriter::characterStyle(int32_t attrIndex) {
    characterAttrs.insert(attrIndex);
    return "Character" + std::to_string(attrIndex);
}

void DocxWriter::addStyle(XmlElementNode& properties, std::string_view element,
                          const BuiltInStyle& style) const {
    const std::string id =
        namedStyles.source().empty() ? std::string(style.id) : namedStyles.findInSource(style.name);
    if (!id.empty()) AddValue(properties, element, id);
}

PartWriter::PartWriter(DocxWriter& state, std::string name, std::string_view type, std::string_view rootName)
    : save(state),
      m_name(std::move(name)),
      m_xml(state.pkg.openPart(m_name, ContentType(type)), rootName) {
    for (const char* prefix : {"xmlns:ve", "xmlns:o", "xmlns:r", "xmlns:m", "xmlns:v", "xmlns:wp",
                               "xmlns:w10", "xmlns:w", "xmlns:wne"})
        root().addNamespace(prefix);
}

std::string PartWriter::addRelationship(std::string_view kind, std::string_view part) {
    return save.pkg.relate(m_name, OfficeRelationshipType(kind), part);
}

std::string PartWriter::relatePicture(const ExportedPicture& picture) {
    const std::string next = "word/media/image" + std::to_string(save.pictureParts.size() + 1);
    const std::string& stem = save.pictureParts.try_emplace(picture.id, next).first->second;
    std::string& id = m_idsByTarget['/' + stem];
    return id.empty() ? id = RelatePicture(save.pkg, m_name, stem, picture.bytes.span()) : id;
}

std::string PartWriter::relateAddress(const std::string& address, std::string_view kind) {
    std::string& id = m_idsByTarget[std::string(kind) + '@' + address];
    return id.empty() ? id = save.pkg.relateExternal(m_name, OfficeRelationshipType(kind), address) : id;
}

// Readers take any address that they do not know, such as that of a file, for a bookmark.
std::string PartWriter::addressOf(const CHyperlink& link) const {
    const std::string target = Utf16ToUtf8(link.m_strTarget);
    if (link.m_nLinkType == LinkType::documentTop || target.empty()) return "#_top";
    const bool isBookmark = link.m_nLinkType == LinkType::bookmark &&
                            (target.find_first_of("./:\\") == target.npos ||
                             save.document.m_BookmarkList->findByName(link.m_strTarget));
    return isBookmark ? '#' + target : target;
}

void PartWriter::writeFrameText(CFrame& frame, XmlElementNode& textBox) {
    if (inTextBox()) return deferredTexts.push_back(&frame);
    const ScopedValue inside(m_textBoxDepth, m_textBoxDepth + 1);
    StoryWriter(*this, textBox.addChildElement("w:txbxContent"))
        .writeText(CollectParagraphs(frame.getFirstLine()));
}

void PartWriter::finishShape(CFrame& frame, XmlElementNode& shape) {
    if (const CHyperlink* link = FindFrameLink(save.document, frame))
        shape.addAttribute("href", addressOf(*link));
}

const CHyperlink* FindFrameLink(const CWpDocument& document, const CFrame& frame) {
    if (!frame.m_bHasHyperlink) return nullptr;
    const auto* link =
        dynamic_cast<const CHyperlink*>(document.m_FieldList->findFrameHyperlink(frame.getId()));
    return link && link->m_nLinkType != LinkType::memo ? link : nullptr;
}

}  // namespace kx::docx_writer
