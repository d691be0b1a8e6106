#include "engine/ooxml/package/part_text.h"

#include <algorithm>

#include "engine/common/text/code_page.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/repaired_xml.h"
#include "engine/common/xml/xml_encoding.h"
#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/package/package.h"

namespace kx {

namespace {

constexpr size_t kNone = std::string_view::npos;

// As the declaration of a part names it; empty without one.
std::string_view EncodingOf(std::string_view bytes) {
    constexpr std::string_view kName = "encoding=";
    const std::string_view declaration = bytes.substr(0, bytes.starts_with("<?xml") ? bytes.find("?>") : 0);
    const size_t name = declaration.find(kName);
    if (name == kNone) return {};
    const std::string_view value = declaration.substr(name + kName.size() + 1);
    return value.substr(0, value.find_first_of("\"'"));
}

// XML 1.0, appendix F. Empty for UTF-8.
std::u16string DecodeOtherEncoding(std::string_view bytes) {
    const bool isBigEndian = bytes.starts_with("\xFE\xFF") || bytes.starts_with('\0');
    std::u16string units;
    if (isBigEndian || bytes.starts_with("\xFF\xFE") || (bytes.size() > 1 && bytes[1] == '\0')) {
        for (size_t i = 0; i + 1 < bytes.size(); i += 2)
            units += static_cast<char16_t>(bytes[i + !isBigEndian] << 8 | bytes[i + isBigEndian]);
    } else if (const int codePage = SingleByteCodePage(EncodingOf(bytes))) {
        units = MultiByteToWide(codePage, bytes);
    }
    return units;
}

}  // namespace

std::string ReadXmlPart(const OpcPackage& package, const std::string& name) {
    const HeapBlock bytes = package.openItem(name)->readRest();
    std::string text(bytes.span().begin(), bytes.span().end());
    const std::u16string decoded = DecodeOtherEncoding(text);
    if (decoded.empty()) {
        RepairCharacters(text);
        RepairUtf8(text);
        return text;
    }
    text = Utf16ToUtf8(decoded);
    return std::string(XmlSource::RootOf(text).text);
}

std::string WithNamespaces(std::string_view document) {
    struct Namespace {
        std::string_view prefix, transitional, strict;
    };
    constexpr Namespace kNamespaces[] = {
        {"xmlns:a", "http://schemas.openxmlformats.org/drawingml/2006/main",
         "http://purl.oclc.org/ooxml/drawingml/main"},
        {"xmlns:r", "http://schemas.openxmlformats.org/officeDocument/2006/relationships",
         "http://purl.oclc.org/ooxml/officeDocument/relationships"},
        {"xmlns:p", "http://schemas.openxmlformats.org/presentationml/2006/main",
         "http://purl.oclc.org/ooxml/presentationml/main"}};
    const XmlSource root = XmlSource::RootOf(document);
    const std::vector<XmlSource::Attribute> declared = root.attributes();
    const bool isStrict = std::ranges::any_of(
        declared, [&](const XmlSource::Attribute& each) { return each.value == kNamespaces[2].strict; });
    std::string text(root.text);
    for (const auto& [prefix, transitional, strict] : kNamespaces) {
        if (!root.attribute(prefix)) text = XmlSource{text}.withAttribute(prefix, transitional);
        const std::string declaration = std::string(prefix) + "=\"" + std::string(transitional) + '"';
        for (size_t at = 0; isStrict && (at = text.find(declaration, at)) != kNone;)
            text.replace(at + declaration.find('"') + 1, transitional.size(), strict);
    }
    const bool isDeclared = document.substr(0, document.find('>')).find("<?xml") != kNone;
    return (isDeclared ? "" : "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\r\n") +
           Replaced(document, root.text, text);
}

}  // namespace kx
