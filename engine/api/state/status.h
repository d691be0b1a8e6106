// The status of the engine: the state, progress and last error of each operation. Workers update it while
// they run; request handling and the app's getters read it between two time slices.
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/progress_report.h"

namespace kx {

enum class JobState : int32_t { idle = 0x1001, working = 0x1002, finished = 0x1004 };
enum class SearchState : int32_t {
    idle = 0x2000,
    begun = 0x2001,
    searching = 0x2002,
    stopping = 0x2003,  // the search will end at its next step
    done = 0x2004,
    restoring = 0x2005,  // the view is being restored after the search
};
enum class PrintState : int32_t { idle = 0x3000, asked = 0x3001, printing = 0x3002, done = 0x3004 };
enum class SaveState : int32_t {
    idle = 0x4000,
    begun = 0x4001,
    saving = 0x4002,
    ended = 0x4004,
    waiting = 0x4005,  // the request is queued
};

// Error and result fields contain the codes of errors.h, or one of these.
constexpr int32_t kStatusIdle = 0;
constexpr int32_t kStatusWorking = 1;
constexpr int32_t kStatusPending = 255;
constexpr int32_t kStatusPictureFailed = 16;  // something on a page could not be drawn
constexpr int32_t kStatusLoaderShortOfMemory = 32;

constexpr int32_t kJobCancelled = 2;  // the code of a job that was cancelled by another one or by the user

struct OpenOptions {
    // Bits of the mode.
    static constexpr uint16_t kSourceMask = 0xF0;
    static constexpr uint16_t kReflowSource = 0x10;
    static constexpr uint16_t kEditable = 0x20;  // text, notes and slides

    uint16_t mode = 0;
    uint32_t parameters[2] = {};
    int32_t viewSettings[5] = {};  // the first three are the overlay pen
    int64_t memoryBudget = 0;

    bool isReflowSource() const { return (mode & kSourceMask) == kReflowSource; }
};

struct JobStatus {
    int32_t result = kStatusPending;
    JobState state = JobState::idle;
};

struct SearchStatus {
    SearchOutcome result = SearchOutcome::nothing;
    SearchState state = SearchState::idle;
    int32_t page = 0;  // the page being searched, then the page of the match
    int32_t pageCount = 0;
    std::string text;
};

struct PrintStatus {
    int32_t result = 0;
    PrintState state = PrintState::idle;
    int32_t error = 0;
    int32_t firstPage = 0;
    int32_t lastPage = 0;  // 0 for that of the document
    int32_t currentPage = 0;
    size_t listPlace = 0;  // in the list of the pages to print
    int32_t mode = 0;      // the app's own value, reported with each page
    uint32_t options = 0;
    std::string path;
};

struct SaveStatus {
    int32_t result = 0;
    SaveState state = SaveState::idle;
    std::string path;

    bool isRunning() const { return state == SaveState::begun || state == SaveState::saving; }
};

struct ThumbnailStatus {
    bool active = false;
    ThumbnailKind kind = ThumbnailKind::none;
    int32_t count = 0;
    int32_t width = 0;
    int32_t height = 0;
    int32_t startPage = 0;
    int32_t secondPage = 0;
    int32_t option = 0;
    ThumbnailFormat format = ThumbnailFormat::pixels;
    std::string folder;
};

// Reset for each open request.
struct DocumentStatus {
    int32_t error = kStatusIdle;
    bool errorWasReported = false;
    OpenOptions open;
    JobStatus job;
    SearchStatus search;
    PrintStatus print;
    SaveStatus save;
    ThumbnailStatus thumbnails;
    bool foundWord = false;
};

struct CaptionTickerSettings {
    uint16_t fontSize = 25;  // 20 to 30
    uint16_t speed = 3;      // 1 is the fastest, 5 the slowest
};

// Reset when the engine is initialised.
struct EngineStatus : DocumentStatus {
    bool suspended = false;
    bool refusesRequests = false;
    // Closing does not store the view position, and an idle spreadsheet loads no sheets.
    bool holdsDocument = false;
    CaptionTickerSettings captionTicker;
};

EngineStatus& Status();

// These reset the status of an operation when its job starts.
void BeginSearchStatus(int32_t page);
void BeginSaveStatus();
void BeginPrintStatus(const PrintEvent& request);

// Resets the status of earlier documents. Returns false, and changes nothing, while the engine is suspended.
bool ResetStatusBlock();

}  // namespace kx
