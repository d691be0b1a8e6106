/*
 * Maps the extension of a path to a format and an engine kind without opening the file. The
 * extension is put in lower case and looked up first in a table of documents, then in a list of
 * picture names whose positions give their format numbers.
 */
#include "engine/viewer/open/classify.h"

#include <algorithm>
#include <array>

#include "engine/common/errors.h"
#include "engine/image/codec/picture_formats.h"

namespace kx {

namespace {

struct FileName {
    std::string_view extension;
    EngineKind kind;
    FileFormat format = FileFormat::none;
};

// Extensions must be written as GetExtensionLower returns them: in lower case, with the dot.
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
};

// The names of picture files in the order of their numbers. A packed one is no document.
constexpr auto kPictureNames = [] {
    // There must be exactly one name for each number from firstPicture to lastPicture. As the
    // array is built at compile time, one name too many stops the build; one too few would leave
    // an empty entry at the end.
    constexpr size_t kCount =
        static_cast<size_t>(FileFormat::lastPicture) - static_cast<size_t>(FileFormat::firstPicture) + 1;
    std::array<std::string_view, kCount> names;
    size_t count = 0;
    for (const PictureFormat& each : kPictureFormats)
        for (std::string_view name : {each.extension, each.longExtension})
            if (!name.empty() && !each.packing)
                names.at(count++) = name;  // out of range: the next number is taken
    return names;
}();

}  // namespace

std::string GetExtensionLower(std::string_view path) {
    constexpr size_t kLongest = 7;
    const size_t dot = path.rfind('.');
    // The length includes the dot, so ".mhtml" with 6 passes and a dot with seven letters behind
    // it does not.
    if (dot == path.npos || path.size() - dot > kLongest) return {};
    std::string extension(path.substr(dot));
    for (char& letter : extension) {
        // Changes ASCII letters alone, so the result does not depend on the locale.
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    }
    return extension;
}

FileClass ClassifyFileByExtension(std::string_view path) {
    if (path.empty()) throw EngineError(kErrorCannotOpen, "no file name");
    const std::string extension = GetExtensionLower(path);
    // Documents are searched first, so an extension found in both lists opens as a document.
    const auto* document = std::ranges::find(kDocuments, extension, &FileName::extension);
    if (document != std::end(kDocuments)) return {document->format, document->kind};
    const auto picture = std::ranges::find(kPictureNames, extension);
    if (picture == kPictureNames.end()) throw EngineError(kErrorUnknownFileKind, "a file of no known kind");
    // The third name in the list becomes firstPicture + 2. The order of kPictureFormats must
    // therefore follow that of the FileFormat numbers.
    return {static_cast<FileFormat>(static_cast<int>(FileFormat::firstPicture) +
                                    (picture - kPictureNames.begin())),
            EngineKind::picture};
}

}  // namespace kx
