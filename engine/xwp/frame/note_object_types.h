// The types of objects in notes that the engine treats specially (CFrame::m_nNoteObjType). The app defines the
// numbers.
#pragma once

#include <cstdint>

namespace kx {

constexpr int32_t kVideoObject = 7;
constexpr int32_t kClipArtObject = 8;
constexpr int32_t kFirstFieldObject = 11;  // fields for dates, weather and the like
constexpr int32_t kLastFieldObject = 18;
constexpr int32_t kSignatureObject = 20;
constexpr int32_t kFixedOrderObject = 24;     // selecting it does not raise it above the others
constexpr int32_t kCornerHandlesObject = 25;  // has no handles at its sides

}  // namespace kx
