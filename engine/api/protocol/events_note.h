// Requests about the pages, objects and pen of notes.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

// moveNotePages to insertNotePage, insertPlainNotePage, duplicateNotePage.
struct NotePagesEvent {
    int32_t target = 0;
    int32_t first = 0;
    int32_t last = 0;
};

struct MemoEvent {
    uint16_t kind = 0;
    uint16_t index = 0;
    uint16_t option = 0;
};

struct ShowGridEvent {
    int32_t show = 0;
    int32_t size = 0;
};

struct PenPointsEvent {
    struct Point {
        float x = 0;
        float y = 0;
    };
    std::vector<Point> points;  // at most 100 are taken
};

struct SearchObjectsEvent {
    enum class Mode : int32_t { tags = 0, marked = 1, type = 2, name = 3, clipArt = 4 };
    std::string text;
    int32_t type = 0;
    Mode mode = Mode::tags;
};

struct ObjectTextEvent {
    int32_t id = 0;
    std::string text;
};

struct ViewPositionEvent {
    int32_t zoom = 0;
    VxPoint point;
};

// Texts for the frames of the current page with this key, by object type.
struct FillNoteFieldsEvent {
    struct Field {
        int32_t type = 0;
        std::string text;
    };
    int32_t key = 0;
    std::vector<Field> fields;  // at most 5 are taken
};

struct NoteTextEvent {
    std::string text;
};

struct NotePointEvent {
    VxPoint point;
};

}  // namespace kx
