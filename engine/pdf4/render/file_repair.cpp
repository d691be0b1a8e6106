/*
 * Searches the bytes of a damaged PDF for the keyword "obj" instead of relying on a table of
 * objects. EndingsForCutFile() first unpacks the object streams, then looks through the file and
 * the unpacked text for the catalog, the pages and the highest object number, and builds the
 * endings from these. The search is textual: it does not parse nested dictionaries, strings or
 * comments. EraseTrailers() changes the caller's bytes in place, while the other two public
 * functions only read them.
 */
#include "engine/pdf4/render/file_repair.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <optional>
#include <set>

#include "engine/common/errors.h"
#include "engine/common/stream/inflate_stream.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/characters.h"

namespace kx::pdf {

namespace {

constexpr std::string_view kWhiteSpace = " \t\r\n";

struct ObjectName {
    int32_t number = 0;
    int32_t generation = 0;

    // Ends with a space so that references can be joined to a list, as in "3 0 R 5 0 R ".
    std::string reference() const {
        return std::to_string(number) + " " + std::to_string(generation) + " R ";
    }
};

// Removes the number and the white space at the end of the text, and returns the number.
std::optional<int32_t> TakeLastNumber(std::string_view& text) {
    // If nothing is found, npos + 1 is 0, so text of white space alone becomes empty here, and
    // text of digits alone is taken whole below.
    text = text.substr(0, text.find_last_not_of(kWhiteSpace) + 1);
    const std::string_view digits = text.substr(text.find_last_not_of("0123456789") + 1);
    text.remove_suffix(digits.size());
    int32_t number = 0;
    // Fails both if there are no digits and if the number exceeds 32 bits.
    if (std::from_chars(digits.data(), digits.data() + digits.size(), number).ec != std::errc()) return {};
    return number;
}

// Parses the text before the keyword "obj".
std::optional<ObjectName> NameBefore(std::string_view text) {
    // The generation stands last, so it must be taken first: "12 0 " gives 0, then 12. The "obj"
    // in "endobj" follows letters, yields no number and so names no object.
    const std::optional<int32_t> generation = TakeLastNumber(text), number = TakeLastNumber(text);
    if (!generation || !number) return {};
    return ObjectName{*number, *generation};
}

// Tells whether the key is followed by this name anywhere in the object. The character behind the
// name must not be a letter or digit, so "/Type /Pages" does not count as "/Page". After a
// mismatch the search goes on, as a nested dictionary may have the same key.
bool HasEntry(std::string_view object, std::string_view key, std::string_view name) {
    for (size_t at = object.find(key); at != object.npos; at = object.find(key, at + 1)) {
        std::string_view value = object.substr(at + key.size());
        value.remove_prefix(std::min(value.find_first_not_of(kWhiteSpace), value.size()));
        if (value.starts_with(name) && (value == name || !IsAsciiAlnum(value[name.size()]))) return true;
    }
    return false;
}

// Calls `visit` with the name of each object, and the file from behind its keyword "obj" up to the next one.
template <typename Visit>
void VisitObjects(std::string_view file, Visit visit) {
    constexpr std::string_view kKeyword = "obj";
    for (size_t at = file.find(kKeyword), end = 0; at != file.npos; at = end) {
        // At the last keyword this is npos, and the object then extends to the end of the file,
        // even if it was cut off there.
        end = file.find(kKeyword, at + 1);
        if (const std::optional<ObjectName> name = NameBefore(file.substr(0, at)))
            visit(*name, file.substr(at, end - at));
    }
}

// The catalog is the last one found. A page number is listed once, at its first occurrence, even
// if the file has several versions of the page.
struct Remains {
    std::optional<ObjectName> catalog;
    std::vector<ObjectName> pages;  // in the order of the file
    int32_t highestNumber = 0;
    bool isProtected = false;
};

Remains FindRemains(std::initializer_list<std::string_view> parts) {
    Remains remains;
    std::set<int32_t> pages;
    const auto visit = [&](ObjectName name, std::string_view object) {
        // Leaves out the data of a stream, whose bytes could look like entries.
        object = object.substr(0, object.find("stream"));
        remains.highestNumber = std::max(remains.highestNumber, name.number);
        remains.isProtected |= HasEntry(object, "/Filter", "/Standard");
        if (HasEntry(object, "/Type", "/Catalog")) remains.catalog = name;
        if (HasEntry(object, "/Type", "/Page") && pages.insert(name.number).second)
            remains.pages.push_back(name);
    };
    for (const std::string_view part : parts) VisitObjects(part, visit);
    return remains;
}

std::string ObjectOf(ObjectName name, const std::string& entries) {
    return std::to_string(name.number) + " 0 obj\n<<" + entries + ">>\nendobj\n";
}

// ---- Object streams, ISO 32000-1 7.5.7. Without the table that the file had, the core does not look into
// them.

// Inflates the data as far as they are there and sound.
std::string Inflated(std::string_view deflated, size_t most) {
    // The size is checked only between reads, so the result may exceed `most` by up to 65,535
    // bytes. A short read marks the end; after damage, the parts read before it are kept.
    CMemStream source(AsBytes(deflated));
    InflateStream stream(Borrowed(source), Packing::zlib);
    std::string data, part(1 << 16, 0);
    try {
        while (data.size() < most) {
            const size_t count = stream.read(part.data(), part.size());
            data.append(part, 0, count);
            if (count < part.size()) break;
        }
    } catch (const DamagedData&) {
        NoteCaughtError("damaged PDF");
    }
    return data;
}

using UnpackedObjects = std::map<int32_t, std::string>;

// The numbers and offsets of the objects come first.
void Unpack(std::string_view data, size_t first, UnpackedObjects& objects) {
    std::string_view header = data.substr(0, first);
    // Goes backwards, because each object ends where the next one starts. With the header "7 0 9
    // 20 ", `first` 9 and 50 bytes of data, object 9 has the bytes from 29 to 50 and object 7
    // those from 9 to 29.
    for (size_t end = data.size();;) {
        const std::optional<int32_t> offset = TakeLastNumber(header), number = TakeLastNumber(header);
        if (!offset || !number) return;
        const size_t start = first + *offset;
        // Skips objects that lie beyond the data, as when the stream was cut off.
        if (start >= end) continue;
        objects[*number] = data.substr(start, end - start);
        end = start;
    }
}

// Returns the objects of all object streams as objects of their own. If there are several versions of one,
// the last is taken.
std::string UnpackObjectStreams(std::string_view file) {
    constexpr size_t kMostBytes = 32 << 20;
    constexpr std::string_view kStream = "stream", kFirst = "/First";

    UnpackedObjects objects;
    size_t bytes = 0;
    VisitObjects(file, [&](ObjectName name, std::string_view object) {
        // A later object in the file replaces an unpacked one of the same number. Otherwise the
        // old version would come last, since the unpacked text is put behind the file.
        objects.erase(name.number);
        const size_t at = object.find(kStream);
        const std::string_view dictionary = object.substr(0, at);
        const size_t firstAt = dictionary.find(kFirst);
        if (at == object.npos || firstAt == object.npos || !HasEntry(dictionary, "/Type", "/ObjStm") ||
            bytes >= kMostBytes)
            return;
        std::string_view first = dictionary.substr(firstAt + kFirst.size());
        // Keeps only the number behind the key: " 45/Length 300" becomes " 45".
        first = first.substr(0, first.find_first_not_of("0123456789", first.find_first_not_of(kWhiteSpace)));
        // The keyword "obj" may also occur within the compressed data.
        std::string_view data = file.substr(object.data() - file.data() + at + kStream.size());
        // Skips the line end behind the keyword; without one, npos + 1 is 0 and nothing is
        // removed.
        data.remove_prefix(std::min(data.find('\n') + 1, data.size()));
        const std::string unpacked = dictionary.find("/FlateDecode") != dictionary.npos
                                         ? Inflated(data, kMostBytes - bytes)
                                         : std::string(data.substr(0, data.find("endstream")));
        bytes += unpacked.size();
        if (const std::optional<int32_t> start = TakeLastNumber(first)) Unpack(unpacked, *start, objects);
    });
    std::string text;
    for (const auto& [number, object] : objects)
        text += std::to_string(number) + " 0 obj\n" + object + "\nendobj\n";
    return text;
}

}  // namespace

std::vector<std::string> EndingsForCutFile(std::string_view file) {
    const std::string unpacked = UnpackObjectStreams(file);
    const Remains remains = FindRemains({file, unpacked});
    std::vector<std::string> endings;
    constexpr int32_t kLastObjectNumber = 8'388'607;  // ISO 32000-1 C.2
    // Without a page there is no ending, even if a catalog was found. The limit also keeps the
    // additions below from overflowing.
    if (remains.isProtected || remains.pages.empty() || remains.highestNumber > kLastObjectNumber)
        return endings;
    // New numbers, so that no object found is replaced: if the highest is 40, the tree is 41, the
    // catalog 42 and /Size 43.
    const ObjectName tree{remains.highestNumber + 1}, catalog{remains.highestNumber + 2};
    const auto add = [&](const std::string& objects, ObjectName root) {
        // The first two keywords close a stream that the cut may have left open; otherwise the
        // objects that follow could be taken for its data.
        endings.push_back("\nendstream\nendobj\n" + unpacked + objects + "trailer\n<</Size " +
                          std::to_string(catalog.number + 1) + " /Root " + root.reference() +
                          ">>\nstartxref\n0\n%%EOF\n");
    };
    if (remains.catalog) add({}, *remains.catalog);
    std::string kids;
    // The order is that in which the pages were found, which need not be that of reading.
    for (const ObjectName page : remains.pages) kids += page.reference();
    add(ObjectOf(tree,
                 "/Type /Pages /Count " + std::to_string(remains.pages.size()) + " /Kids [" + kids + "]") +
            ObjectOf(catalog, "/Type /Catalog /Pages " + tree.reference()),
        catalog);
    return endings;
}

// Blanks keep the length, so the offsets in the file stay right. Only a keyword before "<" is
// erased, not the mere word in a text. Must run before an ending is appended, as it would erase
// that trailer too.
void EraseTrailers(std::span<uint8_t> file) {
    constexpr std::string_view kKeyword = "trailer";
    const std::string_view text = AsText(file);
    for (size_t at = text.find(kKeyword); at != text.npos; at = text.find(kKeyword, at + 1)) {
        const size_t next = text.find_first_not_of(kWhiteSpace, at + kKeyword.size());
        if (next != text.npos && text[next] == '<') std::ranges::fill(file.subspan(at, kKeyword.size()), ' ');
    }
}

// Does not look into object streams; 0 if no object begins here.
int32_t HighestObjectNumber(std::string_view part) { return FindRemains({part}).highestNumber; }

}  // namespace kx::pdf
