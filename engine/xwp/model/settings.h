// What all word-processor documents share: the defaults of new ones, and the switches with which readers,
// layout, editing and painting influence each other. Both records are made on first use and reset when the
// document is closed. Lengths are twips.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "engine/common/geometry.h"
#include "engine/common/text/ref_string.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/page_setup.h"
#include "engine/xwp/table/borders.h"

namespace kx {

struct TableDefaults {
    VxRect cellMargins{60, 60, 60, 60};
    CBorderLine line;  // around and between all cells
};

struct WpDefaults {
    RefString defaultFontName = "Times New Roman";
    CCharAttr defaultCharAttr;
    CPageSize pageSize;
    CPageSetup pageSetup;
    TableDefaults defaultTableFormat;
    VxPoint pasteOffset{MillimetresToTwips(2), MillimetresToTwips(2)};  // of a pasted object from its source
    int32_t lastNumberingPreset = 0;                                    // 0 to 4
    bool overwriteMode = false;

    // ---- Line breaking. New documents take the two switches over.
    bool hangingListOn = true;
    bool lineBreakListsOn = true;
    static constexpr std::u16string_view hangingChars = u".,!?";
    static constexpr std::u16string_view lineStartForbidden =
        u".,)]}>:;!?’”〕〉》」』】）］｝、。，．：；！？・々";
    static constexpr std::u16string_view lineEndForbidden = u"`([{<‘“〔〈《「『【（＜［｛";

    // May hang beyond the end of its line.
    static bool isHangingChar(int32_t code) { return isIn(hangingChars, code); }
    static bool isLineStartForbidden(int32_t code) { return isIn(lineStartForbidden, code); }
    static bool isLineEndForbidden(int32_t code) { return isIn(lineEndForbidden, code); }

    static constexpr int32_t getDefaultZoom() { return 100; }

private:
    static bool isIn(std::u16string_view list, int32_t code) {
        return code > 0 && code <= 0xFFFF && list.find(static_cast<char16_t>(code)) != list.npos;
    }
};

// Set a switch for the length of a scope with ScopedValue.
struct WpSettings {
    // ---- Layout
    bool composingPages = false;  // the layout goes on page by page
    bool noFootnotePass = false;

    // ---- Editing
    bool undoSuppressed = false;   // a file is read, or a step undone
    bool lockedDeletable = false;  // fields and locked frames may be deleted
    bool htmlPaste = false;
    bool clipboardWriting = false;
    int32_t defaultStyleId = 0;  // counts as the standard style
    RefString eastAsianFontName = std::u16string_view(u"굴림");

    // ---- The view
    bool invalidationSuppressed = false;  // a reader or a paste fills the document
    bool viewRefreshSuspended = false;    // nothing scrolls to the caret or draws the selection
    bool hideTextBoxBoundary = false;
    VxPoint pageGap{120, 120};              // shown around a single page
    std::optional<VxPoint> referencePoint;  // of the last touch, in pixels of the view
};

WpDefaults& GetWpDefaults();
WpSettings& GetWpSettings();
void ResetWpSettings();  // both

}  // namespace kx
