/*
 * Finds a media type from the part of the name after its last dot, ignoring case in its own table.
 * Picture formats are asked first, and the table covers the names they leave open. A name without
 * a dot gives an empty string.
 */
#include "engine/html/text/media_type.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/common/text/wide_text.h"
#include "engine/image/codec/picture_formats.h"

namespace kx {

std::string MimeTypeForFileName(std::string_view name) {
    constexpr std::pair<std::string_view, std::string_view> kTypes[] = {
        {".htm", "text/html"},       {".html", "text/html"},      {".txt", "text/plain"},
        {".swp", "application/swp"}, {".xwp", "application/xwp"}, {".svg", "image/svg+xml"},
        {".webp", "image/webp"},     {".avif", "image/avif"},
    };
    size_t dot = name.rfind('.');
    if (dot == name.npos) return {};
    // A picture format that lacks the browser flag is not answered here but falls through to the
    // table.
    if (const PictureFormat facts = FactsOf(ImageFormatFromExtension(name)); facts.readers & kReadByBrowsers)
        return std::string(facts.mediaType);
    for (auto [extension, type] : kTypes) {
        if (StrCaseCmp(name.substr(dot), extension) == 0) return std::string(type);
    }
    return {};
}

}  // namespace kx
