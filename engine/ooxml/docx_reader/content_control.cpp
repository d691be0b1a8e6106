#include "engine/ooxml/docx_reader/content_control.h"

namespace kx::docx {

using word::FileMark;

std::string SelfContained(std::string markup) {
    const bool refersToOthers =
        markup.find(" r:") != markup.npos || markup.find("Reference w:id") != markup.npos;
    return refersToOthers ? std::string() : markup;
}

static std::string ControlWith(const std::string& properties) {
    return "<w:sdt>" + properties + "<w:sdtContent></w:sdtContent></w:sdt>";
}

FileMark ControlInLine(const std::string& properties) {
    return {FileMark::Kind::wrapper, ControlWith(properties)};
}

FileMark ControlAroundBlocks(const std::string& properties) {
    return {FileMark::Kind::block, ControlWith(properties)};
}

}  // namespace kx::docx
