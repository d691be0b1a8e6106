// A web page with its pictures in one MIME message (RFC 2045 to 2047, RFC 2557).
//
// Of a damaged message, everything readable is used: if the last delimiter is missing, the last part ends
// with the text.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace kx::html {

// A part without parts of its own, or something that is attached to a mail.
struct MimePart {
    std::string mediaType;  // in lower case
    std::string charset;
    std::string location;
    std::string id;    // by which a page refers to it
    std::string name;  // of a file
    std::string encoding;
    bool isAttached = false;  // A save keeps it, unless the page has it.
    std::string source;       // with its headers, and ready to be an attachment
    size_t bodySize = 0;      // at the end of that

    std::string content() const;  // decoded
};

class MhtDocument {
public:
    explicit MhtDocument(std::string_view message);

    // What the message says of itself, such as its sender and subject: whole lines.
    const std::string& headers() const { return m_headers; }
    const std::vector<MimePart>& parts() const { return m_parts; }
    // The indexes of the texts that a mail program shows one below the other. There is mostly one, in HTML if
    // the message has that.
    const std::vector<size_t>& pages() const { return m_pages; }
    // Finds a part by "cid:" and its id, or by its location, relative to `base`. Nothing when the message
    // does not have it.
    std::optional<size_t> FindMhtPart(std::string_view reference, std::string_view base) const;

private:
    using Pages = std::vector<size_t>;

    // `container` is the media type of the part that it is in, and empty for the whole message.
    Pages readPart(std::string_view text, std::string_view container, int depth);
    Pages readChildren(std::string_view body, std::string_view mediaType, const std::string& delimiter,
                       int depth);
    bool isPlainText(const Pages& pages) const;

    std::string m_headers;
    std::vector<MimePart> m_parts;
    Pages m_pages;
    std::unordered_map<std::string, size_t> m_byReference;
};

// Invalid codes are kept as text.
std::string DecodeQuotedPrintable(std::string_view text);
// "=?utf-8?B?...?=" in the value of a header, as UTF-8.
std::string DecodeEncodedWords(std::string_view value);
// Resolves a reference in a page at `base` (RFC 3986, 5.2).
std::string ResolveAddress(std::string_view reference, std::string_view base);

}  // namespace kx::html
