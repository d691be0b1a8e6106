#include "engine/ppt/read/hyperlinks.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/property_set.h"
#include "engine/ppt/model/show_link.h"
#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

namespace {

// Begins with # for a location within the presentation.
std::u16string Address(const std::u16string& target, const std::u16string& location) {
    return location.empty() ? target : target + u'#' + location;
}

// Such a location is the id of a slide, its number and its title, or in old files the name of a place.
std::u16string AddressInShow(const std::u16string& address, std::span<const uint32_t> slides) {
    const std::string text = Utf16ToUtf8(address).substr(1);
    const std::optional<int32_t> id = ParseBounded(std::string_view(text).substr(0, text.find(',')));
    if (!id) return address;
    const auto slide = std::ranges::find(slides, static_cast<uint32_t>(*id));
    if (slide == slides.end()) return {};
    return ShowLink{.slide = static_cast<int32_t>(slide - slides.begin()) + 1}.address();
}

void ReadLinks(ByteReader summary, std::vector<std::u16string>& links) {
    constexpr uint32_t kNumbers = 4, kElements = kNumbers + 2;
    const std::optional<PropertySet> section = PropertySet::read(summary, FMTID_UserDefinedProperties);
    std::optional<ByteReader> blob = section ? section->find(u"_PID_HLINKS") : std::nullopt;
    if (!blob || blob->u32() != VT_BLOB) return;
    blob->skip(sizeof(uint32_t));
    for (uint32_t count = blob->u32(); count > 0 && count % kElements == 0; count -= kElements) {
        for (uint32_t i = 0; i < kNumbers; ++i) {
            if (blob->u32() != VT_I4) return;
            blob->skip(sizeof(int32_t));
        }
        const auto readText = [&] { return section->readText(*blob, PropertySet::TextEnd::required); };
        const std::u16string target = readText();
        links.push_back(Address(target, readText()));
    }
}

Contents ContentOf(uint16_t recordType) {
    enum {
        RT_ExternalOleEmbed = 0x0FCC,
        RT_ExternalCdAudio = 0x100E,
        RT_ExternalWavAudioEmbedded,
        RT_ExternalWavAudioLink
    };
    switch (recordType) {
        case RT_ExternalOleEmbed:
            return kObjects;
        case RT_ExternalAviMovie:
        case RT_ExternalMciMovie:
        case RT_ExternalMidiAudio:
        case RT_ExternalCdAudio:
        case RT_ExternalWavAudioEmbedded:
        case RT_ExternalWavAudioLink:
            return kMedia;
        default:
            return {};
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

ExternalObjects::ExternalObjects(ByteReader list, const CompoundFile& file,
                                 std::span<const uint32_t> slides) {
    constexpr uint16_t kTarget = 1, kLocation = 3;
    // Some versions store the targets only in the summary, and here at most a name.
    std::vector<std::u16string> summary;
    const std::vector<art::Record> links = RecordsOf(list, RT_ExternalHyperlink);
    if (const auto stream = links.empty() ? nullptr : file.openStream(u"\005DocumentSummaryInformation"))
        summary = readHyperlinks(ByteReader(stream->readRest().span()));
    for (size_t i = 0; i < links.size(); ++i) {
        const ByteReader link = links[i].body;
        std::u16string address = Address(ReadUnits(BodyOf(link, RT_CString, kTarget)),
                                         ReadUnits(BodyOf(link, RT_CString, kLocation)));
        if (address.empty() && i < summary.size()) address = summary[i];
        if (address.starts_with(u'#')) address = AddressInShow(address, slides);
        if (const auto id = FirstWord(link, RT_ExternalHyperlinkAtom)) m_hyperlinks.try_emplace(*id, address);
    }

    while (const auto record = art::NextRecord(list)) {
        m_contents |= ContentOf(record->type);
        const bool isMovie = record->type == RT_ExternalAviMovie || record->type == RT_ExternalMciMovie;
        if (!isMovie && record->type != RT_ExternalMidiAudio) continue;
        const ByteReader media = isMovie ? BodyOf(record->body, RT_ExternalVideo) : record->body;
        if (const auto id = FirstWord(media, RT_ExternalMediaAtom))
            m_media[*id] = {isMovie ? SlideMedia::Kind::video : SlideMedia::Kind::sound,
                            ReadUnits(BodyOf(media, RT_CString))};
    }
}

std::u16string ExternalObjects::findHyperlink(ByteReader interactiveInfo) const {
    constexpr uint8_t II_JumpAction = 3, II_HyperlinkAction = 4;
    constexpr size_t kUsedSize = 11;
    ByteReader atom = BodyOf(interactiveInfo, RT_InteractiveInfoAtom);
    if (atom.left() < kUsedSize) return {};
    atom.skip(sizeof(uint32_t));
    const auto found = m_hyperlinks.find(atom.u32());
    const uint8_t action = atom.u8();
    atom.skip(1);  // the verb of an object
    const ShowLink::Jump jump{atom.u8()};
    if (action == II_JumpAction && jump >= ShowLink::Jump::next && jump <= ShowLink::Jump::end)
        return ShowLink{jump}.address();
    return action == II_HyperlinkAction && found != m_hyperlinks.end() ? found->second : u"";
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
