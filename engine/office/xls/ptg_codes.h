// The tokens that are used only in files ([MS-XLS] 2.5.198.25); the others are in sheet::Ptg.
#pragma once

#include <cstdint>

namespace kx::xls {

enum FilePtg : uint8_t {
    kPtgExp = 0x01,
    kPtgParen = 0x15,
    kPtgInt = 0x1E,
    kPtgMemArea = 0x26,
    kPtgMemErr = 0x27,
    kPtgMemNoMem = 0x28,
    kPtgMemFunc = 0x29,
    kPtgRefErr = 0x2A,
    kPtgAreaErr = 0x2B,
    kPtgRefN = 0x2C,
    kPtgAreaN = 0x2D,
    kPtgMemAreaN = 0x2E,
    kPtgMemNoMemN = 0x2F,
    kPtgRefErr3d = 0x3C,
    kPtgAreaErr3d = 0x3D,
};

// The second byte of PtgAttr.
enum AttrFlag : uint8_t {
    kAttrVolatile = 0x01,
    kAttrIf = 0x02,
    kAttrChoose = 0x04,
    kAttrGoto = 0x08,
    kAttrSum = 0x10
};

constexpr uint16_t kRowRelative = 0x8000;
constexpr uint16_t kColumnRelative = 0x4000;

constexpr uint8_t kReferenceClass = 0x20;
constexpr uint8_t WithoutClass(uint8_t ptg) {
    return ptg < kReferenceClass ? ptg : (ptg & 0x1F) | kReferenceClass;
}

}  // namespace kx::xls
