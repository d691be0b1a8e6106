// Information about notes and their objects for the app, and the data that it stores with them. Texts are
// UTF-8.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/api/protocol/editor_info.h"
#include "engine/common/geometry.h"

namespace kx {

// ---- The open note

// In pixels, as the view has laid the page out.
struct VxNotePageMetrics {
    VxPoint size;
    VxPoint padding;  // around the page
    VxPoint portraitOrigin;
    VxPoint landscapeOrigin;
};

// A range of pages that share one text flow.
struct VxPageRange {
    int32_t first = 0;
    int32_t last = 0;
};

struct VxObjectAtPoint {
    VxObjectType type = VxObjectType::none;
    int32_t id = -1;
};

// A named value that the app has stored with an object.
struct VxObjectValue {
    std::optional<std::string> text;
    int32_t number = 0;
    VxRect rectangle{0, 0, 0, 0};
};

struct VxObjectImage {
    std::vector<uint8_t> file;  // empty when the object has no picture
    int32_t width = 0;
    int32_t height = 0;
    int32_t bitsPerPixel = 0;
};

// ---- Notes that are not open

struct VxNoteProperties {
    bool isLocked = false;
    bool hasTags = false;
    bool hasFavorites = false;
    bool hasRecordings = false;
    int32_t coverIndex = 0;
    int32_t templateId = 0;
    int32_t pageCount = 0;
};

// A request to open a document in the background, for a picture of one page or to convert it to a note.
struct VxPreviewRequest {
    int32_t width = 0;  // of the pages' pictures
    int32_t height = 0;
    std::string path;
    int32_t page = 0;  // of an import: the number of the cover
    bool importsPdf = false;
    std::string notePath;  // this and the next two: of an import
    std::string coverPath;
    int32_t templateId = 0;
};

}  // namespace kx
