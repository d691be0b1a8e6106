// The global state of the engine: the open document, the settings of the view, the running gesture, and
// pending notifications for the app. The status of running operations is in status.h.
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/document_kinds.h"
#include "engine/api/protocol/event_codes.h"
#include "engine/api/state/notifications.h"
#include "engine/api/state/properties.h"
#include "engine/common/geometry.h"

namespace kx {

class CClipContent;
class DecryptionContext;
struct EngineContext;

// A flick or zoom that continues at each tick of the app's timer.
struct GestureState {
    EventCode kind{};  // EventCode{} when there is none
    int32_t targetZoom = 0;
    int32_t startZoom = 0;
    uint32_t startTick = 0;  // for a flick: the tick of its last step
    struct Velocity {
        double x = 0;
        double y = 0;
    };
    Velocity velocity;       // of a flick on pages and sheets, in pixels a second
    Velocity rest;           // the fraction of a pixel left over by the last step
    int32_t duration = 200;  // of a zoom, in milliseconds

    std::chrono::milliseconds age() const;

    bool isRunning() const { return kind != EventCode{}; }
    void clear() { *this = {}; }
};

struct DrawingProgress {
    bool inProgress = false;
    bool done = false;
    int32_t counter = 0;
    uint32_t startTick = 0;
    uint32_t period = 0;  // milliseconds until the partly drawn view is shown again
};

struct ZoomRange {
    int32_t minimum = 0;
    int32_t maximum = 0;
};

// Reset for each document.
struct DocumentGlobals {
    DocumentType type = DocumentType::none;
    FileFormat format = FileFormat::none;
    EngineKind engineKind = EngineKind::none;
    std::string path;
    int32_t pageCount = 0;
    bool modifyOnOpen = false;
    int32_t openValue = 0;
    int32_t coverImageIndex = 0;
    std::string coverImagePath;
    std::string secondPath;
    std::shared_ptr<DecryptionContext> decryption;  // of a protected file
};

struct DocumentState {
    DocumentGlobals document;
    ZoomRange zoomRange;
    GestureState gesture;
    DrawingProgress drawing;
    PendingNotifications notifications;
    ObjectSearchResult foundObjects;
};

// Reset when the engine is initialised.
struct ViewSettings {
    ViewerProperties properties;
    int32_t lineScrollStep = 40;
    uint32_t textBackgroundColor = 0xFFFFFF;
    uint32_t textColor = 0;
    int32_t landscape = 0;
    bool hasScreen = true;   // else documents are only searched, printed and saved
    uint16_t viewMode = 0;   // 1: the page bitmap itself is the view
    bool webView = false;    // web documents are shown as one long page
    bool largeZoom = false;  // zooming in goes on up to 1000 percent
};

struct EngineGlobals : DocumentState, ViewSettings {
    EngineGlobals();
    ~EngineGlobals();

    void closeDocument();
    void startAnew();

    std::shared_ptr<EngineContext> context;  // null while no document is open
    uint32_t documentNumber = 0;             // changes when a document is closed

    // The content of the clipboard, which is kept when its document is closed.
    std::shared_ptr<const CClipContent> clip;

    bool initialised = false;
    bool fatalError = false;  // after the current request the app is notified and the document is closed
    Dispatcher failedLoad = nullptr;  // that of a failed request to open, which is notified in the same way
    bool containerOperation = false;  // a call on a closed note runs: its results are muted
    bool noteCall = false;            // such a call was the last one: it needs no finalise
    bool timerRunning = false;        // the last state reported to the app
    uint32_t lastActivity = 0;        // tick
};

EngineGlobals& Globals();

// Null while no document is open.
inline EngineContext* GetEngineContext() { return Globals().context.get(); }
inline DocumentType GetDocumentType() { return Globals().document.type; }
inline FileFormat GetFileFormat() { return Globals().document.format; }

inline bool IsPdfDocument() {
    return GetDocumentType() == DocumentType::pdf || GetFileFormat() == FileFormat::pdf;
}
inline bool IsSheetCanvas() { return IsSheetType(GetDocumentType()); }

}  // namespace kx
