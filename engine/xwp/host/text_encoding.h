// How the characters and line ends of a plain text file are stored.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/common/stream/stream.h"
#include "engine/common/text/code_page.h"

namespace kx {

// That of a new file, until another one is given.
struct TextEncoding {
    int codePage = kCodePageUtf16LittleEndian;
    bool hasByteOrderMark = true;
    std::u16string_view lineEnd = u"\r\n";

    // The byte order mark of a file, if it has one.
    std::string_view mark() const;
    // Nothing if the code page lacks one of the characters. What was damaged in the file becomes "?".
    std::optional<std::string> encode(std::u16string_view text) const;
    // Whether a reader gets from `file`, which is in this encoding, what was written. Without a mark it has
    // to guess the encoding, and an edited text may mislead it.
    bool isRecognizedIn(CStream& file) const;
};

struct DecodedText {
    std::u16string text;  // with the line ends of the file
    TextEncoding encoding;
};

// Unicode is detected by its byte order mark, else UTF-16 by zero bytes and UTF-8 by its validity. For other
// text the most probable code page is used. The first line end stands for all.
DecodedText DecodeTextFile(std::span<const uint8_t> bytes);
inline std::u16string DecodePlainText(std::span<const uint8_t> bytes) { return DecodeTextFile(bytes).text; }

}  // namespace kx
