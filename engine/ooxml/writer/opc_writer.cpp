/*
 * Collects the parts of an OOXML package and generates the lists that tie them together. Opening a
 * part registers its content type, while relationships gather in one list for each source part.
 * The copying functions differ in how they name new parts and in whether they share the record
 * m_copies; they all end in one function that feeds CopyPart with callbacks. The lists are written
 * only at the end, by write or commit, when it is known which announced parts exist. Call just one
 * of these two, and once, since each writes the lists again.
 */
#include "engine/ooxml/writer/opc_writer.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/office/crypto/package_encryptor.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_name.h"

namespace kx {
namespace {

bool IsHexDigit(char letter) {
    // Setting bit 0x20 turns "A" to "F" into lower case, so one range covers both.
    return (letter >= '0' && letter <= '9') || ((letter | 0x20) >= 'a' && (letter | 0x20) <= 'f');
}

// Some characters are allowed only as delimiters (RFC 3986).
bool IsAllowedInUri(std::string_view address, size_t index) {
    constexpr std::string_view kNever = " \"<>^`{|}[]";
    constexpr std::string_view kInScheme =
        "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789+-.";
    const char byte = address[index];
    // An escape that is already there stays as it is and is not escaped twice: "%20" is kept, but
    // the sign in "100%" is not allowed.
    if (byte == '%')
        return index + 2 < address.size() && IsHexDigit(address[index + 1]) && IsHexDigit(address[index + 2]);
    // Only the first one can start the fragment.
    if (byte == '#') return address.find('#') == index;
    if (byte == ':') {
        // A scheme is what precedes the first colon, if it has only scheme characters and begins
        // with a letter; digits, "+", "-" and "." all sort before "A". With a scheme, later colons
        // are allowed as well. Without one, a colon must follow a "/", "?" or "#", or the text
        // before it would be read as a scheme: it is refused in "1:2" but allowed in "x/1:2".
        const bool hasScheme =
            address.find_first_not_of(kInScheme) == address.find(':') && address.front() >= 'A';
        return hasScheme || address.find_first_of("/?#") < index;
    }
    // Around the numeric name of a host.
    if (const size_t host = address.find("://[");
        host != address.npos && (index == host + 3 || index == address.find(']')))
        return true;
    return byte >= ' ' && kNever.find(byte) == kNever.npos;
}

// Strict readers reject the whole package if an address is not a valid URI.
std::string withUriEscapes(std::string_view address) {
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    std::string escaped;
    for (size_t i = 0; i < address.size(); ++i) {
        if (IsAllowedInUri(address, i))
            escaped += address[i];
        else
            escaped += {'%', kDigits[address[i] >> 4], kDigits[address[i] & 15]};
    }
    return escaped;
}

}  // namespace

std::string OfficeContentType(std::string_view rest) {
    return std::string("application/vnd.openxmlformats-officedocument.").append(rest);
}

// The stream stays open and empty until writeLists fills it. It comes from m_package, which must
// therefore be declared before the reference.
OpcWriter::OpcWriter() : m_contentTypesPart(m_package.openPart("[Content_Types].xml")) {
    m_contentTypes.addDefault("rels", "application/vnd.openxmlformats-package.relationships+xml");
    m_contentTypes.addDefault("xml", "application/xml");
}

CStream& OpcWriter::openPart(const std::string& name, std::string contentType) {
    const std::string_view extension = getExtension(name);
    const ContentTypeDefault* byExtension = m_contentTypes.findDefault(extension);
    // Strict readers reject the whole package if a type is given for any other extension, or for none.
    const bool isPlain = !extension.empty() && std::ranges::all_of(extension, IsAsciiAlnum);
    // The first part with a new extension sets the default for it; a later one needs an entry of
    // its own only if its type differs. "xml" has a default from the constructor on, so an XML
    // part of any other type gets an override.
    if (!byExtension && isPlain)
        m_contentTypes.addDefault(extension, contentType);
    else if (!byExtension || byExtension->contentType != contentType)
        m_contentTypes.addOverride(name, contentType);
    return m_package.openPart(name);
}

void OpcWriter::announcePart(const std::string& name, const OpcPackage& from, const std::string& replaced) {
    announcePart(name);
    // Entered as if the part had already been copied, so copies that use m_copies link to the new
    // name. Those with a PartCopies of their own do not see it.
    m_copies[{&from, PartKey(replaced)}] = name;
}

// The names of parts are taken as they are; only a place in the document is escaped.
std::string OpcWriter::relate(const std::string& source, std::string type, std::string_view targetPart,
                              std::string id) {
    // A place in the document itself, such as "#Sheet2!B3", is no part.
    std::string target = targetPart.starts_with('#') ? withUriEscapes(targetPart) : std::string(targetPart);
    return add(source, {.id = std::move(id), .type = std::move(type), .target = std::move(target)});
}

std::string OpcWriter::relateExternal(const std::string& source, std::string type, std::string address,
                                      std::string id) {
    return add(source, {.id = std::move(id),
                        .type = std::move(type),
                        .target = withUriEscapes(address),
                        .isExternal = true});
}

std::string OpcWriter::add(const std::string& source, OpcRelationship relationship) {
    return linksOf(source).addRelationship(std::move(relationship)).id;
}

void OpcWriter::addContentTypes(const OpcContentTypes& types) {
    // A default that is already registered wins over the one in `types`; the overrides are all
    // passed on.
    for (const auto& [extension, type] : types.defaults())
        if (!m_contentTypes.findDefault(extension)) m_contentTypes.addDefault(extension, type);
    for (const auto& [part, type] : types.overrides()) m_contentTypes.addOverride(part, type);
}

// The counter lives in the returned function, so names given out in one copy differ even before
// their parts are opened. If number 1 is taken, the next part gets 2. The function refers to this
// writer and must not outlive it.
OpcWriter::NewName OpcWriter::numbered(const std::string& stem) const {
    return [this, stem, number = 0](const std::string& original) mutable {
        std::string name;
        do {
            name = stem + std::to_string(++number) + std::string(getSuffix(original));
        } while (hasPart(name));
        return name;
    };
}

std::string OpcWriter::copyPart(OpcPackage& from, const std::string& part, const std::string& stem) {
    return copyPart(from, part, numbered(stem), m_copies);
}

std::string OpcWriter::copyPart(OpcPackage& from, const std::string& part, const std::string& stem,
                                const std::string& text) {
    // A record of its own keeps the replaced text out of m_copies, where later copies of the same
    // part would find it.
    PartCopies copies;
    return copyPart(from, part, numbered(stem), copies, text);
}

std::string OpcWriter::copyPart(OpcPackage& from, const std::string& part) {
    // The original name is tried first, then "1_", "2_" and so on before the file name. The number
    // runs on through all the parts of one copy.
    int number = 0;
    const auto newName = [&](const std::string& original) {
        std::string name = original;
        while (hasPart(name))
            name = std::string(getDirectory(original)) + std::to_string(++number) + '_' +
                   std::string(getFileName(original));
        return name;
    };
    return copyPart(from, part, newName, m_copies);
}

std::string OpcWriter::copyPart(OpcPackage& from, const std::string& part, const NewName& newName) {
    PartCopies copies;
    return copyPart(from, part, newName, copies);
}

std::string OpcWriter::copyPart(OpcPackage& from, const std::string& part, const NewName& newName,
                                PartCopies& copies, const std::string& text) {
    // The new name of the requested part, set when its name is chosen. The second callback uses it
    // to tell that part from its related ones, as only the requested part gets `text`; with an
    // empty `text` it is copied unchanged.
    std::string first;
    const PartReceiver receiver{
        [&](const std::string& original) {
            const std::string name = newName(original);
            if (original == part) first = name;
            return name;
        },
        [&](const std::string& name, const std::string& contentType, CStream& bytes) {
            CStream& copy = openPart(name, contentType);
            if (name != first || text.empty()) return copy.copyFrom(bytes, bytes.getSize());
            copy.write(text.data(), text.size());
        },
        [&](const std::string& source, OpcRelationship link) { add(source, std::move(link)); }};
    return CopyPart(from, part, copies, receiver);
}

// Leaves out links to parts that were announced but never written. This asks m_package and not the
// writer's own hasPart, which is also true for parts that are merely announced. The relationship
// parts are opened directly in m_package because the default for "rels" already gives their type.
void OpcWriter::writeLists() {
    for (const auto& [source, list] : m_relationships) {
        OpcRelationshipList written(source);
        for (const OpcRelationship& link : list.all())
            if (!m_announced.contains(link.target) || m_package.hasPart(link.target))
                written.addRelationship(link);
        written.write(m_package.openPart(getRelationshipPartUri(source)));
    }
    m_contentTypes.write(m_contentTypesPart);
}

void OpcWriter::write(CStream& output) {
    writeLists();
    m_package.write(output);
}

void OpcWriter::commit(const Utf8Text& target, std::u16string_view password) {
    writeLists();
    if (password.empty()) return m_package.commit(target);
    // The encryption takes a finished archive, so that is written to a temporary file first and
    // not to the target.
    CFile archive = CFile::temporary();
    m_package.write(archive);
    SaveEncryptedPackage(archive, password, target);
}

}  // namespace kx
