// The types of objects in notes that the engine treats specially (CFrame::m_nNoteObjType). The app defines
// the numbers.
#pragma once

#include <cstdint>

namespace kx {

constexpr bool IsNoteObjectType(int32_t type) { return type >= 1 && type <= 99; }

constexpr int32_t kVideoObject = 7;
constexpr int32_t kClipArtObject = 8;
constexpr int32_t kFirstFieldObject = 11;  // fields for dates, weather and the like
constexpr int32_t kLastFieldObject = 18;
constexpr int32_t kSignatureObject = 20;
constexpr int32_t kFixedOrderObject = 24;     // selecting it does not raise it above the others
constexpr int32_t kCornerHandlesObject = 25;  // has no handles at its sides
constexpr int32_t kStartTimeObject = 26;
constexpr int32_t kEndTimeObject = 27;

// Dates, times and the like, whose text is chosen in the app and not typed.
constexpr bool IsChosenInApp(int32_t type) {
    return (type > kFirstFieldObject && type <= kLastFieldObject) || type == kStartTimeObject ||
           type == kEndTimeObject;
}

}  // namespace kx
