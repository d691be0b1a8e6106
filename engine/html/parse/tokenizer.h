// Splits the text of a page into tags and the text between them. Any input is accepted.
//
// Comments, declarations and conditional sections of Office for other programs are skipped. A "<" that cannot
// begin a tag is text, and an incomplete tag at the end is ignored.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/html/parse/attributes.h"
#include "engine/html/parse/tag_table.h"

namespace kx::html {

struct HtmlToken {
    enum class Kind : uint8_t { text, startTag, endTag };

    Kind kind = Kind::text;
    Tag tag = Tag::unknown;
    Attributes attributes;
    // The text, with character references. For a start tag whose content is not markup, such as a script, it
    // is that content, and there is no end tag.
    std::string_view text;
    bool isComplete = false;  // has its content in `text`, or is written as "<td/>"
};

class HtmlTokenizer {
public:
    // The text, in UTF-8 or any code page that has ASCII, must outlive the tokens.
    explicit HtmlTokenizer(std::string_view text) : m_rest(text) {}

    // Nothing at the end.
    std::optional<HtmlToken> next();

private:
    std::optional<HtmlToken> readMarkup();
    std::optional<HtmlToken> readTag(HtmlToken::Kind kind);
    bool readAttributes(HtmlToken& token);
    std::string_view readValue();
    void readRawContent(HtmlToken& token);
    void skipComment();
    void skipCondition();

    std::string_view take(size_t count);
    std::string_view takeBefore(std::string_view ends) { return take(m_rest.find_first_of(ends)); }
    void skipPast(std::string_view end);
    void skipBlanks();

    std::string_view m_rest;
    // An end that a page lacks is looked for only once, as is that of nested sections.
    size_t m_sizeBehindSection = SIZE_MAX;  // of the text from the end of the last section on; 0 when it has none
    bool m_lacksScriptEnd = false;
    bool m_lacksTitleEnd = false;
};

}  // namespace kx::html
