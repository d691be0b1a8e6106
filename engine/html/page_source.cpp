#include "engine/html/page_source.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "engine/common/stream/base64.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/local_path.h"
#include "engine/html/parse/attributes.h"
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

Resource PageSource::loadPart(size_t index) {
    const MimePart& part = m_message->parts()[index];
    m_isLoaded[index] = true;
    return {part.location, part.content(), part.charset};
}

// Whether a page refers to the part.
bool PageSource::isInPage(const MimePart& part) const {
    return std::ranges::any_of(m_message->pages(), [&](size_t page) {
        const std::string text = m_message->parts()[page].content();
        const auto has = [&](const std::string& name) {
            return !name.empty() && text.find(name) != text.npos;
        };
        return has(part.id) || has(part.location);
    });
}

// A page for the photos names them by their numbers.
constexpr std::string_view kPartScheme = "attachment:";

std::optional<Resource> PageSource::loadPhotosBefore(size_t end) {
    Resource page;
    for (; m_photosEnd < end; ++m_photosEnd) {
        const MimePart& part = m_message->parts()[m_photosEnd];
        if (!part.isAttached || m_isLoaded[m_photosEnd] || !part.mediaType.starts_with("image/") ||
            isInPage(part))
            continue;
        std::string name = part.name;
        std::erase_if(name, [](char c) { return c == '\'' || c == '&'; });
        page.bytes.append("<p><img src='").append(kPartScheme).append(std::to_string(m_photosEnd));
        page.bytes.append("' alt='").append(name).append("'>");
    }
    page.charset = "utf-8";
    return page.bytes.empty() ? std::nullopt : std::optional(page);
}

std::optional<Resource> PageSource::loadNextPage() {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    while (m_message) {
        const bool isLast = m_nextPage == m_message->pages().size();
        const size_t index = isLast ? m_isLoaded.size() : m_message->pages()[m_nextPage];
        if (std::optional<Resource> photos = loadPhotosBefore(index)) return photos;
        if (isLast) break;
        ++m_nextPage;
        if (m_isLoaded[index]) continue;  // a page before it has it in a frame
        Resource page = loadPart(index);
        if (page.bytes.empty()) continue;
        if (m_message->parts()[index].mediaType == "text/plain")
            page.bytes.insert(page.bytes.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0,
                              "<plaintext>");
        return page;
    }
    return std::nullopt;
}

std::optional<Resource> PageSource::load(std::string_view reference, const std::string& base) {
    if (StartsNoCase(reference, "data:")) return ReadDataAddress(reference);
    const bool isAbsolute = reference.starts_with('/') || StartsNoCase(reference, "file:///");
    if (!m_message)
        return m_folder.empty() && !isAbsolute ? std::nullopt : ReadFile(FindFile(reference, base));
    if (reference.starts_with(kPartScheme)) {
        const auto index = static_cast<size_t>(ParseCount(reference.substr(kPartScheme.size())).value_or(-1));
        if (index >= m_isLoaded.size()) return std::nullopt;
        return loadPart(index);
    }
    const std::optional<size_t> part = m_message->FindMhtPart(reference, base);
    if (!part) return std::nullopt;
    Resource resource = loadPart(*part);
    if (resource.location.empty()) resource.location = reference;
    return resource;
}

std::optional<Resource> PageSource::loadFramedPage(std::string_view reference, const std::string& base) {
    if (!m_message && (m_folder.empty() || !FindFile(reference, base).starts_with(m_folder)))
        return std::nullopt;
    return load(reference, base);
}

MessageRest PageSource::rest() const {
    MessageRest rest;
    if (!m_message) return rest;
    rest.headers = m_message->headers();
    for (size_t index = 0; index < m_isLoaded.size(); ++index) {
        const MimePart& part = m_message->parts()[index];
        if (part.isAttached && !m_isLoaded[index]) rest.attachments.push_back(part.source);
    }
    return rest;
}

}  // namespace kx::html
