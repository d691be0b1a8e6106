// Results that the editors fill, and that are queued until the next drawing (api/state/notifications.h).
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

// The positions of the selection and its handles, for the app.
struct SelectionReport {
    struct Handle {
        int32_t x = 0;
        int32_t y = 0;
        int32_t kind = 0;
    };

    VxRect rectangle{0, 0, 0, 0};  // for a text selection: its start and its end
    int32_t rotation = 0;
    int32_t width = 0;  // millimetres
    int32_t height = 0;
    int32_t kind = 0;           // 0 nothing to show, 3 text, else VxObjectType
    int32_t secondaryKind = 0;  // of a drag: 1 move, 2 resize, 3 rotation
    int32_t dragHandle = 0;
    VxRect secondaryRectangle{0, 0, 0, 0};
    int32_t dragAngle = 0;
    int32_t objectId = 0;
    VxPoint position;  // of an object on its page, in millimetres; on a sheet, of its corner before a drag
    bool canResize = false;
    bool canRotate = false;
    int32_t rectangleCount = 0;
    VxRect visibleArea{0, 0, 0, 0};
    int32_t areaValue = 0;
    int32_t caretFrameKind = 0;  // 1 body text, 2 another frame, 0 none
    uint8_t handleCount = 0;
    Handle handles[2];
    bool objectMode = false;
    bool hasCaretFrame = false;
    VxRect caretFrame{0, 0, 0, 0};
};

// What was copied or cut.
struct ClipboardResult {
    int32_t documentKind = 0;
    int32_t kind = 0;  // 1 text, 2 pictures
    std::string file;  // HTML, or the pictures' names
    std::string text;
};

struct FrameResult {
    VxRect frame{0, 0, 0, 0};
};

struct ObjectSearchResult {
    int32_t mode = 0;
    std::vector<int32_t> pages;
    std::vector<int32_t> objects;
    std::vector<int32_t> indexes;
};

struct SheetActionResult {
    int32_t status = 0;  // 1 and more done, -20 accepted, others failed
    uint16_t values[3] = {};
    ClipboardResult clipboard;
};

}  // namespace kx
