// The settings part, with the properties of the whole note. The app reads some of them from closed notes
// (settings_text.h), so the writer adds a summary of the pages.
#pragma once

#include <string>

#include "engine/note/format/element.h"

namespace kx {
class CWpDocument;
}

namespace kx::note {

struct TvkSettingsRecord {
    std::string password;  // empty for a note that is not locked
    int32_t toolbarMode = 0;
    int32_t templateNumber = 0;
    int32_t defaultTab = 0;
    int32_t pageCount = 0;
    int32_t maxObjectId = 0;  // all objects have lower ids
    bool hasPageTags = false;
    bool hasFavourite = false;
    bool hasRecords = false;
};

// Returns the id that is above those of all objects; 0 if the note has none. The lock is checked by the code
// that opens the note.
int32_t ReadSettings(Element root, CWpDocument& document);

// `document` is null for a note that is created from pictures.
void writeSettingsPart(XmlWriter& xml, const TvkSettingsRecord& settings, const CWpDocument* document);

}  // namespace kx::note
