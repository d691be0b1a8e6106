/*
 * Finds and edits elements by scanning XML text for tags, without building a tree. NextTag finds
 * one tag, ElementAt extends it to the whole element, and the lookups return views into the same
 * characters. Edits copy the text and use such views as positions, so a view must come from the
 * text being edited, and that text must outlive it. Only characters() runs the parser, while
 * ElementText gets its text from the writer.
 */
#include "engine/common/xml/xml_source.h"

#include <algorithm>
#include <charconv>

#include "engine/common/errors.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/common/xml/xml_writer.h"

namespace kx {

namespace {

constexpr size_t kNone = std::string_view::npos;
constexpr std::string_view kEndOfName = " \t\r\n/>";

struct Tag {
    size_t start = kNone;
    size_t end = kNone;
    int nesting = 0;  // 1 opens, -1 closes
};

size_t Behind(std::string_view text, std::string_view mark, size_t from) {
    const size_t found = text.find(mark, from);
    if (found == kNone) throw DamagedData("XML that ends too early");
    return found + mark.size();
}

// Skips comments and similar markup.
Tag NextTag(std::string_view text, size_t from) {
    for (size_t start = text.find('<', from); start != kNone; start = text.find('<', from)) {
        const std::string_view rest = text.substr(start);
        if (rest.starts_with("<!") || rest.starts_with("<?")) {
            // The end mark depends on the kind of markup, since a comment or CDATA section may
            // contain ">" or whole tags that must not be counted.
            from = Behind(text,
                          rest.starts_with("<!--")        ? "-->"
                          : rest.starts_with("<![CDATA[") ? "]]>"
                                                          : ">",  // such as "<![if gte mso 9]>" in VML
                          start);
            continue;
        }
        size_t end = text.find_first_of("\"'>", start);
        // A quoted value may contain ">", so the search jumps from each opening quote to behind
        // its closing one.
        while (end != kNone && text[end] != '>')
            end = text.find_first_of("\"'>", Behind(text, text.substr(end, 1), end + 1));
        if (end == kNone) break;
        return {start, end + 1, rest.starts_with("</") ? -1 : text[end - 1] == '/' ? 0 : 1};
    }
    throw DamagedData("XML that ends too early");
}

// Adds up the nesting until it is back at 0: the start tag counts 1, an empty element inside adds
// 0, and the end tag takes 1 away. If the given tag is an empty element, the loop does not run.
// Names are not compared.
XmlSource ElementAt(std::string_view text, Tag tag) {
    const size_t start = tag.start;
    for (int depth = tag.nesting; depth > 0; depth += tag.nesting) tag = NextTag(text, tag.end);
    return {text.substr(start, tag.end - start)};
}

std::string_view StartTag(std::string_view element) {
    return element.empty() ? element : element.substr(0, NextTag(element, 0).end);
}

class CharacterReader : public ElementHandler {
public:
    void startElement(ElementEvent&) override {}
    void endElement(ElementEvent& event) override { text += event.text; }

    std::string text;
};

}  // namespace

XmlSource XmlSource::RootOf(std::string_view document) { return ElementAt(document, NextTag(document, 0)); }

std::string_view XmlSource::name() const { return XmlLocalName(qualifiedName()); }

std::string_view XmlSource::qualifiedName() const {
    return text.empty() ? text : text.substr(1, text.find_first_of(kEndOfName) - 1);
}

std::vector<XmlSource::Attribute> XmlSource::attributes() const {
    const std::string_view tag = StartTag(text);
    std::vector<Attribute> all;
    // Each round starts behind the previous value, so the blank, the name and "=" lie between `at`
    // and the next quote. If ` b="1"` begins at 2, the quote is at 5 and `at` moves to 8: the
    // value is the one character at 6, and the text is the six characters from 2.
    for (size_t at = tag.find_first_of(kEndOfName), quote; (quote = tag.find_first_of("\"'", at)) != kNone;) {
        std::string_view name = tag.substr(at, quote - at);
        name.remove_prefix(std::min(name.find_first_not_of(kEndOfName), name.size()));
        const size_t start = std::exchange(at, Behind(tag, tag.substr(quote, 1), quote + 1));
        all.push_back({name.substr(0, name.find_first_of(" \t\r\n=")), tag.substr(quote + 1, at - quote - 2),
                       tag.substr(start, at - start)});
    }
    return all;
}

std::optional<std::string_view> XmlSource::attribute(std::string_view wanted) const {
    for (const Attribute& each : attributes())
        if (each.name == wanted) return each.value;
    return std::nullopt;
}

// A missing value, or one that is no number or does not fit int64_t, gives 0, because from_chars
// leaves its result unchanged when it fails. "12.7" gives 12.
int64_t XmlSource::number(std::string_view name) const {
    constexpr int64_t kLargest = int64_t{1} << 46;  // larger than all coordinates, and safe to add up
    const std::string_view digits = attribute(name).value_or("");
    int64_t value = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return std::clamp(value, -kLargest, kLargest);
}

std::vector<XmlSource> XmlSource::children() const {
    std::vector<XmlSource> found;
    if (content().empty()) return found;
    // Steps over each child as a whole, so the first end tag found here is that of this element.
    // Without content there may be no end tag, hence the check above.
    for (Tag tag = NextTag(text, StartTag(text).size()); tag.nesting >= 0;) {
        found.push_back(ElementAt(text, tag));
        tag = NextTag(text, tag.start + found.back().text.size());
    }
    return found;
}

std::vector<XmlSource> XmlSource::children(std::string_view wanted) const {
    std::vector<XmlSource> found = children();
    std::erase_if(found, [&](XmlSource each) { return each.name() != wanted; });
    return found;
}

// Walks like children(), but later children are not scanned once one matches.
XmlSource XmlSource::child(std::string_view wanted) const {
    if (content().empty()) return {};
    for (Tag tag = NextTag(text, StartTag(text).size()); tag.nesting >= 0;) {
        const XmlSource each = ElementAt(text, tag);
        if (each.name() == wanted) return each;
        tag = NextTag(text, tag.start + each.text.size());
    }
    return {};
}

std::vector<XmlSource> XmlSource::descendants(std::string_view wanted) const {
    std::vector<XmlSource> found;
    for (size_t at = StartTag(text).size(); at < text.size();) {
        const Tag tag = NextTag(text, at);
        // The view may run past the element, because name() reads no further than the name. A
        // match is then stepped over as a whole, other tags only up to their own end, so that the
        // search goes into them.
        const bool isWanted = tag.nesting >= 0 && XmlSource{text.substr(tag.start)}.name() == wanted;
        at = isWanted ? tag.start + found.emplace_back(ElementAt(text, tag)).text.size() : tag.end;
    }
    return found;
}

std::string_view XmlSource::content() const {
    const size_t start = StartTag(text).size();
    // An empty element is nothing but its start tag and gets length 0. Otherwise the last "<"
    // begins the end tag.
    return text.substr(start, start < text.size() ? text.rfind('<') - start : 0);
}

std::string XmlSource::characters() const {
    // Without these characters the content is already plain text. "\r" is among them because an
    // XML parser turns line ends into "\n".
    if (content().find_first_of("&<\r") == kNone) return std::string(content());
    CMemStream input(AsBytes(text));
    CharacterReader reader;
    SaxParseStream(input, {&reader});
    return reader.text;
}

std::string XmlSource::withName(std::string_view name) const {
    const std::string start = Replaced(StartTag(text), qualifiedName(), name);
    return XmlSource{start}.withContent(content());
}

std::string XmlSource::withContent(std::string_view content) const {
    std::string result(StartTag(text));
    if (result.empty() || (result.ends_with("/>") && content.empty())) return result;
    // Drops the "/", since the element now gets an end tag.
    if (result.ends_with("/>")) result.erase(result.size() - 2, 1);
    return result.append(content).append("</").append(qualifiedName()).append(">");
}

std::string XmlSource::withAttribute(std::string_view name, std::optional<std::string_view> value) const {
    const std::string written = value ? ' ' + std::string(name) + "=\"" + std::string(*value) + '"' : "";
    if (text.empty()) return {};
    std::string_view last = qualifiedName();
    for (const Attribute& each : attributes()) {
        if (each.name == name) return Replaced(text, each.text, written);
        last = each.text;
    }
    // The empty view still holds a position, so the new attribute is inserted behind the last one,
    // or behind the element name if there are none.
    return Replaced(text, last.substr(last.size()), written);
}

std::string XmlSource::withNumber(std::string_view attribute, int64_t value) const {
    return withAttribute(attribute, std::to_string(value));
}

// Copies the text between the parts unchanged. The parts must point into the text, in order and
// without overlap, as children() and descendants() return them.
static std::string WithEach(std::string_view text, const std::vector<XmlSource>& parts,
                            const XmlSource::Rewrite& change) {
    std::string result;
    const char* rest = text.data();
    for (const XmlSource& part : parts) {
        result.append(rest, part.text.data()).append(change(part));
        rest = part.text.data() + part.text.size();
    }
    return result.append(rest, text.data() + text.size());
}

std::string XmlSource::withChildren(const Rewrite& change) const {
    return WithEach(text, children(), change);
}

std::string XmlSource::withDescendants(std::string_view name, const Rewrite& change) const {
    return WithEach(text, descendants(name), change);
}

std::string Replaced(std::string_view text, std::string_view piece, std::string_view other) {
    if (!piece.data()) return std::string(text);
    // The position comes from the pointers and not from a search, so equal text elsewhere stays as
    // it is.
    return std::string(text).replace(static_cast<size_t>(piece.data() - text.data()), piece.size(), other);
}

// The writer puts out the text of a node without a name unescaped. Empty text adds no node,
// because even that would keep the parent from being written as an empty element.
void AddSource(XmlElementNode& parent, std::string_view elements) {
    if (!elements.empty()) parent.addChildElement("").addText(elements);
}

// Writes into a temporary root and cuts out its content. The search for the root steps over the
// XML declaration.
std::string ElementText(const std::function<void(XmlElementNode&)>& write) {
    CMemStream out;
    XmlWriter xml(out, "root");
    write(xml.root());
    xml.write();
    const std::string_view document = AsText(out.getBuffer());
    return std::string(XmlSource{document.substr(document.find("<root"))}.content());
}

}  // namespace kx
