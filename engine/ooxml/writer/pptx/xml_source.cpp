/*
 * Finds elements and attributes directly in XML text, without building a tree. NextTag steps from
 * tag to tag, ElementAt counts their nesting to find where an element ends, and the methods of
 * XmlSource build on both. What they find are views into the given text, which has to outlive
 * them, while changes produce new strings. Text that ends within a tag or an element raises
 * DamagedData.
 */
#include "engine/ooxml/writer/pptx/xml_source.h"

#include "engine/common/element_handler.h"
#include "engine/common/errors.h"
#include "engine/common/xml_writer.h"

namespace kx::pptx {

namespace {

constexpr size_t kNone = std::string_view::npos;
constexpr std::string_view kEndOfName = " \t\r\n/>";

struct Tag {
    size_t start = kNone;
    size_t end = kNone;
    // 0 stands for an element that closes itself, such as "<a/>".
    int nesting = 0;  // 1 opens, -1 closes
};

size_t Behind(std::string_view text, std::string_view mark, size_t from) {
    const size_t found = text.find(mark, from);
    if (found == kNone) throw DamagedData("XML that ends too early");
    return found + mark.size();
}

// Comments and their like are passed over.
Tag NextTag(std::string_view text, size_t from) {
    for (size_t start = text.find('<', from); start != kNone; start = text.find('<', from)) {
        const std::string_view rest = text.substr(start);
        // Tags inside a comment or a CDATA section are mere text and must not count. The longer
        // marks are tested first, because "<!" would match them too and end at the first ">".
        if (rest.starts_with("<!") || rest.starts_with("<?")) {
            from = Behind(text,
                          rest.starts_with("<!--")  ? "-->"
                          : rest.starts_with("<![") ? "]]>"
                                                    : ">",
                          start);
            continue;
        }
        size_t end = text.find_first_of("\"'>", start);
        // A ">" within quotes does not end the tag. Each quote is skipped up to the next one of
        // its own kind, so the other kind may occur in the value.
        while (end != kNone && text[end] != '>')
            end = text.find_first_of("\"'>", Behind(text, text.substr(end, 1), end + 1));
        if (end == kNone) break;
        return {start, end + 1, rest.starts_with("</") ? -1 : text[end - 1] == '/' ? 0 : 1};
    }
    throw DamagedData("XML that ends too early");
}

// Expects an opening or self-closing tag. For "<a><b/></a>" the depth goes 1, 1, 0, and the last
// tag read ends the element. Names are not compared.
XmlSource ElementAt(std::string_view text, Tag tag) {
    const size_t start = tag.start;
    for (int depth = tag.nesting; depth > 0; depth += tag.nesting) tag = NextTag(text, tag.end);
    return {text.substr(start, tag.end - start)};
}

std::string_view QualifiedName(std::string_view element) {
    return element.empty() ? element : element.substr(1, element.find_first_of(kEndOfName) - 1);
}

}  // namespace

XmlSource XmlSource::RootOf(std::string_view document) { return ElementAt(document, NextTag(document, 0)); }

std::string_view XmlSource::name() const { return XmlLocalName(QualifiedName(text)); }

std::string_view XmlSource::startTag() const {
    return text.empty() ? text : text.substr(0, NextTag(text, 0).end);
}

std::optional<std::string_view> XmlSource::attribute(std::string_view wanted) const {
    const std::string_view tag = startTag();
    // Each round handles one attribute: the name lies between the end of the previous value and
    // the next quote. In `<a b="cd">` the quote is at 5 and the position behind the value is 9, so
    // the value has 9 - 5 - 2 = 2 characters. It is returned as written, with its entities, and
    // the wanted name must include any prefix.
    for (size_t at = tag.find_first_of(kEndOfName), quote; (quote = tag.find_first_of("\"'", at)) != kNone;) {
        std::string_view name = tag.substr(at, quote - at);
        name.remove_prefix(std::min(name.find_first_not_of(kEndOfName), name.size()));
        at = Behind(tag, tag.substr(quote, 1), quote + 1);
        if (name.substr(0, name.find_first_of(" \t\r\n=")) == wanted)
            return tag.substr(quote + 1, at - quote - 2);
    }
    return std::nullopt;
}

std::vector<XmlSource> XmlSource::children() const {
    std::vector<XmlSource> found;
    // Holds for a self-closing element and for an empty source, so neither has children.
    if (startTag().size() == text.size()) return found;
    // The first closing tag met at this level is that of the element itself, because ElementAt has
    // consumed those of the children. Text between the children is not reported.
    for (Tag tag = NextTag(text, startTag().size()); tag.nesting >= 0;) {
        found.push_back(ElementAt(text, tag));
        tag = NextTag(text, tag.start + found.back().text.size());
    }
    return found;
}

XmlSource XmlSource::child(std::string_view wanted) const {
    for (const XmlSource& each : children())
        if (each.name() == wanted) return each;
    // An empty source again has no children, so lookups can be chained without testing each step.
    return {};
}

std::string XmlSource::withContent(std::string_view content) const {
    std::string result(startTag());
    // Drops the slash to reopen a self-closing tag: "<a/>" becomes "<a>" before the content and
    // the end tag follow.
    if (result.ends_with("/>")) result.erase(result.size() - 2, 1);
    return result.append(content).append("</").append(QualifiedName(text)).append(">");
}

std::string WithNamespaces(std::string_view element) {
    constexpr std::pair<std::string_view, std::string_view> kNamespaces[] = {
        {"xmlns:a", "http://schemas.openxmlformats.org/drawingml/2006/main"},
        {"xmlns:r", "http://schemas.openxmlformats.org/officeDocument/2006/relationships"},
        {"xmlns:p", "http://schemas.openxmlformats.org/presentationml/2006/main"}};
    if (element.empty()) return {};
    std::string declarations;
    // Prefixes that the element already declares are left out, since XML forbids the same
    // attribute twice in a tag.
    for (const auto& [name, address] : kNamespaces)
        if (!XmlSource{element}.attribute(name))
            declarations.append(" ").append(name).append("=\"").append(address).append("\"");
    return std::string(element).insert(element.find_first_of(kEndOfName), declarations);
}

// The writer needs a root, so the element is created below a temporary one and cut out of the
// result. Of several elements the first is returned, and the text is empty if `write` adds none.
std::string ElementText(const std::function<void(XmlElementNode&)>& write) {
    CMemStream out;
    XmlWriter xml(out, "root");
    write(xml.root());
    xml.write();
    const auto elements =
        XmlSource::RootOf({reinterpret_cast<const char*>(out.bytes().data()), out.bytes().size()}).children();
    return elements.empty() ? std::string() : WithNamespaces(elements.front().text);
}

// `piece` must be a view into `text` itself, as its position comes from the pointers and not from
// a search. Equal text elsewhere is thus left alone.
std::string Replaced(std::string_view text, std::string_view piece, std::string_view other) {
    return std::string(text).replace(static_cast<size_t>(piece.data() - text.data()), piece.size(), other);
}

}  // namespace kx::pptx
