/*
 * Turns references from documents into file paths by working on the text alone; only
 * IsWithinFolder asks the file system. ResolveLocalPath decodes a reference, puts the folder of
 * the base before it unless it is absolute, and lets Simplify remove the dot segments. An empty
 * text means that there is no local file for it.
 */
#include "engine/common/stream/local_path.h"

#include <algorithm>
#include <filesystem>
#include <system_error>

#include "engine/common/numbers.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/wide_text.h"

namespace kx {

namespace {

std::string_view Trim(std::string_view text) {
    while (!text.empty() && IsSpaceChar(text.front())) text.remove_prefix(1);
    while (!text.empty() && IsSpaceChar(text.back())) text.remove_suffix(1);
    return text;
}

bool LeadsToTheWeb(std::string_view reference) {
    return std::ranges::any_of(
        std::initializer_list<std::string_view>{"http://", "https://", "ftp://"},
        [&](std::string_view scheme) { return StrCaseCmp(reference.substr(0, scheme.size()), scheme) == 0; });
}

bool IsDrivePath(std::string_view path) {
    // Only a backslash counts here: "C:\a" is a drive path, "C:/a" is not.
    return path.size() > 2 && IsAsciiLetter(path[0]) && path.substr(1, 2) == ":\\";
}

std::string WithSlashes(std::string path) {
    std::ranges::replace(path, '\\', '/');
    return path;
}

// Works "/./" and "/../" off. False when the path climbs above where it begins.
bool Simplify(std::string& path) {
    // One slash must stay: "a/./b" becomes "a/b".
    for (size_t at; (at = path.find("/./")) != path.npos;) path.erase(at, 2);
    for (size_t at; (at = path.find("/../")) != path.npos;) {
        // At 0 there is no parent, and at - 1 would wrap around. In "/a/b/../c", at is 4 and
        // parent 2, so 5 characters go and "/a/c" is left.
        size_t parent = at == 0 ? path.npos : path.rfind('/', at - 1);
        // A path that ends in "/../" names a folder, and is refused too.
        if (parent == path.npos || at + 4 == path.size()) return false;
        path.erase(parent, at + 3 - parent);
    }
    return true;
}

}  // namespace

std::string DecodePercents(std::string_view address) {
    std::string decoded;
    for (size_t i = 0; i < address.size(); ++i) {
        // A percent sign without two hex digits stays as it is. Decoding happens once: "%2520"
        // gives "%20".
        bool isCode = address[i] == '%' && i + 2 < address.size() && IsHexDigit(address[i + 1]) &&
                      IsHexDigit(address[i + 2]);
        decoded += isCode ? static_cast<char>(ParseHex(address.substr(i + 1, 2))) : address[i];
        if (isCode) i += 2;
    }
    return decoded;
}

std::string ResolveLocalPath(std::string_view reference, std::string_view base, std::string_view rootMarker) {
    reference = Trim(reference);
    if (LeadsToTheWeb(reference)) return {};
    if (IsDrivePath(reference)) return std::string(reference);
    // Decoding comes first, so that escaped dots and slashes also reach Simplify: "%2E%2E%5Ca"
    // becomes "../a".
    std::string path = WithSlashes(DecodePercents(reference));
    // "%00" decodes to a null character, at which system calls would end the path.
    if (path.find('\0') != path.npos) return {};
    if (!path.starts_with(rootMarker.empty() ? "/" : rootMarker)) {
        std::string folder = WithSlashes(std::string(Trim(base)));
        // Drops the file name of the base. Without a slash, npos + 1 is 0 and the whole text goes.
        folder.erase(folder.rfind('/') + 1);
        path = folder + path;
    }
    return Simplify(path) ? path : std::string();
}

bool IsWithinFolder(const std::string& path, const std::string& folder) {
    namespace fs = std::filesystem;
    std::error_code error;
    // The file itself need not exist. On failure the result is empty, so nothing of the folder
    // matches below.
    const fs::path inner = fs::weakly_canonical(path, error);
    fs::path outer = fs::canonical(folder, error);
    if (error || folder.empty()) return false;
    // Compares whole components, so "/data/ab" is not within "/data/a".
    return std::mismatch(outer.begin(), outer.end(), inner.begin(), inner.end()).first == outer.end();
}

std::string JoinRelativePath(std::string_view base, std::string_view relative) {
    if (base.empty() || relative.empty()) return std::string(base) + std::string(relative);
    for (char separator : {'/', '\\'}) {
        const std::string here{'.', separator}, above{'.', '.', separator};
        if (relative.starts_with(above)) {
            while (base.ends_with(separator)) base.remove_suffix(1);
            base = base.substr(0, base.rfind(separator));
            // The separator after the dots stays: "a/b/" and "../c" become "a" and "/c", joined
            // "a/c".
            relative.remove_prefix(2);
            break;
        }
        while (relative.starts_with(here)) relative.remove_prefix(2);
    }
    auto isSeparator = [](char c) { return c == '/' || c == '\\'; };
    bool isDoubled =
        !base.empty() && !relative.empty() && isSeparator(base.back()) && isSeparator(relative[0]);
    return std::string(base) + std::string(relative.substr(isDoubled ? 1 : 0));
}

}  // namespace kx
