/*
 * Resolves the ids that shapes and texts use to the entries of the external object list. The
 * constructor goes over the list twice: first for the hyperlinks, whose empty addresses are filled
 * from the document summary, then for the contents, storages and media files of the entries. The
 * maps are keyed by the id that idOfExternalObject finds with the table of entry kinds. After
 * that, the const methods just look things up.
 */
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
    // "a.htm" and "top" give "a.htm#top"; an empty target and "257,2,Title" give "#257,2,Title".
    return location.empty() ? target : target + u'#' + location;
}

// Such a location is the id of a slide, its number and its title, or in old files the name of a place.
std::u16string AddressInShow(const std::u16string& address, std::span<const uint32_t> slides) {
    // Drops the # and parses what is before the first comma, "257" in "#257,2,Title". Without a
    // comma the whole text is tried, so a plain name is no number and the address is returned as
    // it came.
    const std::string text = Utf16ToUtf8(address).substr(1);
    const std::optional<int32_t> id = ParseBounded(std::string_view(text).substr(0, text.find(',')));
    if (!id) return address;
    const auto slide = std::ranges::find(slides, static_cast<uint32_t>(*id));
    if (slide == slides.end()) return {};
    // The place of the id in `slides` counts, not the number in the address: with the ids 256,
    // 258, 257, "#257,2,Title" leads to slide 3.
    return ShowLink{.slide = static_cast<int32_t>(slide - slides.begin()) + 1}.address();
}

void ReadLinks(ByteReader summary, std::vector<std::u16string>& links) {
    // A link takes six values: four numbers, which are skipped, then the strings of its target and
    // location.
    constexpr uint32_t kNumbers = 4, kElements = kNumbers + 2;
    const std::optional<PropertySet> section = PropertySet::read(summary, FMTID_UserDefinedProperties);
    std::optional<ByteReader> blob = section ? section->find(u"_PID_HLINKS") : std::nullopt;
    if (!blob || blob->u32() != VT_BLOB) return;
    blob->skip(sizeof(uint32_t));
    // `count` is that of the values, not of the links: 12 means two links. If it is no multiple of
    // six, nothing is read.
    for (uint32_t count = blob->u32(); count > 0 && count % kElements == 0; count -= kElements) {
        for (uint32_t i = 0; i < kNumbers; ++i) {
            if (blob->u32() != VT_I4) return;
            blob->skip(sizeof(int32_t));
        }
        const auto readText = [&] { return section->readText(*blob, PropertySet::TextEnd::required); };
        // Read into a variable first, because C++ does not fix the order in which arguments are
        // evaluated, and the target is stored before the location.
        const std::u16string target = readText();
        links.push_back(Address(target, readText()));
    }
}

// Where an entry has its id, and of what kind its content is ([MS-PPT] 2.10).
struct EntryKind {
    uint16_t type;
    Contents contents;
    uint16_t atom;
    // Byte offset of the id within the atom.
    size_t idAt = 0;
};
constexpr uint16_t RT_ExternalOleLink = 0x0FCE, RT_ExternalOleControl = 0x0FEE, RT_ExternalCdAudio = 0x100E,
                   RT_ExternalWavAudioLink = 0x1010;
constexpr EntryKind kEntryKinds[] = {{RT_ExternalHyperlink, 0, RT_ExternalHyperlinkAtom},
                                     {RT_ExternalOleEmbed, kObjects, RT_ExternalOleObjectAtom, 8},
                                     {RT_ExternalOleLink, 0, RT_ExternalOleObjectAtom, 8},
                                     {RT_ExternalOleControl, 0, RT_ExternalOleObjectAtom, 8},
                                     {RT_ExternalAviMovie, kMedia, RT_ExternalMediaAtom},
                                     {RT_ExternalMciMovie, kMedia, RT_ExternalMediaAtom},
                                     {RT_ExternalMidiAudio, kMedia, RT_ExternalMediaAtom},
                                     {RT_ExternalCdAudio, kMedia, RT_ExternalMediaAtom},
                                     {RT_ExternalWavAudioEmbedded, kMedia, RT_ExternalMediaAtom},
                                     {RT_ExternalWavAudioLink, kMedia, RT_ExternalMediaAtom}};

// Null for a type that is not in the table; such entries get no id and are passed over.
const EntryKind* KindOf(const art::Record& entry) {
    const auto kind = std::ranges::find(kEntryKinds, entry.type, &EntryKind::type);
    return kind != std::end(kEntryKinds) ? &*kind : nullptr;
}

// A film has its own data one level deeper.
ByteReader DataOf(const art::Record& entry) {
    const bool isMovie = entry.type == RT_ExternalAviMovie || entry.type == RT_ExternalMciMovie;
    return isMovie ? BodyOf(entry.body, RT_ExternalVideo) : entry.body;
}

std::optional<uint32_t> WordOf(ByteReader container, uint16_t atom, size_t at = 0) {
    const ByteReader body = BodyOf(container, atom);
    // An atom that is too short gives nothing: for a value at 8, the body must have 12 bytes.
    return body.left() >= at + sizeof(uint32_t) ? std::optional(body.partAt(at, sizeof(uint32_t)).u32())
                                                : std::nullopt;
}

}  // namespace

std::vector<std::u16string> readHyperlinks(ByteReader summary) {
    // Declared outside the try block, so that the links read before the damage are still returned.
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
    constexpr size_t kStorageAt = 16;
    // Some versions store the targets only in the summary, and here at most a name.
    std::vector<std::u16string> summary;
    const std::vector<art::Record> links = RecordsOf(list, RT_ExternalHyperlink);
    if (const auto stream = links.empty() ? nullptr : file.openStream(u"\005DocumentSummaryInformation"))
        summary = readHyperlinks(ByteReader(stream->readRest().span()));
    for (size_t i = 0; i < links.size(); ++i) {
        const ByteReader link = links[i].body;
        std::u16string address = Address(ReadUnits(BodyOf(link, RT_CString, kTarget)),
                                         ReadUnits(BodyOf(link, RT_CString, kLocation)));
        // The summary has no ids, so link and target are matched by position: the third hyperlink
        // takes the third target. Links without a valid id must therefore be counted in `i` as
        // well.
        const bool isInSummary = address.empty() && i < summary.size();
        if (isInSummary) address = summary[i];
        // Done after the summary was consulted, since an address from there can also be a location
        // in the show.
        if (address.starts_with(u'#')) address = AddressInShow(address, slides);
        const std::optional<uint32_t> id = idOfExternalObject(links[i]);
        // Of several links with the same id the first is kept. The id is noted as being in the
        // summary only if this very address was stored, so the set agrees with the map.
        if (id && m_hyperlinks.try_emplace(*id, address).second && isInSummary) m_inSummary.insert(*id);
    }

    // This loop uses up `list`, so the hyperlinks have to be collected before it.
    while (const auto entry = art::NextRecord(list)) {
        const std::optional<uint32_t> id = idOfExternalObject(*entry);
        if (!id) continue;
        // KindOf is not null here, because an id is found only for entries of a known kind. Unlike
        // with hyperlinks, a later entry with the same id replaces the earlier one.
        m_contents[*id] = KindOf(*entry)->contents;
        if (const auto storage = WordOf(entry->body, RT_ExternalOleObjectAtom, kStorageAt))
            m_storages[*id] = *storage;
        const ByteReader media = DataOf(*entry);
        const bool isMovie = entry->type == RT_ExternalAviMovie || entry->type == RT_ExternalMciMovie;
        // Wave and CD entries count as media in m_contents but get no file name here, so findMedia
        // returns nothing for their ids.
        if (isMovie || entry->type == RT_ExternalMidiAudio)
            m_media[*id] = {isMovie ? SlideMedia::Kind::video : SlideMedia::Kind::sound,
                            ReadUnits(BodyOf(media, RT_CString))};
    }
}

Contents ExternalObjects::contentsOf(const std::set<uint32_t>& ids) const {
    Contents found = 0;
    // Unites the flags of the entries asked for. Ids that are not in the list add nothing.
    for (const auto& [id, contents] : m_contents) {
        if (ids.contains(id)) found |= contents;
    }
    return found;
}

std::optional<uint32_t> idOfExternalObject(const art::Record& entry) {
    const EntryKind* kind = KindOf(entry);
    // The id must be sought in DataOf, not in the entry's own body, as the atom of a film is one
    // level deeper.
    return kind ? WordOf(DataOf(entry), kind->atom, kind->idAt) : std::nullopt;
}

std::optional<uint32_t> idOfSound(const art::Record& sound) {
    constexpr uint16_t kId = 2;
    // Here the id is stored as a string of digits, not as a binary number.
    const auto id = ParseBounded(Utf16ToUtf8(ReadUnits(BodyOf(sound.body, RT_CString, kId))));
    return id ? std::optional(static_cast<uint32_t>(*id)) : std::nullopt;
}

std::u16string ExternalObjects::findHyperlink(ByteReader interactiveInfo) const {
    constexpr uint8_t II_JumpAction = 3, II_HyperlinkAction = 4;
    // Four skipped bytes, four of the link's id, and one each for action, verb and jump: 4 + 4 + 3
    // = 11.
    constexpr size_t kUsedSize = 11;
    ByteReader atom = BodyOf(interactiveInfo, RT_InteractiveInfoAtom);
    if (atom.left() < kUsedSize) return {};
    atom.skip(sizeof(uint32_t));
    // Looked up before the action is known, since the fields are read in their order. The result
    // is used only for II_HyperlinkAction.
    const auto found = m_hyperlinks.find(atom.u32());
    const uint8_t action = atom.u8();
    atom.skip(1);  // the verb of an object
    const ShowLink::Jump jump{atom.u8()};
    // The jump is a raw byte from the file, so its range is checked before a ShowLink is made.
    // With a value outside it, the result is empty.
    if (action == II_JumpAction && jump >= ShowLink::Jump::next && jump <= ShowLink::Jump::end)
        return ShowLink{jump}.address();
    return action == II_HyperlinkAction && found != m_hyperlinks.end() ? found->second : u"";
}

uint32_t ExternalObjects::lastId() const {
    // The maps are sorted, so the last key is the largest. Links 1 and 4 with a film 6 give 6; an
    // empty map counts as 0.
    return std::max(m_hyperlinks.empty() ? 0 : m_hyperlinks.rbegin()->first,
                    m_media.empty() ? 0 : m_media.rbegin()->first);
}

std::optional<SlideMedia> ExternalObjects::findMedia(uint32_t id) const {
    const auto found = m_media.find(id);
    return found != m_media.end() ? std::optional(found->second) : std::nullopt;
}

}  // namespace kx::ppt
