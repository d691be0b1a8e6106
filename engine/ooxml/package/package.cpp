/*
 * Opens a zip archive as a package and gives access to its parts by name. Construction indexes the
 * items, then reads the content types and the package's own relationships, without which there is
 * no package. The relationships of other parts are read on first request and kept until they are
 * forgotten. Parsing a part reports failure by its result, while opening one throws.
 */
#include "engine/ooxml/package/package.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/package/usual_xml.h"

namespace kx {

// `text` is what follows an "&".
static bool IsReference(std::string_view text) {
    constexpr std::string_view kNamed[] = {"amp;", "lt;", "gt;", "quot;", "apos;"};
    if (!text.starts_with('#'))
        return std::ranges::any_of(kNamed, [&](std::string_view name) { return text.starts_with(name); });
    // For "#x41;" the digits start at 2 and end at 4, where the ";" stands. "#;" has no digits and
    // "#65" no end, so neither is a reference.
    const size_t digits = text.starts_with("#x") ? 2 : 1,
                 end = text.find_first_not_of("0123456789abcdefABCDEF", digits);
    return end != digits && end != text.npos && text[end] == ';';
}

// Some programs write web addresses as they are. A parser ends at an "&" that begins no reference, and the
// links to pictures and headers may come after it.
static std::string WithEscapedAmpersands(std::string_view xml) {
    // In UTF-16, markup characters contain zero bytes. Single bytes put in between would shift all
    // later characters, so such text stays as it is.
    const bool isUtf16 = xml.find('\0') != xml.npos;
    std::string escaped;
    for (size_t place; !isUtf16 && (place = xml.find('&')) != xml.npos;) {
        // The "&" itself is copied too, so what remains begins right after it: in "a&b=2" the test
        // sees "b=2", and "amp;" goes in before that.
        escaped += xml.substr(0, ++place);
        xml.remove_prefix(place);
        if (!IsReference(xml)) escaped += "amp;";
    }
    return escaped.append(xml);
}

OpcPackage::OpcPackage(const Utf8Text& path, const std::string& password)
    : m_path(path.str()), m_archive(path, password) {
    readContents();
}

OpcPackage::OpcPackage(std::shared_ptr<CStream> archive, const std::string& password)
    : m_archive(std::move(archive), password) {
    readContents();
}

// Defined here because the vectors of pictures and charts can only be destroyed where their
// element types are complete; the header just declares them.
OpcPackage::~OpcPackage() = default;

void OpcPackage::readContents() {
    for (const ZipItem& item : itemRecords()) {
        // The map points into the archive's list of items, which must not change afterwards.
        // emplace keeps an earlier entry, so the first of several items with the same key wins.
        m_itemsByName.emplace(PartKey(item.name), &item);
        // Some programs write "./word/document.xml".
        m_itemsByName.emplace(PartKey(ResolvePartName({}, item.name)), &item);
        ProgressTick();
        YieldToNextTask();
    }
    // This must be read before anything enters m_relationships: while that map is empty, open()
    // passes on a request for a password, and later it reports the same error as damage.
    if (!parseItem("[Content_Types].xml", {&m_contentTypes})) throw DamagedData("no content types");
    if (!parseItem("_rels/.rels", {&m_relationships.try_emplace("").first->second})) {
        throw DamagedData("no relationships of the package");
    }
}

const ZipItem* OpcPackage::findItem(std::string_view name) const {
    auto found = m_itemsByName.find(PartKey(name));
    return found == m_itemsByName.end() ? nullptr : found->second;
}

std::unique_ptr<CStream> OpcPackage::openItem(std::string_view name) const {
    const ZipItem* item = findItem(name);
    if (!item) throw DamagedData("the package has no part " + std::string(name));
    return open(*item);
}

std::unique_ptr<CStream> OpcPackage::open(const ZipItem& item) const {
    try {
        return m_archive.open(item);
    } catch (const EngineError& error) {
        // The first part that is read tells whether the password is right.
        if (error.code() != kErrorPasswordNeeded || m_relationships.empty()) throw;
        throw DamagedData("the encryption of " + item.name + " is damaged");
    }
}

std::unique_ptr<SaxReaderContext> OpcPackage::parseItemInSteps(std::string_view name,
                                                               ElementBinding handler) const {
    const ZipItem* item = findItem(name);
    if (!item) return nullptr;
    return std::make_unique<SaxReaderContext>(std::make_unique<UsualXml>(open(*item)), handler, item->name);
}

bool OpcPackage::parseItem(std::string_view name, ElementBinding handler) const {
    std::unique_ptr<SaxReaderContext> reader;
    try {
        reader = parseItemInSteps(name, handler);
    } catch (const DamagedData&) {
        return false;
    }
    // No such part, a damaged start and a parse that stops early all give the same false.
    return reader && reader->run() == SaxReaderContext::State::ended;
}

std::string OpcPackage::extractItemToTemp(std::string_view name) const {
    static int count = 0;
    // Opened before the file is created, so a missing part throws and leaves no empty file behind.
    std::unique_ptr<CStream> data = openItem(name);
    std::string path = GetTempDirectory() + "part" + std::to_string(++count);
    // Other programs go by the extension.
    std::string_view extension = getExtension(name);
    // The first call for "image1.png" makes a file called "part1.png". Extensions of 10 or more
    // characters are left out.
    if (!extension.empty() && extension.size() < 10) path.append(".").append(extension);
    CFile file(path, FileMode::create);
    file.copyFrom(*data, data->getSize());
    file.close();
    return path;
}

const OpcRelationshipList& OpcPackage::relationshipsOf(std::string_view part) {
    std::string key = PartKey(part);
    auto known = m_relationships.find(key);
    if (known != m_relationships.end()) return known->second;
    // The list is entered before it is read, so a part with missing or damaged links is not read
    // again at each call. References to it survive later insertions, as the map does not move its
    // elements.
    OpcRelationshipList& list = m_relationships.try_emplace(key, std::string(part)).first->second;
    const std::string links = getRelationshipPartUri(part);
    if (!hasItem(links)) return list;
    try {
        const HeapBlock bytes = openItem(links)->readRest();
        const std::string text = WithEscapedAmpersands(AsText(bytes.span()));
        CMemStream stream(AsBytes(text));
        // Links read before the damage stay in the list. The flag is only ever set, and forgetting
        // the list does not clear it.
        m_lacksRelationships |= !SaxParseStream(stream, {&list}, links);
    } catch (const DamagedData&) {
        NoteCaughtError("relationships");
        m_lacksRelationships = true;
    }
    return list;
}

void OpcPackage::forgetRelationships(std::string_view part) {
    // The package's own list stays, since open() takes an empty map as the sign that nothing has
    // been read yet. References to an erased list become invalid.
    if (!part.empty()) m_relationships.erase(PartKey(part));
}

}  // namespace kx
