// Binary presentations, put together record by record.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/office/art/art_reader.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/ppt/read/ppt_records.h"
#include "engine/xwp/model/slide_info.h"

namespace kx::ppt::deck {

using Bytes = std::string;
using art::Property;
using Properties = std::vector<std::pair<Property, uint32_t>>;

// Writes the low bytes of the values, lowest first, and drops what is above: 0xFFFE in two bytes
// becomes FE FF. The 64-bit parameter lets signed, unsigned and size values stand in one list
// without a narrowing error.
inline Bytes Little(std::initializer_list<int64_t> values, int size) {
    Bytes bytes;
    for (const int64_t value : values) {
        for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * i);
    }
    return bytes;
}
inline Bytes U16(std::initializer_list<int64_t> values) { return Little(values, 2); }
inline Bytes U32(std::initializer_list<int64_t> values) { return Little(values, 4); }
// Adds neither a length nor a closing zero; where a record needs one, the caller writes it.
inline Bytes Wide(std::u16string_view text) {
    Bytes bytes;
    for (const char16_t unit : text) bytes += U16({unit});
    return bytes;
}

// The header has 8 bytes: version in the low four bits with the instance above it, then the type,
// then the length of the body without the header. Instance 2 with version 3 gives 0x23 as the
// first value.
inline Bytes Atom(uint16_t type, const Bytes& body, int instance = 0, int version = 0) {
    return U16({instance << 4 | version, type}) + U32({std::ssize(body)}) + body;
}
// Version 0xF tells a reader that the body is made of further records.
inline Bytes Container(uint16_t type, const Bytes& body, int instance = 0) {
    return Atom(type, body, instance, 0xF);
}

// ---- Shapes

constexpr int kTitleText = 0, kBodyText = 1, kNotesText = 2, kOtherText = 4;

// The header atom comes first because it gives the kind of the text that follows. Records in the
// last parameter come after the characters they belong to.
inline Bytes Text(int type, std::u16string_view text, const Bytes& more = {}) {
    return Atom(RT_TextHeaderAtom, U32({type})) + Atom(RT_TextCharsAtom, Wide(text)) + more;
}
inline Bytes PlaceholderAtom(PlaceholderType type) {
    return Atom(RT_PlaceholderAtom, U32({0, static_cast<int>(type)}));
}
inline Bytes Animation(int order) {
    return Container(RT_AnimationInfo, Atom(RT_AnimationInfoAtom, U32({0, 0, 0, 0, order, 1, 0})));
}

// Describes one shape and turns into its record wherever Bytes are expected. Some callers fill it
// by position, so the order of the fields must not change without changing them too.
struct Shape {
    uint32_t id = 0;
    VxRect box{0, 0, 575, 575};  // master units, or those of its group
    Properties properties;
    Bytes text;
    Bytes clientData;
    int type = 1;
    uint32_t flags = 0;
    // When set, even to an empty rectangle, the shape is written as the head of a group, and its
    // members give their boxes in this space.
    std::optional<VxRect> memberSpace;
    bool hasLargeAnchor = false;  // as some programs for the Mac write it

    operator Bytes() const {
        const auto sides = [](const VxRect& r) { return U32({r.left, r.top, r.right, r.bottom}); };
        Bytes table;
        // An entry takes 6 bytes, a 16-bit id and a 32-bit value. The number of entries goes into
        // the instance of the record below, so the two must agree.
        for (const auto& [property, value] : properties)
            table += U16({static_cast<int>(property)}) + U32({value});
        const bool isMember = flags & art::COfficeArtShape::kChild;
        // The optional space sets the lowest flag bit by itself, so callers need not. A member
        // gets a child anchor whatever hasLargeAnchor says. The small client anchor has 16-bit
        // sides in the order top, left, right, bottom, unlike the other two: a box of {288, 173,
        // 5472, 893} is written as 173, 288, 5472, 893.
        return Container(art::kSpContainer,
                         (memberSpace ? Atom(art::kFSPGR, sides(*memberSpace)) : "") +
                             Atom(art::kFSP, U32({id, flags | memberSpace.has_value()}), type) +
                             Atom(art::kFOPT, table, static_cast<int>(properties.size()), 3) +
                             (isMember         ? Atom(art::kChildAnchor, sides(box))
                              : hasLargeAnchor ? Atom(art::kClientAnchor, sides(box))
                                               : Atom(art::kClientAnchor,
                                                      U16({box.top, box.left, box.right, box.bottom}))) +
                             Container(art::kClientData, clientData) + Container(art::kClientTextbox, text));
    }
};

// The shape of the group itself has to come first in the container, before its members. The
// explicit conversion is needed because operator+ of strings does not convert a Shape by itself.
inline Bytes Group(const Shape& group, const Bytes& members) {
    return Container(art::kSpgrContainer, Bytes(group) + members);
}

// The upper half of such a value says which switches are given, the lower half how they stand.
// Here bits 20 and 19 are set while bits 4 and 3 are not, so fill and line are expressly off.
inline const Properties kBare = {{Property::fillBooleans, 0x100000}, {Property::lineBooleans, 0x80000}};

inline Bytes Title(uint32_t id, std::u16string_view text) {
    return Shape{
        id, {288, 173, 5472, 893}, kBare, Text(kTitleText, text), PlaceholderAtom(PlaceholderType::title)};
}

// ---- Slides

constexpr uint32_t kMasterId = 0x80000000;
// The top byte 8 marks an index into the colour scheme in place of a colour: 0 is the background
// and 4 the fill, as Scheme() orders them.
constexpr uint32_t kSchemeBackground = 0x08000000, kSchemeFill = 0x08000004;

inline Bytes Scheme(uint32_t background, uint32_t text = 0x101010, uint32_t fill = 0x00C000) {
    return Atom(RT_ColorSchemeAtom, U32({background, text, 0x808080, 0x000080, fill, 0, 0xC00000, 0}), 1);
}

struct Slide {
    Bytes shapes;
    Bytes records;  // beside its drawing
    uint16_t flags = 7;
    Bytes outline;  // in the document's list
    // If empty, the deck gets no notes page for this slide.
    std::u16string notes;
    SlideLayoutType layout = SlideLayoutType::titleBody;
};

// For a slide the last parameter is the id of its notes, for a notes page the id of its slide.
// Deck gives both pages the same number, so one value serves both ways.
inline Bytes Page(uint16_t type, const Slide& slide, uint32_t notesId = 0) {
    using Art = art::COfficeArtShape;
    // The drawing is itself a group, and this shape is its head. The background comes after the
    // group, not inside it.
    const Bytes patriarch = Shape{.id = 1, .flags = Art::kPatriarch, .memberSpace = VxRect(0, 0, 0, 0)};
    const Bytes background =
        Shape{.id = 2, .properties = {{Property::fillColor, kSchemeBackground}}, .flags = Art::kBackground};
    const Bytes drawing = Container(art::kSpgrContainer, patriarch + slide.shapes) + background;
    const Bytes atom =
        U32({static_cast<int>(slide.layout), 0, 0, type == RT_Slide ? kMasterId : 0, notesId, slide.flags});
    return Container(type,
                     (type == RT_Notes ? Atom(RT_NotesAtom, U32({notesId, 0})) : Atom(RT_SlideAtom, atom)) +
                         slide.records + Container(RT_Drawing, Container(art::kDgContainer, drawing)));
}

// The stream "DocumentSummaryInformation" with the list of these links ([MS-OSHARED] 2.3.3.1.18).
inline Bytes SummaryWithLinks(std::initializer_list<std::u16string_view> targets) {
    // One entry: property 2 has a name of 12 bytes, which is the 11 letters and the closing zero
    // that the literal supplies. The whole takes 24 bytes.
    const Bytes names = U32({1, 2, 12}) + Bytes("_PID_HLINKS", 12);
    Bytes links;
    for (const std::u16string_view target : targets)
        links += U32({3, 0, 3, 0, 3, 0, 3, 0, 31, std::ssize(target)}) + Wide(target) + U32({31, 1, 0});
    // The section starts at 2 + 22 + 4 + 16 + 4 = 48. Its own head is six values, 24 bytes, so the
    // names are at 24 and the links right after them, at 48 from the start of the section. A
    // change to the names moves the second offset along.
    return U16({0xFFFE}) + Bytes(22, 0) + U32({1, 0xD5CDD505, 0x101B2E9C, 0x00089793, 0xAEF92C2B, 48}) +
           U32({0, 2, 0, 24, 2, 24 + std::ssize(names)}) + names + U32({65, 0, 6 * std::ssize(targets)}) +
           links;
}

inline std::shared_ptr<CMemStream> StreamOf(std::string_view bytes) {
    auto stream = std::make_shared<CMemStream>();
    stream->write(bytes.data(), bytes.size());
    // Writing leaves the position at the end, so it is set back for whoever reads next.
    stream->seek(0);
    return stream;
}

// The streams of a file.
struct Streams {
    // Only ever grows: offsets stored by earlier saves point into it and must stay valid.
    Bytes document;
    // Where the newest edit atom starts, or 0 before the first save.
    uint32_t currentEdit = 0;
    uint32_t token = 0xE391C05F;
    Bytes encryptedSummary;

    // One save: records by their persist ids. The document has the id 1.
    void append(const std::map<uint32_t, Bytes>& records) {
        Bytes directory;
        for (const auto& [id, record] : records) {
            // The count of 1 sits above the low 20 bits that hold the id, so id 3 gives 0x100003.
            // The offset is taken before the record is added, and thus points at its header.
            directory += U32({1 << 20 | id, std::ssize(document)});
            document += record;
        }
        const auto directoryAt = std::ssize(document);
        document += Atom(RT_PersistDirectoryAtom, directory);
        // The size at this moment is where the new edit atom will start, so nothing may be added
        // in between. The old value goes into the atom and links back to the save before; the
        // first save writes 0. A later save may hold just the changed records, as newer entries
        // win over older ones.
        const uint32_t before = std::exchange(currentEdit, document.size());
        document += Atom(RT_UserEditAtom, U32({0, 0, before, directoryAt, 1, 1000, 1}));
    }

    // Returns the writer unwritten, so that a test can still add streams of its own.
    CompoundFileWriter writer() const {
        CompoundFileWriter file;
        file.addStream(u"PowerPoint Document", StreamOf(document));
        file.addStream(u"Current User",
                       StreamOf(Atom(RT_CurrentUserAtom, U32({20, token, currentEdit, 0, 3}))));
        if (!encryptedSummary.empty()) file.addStream(u"EncryptedSummary", StreamOf(encryptedSummary));
        return file;
    }
    CompoundFile file() const {
        auto bytes = std::make_shared<CMemStream>();
        writer().write(*bytes);
        return CompoundFile(bytes);
    }
};

struct Deck {
    // Slides count from 1. Ids 1 and 2 are the document and the master, so slide 1 has 3 and its
    // notes 4, slide 2 has 5 and 6.
    static constexpr uint32_t PersistIdOf(int slide) { return 1 + 2 * slide; }

    std::vector<Slide> slides;
    Slide master{.records = Scheme(0xFFFFFF), .flags = 0};
    Bytes records;      // of the document
    Bytes environment;  // beside its fonts

    Streams streams() const {
        const auto listed = [](uint32_t persistId, uint32_t id) {
            return Atom(RT_SlidePersistAtom, U32({persistId, 0, 0, id, 0}));
        };
        const auto font = [](std::u16string name) {
            // The name field is always 34 units long, filled up with zeros.
            return name.resize(34), Atom(RT_FontEntityAtom, Wide(name));
        };
        std::map<uint32_t, Bytes> objects{{2, Page(RT_MainMaster, master)}};
        Bytes slideList, notesList;
        for (int number = 1; number <= std::ssize(slides); ++number) {
            const Slide& slide = slides[number - 1];
            const uint32_t persistId = PersistIdOf(number), id = 255 + number;
            objects[persistId] = Page(RT_Slide, slide, slide.notes.empty() ? 0 : id);
            // The outline text has to follow the entry of its own slide, since its position in the
            // list is what ties it to that slide.
            slideList += listed(persistId, id) + slide.outline;
            if (slide.notes.empty()) continue;
            objects[persistId + 1] =
                Page(RT_Notes, {Shape{.id = 9, .text = Text(kNotesText, slide.notes)}}, id);
            notesList += listed(persistId + 1, id);
        }
        // Made last because it contains the finished lists, yet written first because the map is
        // ordered by id. The instance tells the three lists apart: 1 for masters, 0 for slides, 2
        // for notes.
        objects[1] = Container(
            RT_Document,
            Atom(RT_DocumentAtom, U32({5760, 4320, 4320, 5760, 1, 2, 0, 0, 1, 0})) +
                Container(RT_Environment,
                          Container(RT_FontCollection, font(u"Arial") + font(u"Wingdings")) + environment) +
                Container(RT_DrawingGroup,
                          Container(art::kDggContainer, Atom(art::kFDGG, U32({1024, 1, 0, 0})))) +
                Container(RT_SlideListWithText, listed(2, kMasterId), 1) + records +
                Container(RT_SlideListWithText, slideList) + Container(RT_SlideListWithText, notesList, 2) +
                Atom(RT_EndDocumentAtom, ""));
        Streams file;
        file.append(objects);
        return file;
    }
};

// Each has its number as its title, and some lines of text.
inline Deck NumberedDeck(int count) {
    Deck deck;
    for (int number = 1; number <= count; ++number) {
        const std::string digits = std::to_string(number);
        const std::u16string name(digits.begin(), digits.end());
        // For slide 3 the first line reads "What slide3x is about"; \r begins a new paragraph.
        const Bytes body = Shape{
            11,
            {288, 1008, 5472, 3859},
            kBare,
            Text(kBodyText,
                 u"What slide" + name +
                     u"x is about\rwith a second point that is long enough to take two lines of its box"),
            PlaceholderAtom(PlaceholderType::body)};
        deck.slides.push_back({.shapes = Title(10, name) + body});
    }
    return deck;
}

}  // namespace kx::ppt::deck
