// The types that the note app gives its objects (CFrame::m_nNoteObjType), as far as the engine knows them.
#pragma once

#include <cstdint>

namespace kx {

constexpr int32_t kVideoObject = 7;
constexpr int32_t kClipArtObject = 8;
constexpr int32_t kSignatureObject = 20;

}  // namespace kx
