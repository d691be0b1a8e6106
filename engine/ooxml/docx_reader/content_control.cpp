/*
 * Keeps the markup around content, such as content controls, custom XML and smart tags, as text
 * that can be written again. Properties are gathered first, in file order, and then wrapped around
 * an empty content element to form a FileMark. Properties that point elsewhere in the file are
 * dropped whole on the way.
 */
#include "engine/ooxml/docx_reader/content_control.h"

#include "engine/common/xml/xml_source.h"

namespace kx::docx {

using word::FileMark;

std::string SelfContained(std::string markup) {
    const bool refers = markup.find("Reference w:id") != markup.npos || markup.find(" r:") != markup.npos;
    return refers ? std::string() : markup;
}

std::string WithoutNumbers(std::string markup) {
    constexpr const char* kNumbered[] = {"numPr",
                                         "bookmarkStart",
                                         "bookmarkEnd",
                                         "commentRangeEnd",
                                         "commentRangeStart",
                                         "commentReference",
                                         "endnoteReference",
                                         "footnoteReference"};
    if (markup.empty()) return markup;
    for (const char* name : kNumbered)
        markup = XmlSource{markup}.withDescendants(name, [](XmlSource) { return std::string(); });
    return markup;
}

bool IsControlProperties(std::string_view name) { return name == "sdtPr" || name == "sdtEndPr"; }

void AddControlProperties(std::string& properties, std::string markup) {
    const bool isEnd = markup.starts_with("<w:sdtEndPr");
    // End properties count only behind kept ones. If SelfContained emptied the sdtPr, its sdtEndPr
    // goes too.
    if (isEnd && properties.empty()) return;
    // A new sdtPr starts over, so nothing of an earlier control is left.
    if (!isEnd) properties.clear();
    properties += SelfContained(std::move(markup));
}

static std::string ControlWith(const std::string& properties) {
    return "<w:sdt>" + properties + "<w:sdtContent></w:sdtContent></w:sdt>";
}

FileMark ControlInLine(const std::string& properties) {
    return {FileMark::Kind::wrapper, ControlWith(properties)};
}

FileMark ControlAround(FileMark::Kind what, const std::string& properties) {
    return {what, ControlWith(properties)};
}

void NotePrompt(FileMark& control, const CTextCharArray& text) {
    if (control.content.find("<w:showingPlcHdr") == control.content.npos) return;
    for (const CTextChar& cell : text) {
        // One anchor makes the whole text unfit as a prompt, so what was gathered before it is
        // thrown away as well.
        if (cell.getKind() == CharKind::anchor) return control.text.clear();
        if (!IsListLabelChar(cell)) control.text += static_cast<char16_t>(cell.code);
    }
}

bool IsTagProperties(std::string_view name) { return name == "customXmlPr" || name == "smartTagPr"; }

void AddTagProperties(FileMark* tag, std::string markup) {
    const XmlSource element{tag ? std::string_view(tag->content) : std::string_view()};
    // The names must belong together: a smartTag element takes smartTagPr but not customXmlPr. The
    // kept content replaces what the element held.
    if (element && XmlSource{markup}.name() == std::string(element.name()) + "Pr")
        tag->content = element.withContent(SelfContained(std::move(markup)));
}

}  // namespace kx::docx
