#include "engine/ooxml/package/usual_xml.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>

#include "engine/common/text/code_page.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/element_handler.h"
#include "engine/common/xml/namespaces.h"
#include "engine/common/xml/xml_encoding.h"

namespace kx {

namespace {

constexpr size_t kNone = std::string_view::npos;
constexpr size_t kPieceSize = 16384;
constexpr size_t kLongestTag = 64 << 20;  // no parser would take a longer one
constexpr size_t kLongestReference = 32;   // with its zeros in front
constexpr std::string_view kDeclaration = "xmlns";

// As the declaration of a part names it; empty without one.
std::string_view EncodingOf(std::string_view bytes) {
    constexpr std::string_view kName = "encoding=";
    const std::string_view declaration = bytes.substr(0, bytes.starts_with("<?xml") ? bytes.find("?>") : 0);
    const size_t name = declaration.find(kName);
    if (name == kNone) return {};
    const std::string_view value = declaration.substr(std::min(name + kName.size() + 1, declaration.size()));
    return value.substr(0, value.find_first_of("\"'"));
}

// XML 1.0, appendix F.
bool IsUtf16(std::string_view bytes) {
    return bytes.starts_with("\xFE\xFF") || bytes.starts_with("\xFF\xFE") ||
           bytes.substr(0, 2).find('\0') != kNone;
}

std::u16string DecodeUtf16(std::string_view bytes) {
    const bool isBigEndian = bytes.starts_with("\xFE\xFF") || bytes.starts_with('\0');
    std::u16string units;
    units.reserve(bytes.size() / 2);
    for (size_t i = 0; i + 1 < bytes.size(); i += 2)
        units += static_cast<char16_t>(bytes[i + !isBigEndian] << 8 | bytes[i + isBigEndian]);
    return units;
}

// Behind the markup that begins at this "<"; none when its end is missing.
size_t EndOfMarkup(std::string_view text, size_t start) {
    const std::string_view rest = text.substr(start);
    const std::string_view mark = rest.starts_with("<!--")  ? "-->"
                                  : rest.starts_with("<![") ? "]]>"
                                  : rest.starts_with("<?")  ? "?>"
                                                            : "";
    if (!mark.empty()) {
        const size_t end = text.find(mark, start);
        return end == kNone ? kNone : end + mark.size();
    }
    size_t end = text.find_first_of("\"'>", start);
    while (end != kNone && text[end] != '>') {
        const size_t quote = text.find(text[end], end + 1);
        end = quote == kNone ? kNone : text.find_first_of("\"'>", quote + 1);
    }
    return end == kNone ? kNone : end + 1;
}

// Where the comment or the like begins that has this place; the place itself for none.
size_t StartOfMarkup(std::string_view text, size_t from, size_t place) {
    for (size_t sign = text.find('!', from); sign < place; sign = text.find('!', sign + 1))
        if (sign > from && text[sign - 1] == '<' && EndOfMarkup(text, sign - 1) > place) return sign - 1;
    return place;
}

// Such as "&amp;" and "&#31;".
bool IsReference(std::string_view text) {
    constexpr std::string_view kNames[] = {"amp", "lt", "gt", "quot", "apos"};
    const size_t end = text.substr(0, kLongestReference).find(';');
    if (end == kNone) return false;
    std::string_view name = text.substr(1, end - 1);
    if (!name.starts_with('#')) return std::ranges::count(kNames, name) > 0;
    const bool isHex = name.substr(1).starts_with('x');
    name.remove_prefix(isHex ? 2 : 1);
    return !name.empty() && name.find_first_not_of(isHex ? "0123456789abcdefABCDEF" : "0123456789") == kNone;
}

size_t FindBareAmpersand(std::string_view text, size_t from) {
    size_t place = text.find('&', from);
    while (place != kNone && IsReference(text.substr(place))) place = text.find('&', place + 1);
    return place;
}

// Programs that fill in templates forget that "&" is written as "&amp;", and a parser would end there.
// `text` begins outside of comments and the like, where the sign may stand; only what lies behind `known` is
// new.
void EscapeAmpersands(std::string& text, size_t known) {
    if (FindBareAmpersand(text, known) == kNone) return;
    std::string escaped;
    size_t done = 0;
    for (size_t at = 0; (at = text.find_first_of("&<", at)) != kNone;) {
        const std::string_view rest = std::string_view(text).substr(at);
        if (rest.starts_with("<!--") || rest.starts_with("<![")) {
            at = EndOfMarkup(text, at);
            if (at == kNone) break;
            continue;
        }
        ++at;
        if (rest[0] == '<' || IsReference(rest)) continue;
        escaped.append(text, done, at - done).append("amp;");
        done = at;
    }
    text = escaped.append(text, done);
}

bool IsTag(std::string_view markup) { return !markup.starts_with("<!") && !markup.starts_with("<?"); }

// What an attribute declares: a prefix, or with an empty one the namespace of names without any.
std::optional<std::string_view> DeclaredPrefix(std::string_view attribute) {
    if (!attribute.starts_with(kDeclaration)) return std::nullopt;
    attribute.remove_prefix(kDeclaration.size());
    if (attribute.starts_with(':')) return attribute.substr(1);
    return attribute.empty() ? std::optional(attribute) : std::nullopt;
}

}  // namespace

size_t UsualXml::read(void* buffer, size_t count) {
    while (m_taken == m_ready.size() && !m_hasEnded) fill();
    const size_t size = m_ready.copy(static_cast<char*>(buffer), count, m_taken);
    m_taken += size;
    m_position += size;
    return size;
}

void UsualXml::fill() {
    m_ready.clear();
    m_taken = 0;
    // Growing pieces keep the cost of a long tag linear.
    std::string piece(std::max(kPieceSize, m_text.size()), '\0');
    piece.resize(m_part->read(piece.data(), piece.size()));
    m_hasEnded = piece.empty();
    const size_t known = m_text.size();
    m_text += piece;
    if (!std::exchange(m_hasBegun, true)) {
        decode();
        m_hasOwnReferences = m_text.find("<!DOCTYPE") != kNone;
    }
    if (!m_hasOwnReferences) {
        completeReference();
        EscapeAmpersands(m_text, known);
    }
    size_t done = 0;
    for (size_t next = 0; done < m_text.size(); done = next) {
        next = m_open.empty() ? passUsual(done) : convertNext(done);
        if (next == done) break;
    }
    if (m_hasEnded || m_text.size() - done > kLongestTag) {
        m_ready.append(m_text, done);
        done = m_text.size();
    }
    m_text.erase(0, done);
}

// Reads on where the text ends in one.
void UsualXml::completeReference() {
    char next = 0;
    for (size_t start = m_text.rfind('&'); start != kNone && m_text.size() - start < kLongestReference;) {
        if (m_text.back() == ';' || m_part->read(&next, 1) == 0) return;
        m_text += next;
        if (next == '&') start = m_text.size() - 1;
    }
}

void UsualXml::decode() {
    const bool isUtf16 = IsUtf16(m_text);
    const int codePage = isUtf16 ? 0 : SingleByteCodePage(EncodingOf(m_text));
    if (!isUtf16 && codePage == 0) return;
    const HeapBlock rest = m_part->readRest();
    m_text.append(rest.span().begin(), rest.span().end());
    m_text = Utf16ToUtf8(isUtf16 ? DecodeUtf16(m_text) : MultiByteToWide(codePage, m_text));
    // Its declaration names the former encoding.
    if (const size_t start = m_text.find("<?xml"); start != kNone)
        m_text.erase(0, std::min(EndOfMarkup(m_text, start), m_text.size()));
}

// Passes on all in front of the next element that declares something unusual, and converts its tag. Both
// return where the text goes on: where they began when it ends within a tag.
size_t UsualXml::passUsual(size_t from) {
    const std::string_view text = m_text;
    size_t end = text.size();
    for (size_t at = from; (at = text.find(kDeclaration, at)) != kNone; at += kDeclaration.size()) {
        size_t start = text.rfind('<', at);
        if (start == kNone || start < from) continue;
        start = StartOfMarkup(text, from, start);
        const size_t behind = EndOfMarkup(text, start);
        end = start;
        if (behind == kNone) break;
        const XmlSource tag{text.substr(start, behind - start)};
        if (behind > at && IsTag(tag.text) && !isUsual(tag)) {
            m_ready.append(text, from, start - from);
            convertTag(tag);
            return behind;
        }
        at = std::max(at, behind - kDeclaration.size());
        end = text.size();
    }
    if (const size_t last = text.rfind('<'); end == text.size() && last != kNone && last >= from) {
        const size_t start = StartOfMarkup(text, from, last);
        if (EndOfMarkup(text, start) == kNone) end = start;
    }
    m_ready.append(text, from, end - from);
    return end;
}

size_t UsualXml::convertNext(size_t from) {
    const size_t start = std::min(m_text.find('<', from), m_text.size());
    m_ready.append(m_text, from, start - from);
    const size_t end = start == m_text.size() ? kNone : EndOfMarkup(m_text, start);
    if (end == kNone) return start;
    const std::string_view markup = std::string_view(m_text).substr(start, end - start);
    if (markup.starts_with("</")) {
        const size_t nameEnd = markup.find_first_of(" \t\r\n>");
        m_ready.append("</").append(ownName(markup.substr(2, nameEnd - 2))).append(">");
        m_bindings.resize(m_open.back());
        m_open.pop_back();
    } else if (IsTag(markup)) {
        convertTag({markup});
    } else {
        m_ready += markup;
    }
    return end;
}

// Known namespaces come first to the prefixes.
void UsualXml::noteKnown(const std::vector<XmlSource::Attribute>& attributes) {
    for (const XmlSource::Attribute& each : attributes) {
        const std::optional<std::string_view> prefix = DeclaredPrefix(each.name);
        const std::string address = prefix ? UsualAddress(each.value) : "";
        if (const auto own = UsualPrefixOf(address, prefix.value_or("")))
            m_meanings[std::string(*own)] = address;
    }
}

void UsualXml::convertTag(XmlSource tag) {
    const std::vector<XmlSource::Attribute> attributes = tag.attributes();
    noteKnown(attributes);
    m_open.push_back(m_bindings.size());
    for (const XmlSource::Attribute& each : attributes)
        if (const auto prefix = DeclaredPrefix(each.name))
            m_bindings.push_back({std::string(*prefix), ownPrefix(*prefix, each.value)});
    m_ready.append("<").append(ownName(tag.qualifiedName()));
    std::vector<std::string> written;
    for (const auto& [name, value, text] : attributes) {
        const std::optional<std::string_view> prefix = DeclaredPrefix(name);
        std::string own = prefix                        ? ownPrefix(*prefix, value)
                          : name.find(':') == name.npos ? std::string(name)
                                                        : ownName(name);
        if (prefix) own = std::string(kDeclaration) + (own.empty() ? "" : ":") + own;
        // A namespace may have had two prefixes.
        const bool isRepeated = prefix && std::ranges::count(written, own) > 0,
                   isStrictMark = XmlLocalName(name) == "conformance" && value == "strict";
        if (isRepeated || isStrictMark) continue;
        m_ready.append(" ").append(own).append("=").append(1, text.back());
        m_ready.append(ownValue(own, value)).append(1, text.back());
        written.push_back(std::move(own));
    }
    const bool isEmpty = tag.text.ends_with("/>");
    m_ready.append(isEmpty ? "/>" : ">");
    if (!isEmpty) return;
    m_bindings.resize(m_open.back());
    m_open.pop_back();
}

bool UsualXml::isUsual(XmlSource tag) {
    const std::vector<XmlSource::Attribute> attributes = tag.attributes();
    noteKnown(attributes);
    return std::ranges::all_of(attributes, [this](const XmlSource::Attribute& each) {
        const std::optional<std::string_view> prefix = DeclaredPrefix(each.name);
        return !prefix ||
               (ownPrefix(*prefix, each.value) == *prefix && UsualAddress(each.value) == each.value);
    });
}

// A prefix that has had another meaning in this part gives way to a new one.
std::string UsualXml::ownPrefix(std::string_view prefix, std::string_view address) {
    const std::string usual = UsualAddress(address);
    if (const auto known = UsualPrefixOf(usual, prefix)) return std::string(*known);
    if (prefix.empty()) return {};
    std::string own(prefix);
    for (int number = 1; m_meanings.try_emplace(own, usual).first->second != usual;)
        own = "ns" + std::to_string(number++);
    return own;
}

std::string UsualXml::ownName(std::string_view name) const {
    const size_t colon = name.find(':');
    const std::string_view prefix = name.substr(0, colon == kNone ? 0 : colon);
    for (const Binding& binding : m_bindings | std::views::reverse)
        if (binding.prefix == prefix)
            return binding.own + (binding.own.empty() ? "" : ":") + std::string(XmlLocalName(name));
    return std::string(name);
}

// Some values name prefixes (ECMA-376 Part 3, 7), types or namespaces.
std::string UsualXml::ownValue(std::string_view ownName, std::string_view value) const {
    constexpr std::string_view kLists[] = {
        "Requires",          "mc:Ignorable",        "mc:ProcessContent",
        "mc:MustUnderstand", "mc:PreserveElements", "mc:PreserveAttributes",
        "ve:Ignorable",      "ve:ProcessContent",   "ve:MustUnderstand"};
    if (ownName == "xsi:type") return this->ownName(value);
    if (std::ranges::count(kLists, ownName) == 0) return UsualAddress(value);
    std::string list;
    for (const auto word : std::views::split(value, ' ')) {
        const std::string_view each(word.begin(), word.end());
        if (each.empty()) continue;
        if (!list.empty()) list += ' ';
        const bool isName = each.find(':') != kNone;
        const std::string own = this->ownName(isName ? std::string(each) : std::string(each) + ":x");
        list += isName ? own : own.substr(0, own.find(':'));
    }
    return list;
}

}  // namespace kx
