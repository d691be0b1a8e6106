#include "engine/viewer/open/classify.h"

#include <algorithm>

#include "engine/common/errors.h"

namespace kx {

namespace {

struct FileName {
    std::string_view extension;
    EngineKind kind;
    FileFormat format = FileFormat::none;
};

constexpr FileFormat Picture(int number) {
    return static_cast<FileFormat>(static_cast<int>(FileFormat::firstPicture) + number);
}

constexpr FileName kDocuments[] = {
    {".xmv", EngineKind::memo},
    {".tvk", EngineKind::text, FileFormat::note},
    {".ppt", EngineKind::ppt, FileFormat::ppt},
    {".pot", EngineKind::ppt, FileFormat::ppt},
    {".doc", EngineKind::text, FileFormat::doc},
    {".dot", EngineKind::text, FileFormat::doc},
    {".xls", EngineKind::xls, FileFormat::xls},
    {".xlt", EngineKind::xls, FileFormat::xls},
    {".pdf", EngineKind::pdf, FileFormat::pdf},
    {".htm", EngineKind::text, FileFormat::htm},
    {".html", EngineKind::text, FileFormat::html},
    {".mht", EngineKind::text, FileFormat::mht},
    {".mhtml", EngineKind::text, FileFormat::mhtml},
    {".sms", EngineKind::text, FileFormat::sms},
    {".txt", EngineKind::text, FileFormat::plainText},
    {".docx", EngineKind::text, FileFormat::docx},
    {".dotx", EngineKind::text, FileFormat::docx},
    {".xlsx", EngineKind::xlsx, FileFormat::xlsx},
    {".xltx", EngineKind::xlsx, FileFormat::xlsx},
    {".pptx", EngineKind::pptx, FileFormat::pptx},
    {".potx", EngineKind::pptx, FileFormat::pptx},
    {".jpg", EngineKind::picture, Picture(0)},
    {".jpeg", EngineKind::picture, Picture(1)},
    {".bmp", EngineKind::picture, Picture(2)},
    {".gif", EngineKind::picture, Picture(3)},
    {".png", EngineKind::picture, Picture(4)},
    {".tif", EngineKind::picture, Picture(5)},
    {".tiff", EngineKind::picture, Picture(6)},
    {".wmf", EngineKind::picture, Picture(7)},
    {".emf", EngineKind::picture, Picture(8)},
    {".wbmp", EngineKind::picture, Picture(9)},
    {".pcx", EngineKind::picture, Picture(10)},
};

}  // namespace

std::string GetExtensionLower(std::string_view path) {
    constexpr size_t kLongest = 7;
    const size_t dot = path.rfind('.');
    if (dot == path.npos || path.size() - dot > kLongest) return {};
    std::string extension(path.substr(dot));
    for (char& letter : extension) {
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    }
    return extension;
}

FileClass ClassifyFileByExtension(std::string_view path) {
    if (path.empty()) throw EngineError(kErrorCannotOpen, "no file name");
    const auto* document = std::find_if(
        std::begin(kDocuments), std::end(kDocuments),
        [extension = GetExtensionLower(path)](const FileName& name) { return name.extension == extension; });
    if (document == std::end(kDocuments)) throw EngineError(kErrorUnknownFileKind, "a file of no known kind");
    return {document->format, document->kind};
}

}  // namespace kx
