// The records of a binary presentation ([MS-PPT] 2.13.24), and functions to find them. They have the same
// headers as OfficeArt records.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/office/art/art_records.h"

namespace kx::ppt {

enum RecordType : uint16_t {
    RT_Document = 0x03E8,
    RT_DocumentAtom = 0x03E9,
    RT_EndDocumentAtom = 0x03EA,
    RT_Slide = 0x03EE,
    RT_SlideAtom = 0x03EF,
    RT_Notes = 0x03F0,
    RT_NotesAtom = 0x03F1,
    RT_Environment = 0x03F2,
    RT_SlidePersistAtom = 0x03F3,
    RT_MainMaster = 0x03F8,
    RT_SlideShowSlideInfoAtom = 0x03F9,
    RT_SlideViewInfo = 0x03FA,
    RT_GuideAtom = 0x03FB,
    RT_ViewInfoAtom = 0x03FD,
    RT_SlideViewInfoAtom = 0x03FE,
    RT_ExternalObjectList = 0x0409,
    RT_ExternalObjectListAtom = 0x040A,
    RT_DrawingGroup = 0x040B,
    RT_Drawing = 0x040C,
    RT_GridSpacing10Atom = 0x040D,
    RT_NamedShows = 0x0410,
    RT_NamedShowSlidesAtom = 0x0412,
    RT_NotesTextViewInfo9 = 0x0413,
    RT_NormalViewSetInfo9 = 0x0414,
    RT_NormalViewSetInfo9Atom = 0x0415,
    RT_RoundTripHFPlaceholder12Atom = 0x0420,
    RT_List = 0x07D0,
    RT_FontCollection = 0x07D5,
    RT_SoundCollection = 0x07E4,
    RT_Sound = 0x07E6,
    RT_ColorSchemeAtom = 0x07F0,
    RT_BlipCollection9 = 0x07F8,
    RT_BlipEntity9Atom = 0x07F9,
    RT_ExternalObjectRefAtom = 0x0BC1,
    RT_PlaceholderAtom = 0x0BC3,
    RT_OutlineTextRefAtom = 0x0F9E,
    RT_TextHeaderAtom = 0x0F9F,
    RT_TextCharsAtom = 0x0FA0,
    RT_StyleTextPropAtom = 0x0FA1,
    RT_MasterTextPropAtom = 0x0FA2,
    RT_TextMasterStyleAtom = 0x0FA3,
    RT_TextCharFormatExceptionAtom = 0x0FA4,
    RT_TextParagraphFormatExceptionAtom = 0x0FA5,
    RT_TextRulerAtom = 0x0FA6,
    RT_TextBytesAtom = 0x0FA8,
    RT_TextSpecialInfoDefaultAtom = 0x0FA9,
    RT_TextSpecialInfoAtom = 0x0FAA,
    RT_StyleTextProp9Atom = 0x0FAC,
    RT_TextMasterStyle9Atom = 0x0FAD,
    RT_OutlineTextProps9 = 0x0FAE,
    RT_OutlineTextPropsHeader9Atom = 0x0FAF,
    RT_FontEntityAtom = 0x0FB7,
    RT_CString = 0x0FBA,
    RT_ExternalOleObjectAtom = 0x0FC3,
    RT_Kinsoku = 0x0FC8,
    RT_ExternalOleEmbed = 0x0FCC,
    RT_KinsokuAtom = 0x0FD2,
    RT_ExternalHyperlinkAtom = 0x0FD3,
    RT_ExternalHyperlink = 0x0FD7,
    RT_SlideNumberMetaCharAtom = 0x0FD8,
    RT_HeadersFooters = 0x0FD9,
    RT_HeadersFootersAtom = 0x0FDA,
    RT_TextInteractiveInfoAtom = 0x0FDF,
    RT_ExternalHyperlink9 = 0x0FE4,
    RT_SlideListWithText = 0x0FF0,
    RT_AnimationInfoAtom = 0x0FF1,
    RT_InteractiveInfo = 0x0FF2,
    RT_InteractiveInfoAtom = 0x0FF3,
    RT_UserEditAtom = 0x0FF5,
    RT_CurrentUserAtom = 0x0FF6,
    RT_DateTimeMetaCharAtom = 0x0FF7,
    RT_GenericDateMetaCharAtom = 0x0FF8,
    RT_HeaderMetaCharAtom = 0x0FF9,
    RT_FooterMetaCharAtom = 0x0FFA,
    RT_ExternalMediaAtom = 0x1004,
    RT_ExternalVideo = 0x1005,
    RT_ExternalAviMovie = 0x1006,
    RT_ExternalMciMovie = 0x1007,
    RT_ExternalMidiAudio = 0x100D,
    RT_ExternalWavAudioEmbedded = 0x100F,
    RT_ExternalWavAudioEmbeddedAtom = 0x1013,
    RT_AnimationInfo = 0x1014,
    RT_RtfDateTimeMetaCharAtom = 0x1015,
    RT_ProgTags = 0x1388,
    RT_ProgBinaryTag = 0x138A,
    RT_BinaryTagDataBlob = 0x138B,
    RT_PersistDirectoryAtom = 0x1772,
    RT_Comment10 = 0x2EE0,
    RT_SlideTime10Atom = 0x2EEB,
};

constexpr std::u16string_view kPP9Tag = u"___PPT9", kPP10Tag = u"___PPT10";

// A slide of ten inches is 14,425 twips wide, as that of a new presentation.
constexpr int32_t kMasterUnitsInInch = 575;
constexpr int32_t MasterUnitsToTwips(int32_t units) { return MulDivRound(units, 1440, kMasterUnitsInInch); }

// ---- Each takes the body of a container

std::vector<art::Record> RecordsOf(ByteReader container, uint16_t type);
// The body of the first.
std::optional<ByteReader> FindRecord(ByteReader container, uint16_t type,
                                     std::optional<uint16_t> instance = {});
// The same, but empty if there is none, so that calls can be nested: `BodyOf(BodyOf(slide, a), b)`.
inline ByteReader BodyOf(ByteReader container, uint16_t type, std::optional<uint16_t> instance = {}) {
    return FindRecord(container, type, instance).value_or(ByteReader());
}
// The additional records of a later version in the container, under its tag.
ByteReader FindExtension(ByteReader container, std::u16string_view tag = kPP9Tag);

// All of the bytes as UTF-16.
std::u16string ReadUnits(ByteReader bytes);

// Whether a ProgBinaryTag has records of a later version, and not what an add-in keeps there.
bool HoldsLaterRecords(ByteReader tag);

// Calls `visit` for each record that holds no others, those of later versions included, except in the
// containers for which `enters` returns false.
template <typename Visit, typename Enters>
void ForEachAtom(ByteReader records, const Visit& visit, const Enters& enters, int depth = 0) {
    constexpr int kDeepest = 128;
    while (const auto record = art::NextRecord(records)) {
        const bool holdsRecords =
            record->version == art::RecordHeader::kContainerVersion || record->type == RT_BinaryTagDataBlob;
        if (!holdsRecords)
            visit(*record);
        else if (depth < kDeepest && enters(*record) &&
                 (record->type != RT_ProgBinaryTag || HoldsLaterRecords(record->body)))
            ForEachAtom(record->body, visit, enters, depth + 1);
    }
}
template <typename Visit>
void ForEachAtom(ByteReader records, const Visit& visit) {
    ForEachAtom(records, visit, [](const art::Record&) { return true; });
}

}  // namespace kx::ppt
