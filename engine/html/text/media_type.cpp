#include "engine/html/text/media_type.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/common/text/wide_text.h"

namespace kx {

std::string MimeTypeForFileName(std::string_view name) {
    constexpr std::pair<std::string_view, std::string_view> kTypes[] = {
        {".gif", "image/gif"},       {".jpg", "image/jpeg"},      {".jpeg", "image/jpeg"},
        {".htm", "text/html"},       {".html", "text/html"},      {".txt", "text/plain"},
        {".swp", "application/swp"}, {".xwp", "application/xwp"}, {".png", "image/png"},
        {".svg", "image/svg+xml"},   {".webp", "image/webp"},
    };
    size_t dot = name.rfind('.');
    if (dot == name.npos) return {};
    for (auto [extension, type] : kTypes) {
        if (StrCaseCmp(name.substr(dot), extension) == 0) return std::string(type);
    }
    return {};
}

}  // namespace kx
