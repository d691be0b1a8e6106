// The parts of a note's package, and their relationships.
#pragma once

namespace kx::note {

struct NotePart {
    const char* name;
    const char* root;
    const char* relationship;  // from the main part: the last word of an office type
    // The word in its content type; null for a part that is plain XML.
    const char* contentKind = nullptr;
};

constexpr NotePart kMainPart{"tavlo/tavlo.xml", "tv:document", "officeDocument", "tavlo.main"};
constexpr NotePart kMasterPart{"tavlo/master.xml", "tv:document", nullptr, "master"};
constexpr NotePart kFontPart{"tavlo/font.xml", "tv:fonts", "fontTable", "font"};
constexpr NotePart kStylesPart{"tavlo/styles.xml", "tv:styles", "styles", "styles"};
constexpr NotePart kSettingsPart{"tavlo/settings.xml", "tv:settings", "settings", "settings"};
constexpr NotePart kNumberingPart{"tavlo/numbering.xml", "tv:numbering", "numbering"};
constexpr NotePart kBookmarkPart{"tavlo/bookmark.xml", "tv:bookmarkList", "bookmark"};
constexpr NotePart kFieldPart{"tavlo/field.xml", "tv:fieldList", "field"};
constexpr NotePart kFootnotesPart{"tavlo/footnotes.xml", "tv:footnotes", "footnotes"};
constexpr NotePart kEndnotesPart{"tavlo/endnotes.xml", "tv:endnotes", "endnotes"};

constexpr const char* kMasterRelationshipType =
    "http://schemas.openxmlformats.org/tavlo/2012/relationships/tavlo";
constexpr const char* kMediaFolder = "tavlo/media/";
constexpr const char* kTitleOfNewNotes = "tvk";

// The relationship types of media, which are those of office packages.
constexpr const char* kPictureRelationship = "image";
constexpr const char* kChartRelationship = "chart";
constexpr const char* kVoiceRelationship = "audio";
constexpr const char* kDrawHistoryRelationship = "drawhistory";

// tv:pageKind of master pages: one with only a background, and one with columns of text.
constexpr int kBackdropMaster = 59;
constexpr int kTextMaster = 60;

// tv:insertimagetype
enum class ObjectRole { ordinary = 0, pageBackground = 1, pageOverlay = 2 };

// The exact record of a frame (exact_values.h), next to the VML or table for other readers.
constexpr const char* kFrameRecord = "tv:frame";

// Within such a record: an object of a web page.
constexpr const char* kEmbeddedObject = "tv:embedded";

// The limit for frames nested in each other.
constexpr int kDeepestFrame = 64;

}  // namespace kx::note
