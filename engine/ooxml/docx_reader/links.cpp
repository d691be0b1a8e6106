/*
 * Sorts link addresses into kinds and puts the links in the document's field list, and pairs the
 * starts and ends of bookmarks. The file's bookmark ids are replaced by the document's, and m_open
 * remembers which belong together while a bookmark is open.
 */
#include "engine/ooxml/docx_reader/links.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/office/word/links.h"
#include "engine/ooxml/docx_reader/source_text.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::docx {

namespace {

// Also removes a prefix from the address.
LinkType ClassifyAddress(std::string_view& address) {
    constexpr std::string_view kDocumentFolder = "word/";
    if (address.starts_with('#')) {
        address.remove_prefix(1);
        return address == "_top" ? LinkType::documentTop : LinkType::bookmark;
    }
    if (address.starts_with(kDocumentFolder)) address.remove_prefix(kDocumentFolder.size());
    // npos is the largest value, so the smaller position is that of whichever prefix was found. A
    // "mailto:" counts only before it; behind it, it is part of the web address. With neither, the
    // address is taken for a bookmark.
    const size_t web = std::min(address.find("http://"), address.find("https://"));
    if (address.find("mailto:") < web) return LinkType::mail;
    if (web == std::string_view::npos) return LinkType::bookmark;
    address.remove_prefix(web);
    return LinkType::web;
}

}  // namespace

CHyperlink* ConvertHyperlink(CWpDocument& document, std::string_view address, CFrame* frame) {
    if (address.empty()) return nullptr;
    const LinkType type = ClassifyAddress(address);
    std::unique_ptr<CHyperlink> link = word::MakeLink(type, Utf8ToRefString(address));
    CFieldList& fields = *document.m_FieldList;
    return static_cast<CHyperlink*>(frame ? &fields.addFrameHyperlink(std::move(link), *frame)
                                          : &fields.addField(std::move(link)));
}

std::optional<CTextChar> DocxBookmarkList::read(const ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name != "bookmarkStart" && name != "bookmarkEnd") return std::nullopt;
    const AttributeReader attributes(event);
    // A start and an end that both lack an id still meet, under -1.
    const int32_t fileId = attributes.number("w:id").value_or(-1);
    if (name == "bookmarkStart") {
        const CBookmark& bookmark =
            m_document.m_BookmarkList->create(Utf8ToRefString(attributes.text("w:name")));
        m_sourceText.ids.bookmarks[bookmark.m_nId] = fileId;
        // A second start with the same file id replaces the first, so the next end closes the
        // later bookmark.
        return BookmarkMark(m_open[fileId] = bookmark.m_nId, kBookmarkStart);
    }
    // Taking the entry out makes a repeated end return nothing.
    const auto open = m_open.extract(fileId);
    return open ? std::optional(BookmarkMark(open.mapped(), kBookmarkEnd)) : std::nullopt;
}

}  // namespace kx::docx
