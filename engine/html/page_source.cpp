/*
 * Finds what a page refers to, either among the parts of a message or in files below the folders
 * that belong to the page. The constructor for a file settles these folders once, and findFile
 * checks each path against them. For a message, loadNextPage hands out the pages and photos in
 * turn, while load fetches what they refer to. Both mark parts as loaded through loadPart, so rest
 * must be called after all loading: it returns the attachments that are still unmarked.
 */
#include "engine/html/page_source.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <utility>

#include "engine/common/clipboard_folders.h"
#include "engine/common/stream/base64.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/local_path.h"
#include "engine/html/parse/attributes.h"
#include "engine/html/text/ascii.h"

namespace kx::html {

namespace {

namespace fs = std::filesystem;

// Resolves symbolic links. Empty when the file does not exist.
fs::path WithoutLinks(const fs::path& path) {
    std::error_code error;
    return fs::canonical(path, error);
}

// Whether it is the top folder of a phone's storage or card, or the own folder of a user or an app:
// everything that somebody has is below it.
bool HoldsEverything(const fs::path& folder) {
    constexpr std::string_view kParents[] = {
        "/home", "/mnt", "/mnt/media_rw", "/storage", "/storage/emulated", "/data/data"};
    const fs::path parent = folder.parent_path(), grandparent = parent.parent_path();
    const bool isAppsOwn = grandparent == "/data/user" ||  // with a folder for each user
                           (parent.filename() == "data" && grandparent.filename() == "Android");
    return folder == "/" || folder == "/sdcard" || isAppsOwn ||
           std::ranges::find(kParents, parent.string()) != std::end(kParents);
}

// What browsers save beside a page: "Letter_files" or "Letter.files" for "Letter.html", in any language.
std::vector<std::string> FoldersNamedAfter(const fs::path& page) {
    std::vector<std::string> folders;
    std::error_code error;
    const std::string name = page.stem().string();
    for (fs::directory_iterator entry(page.parent_path(), error), end; !error && entry != end;
         entry.increment(error)) {
        // For "Letter.html" the name is "Letter": "Letter_files" matches by its "_", but "Letters"
        // does not, nor does a folder that is just "Letter".
        const std::string other = entry->path().filename().string();
        if (other.size() > name.size() && other.starts_with(name) &&
            std::string_view("_-.").find(other[name.size()]) != std::string_view::npos &&
            entry->is_directory(error))
            folders.push_back(entry->path().string());
    }
    return folders;
}

std::optional<Resource> ReadFile(const std::string& path) {
    constexpr uintmax_t kLargestFile = 32 << 20;
    std::error_code error;
    CFile file;
    // An empty path, which findFile returns for a refused file, is no regular file and ends here
    // too. If the size cannot be read, file_size returns the largest number, which is over the
    // limit.
    if (!fs::is_regular_file(path, error) || fs::file_size(path, error) > kLargestFile ||
        !file.open(path, FileMode::read))
        return std::nullopt;
    Resource resource{.location = path, .bytes = std::string(file.getSize(), '\0')};
    // Fewer bytes may arrive than the size promised; the rest is cut off.
    resource.bytes.resize(file.read(resource.bytes.data(), resource.bytes.size()));
    return resource;
}

// "data:image/png;base64,iVBORw0...": a resource in the address itself (RFC 2397).
std::optional<Resource> ReadDataAddress(std::string_view address) {
    const std::string_view type = TakeUpTo(address, ",");
    Resource resource;
    // Without a ";" rfind returns npos, and npos + 1 is 0, so the whole type is compared.
    if (EqualsNoCase(type.substr(type.rfind(';') + 1), "base64")) {
        const std::vector<uint8_t> bytes = Base64Decode(DecodePercents(address));
        resource.bytes.assign(bytes.begin(), bytes.end());
    } else {
        resource.bytes = DecodePercents(address);
    }
    return resource;
}

}  // namespace

PageSource::PageSource(const std::string& pagePath) {
    // Links are resolved here as in findFile, so that both compare real paths. A page that does
    // not exist has no folder and can load no files.
    const fs::path page = WithoutLinks(pagePath), folder = page.parent_path();
    if (folder.empty()) return;
    const fs::path above = folder.parent_path();
    // "/home/u/docs/a/page.html" gets "/home/u/docs". "/home/u/docs/page.html" gets only its own
    // folder, since the one above holds everything of the user. "/home/u/page.html" gets just the
    // folders named after it.
    const bool isAboveShared = HoldsEverything(above) || above.parent_path() == "/";  // such as "/tmp"
    if (HoldsEverything(folder))
        m_folders = FoldersNamedAfter(page);
    else
        m_folders.push_back(isAboveShared ? folder : above);
}

PageSource PageSource::ofClipboard() {
    PageSource source;
    std::ranges::copy(ClipboardParents(), std::back_inserter(source.m_folders));
    return source;
}

std::string PageSource::findFile(std::string_view reference, const std::string& base) const {
    constexpr std::string_view kScheme = "file://";
    if (StartsNoCase(reference, kScheme)) reference.remove_prefix(kScheme.size());
    reference = reference.substr(0, reference.find_first_of("?#"));
    // Links and ".." must be resolved before the folders are checked, or a path that begins in a
    // folder of the page could lead out of it.
    const std::string path = reference.empty() ? "" : WithoutLinks(ResolveLocalPath(reference, base));
    const auto holds = [&](const std::string& folder) { return IsWithinFolder(path, folder); };
    return !path.empty() && std::ranges::any_of(m_folders, holds) ? path : "";
}

Resource PageSource::loadPart(size_t index) {
    const MimePart& part = m_message->parts()[index];
    m_isLoaded[index] = true;
    return {part.location, part.content(), part.charset};
}

// Whether a page refers to the part.
bool PageSource::isInPage(const MimePart& part) const {
    // A page that is still to come has not loaded its pictures yet, so their marks cannot tell.
    // Its text is searched for the id or the location instead.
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

// Makes one page of the attached images from m_photosEnd up to `end`. It does not mark them: that
// happens when the page's "attachment:" references are loaded, and until then rest still keeps
// them.
std::optional<Resource> PageSource::loadPhotosBefore(size_t end) {
    Resource page;
    for (; m_photosEnd < end; ++m_photosEnd) {
        const MimePart& part = m_message->parts()[m_photosEnd];
        if (!part.isAttached || m_isLoaded[m_photosEnd] || !part.mediaType.starts_with("image/") ||
            isInPage(part))
            continue;
        std::string name = part.name;
        // These characters would end the quoted attribute or begin a character reference.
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
        // m_nextPage stays as it is here, so the next call comes back to the same page and finds
        // no photos left before it.
        if (std::optional<Resource> photos = loadPhotosBefore(index)) return photos;
        if (isLast) break;
        ++m_nextPage;
        if (m_isLoaded[index]) continue;  // a page before it has it in a frame
        Resource page = loadPart(index);
        if (page.bytes.empty()) continue;
        // In HTML this tag turns all that follows into text, so "<" in a mail stays visible. It
        // goes behind a byte order mark, which decodeHtmlBytes recognizes only at the very start.
        if (m_message->parts()[index].mediaType == "text/plain")
            page.bytes.insert(page.bytes.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0,
                              "<plaintext>");
        return page;
    }
    return std::nullopt;
}

std::optional<Resource> PageSource::load(std::string_view reference, const std::string& base) {
    if (StartsNoCase(reference, "data:")) return ReadDataAddress(reference);
    if (!m_message) return ReadFile(findFile(reference, base));
    if (reference.starts_with(kPartScheme)) {
        // Without a number, -1 becomes the largest size_t and fails the check below.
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
    constexpr std::string_view kPages[] = {".htm", ".html", ".shtml", ".xhtml"};
    const std::string ending = fs::path(findFile(reference, base)).extension().string();
    const auto isEnding = [&](std::string_view page) { return EqualsNoCase(ending, page); };
    // The ending is that of the real file, so a link named ".html" does not open another kind of
    // file. Parts of a message are not checked by ending.
    return m_message || std::ranges::any_of(kPages, isEnding) ? load(reference, base) : std::nullopt;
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
