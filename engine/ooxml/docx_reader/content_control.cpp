#include "engine/ooxml/docx_reader/content_control.h"

#include "engine/ooxml/writer/xml_source.h"

namespace kx::docx {

using word::FileMark;

std::string SelfContained(std::string markup) {
    const bool refersToOthers =
        markup.find(" r:") != markup.npos || markup.find("Reference w:id") != markup.npos;
    return refersToOthers ? std::string() : markup;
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
    if (isEnd && properties.empty()) return;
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

}  // namespace kx::docx
