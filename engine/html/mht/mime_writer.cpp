/*
 * Writes a page and what belongs to it straight to a stream as one MIME message. The page goes out
 * twice, as HTML and as the plain text that HtmlToPlainText makes of it. Pictures or attachments
 * need an outer multipart/related around these two; without them there is a single level. One
 * MimeWriter serves one message and keeps the counter and the random tail that its delimiters
 * share. Attachments are copied as they stand, because they bring their own headers.
 */
#include "engine/html/mht/mime_writer.h"

#include <random>

#include "engine/common/stream/base64.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/task/task.h"
#include "engine/html/parse/entities.h"
#include "engine/html/text/ascii.h"
#include "engine/html/text/media_type.h"

namespace kx::html {

namespace {

constexpr std::string_view kLowerDigits = "0123456789abcdef", kUpperDigits = "0123456789ABCDEF";

// Replaces each "#" of the pattern by a random digit.
std::string Randomized(std::string pattern, std::string_view digits) {
    std::random_device random;
    for (char& c : pattern) {
        if (c == '#') c = digits[random() % digits.size()];
    }
    return pattern;
}

class MimeWriter {
public:
    explicit MimeWriter(CStream& target) : m_target(target) {}

    void writeMessage(std::string_view page, const std::vector<HtmlPartRecord>& parts,
                      const MessageRest& rest) {
        const std::string outer = nextBoundary();
        const bool hasOnlyText = parts.empty() && rest.attachments.empty();
        write(rest.headers);
        write("MIME-Version: 1.0\r\n");
        write(hasOnlyText ? "Content-Type: multipart/alternative; \t"
                          : "Content-Type: multipart/related; \ttype=\"multipart/alternative\"; \t");
        // Continues the Content-Type line above. The quotes are required, as the boundary contains
        // "=".
        write("boundary=\"" + outer + "\"\r\n");
        // The first empty line ends the headers. The sentence behind it is a preamble, which MIME
        // readers skip.
        write(
            "X-Mailer: Vexalune XMV Viewer 1.0\r\n\r\nThis is a multi-part message in MIME format.\r\n\r\n");
        if (hasOnlyText) return WriteAlternativeBody(outer, page);

        const std::string inner = nextBoundary();
        write("--" + outer + "\r\nContent-Type: multipart/alternative;\r\n\tboundary=\"" + inner +
              "\"\r\n\r\n\r\n");
        WriteAlternativeBody(inner, page);
        for (const HtmlPartRecord& part : parts) WritePartHeadersAndBody(outer, part);
        for (const std::string& part : rest.attachments) write("--" + outer + "\r\n" + part + "\r\n");
        write("--" + outer + "--\r\n\r\n");
    }

private:
    // The first call gives something like "----=_NextPart_000_3fa1_01D2C4E8.9B07A6F0", the second
    // begins with "----=_NextPart_001". The counter keeps the outer and the inner delimiter apart
    // whatever the random digits are.
    std::string nextBoundary() {
        return "----=_NextPart_00" + std::to_string(m_level++) + Randomized("_####_", kLowerDigits) + m_tail;
    }

    void WriteAlternativeBody(const std::string& boundary, std::string_view page) {
        constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
        // According to RFC 2046 the richest alternative comes last, but browsers show the first one that they
        // support.
        writeText(boundary, "text/html", std::string(kByteOrderMark).append(page));
        writeText(boundary, "text/plain", HtmlToPlainText(page));
        write("--" + boundary + "--\r\n\r\n");
    }

    void writeText(const std::string& boundary, const std::string& mediaType, std::string_view text) {
        const bool isAscii = std::ranges::all_of(text, [](char c) { return c < 0x80; });
        write("--" + boundary + "\r\nContent-Type: " + mediaType + ";\r\n\tcharset=\"" +
              (isAscii ? "us-ascii" : "utf-8") + "\"\r\nContent-Transfer-Encoding: base64\r\n");
        writeBody(AsBytes(text));
    }

    void WritePartHeadersAndBody(const std::string& boundary, const HtmlPartRecord& part) {
        const std::string mediaType = MimeTypeForFileName(part.name);
        write("--" + boundary +
              "\r\nContent-Type: " + (mediaType.empty() ? "application/octet-stream" : mediaType));
        write(";\r\n\tname=\"" + part.name + "\"\r\nContent-Transfer-Encoding: base64\r\n");
        write("Content-ID: <" + part.contentId + ">\r\n");
        writeBody({part.bytes.data(), part.bytes.size()});
    }

    // The callers end their last header with a line break, so the first one here makes the empty
    // line before the body. The last ones let the next delimiter begin a line. Other tasks may run
    // after each body, so the page and the parts must stay unchanged until the message is written.
    void writeBody(std::span<const uint8_t> bytes) {
        write("\r\n");
        write(Base64Encode(bytes));
        write("\r\n\r\n");
        YieldToNextTask();
    }

    void write(std::string_view text) { m_target.write(text.data(), text.size()); }

    CStream& m_target;
    const std::string m_tail = Randomized("########.########", kUpperDigits);
    int m_level = 0;
};

}  // namespace

std::string MakeContentId() { return Randomized("############$########$########@localhost", kLowerDigits); }

void writeMimeMessage(CStream& target, std::string_view page, const std::vector<HtmlPartRecord>& parts,
                      const MessageRest& rest) {
    MimeWriter(target).writeMessage(page, parts, rest);
}

std::string HtmlToPlainText(std::string_view page) {
    // Without a body, FindNoCase gives npos; the limit turns that into the whole page, and the
    // text is empty.
    page.remove_prefix(std::min(FindNoCase(page, "<body"), page.size()));
    std::string text;
    bool isSeen = true;
    // Each round takes the text before a tag and then the tag, which decides whether the text
    // behind it counts. Of "<p><span style='display:none'>x</span>y" the "x" is dropped, "/span"
    // makes text visible again, and the result is a line break and "y".
    while (!page.empty()) {
        const std::string_view run = TakeUpTo(page, "<");
        // Spaces are not trimmed, since they may separate words of neighbouring runs.
        if (isSeen) text += decodeCharacterReferences(Trimmed(run, "\r\n\t"));
        std::string_view tag = TakeUpTo(page, ">");
        const std::string_view name = TakeUpTo(tag, " ");
        // Each run of a written page has a tag of its own.
        isSeen = tag.find("display:none") == tag.npos && (name != "option" || tag.find("selected") != tag.npos);
        if (name == "br" || name == "p") text += "\r\n";
    }
    return text;
}

}  // namespace kx::html
