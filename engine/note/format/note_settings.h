// The settings part: what holds for the whole note. The app reads some of it from closed notes
// (settings_text.h), which is why the writer sums up the pages here.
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

// Answers the id that all objects stay below; 0 when the note does not say. The lock is the opener's
// business.
int32_t ReadSettings(Element root, CWpDocument& document);

// Without a document, of a note that is made of pictures.
void writeSettingsPart(XmlWriter& xml, const TvkSettingsRecord& settings, const CWpDocument* document);

}  // namespace kx::note
