// A web page with its pictures in one MIME message (RFC 2045 to 2047, RFC 2557).
//
// A damaged message gives what can be found in it: a part without a content type is dropped, and a missing
// last delimiter ends the last part with the text.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace kx::html {

// One that holds no others. Attachments are left out.
struct MimePart {
    std::string mediaType;  // in small letters
    std::string charset;
    std::string location;
    std::string content;  // decoded
};

class MhtDocument {
public:
    explicit MhtDocument(std::string_view message);

    // The first HTML part, else the first plain text. Null without either.
    const MimePart* page() const;
    // By "cid:" and its id, or by its location as seen from a part. Null when the message lacks it.
    const MimePart* FindMhtPart(std::string_view reference, std::string_view base) const;

private:
    void readPart(std::string_view text, int depth);
    void readChildren(std::string_view body, const std::string& delimiter, int depth);

    std::vector<MimePart> m_parts;
    std::unordered_map<std::string, size_t> m_byReference;
};

// What is no code stays as it is.
std::string DecodeQuotedPrintable(std::string_view text);
// "=?utf-8?B?...?=" in the value of a header, as UTF-8.
std::string DecodeEncodedWords(std::string_view value);
// The address that a reference means in a page at `base` (RFC 3986, 5.2).
std::string ResolveAddress(std::string_view reference, std::string_view base);

}  // namespace kx::html
