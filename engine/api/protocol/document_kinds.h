// The classifications of documents. The extension of a file determines its FileFormat and EngineKind; the
// reader sets the DocumentType of the opened document.
#pragma once

#include <cstdint>

namespace kx {

// Which part of the engine shows the document.
enum class DocumentKind : uint8_t {
    pages = 0,  // pages of objects: pictures, memo files, PDF, and files in the viewer
    text = 1,   // word-processor documents and notes
    sheet = 2,
    slides = 3,
};

enum class DocumentType : int8_t {
    none = 0,
    html = 1,
    doc = 3,
    plainText = 4,
    xls = 10,
    ppt = 11,
    pdf = 12,
    mht = 14,
    docx = 15,
    slideShow = 17,
    xlsx = 19,
    pptx = 20,
    note = 25,
    // 2, 5 and 7 are further page and word-processor formats.
};

enum class FileFormat : int8_t {
    none = 0,
    ppt = 1,
    doc = 2,
    xls = 5,
    pdf = 6,
    htm = 7,
    html = 8,
    mht = 9,
    mhtml = 10,
    sms = 11,
    plainText = 12,
    docx = 18,
    pptx = 19,
    xlsx = 20,
    firstPicture = 21,
    lastPicture = 31,
    epub = 35,
    note = 39,
};

enum class EngineKind : uint16_t {
    none = 0,
    memo = none,  // handled by the viewer itself
    text = 1,
    xls = 2,
    ppt = 4,
    pdf = 8,
    picture = 16,
    reflow = 32,
    textFit = 64,
    webText = 256,
    xlsx = 0x1002,
    pptx = 0x1004,
};

constexpr bool IsSheetType(DocumentType type) {
    return type == DocumentType::xls || type == DocumentType::xlsx;
}
constexpr bool IsSlideType(DocumentType type) {
    return type == DocumentType::ppt || type == DocumentType::pptx;
}
constexpr bool IsWebType(DocumentType type) {
    return type == DocumentType::html || type == DocumentType::mht;
}

}  // namespace kx
