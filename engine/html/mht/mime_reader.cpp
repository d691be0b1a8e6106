/*
 * Takes a MIME message apart into a flat list of parts and an index of their addresses. The
 * constructor starts readPart on the whole message; readPart and readChildren then call each other
 * for parts within parts, and hand back the indices of the pages to show. Bodies stay encoded in
 * their parts until content() is called. FindMhtPart later looks up what a page refers to, and
 * depends on the index being filled with addresses in the same plain form that it searches for.
 */
#include "engine/html/mht/mime_reader.h"

#include <map>

#include "engine/common/numbers.h"
#include "engine/common/stream/base64.h"
#include "engine/common/stream/local_path.h"
#include "engine/common/text/code_page.h"
#include "engine/common/text/utf8.h"
#include "engine/html/text/ascii.h"
#include "engine/html/text/charset_names.h"

namespace kx::html {

namespace {

using MimePartHeaders = std::map<std::string, std::string>;  // by their names in lower case

// Reads the headers, and removes them and the empty line after them from the text.
MimePartHeaders parseMimeHeaders(std::string_view& text) {
    MimePartHeaders headers;
    // Points into the map, whose elements stay where they are when others are added.
    std::string* last = nullptr;
    text.remove_prefix(std::min(text.find_first_not_of("\r\n"), text.size()));
    while (!text.empty()) {
        std::string_view line = TakeUpTo(text, "\n");
        if (line.empty() || line == "\r") break;
        // An indented line continues the header before it, and so does a boundary that was not
        // indented. A header that comes twice keeps its last value.
        if (!IsSpaceChar(line.front()) && !StartsNoCase(line, "boundary="))
            last = &(headers[Lowered(Trimmed(TakeUpTo(line, ":")))] = "");
        // TakeUpTo has cut the name off a first line, so the value is left. Pieces are joined
        // without a space: "multipart/related;" and an indented "boundary=x" become
        // "multipart/related;boundary=x".
        if (last) *last += Trimmed(line);
    }
    return headers;
}

// A message that is written anew has its own lines for the others.
std::string HeadersOfSender(std::string_view message) {
    std::string kept;
    bool isKept = false;
    message.remove_prefix(std::min(message.find_first_not_of("\r\n"), message.size()));
    while (!message.empty()) {
        const std::string_view line = Trimmed(TakeUpTo(message, "\n"), "\r");
        if (line.empty()) break;
        // Indented lines leave isKept as it is, and so share the fate of the header that they
        // continue.
        if (!IsSpaceChar(line.front())) {
            const std::string_view name = Trimmed(line.substr(0, line.find(':')));
            // A name must end at a colon and have no space in it, which keeps out lines that
            // merely contain a colon somewhere.
            isKept = name.size() < line.size() && name.find(' ') == name.npos &&
                     !StartsNoCase(name, "content-") && !EqualsNoCase(name, "mime-version") &&
                     !EqualsNoCase(name, "x-mailer");
        }
        if (isKept) kept.append(line).append("\r\n");
    }
    return kept;
}

constexpr std::string_view kAlternative = "multipart/alternative";

// True if only one of the parts is shown (alternatives), or if all others belong to one page.
bool HasOnePage(std::string_view container) {
    return container == kAlternative || container == "multipart/related";
}

// RFC 2046, 5.1. A part may also begin with the empty line that ends its headers.
std::string WithImpliedType(std::string_view part, std::string_view container) {
    const std::string_view type = container == "multipart/digest" ? "message/rfc822" : "text/plain";
    // In a part that begins with the empty line, the first reading took text for headers. With a
    // header put before it, that empty line ends the headers, and the text stays whole.
    return std::string("Content-Type: ").append(type).append("\r\n").append(part);
}

// The part has headers, but none that says how it is shown.
std::string AsAttachment(std::string_view part) {
    // The new header must touch the old ones, as an empty line between would end the headers.
    // There is a character to find, since the part has a content type.
    part.remove_prefix(part.find_first_not_of("\r\n"));
    return std::string("Content-Disposition: attachment\r\n").append(part);
}

std::string FirstWordOf(std::string_view value) { return Lowered(Unquoted(TakeUpTo(value, ";"))); }

std::string ParameterOf(std::string_view value, std::string_view name) {
    // The value itself comes first and does not match, having no such name. TakeUpTo leaves what
    // is behind the equals sign in the parameter.
    for (std::string_view parameter : Split(value, ";"))
        if (EqualsNoCase(Trimmed(TakeUpTo(parameter, "=")), name)) return std::string(Unquoted(parameter));
    return {};
}

std::string DecodeBase64(std::string_view text) {
    const std::vector<uint8_t> bytes = Base64Decode(text);
    return {bytes.begin(), bytes.end()};
}

std::string DecodeBody(std::string_view body, std::string_view encoding) {
    if (encoding == "base64") return DecodeBase64(body);
    return encoding == "quoted-printable" ? DecodeQuotedPrintable(body) : std::string(body);
}

// One boundary may be a prefix of another.
size_t FindDelimiter(std::string_view body, std::string_view delimiter, size_t from) {
    for (size_t at = from; (at = body.find(delimiter, at)) != body.npos; ++at) {
        const std::string_view behind = body.substr(at + delimiter.size());
        // With the boundaries "a" and "ab", the text "--ab" must not count as "--a"; what follows
        // has to be a space, a line break, the closing dashes or nothing.
        if (behind.empty() || IsSpaceChar(behind.front()) || behind.starts_with("--")) return at;
    }
    return body.npos;
}

// Programs write an address differently in the page and in the header of its part.
std::string Plain(std::string_view address) {
    // Both "img%5Ca.png" and "img\a.png" become "img/a.png".
    std::string plain = DecodePercents(address);
    std::ranges::replace(plain, '\\', '/');
    return plain;
}

bool HasScheme(std::string_view address) {
    // The colon has to come before any slash: "cid:1" has a scheme and "a/b:c" has none. A drive
    // letter counts as one too, so that such a path is taken as complete.
    const size_t end = address.find_first_of(":/?#");
    return end != address.npos && address[end] == ':';
}

}  // namespace

std::string DecodeQuotedPrintable(std::string_view text) {
    std::string bytes;
    for (size_t i = 0; i < text.size(); ++i) {
        const std::string_view next = text.substr(i + 1, 2);
        if (text[i] != '=') {
            bytes += text[i];
        } else if (next.size() == 2 && std::ranges::all_of(next, IsHexDigit)) {
            bytes += static_cast<char>(ParseHex(next));
            i += 2;
        } else if (const size_t end = text.find_first_not_of(" \t", i + 1); end == text.npos) {
            // Nothing but blanks follows the equals sign up to the end of the text, so both are
            // dropped.
            break;
        } else if (text[end] == '\n' || text[end] == '\r') {
            // A line break after an equals sign was put in for the encoding alone. The index goes
            // to its last character, and the loop steps past it: "a=", a line break and "b" give
            // "ab".
            i = text.substr(end).starts_with("\r\n") ? end + 1 : end;
        } else {
            // Not an escape, so the sign stays and what follows is read as usual.
            bytes += '=';
        }
    }
    return bytes;
}

std::string DecodeEncodedWords(std::string_view value) {
    std::string decoded;
    // Decodes the words at the start and appends what follows them unchanged. "=?utf-8?Q?a=20b?="
    // gives "a b": the three calls of TakeUpTo yield the character set, the encoding and the text,
    // and leave the closing equals sign.
    while (value.starts_with("=?")) {
        value.remove_prefix(2);
        const int codePage = CodePageFromCharsetName(TakeUpTo(value, "?"));
        const bool isBase64 = EqualsNoCase(TakeUpTo(value, "?"), "B");
        const std::string_view text = TakeUpTo(value, "?");
        decoded += Utf16ToUtf8(
            MultiByteToWide(codePage, isBase64 ? DecodeBase64(text) : DecodeQuotedPrintable(text)));
        value = Trimmed(value.substr(value.starts_with('=')));
    }
    return decoded += value;
}

std::string ResolveAddress(std::string_view reference, std::string_view base) {
    if (HasScheme(reference) || reference.empty()) return std::string(reference);
    base = base.substr(0, base.find_first_of("?#"));
    const size_t authority = base.find("//");
    if (reference.starts_with("//"))
        return std::string(base.substr(0, authority == base.npos ? 0 : authority)).append(reference);

    // The root is the part that "../" cannot leave: scheme and host, or nothing for a base without
    // them.
    const size_t root = authority == base.npos ? 0 : std::min(base.find('/', authority + 2), base.size());
    std::string address(base.substr(0, root));
    if (reference.starts_with('/')) return address.append(reference);
    // Zero if there is no slash at all, as npos + 1 wraps around. The slashes before a host lie
    // ahead of the root and do not count as a folder; the host then gets a slash of its own.
    const size_t folderEnd = base.find_last_of("/\\") + 1;
    address = folderEnd > root ? std::string(base.substr(0, folderEnd)) : root > 0 ? address + '/' : "";
    while (reference.starts_with("./") || reference.starts_with("../")) {
        // From "/a/b.htm" the folder is "/a/", and "../c.png" shortens it to "/", which gives
        // "/c.png". One more "../" changes nothing, as only the root is left.
        if (TakeUpTo(reference, "/") == ".." && address.size() > root + 1)
            address.erase(address.rfind('/', address.size() - 2) + 1);
    }
    return address.append(reference);
}

std::string MimePart::content() const {
    // The body is counted from the end, so a header put before the source does not shift it.
    return DecodeBody(std::string_view(source).substr(source.size() - bodySize), encoding);
}

MhtDocument::MhtDocument(std::string_view message) : m_headers(HeadersOfSender(message)) {
    m_pages = readPart(message, "", 0);
}

MhtDocument::Pages MhtDocument::readPart(std::string_view text, std::string_view container, int depth) {
    constexpr int kDeepest = 16;
    constexpr size_t kLongestBoundary = 200;
    constexpr std::string_view kPages[] = {"text/html", "application/xhtml+xml", "text/plain"};
    // Kept with its headers, because parseMimeHeaders moves text on to the body.
    const std::string_view source = text;
    MimePartHeaders headers = parseMimeHeaders(text);
    // The part is read again with the type that its container implies, and then has one, so this
    // happens once at most. A message as a whole implies none and yields no page.
    if (!headers.contains("content-type"))
        return container.empty() ? Pages() : readPart(WithImpliedType(source, container), container, depth);

    const std::string& type = headers["content-type"];
    const std::string mediaType = FirstWordOf(type);
    const std::string boundary = ParameterOf(type, "boundary");
    const std::string disposition = FirstWordOf(headers["content-disposition"]);
    const bool isMail = mediaType == "message/rfc822";
    // What is not for reading stays one closed part with everything in it. The limit on the depth
    // also ends the recursion of nested containers.
    const bool isForReading =
        disposition != "attachment" && !isMail && depth <= kDeepest && boundary.size() <= kLongestBoundary;
    if (isForReading && !boundary.empty()) return readChildren(text, mediaType, "--" + boundary, depth + 1);
    const bool isPage = isForReading && std::ranges::count(kPages, mediaType);
    // An empty page is not even listed, so that an alternative with some text is shown instead.
    if (isPage && Trimmed(text).empty()) return {};

    const std::string fileName = ParameterOf(headers["content-disposition"], "filename");
    const size_t index = m_parts.size();
    // Attached is what has any disposition, is a mail or a calendar, or lies in a container that
    // may have several pages. readChildren can take that back for alternatives.
    const MimePart& part = m_parts.emplace_back(
        MimePart{.mediaType = mediaType,
                 .charset = ParameterOf(type, "charset"),
                 .location = DecodeEncodedWords(Unquoted(headers["content-location"])),
                 .id = std::string(Trimmed(headers["content-id"], "\"<> ")),
                 .name = DecodeEncodedWords(fileName.empty() ? ParameterOf(type, "name") : fileName),
                 .encoding = FirstWordOf(headers["content-transfer-encoding"]),
                 .isAttached =
                     !disposition.empty() || isMail || mediaType == "text/calendar" || !HasOnePage(container),
                 .source = disposition.empty() ? AsAttachment(source) : std::string(source),
                 .bodySize = text.size()});
    // emplace keeps an entry that exists, so of two parts with the same address the first is
    // found.
    m_byReference.emplace(Plain(part.location), index);
    m_byReference.emplace("cid:" + Lowered(part.id), index);
    return isPage ? Pages{index} : Pages();
}

bool MhtDocument::isPlainText(const Pages& pages) const {
    // Also true for no pages at all, so that readChildren does not give up a page for nothing.
    return std::ranges::all_of(pages, [&](size_t page) { return m_parts[page].mediaType == "text/plain"; });
}

MhtDocument::Pages MhtDocument::readChildren(std::string_view body, std::string_view mediaType,
                                             const std::string& delimiter, int depth) {
    size_t at = FindDelimiter(body, delimiter, 0);
    // Without a delimiter, the whole body is taken as a single part. The depth has grown already,
    // so this ends too.
    if (at == body.npos) return readPart(body, mediaType, depth);
    Pages pages;
    // Steps over the delimiter; two dashes right behind it mark the last one. What comes before
    // the first delimiter and after the last is skipped.
    while (at != body.npos && !body.substr(at += delimiter.size()).starts_with("--")) {
        // If the closing delimiter is missing, end is npos and the part reaches to the end of the
        // body.
        const size_t end = FindDelimiter(body, delimiter, at);
        std::string_view part = body.substr(at, end - at);
        // The line break before a delimiter is part of the delimiter.
        for (char lineEnd : {'\n', '\r'}) part.remove_suffix(part.ends_with(lineEnd));
        // Drops the rest of the delimiter's own line, so that the part begins with its headers.
        TakeUpTo(part, "\n");
        at = end;

        Pages own = readPart(part, mediaType, depth);
        if (!HasOnePage(mediaType)) {
            pages.insert(pages.end(), own.begin(), own.end());
            continue;
        }
        // The first page wins, unless it is plain text and a later one is not: with text/plain
        // before text/html, the swap leaves the HTML in pages and the plain text in own.
        if (pages.empty() || (isPlainText(pages) && !isPlainText(own))) std::swap(pages, own);
        // After the swap, own holds the version that is not shown. It says the same as the page,
        // and so is no attachment.
        if (mediaType == kAlternative)
            for (const size_t rival : own) m_parts[rival].isAttached = false;
    }
    return pages;
}

std::optional<size_t> MhtDocument::FindMhtPart(std::string_view reference, std::string_view base) const {
    reference = Trimmed(reference);
    if (reference.empty()) return std::nullopt;
    // IDs were entered in lower case, addresses were not.
    const std::string id =
        StartsNoCase(reference, "cid:") ? Lowered(DecodePercents(reference)) : Plain(reference);
    // The address as resolved against the page comes first, then the one that is written there,
    // for parts whose header has only the short form.
    for (const std::string& key : {Plain(ResolveAddress(reference, Plain(base))), id}) {
        if (const auto found = m_byReference.find(key); found != m_byReference.end()) return found->second;
    }
    return std::nullopt;
}

}  // namespace kx::html
