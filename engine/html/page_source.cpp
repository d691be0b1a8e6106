#include "engine/html/page_source.h"

#include <filesystem>

#include "engine/common/stream/base64.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/local_path.h"
#include "engine/html/text/ascii.h"

namespace kx::html {

namespace {

namespace fs = std::filesystem;

// Resolves symbolic links. Empty when the file does not exist.
std::string WithoutLinks(const std::string& path) {
    std::error_code error;
    return fs::canonical(path, error).string();
}

std::string FindFile(std::string_view reference, const std::string& base) {
    constexpr std::string_view kScheme = "file://";
    if (StartsNoCase(reference, kScheme)) reference.remove_prefix(kScheme.size());
    reference = reference.substr(0, reference.find_first_of("?#"));
    return reference.empty() ? "" : WithoutLinks(ResolveLocalPath(reference, base));
}

std::optional<Resource> ReadFile(const std::string& path) {
    constexpr uintmax_t kLargestFile = 32 << 20;
    std::error_code error;
    CFile file;
    if (!fs::is_regular_file(path, error) || fs::file_size(path, error) > kLargestFile ||
        !file.open(path, FileMode::read))
        return std::nullopt;
    Resource resource{.location = path, .bytes = std::string(file.getSize(), '\0')};
    resource.bytes.resize(file.read(resource.bytes.data(), resource.bytes.size()));
    return resource;
}

// "data:image/png;base64,iVBORw0...": a resource in the address itself (RFC 2397).
std::optional<Resource> ReadDataAddress(std::string_view address) {
    const std::string_view type = TakeUpTo(address, ",");
    Resource resource;
    if (EqualsNoCase(type.substr(type.rfind(';') + 1), "base64")) {
        const std::vector<uint8_t> bytes = Base64Decode(DecodePercents(address));
        resource.bytes.assign(bytes.begin(), bytes.end());
    } else {
        resource.bytes = DecodePercents(address);
    }
    return resource;
}

}  // namespace

PageSource::PageSource(const std::string& pagePath) : m_folder(WithoutLinks(pagePath)) {
    m_folder.erase(m_folder.rfind('/') + 1);
}

std::optional<Resource> PageSource::load(std::string_view reference, const std::string& base) const {
    if (StartsNoCase(reference, "data:")) return ReadDataAddress(reference);
    const bool isAbsolute = reference.starts_with('/') || StartsNoCase(reference, "file:///");
    if (!m_message)
        return m_folder.empty() && !isAbsolute ? std::nullopt : ReadFile(FindFile(reference, base));
    const MimePart* part = m_message->FindMhtPart(reference, base);
    if (!part) return std::nullopt;
    return Resource{part->location.empty() ? std::string(reference) : part->location, part->content,
                    part->charset};
}

std::optional<Resource> PageSource::loadFramedPage(std::string_view reference,
                                                   const std::string& base) const {
    if (!m_message && (m_folder.empty() || !FindFile(reference, base).starts_with(m_folder)))
        return std::nullopt;
    return load(reference, base);
}

}  // namespace kx::html
