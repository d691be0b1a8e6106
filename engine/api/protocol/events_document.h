// Requests about the engine and its document: start, open, save, print.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace kx {

struct InitialiseEvent {
    int32_t screenWidth = 0;
    int32_t screenHeight = 0;
    int32_t screenValues[2] = {};  // stored with the size
    bool useBookmark = false;      // remember the view of each document when it closes
    int32_t bookmarkType = 0;      // 0 means 1
    uint16_t scrollType = 0;
    int32_t frameBufferSwap = 0;
    int32_t dpi = 0;  // 0 means 96
    bool hasScreen = true;
};

struct FinaliseEvent {
    bool closeFirst = false;
};

struct OpenEvent {
    std::string path;
    // Bits 4 to 7: the source of the file; 0x40 also: use the colours below for plain text.
    uint16_t flags = 0;
    uint32_t parameters[2] = {};
    uint32_t backgroundColor = 0;
    uint32_t textColor = 0;
    int32_t viewSettings[5] = {};  // the first three are the overlay pen
    int32_t screenWidth = 0;       // 0 keeps the size
    int32_t screenHeight = 0;
    int32_t landscape = 0;
    bool modifyOnOpen = false;
    int32_t documentValue = 0;
    int32_t coverImageIndex = 0;
    std::string coverImagePath;
    std::string secondPath;
    std::string startPageName;  // the page of a note that is shown first
    int32_t startPage = 0;      // without a name; 0 leaves it to the document
};

struct OpenWithPasswordEvent {
    std::string path;
    std::string password;
    int32_t landscape = 0;
};

// Opens a file, or an empty document of its kind, without the progress reports of an ordinary open.
struct NewDocumentEvent {
    std::string path;
    uint16_t flags = 0;
    int32_t slideOption = 0;
    int32_t screenWidth = 0;
    int32_t screenHeight = 0;
    int32_t landscape = 0;
};

struct SaveEvent {
    std::string path;  // its extension determines the format
    uint16_t option = 0;
    bool keepFiles = false;      // the picture files that the document was made from
    std::vector<int32_t> pages;  // of an export; none means all
    bool isTemporary = false;
};

struct PrintEvent {
    int32_t paperSize = 0;  // A4 at 72, 100, 150, 200, 300 or 600 dpi (1 to 6), else at the screen's
    int32_t firstPage = 0;
    int32_t lastPage = 0;
    std::string outputFolder;
    uint32_t options = 0;  // see PrintOptions in engine/viewer/output/print_pages.h
    int32_t width = 0;     // 0 takes the paper's size at the resolution
    int32_t height = 0;
    int32_t mode = 0;  // reported with each page
};

}  // namespace kx
