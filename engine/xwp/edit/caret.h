// The caret and the text selection of a document.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLocation;

enum class CaretMode : uint8_t { none = 0, caret = 1, selection = 2, keep = 255 };

class CCaret {
public:
    CaretMode getMode() const;
    void setMode(CaretMode mode);
    CFrame* getFrame() const;  // null without an active caret
    // takeAttr: what is typed next looks like the text there.
    void moveToLocation(const CLocation& location, CaretMode mode, bool takeAttr = true,
                        bool syncTable = true);
};

}  // namespace kx
