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
    CLocation getLocation() const;
    CLocation getSelectionAnchor() const;  // invalid without a selection
    int32_t getTypingAttr() const;         // what is typed next looks like that; an index in the pool
    // takeAttr: what is typed next looks like the text there.
    void moveToLocation(const CLocation& location, CaretMode mode, bool takeAttr = true,
                        bool syncTable = true);
    void setSelectionAnchor(const CLocation& location);
    // To where it is seen in right-to-left text.
    void adjustForRightToLeft();

    // False when it may not be deleted.
    bool deleteSelection(bool recordUndo);
};

}  // namespace kx
