#include "engine/ppt/read/hyperlinks.h"

#include <algorithm>

#include "engine/office/storage/compound_file.h"
#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

namespace {

// ---- Property sets ([MS-OLEPS])

enum PropertyType : uint32_t { VT_I4 = 3, VT_LPSTR = 30, VT_LPWSTR = 31, VT_BLOB = 65 };

std::u16string ReadText(ByteReader bytes, bool isWide) {
    std::u16string text = isWide ? ReadUnits(bytes) : std::u16string();
    while (!isWide && !bytes.atEnd()) text += bytes.u8();
    if (text.find(u'\0') == text.npos) throw DamagedData("a property's text without its end");
    return text.c_str();
}

ByteReader PaddedPart(ByteReader& bytes, size_t size) {
    const ByteReader part = bytes.part(size);
    bytes.skip(std::min(-size % sizeof(uint32_t), bytes.left()));
    return part;
}

class PropertySection {
public:
    explicit PropertySection(ByteReader section) : m_section(section) {
        section.skip(sizeof(uint32_t));
        for (uint32_t count = section.u32(); count > 0; --count) {
            const uint32_t id = section.u32();
            m_offsets[id] = section.u32();
        }
    }

    std::optional<ByteReader> find(uint32_t id) const {
        const auto found = m_offsets.find(id);
        if (found == m_offsets.end()) return {};
        ByteReader value = m_section;
        value.seek(found->second);
        return value;
    }

    bool isUnicode() const {
        constexpr uint32_t kCodePage = 1;
        constexpr uint16_t kUtf16 = 1200;
        std::optional<ByteReader> value = find(kCodePage);
        return value && (value->skip(sizeof(uint32_t)), value->u16() == kUtf16);
    }

    std::optional<ByteReader> find(std::u16string_view name) const {
        constexpr uint32_t kDictionary = 0;
        std::optional<ByteReader> names = find(kDictionary);
        const bool isWide = isUnicode();
        for (uint32_t count = names ? names->u32() : 0; count > 0; --count) {
            const uint32_t id = names->u32();
            const size_t length = names->u32();
            if (length > 0 &&
                ReadText(isWide ? PaddedPart(*names, 2 * length) : names->part(length), isWide) == name)
                return find(id);
        }
        return {};
    }

private:
    ByteReader m_section;
    std::map<uint32_t, uint32_t> m_offsets;
};

std::optional<PropertySection> FindUserSection(ByteReader summary) {
    constexpr uint8_t kUserDefined[] = {0x05, 0xD5, 0xCD, 0xD5, 0x9C, 0x2E, 0x1B, 0x10,
                                        0x93, 0x97, 0x08, 0x00, 0x2B, 0x2C, 0xF9, 0xAE};
    constexpr uint16_t kByteOrder = 0xFFFE;
    constexpr size_t kCountAt = 24;
    if (summary.u16() != kByteOrder) return {};
    summary.seek(kCountAt);
    for (uint32_t count = summary.u32(); count > 0 && count <= 2; --count) {
        const bool isWanted = std::ranges::equal(summary.bytes(sizeof kUserDefined), kUserDefined);
        const size_t offset = summary.u32();
        if (isWanted)
            return PropertySection(summary.partAt(offset, summary.size() - std::min(offset, summary.size())));
    }
    return {};
}

std::u16string ReadString(ByteReader& elements, bool isUnicode) {
    const uint32_t type = elements.u32();
    if (type != VT_LPSTR && type != VT_LPWSTR) throw DamagedData("a hyperlink without a text");
    const size_t size = size_t{elements.u32()} * (type == VT_LPWSTR ? 2 : 1);
    return ReadText(PaddedPart(elements, size), type == VT_LPWSTR || isUnicode);
}

std::u16string Address(const std::u16string& target, const std::u16string& location) {
    return target.empty() || location.empty() ? target : target + u'#' + location;
}

void ReadLinks(ByteReader summary, std::vector<std::u16string>& links) {
    constexpr uint32_t kNumbers = 4, kElements = kNumbers + 2;
    const std::optional<PropertySection> section = FindUserSection(summary);
    std::optional<ByteReader> blob = section ? section->find(u"_PID_HLINKS") : std::nullopt;
    if (!blob || blob->u32() != VT_BLOB) return;
    blob->skip(sizeof(uint32_t));
    for (uint32_t count = blob->u32(); count > 0 && count % kElements == 0; count -= kElements) {
        for (uint32_t i = 0; i < kNumbers; ++i) {
            if (blob->u32() != VT_I4) return;
            blob->skip(sizeof(int32_t));
        }
        const std::u16string target = ReadString(*blob, section->isUnicode());
        links.push_back(Address(target, ReadString(*blob, section->isUnicode())));
    }
}

std::optional<uint32_t> FirstWord(ByteReader container, uint16_t atom) {
    ByteReader body = BodyOf(container, atom);
    return body.left() >= sizeof(uint32_t) ? std::optional(body.u32()) : std::nullopt;
}

}  // namespace

std::vector<std::u16string> readHyperlinks(ByteReader summary) {
    std::vector<std::u16string> links;
    try {
        ReadLinks(summary, links);
    } catch (const DamagedData&) {
        NoteCaughtError("hyperlinks");
    }
    return links;
}

ExternalObjects::ExternalObjects(ByteReader list, const CompoundFile& file) {
    constexpr uint16_t kTarget = 1, kLocation = 3;
    // Early versions have the targets in the summary alone.
    std::vector<std::u16string> summary;
    const std::vector<art::Record> links = RecordsOf(list, RT_ExternalHyperlink);
    if (const auto stream = links.empty() ? nullptr : file.openStream(u"\005DocumentSummaryInformation"))
        summary = readHyperlinks(ByteReader(stream->readRest().span()));
    for (size_t i = 0; i < links.size(); ++i) {
        const ByteReader link = links[i].body;
        std::u16string address = Address(ReadUnits(BodyOf(link, RT_CString, kTarget)),
                                         ReadUnits(BodyOf(link, RT_CString, kLocation)));
        if (!FindRecord(link, RT_CString) && i < summary.size()) address = summary[i];
        if (const auto id = FirstWord(link, RT_ExternalHyperlinkAtom)) m_hyperlinks.try_emplace(*id, address);
    }

    while (const auto record = art::NextRecord(list)) {
        const bool isMovie = record->type == RT_ExternalAviMovie || record->type == RT_ExternalMciMovie;
        if (!isMovie && record->type != RT_ExternalMidiAudio) continue;
        const ByteReader media = isMovie ? BodyOf(record->body, RT_ExternalVideo) : record->body;
        if (const auto id = FirstWord(media, RT_ExternalMediaAtom))
            m_media[*id] = {isMovie ? SlideMedia::Kind::video : SlideMedia::Kind::sound,
                            ReadUnits(BodyOf(media, RT_CString))};
    }
}

std::u16string ExternalObjects::findHyperlink(ByteReader interactiveInfo) const {
    constexpr uint8_t II_HyperlinkAction = 4;
    constexpr size_t kUsedSize = 9;
    ByteReader atom = BodyOf(interactiveInfo, RT_InteractiveInfoAtom);
    if (atom.left() < kUsedSize) return {};
    atom.skip(sizeof(uint32_t));
    const auto found = m_hyperlinks.find(atom.u32());
    return atom.u8() == II_HyperlinkAction && found != m_hyperlinks.end() ? found->second : u"";
}

uint32_t ExternalObjects::lastId() const {
    return std::max(m_hyperlinks.empty() ? 0 : m_hyperlinks.rbegin()->first,
                    m_media.empty() ? 0 : m_media.rbegin()->first);
}

std::optional<SlideMedia> ExternalObjects::findMedia(uint32_t id) const {
    const auto found = m_media.find(id);
    return found != m_media.end() ? std::optional(found->second) : std::nullopt;
}

}  // namespace kx::ppt
