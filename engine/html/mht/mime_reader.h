// A web page with its pictures in one MIME message (RFC 2045 to 2047, RFC 2557).
//
// Of a damaged message, everything readable is used: a part without a content type is ignored, and if the
// last delimiter is missing, the last part ends with the text.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace kx::html {

// A part that contains no other parts. Attachments are ignored.
struct MimePart {
    std::string mediaType;  // in lower case
    std::string charset;
    std::string location;
    std::string content;  // decoded
};

class MhtDocument {
public:
    explicit MhtDocument(std::string_view message);

    // The first HTML part, else the first plain text. Null without either.
    const MimePart* page() const;
    // Finds a part by "cid:" and its id, or by its location, relative to `base`. Null when the message does
    // not have it.
    const MimePart* FindMhtPart(std::string_view reference, std::string_view base) const;

private:
    void readPart(std::string_view text, int depth);
    void readChildren(std::string_view body, const std::string& delimiter, int depth);

    std::vector<MimePart> m_parts;
    std::unordered_map<std::string, size_t> m_byReference;
};

// Invalid codes are kept as text.
std::string DecodeQuotedPrintable(std::string_view text);
// "=?utf-8?B?...?=" in the value of a header, as UTF-8.
std::string DecodeEncodedWords(std::string_view value);
// Resolves a reference in a page at `base` (RFC 3986, 5.2).
std::string ResolveAddress(std::string_view reference, std::string_view base);

}  // namespace kx::html
