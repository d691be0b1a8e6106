#include "engine/html/parse/tokenizer.h"

#include <algorithm>

#include "engine/html/parse/entities.h"
#include "engine/html/text/ascii.h"

namespace kx::html {

namespace {

constexpr std::string_view kNameEnds = " \t\n\v\f\r/>";

enum class Section : uint8_t { unknown, read, skipped, forBrowsers };

Section conditionalCommentKind(std::string_view condition) {
    using enum Section;
    constexpr Keyword<Section> kConditions[] = {{"if gte vml 1", read},     {"if !supportEmptyParas", read},
                                                {"if !supportLists", read}, {"if !vml", skipped},
                                                {"if !mso", forBrowsers},   {"if gte mso 9", skipped},
                                                {"if !mso & !vml", skipped}};
    return FindKeyword(kConditions, Trimmed(condition)).value_or(unknown);
}

// In a section for browsers, word processors only put a table around the text of a shape. A mail has content
// there, which it repeats for them in a comment.
bool IsSkipped(Section section, std::string_view content) {
    if (section != Section::forBrowsers) return section == Section::skipped;
    HtmlTokenizer tokenizer(content);
    while (const std::optional<HtmlToken> token = tokenizer.next())
        if (token->tag == Tag::img || !Trimmed(token->text).empty()) return false;
    return true;
}

// Browsers save what a web component shows as a template with one of these attributes.
bool IsShownTemplate(const HtmlToken& token) {
    return token.attributes.has("shadowrootmode") || token.attributes.has("shadowmode");
}

bool HasRawContent(const HtmlToken& token) {
    using enum Tag;
    constexpr Tag kRaw[] = {script, style, object, applet, listing, plaintext, xmp, textarea, title};
    return token.tag == templateText ? !IsShownTemplate(token) : std::ranges::count(kRaw, token.tag) > 0;
}

// Holds an object that a script takes out of it. Without the tag, the object is where the script would write
// it.
bool HidesObject(const HtmlToken& token) {
    return token.tag == Tag::textarea &&
           token.attributes["id"].find("xword_dummy_area_") != std::string::npos;
}

// The position of the end tag.
size_t FindEndTag(std::string_view text, Tag tag, size_t from = 0) {
    const std::string start = "</" + std::string(NameOf(tag));
    for (size_t at = from; (at = FindNoCase(text, start, at)) != text.npos; ++at) {
        const size_t behind = at + start.size();
        if (behind == text.size() || kNameEnds.find(text[behind]) != text.npos) return at;
    }
    return text.npos;
}

// Within its comment, a script may write others: <!-- document.write("<script></script>"); The end tag at `end` is
// then theirs.
size_t FindEndOfScript(std::string_view text, size_t end) {
    size_t from = text.substr(0, end).rfind("<!--");
    const auto has = [&](std::string_view wanted) {
        return FindNoCase(text.substr(from, end - from), wanted) != text.npos;
    };
    while (from != text.npos && end != text.npos && has("<script") && !has("-->")) {
        from = end + 1;
        end = FindEndTag(text, Tag::script, from);
    }
    return end;
}

}  // namespace

std::string_view HtmlTokenizer::take(size_t count) {
    const std::string_view piece = m_rest.substr(0, count);
    m_rest.remove_prefix(piece.size());
    return piece;
}

void HtmlTokenizer::skipPast(std::string_view end) {
    take(m_rest.find(end));
    take(end.size());
}

void HtmlTokenizer::skipBlanks() { take(m_rest.find_first_not_of(kBlanks)); }

std::optional<HtmlToken> HtmlTokenizer::next() {
    while (!m_rest.empty()) {
        const char second = m_rest.size() > 1 ? m_rest[1] : ' ';
        const bool isMarkup = m_rest.front() == '<' &&
                              (IsAsciiLetter(second) || std::string_view("/!?%").find(second) != m_rest.npos);
        if (!isMarkup) return HtmlToken{.text = take(m_rest.find('<', 1))};
        if (std::optional<HtmlToken> token = readMarkup()) return token;
    }
    return std::nullopt;
}

std::optional<HtmlToken> HtmlTokenizer::readMarkup() {
    take(1);
    if (IsAsciiLetter(m_rest.front())) return readTag(HtmlToken::Kind::startTag);
    if (m_rest.starts_with('/')) return take(1), readTag(HtmlToken::Kind::endTag);
    if (m_rest.starts_with("!--"))
        skipComment();
    else if (m_rest.starts_with("!["))
        skipCondition();
    else
        skipPast(">");
    return std::nullopt;
}

// For a conditional comment whose condition is met, only the start is skipped. Its end "<![endif]-->" is
// skipped like any declaration.
void HtmlTokenizer::skipComment() {
    constexpr size_t kLongestCondition = 64;
    take(1);
    std::string_view condition = m_rest.substr(2, kLongestCondition);
    const bool isRead = condition.starts_with('[') &&
                        conditionalCommentKind(TakeUpTo(condition, "]").substr(1)) == Section::read;
    if (isRead) return skipPast(">");
    const std::string_view comment = m_rest.substr(0, m_rest.find("-->"));
    skipPast(comment.find("--!>", 2) == comment.npos ? "-->" : "--!>");
}

void HtmlTokenizer::skipCondition() {
    take(2);
    const Section section = conditionalCommentKind(takeBefore("]>"));
    skipPast(">");
    if (section == Section::unknown || section == Section::read) return;
    const bool isWithinAnother = m_rest.size() > m_sizeBehindSection;  // which is read, and ends where this one does
    if (!isWithinAnother)
        m_sizeBehindSection = m_rest.size() - std::min(FindNoCase(m_rest, "[endif]"), m_rest.size());
    if (m_sizeBehindSection == 0 || (isWithinAnother && section == Section::forBrowsers)) return;
    const size_t size = m_rest.size() - m_sizeBehindSection;
    if (!IsSkipped(section, m_rest.substr(0, size))) return;
    take(size);
    skipPast(">");
}

std::optional<HtmlToken> HtmlTokenizer::readTag(HtmlToken::Kind kind) {
    HtmlToken token{.kind = kind, .tag = findTagByName(takeBefore(kNameEnds))};
    if (!readAttributes(token) || token.tag == Tag::unknown || HidesObject(token)) return std::nullopt;
    if (kind == HtmlToken::Kind::startTag && !token.isComplete && HasRawContent(token)) readRawContent(token);
    return token;
}

// Returns false when the text ends within the tag.
bool HtmlTokenizer::readAttributes(HtmlToken& token) {
    while (skipBlanks(), !m_rest.empty()) {
        if (m_rest.front() == '>') return take(1), true;
        if (m_rest.front() == '/' || m_rest.front() == '=') {
            token.isComplete = m_rest.starts_with("/>");
            take(1);
            continue;
        }
        std::string name = Lowered(takeBefore(" \t\n\v\f\r/>="));
        token.attributes.storeAttributeValue(std::move(name), resolveAttributeReference(readValue()));
    }
    return false;
}

std::string_view HtmlTokenizer::readValue() {
    skipBlanks();
    if (!m_rest.starts_with('=')) return {};
    take(1);
    skipBlanks();
    if (!m_rest.starts_with('"') && !m_rest.starts_with('\'')) return takeBefore(" \t\n\v\f\r>");
    const std::string_view value = takeBefore(take(1));
    take(1);
    return value;
}

void HtmlTokenizer::readRawContent(HtmlToken& token) {
    token.isComplete = true;
    if (token.tag == Tag::title && m_lacksTitleEnd) return;
    size_t end = FindEndTag(m_rest, token.tag);
    if (token.tag == Tag::script && !m_lacksScriptEnd) {
        const size_t own = FindEndOfScript(m_rest, end);
        m_lacksScriptEnd = own == m_rest.npos;
        if (!m_lacksScriptEnd) end = own;
    }
    // A title without an end tag must not contain the rest of the page.
    if (token.tag == Tag::title && end == m_rest.npos) {
        m_lacksTitleEnd = true;
        return;
    }
    token.text = take(end);
    skipPast(">");
}

}  // namespace kx::html
