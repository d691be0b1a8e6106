// The engine without an app and without a document format: requests go in through the exported function,
// answers are written down, and the document is one that exists only here.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "engine/api/loop/gui_event.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/globals.h"
#include "engine/viewer/open/document_driver.h"
#include "engine/viewer/view/context.h"

namespace kx {

struct TestDocument {
    DocumentKind kind = DocumentKind::pages;
    DocumentType type = DocumentType::none;
    int32_t pages = 3;
    int32_t pagesAtOpen = 3;  // the others are read afterwards, one at a time
    int32_t unreadablePage = 0;
    int32_t error = 0;  // with which it does not open; 1: without a reason
    int ticks = 2;      // of the timer that opening takes
    std::function<void()> whileOpening;
    std::function<void()> whileShowing;  // an open document's pages, or reading on
};

class EngineTest : public ::testing::Test {
protected:
    EngineTest();
    ~EngineTest() override;

    int32_t send(EventCode code, AnyRecord record = {});
    int32_t start() {
        return send(EventCode::initialise, InitialiseEvent{.screenWidth = 480, .screenHeight = 800});
    }
    int32_t open(const char* path = "/documents/a.tvk") {
        return send(EventCode::open, OpenEvent{.path = path});
    }
    int32_t tick();  // a frame of the screen later
    // As the app does it: for as long as the engine wants its timer.
    void tickUntilIdle();
    void startAndOpen();

    // What was answered since the last call, each as "event:result" with the numbers that matter.
    std::vector<std::string> answers();

    TestDocument document;

    static void record(const ResultRecord& result);
    // Called within each answer, as the app's listener.
    static inline std::function<void(const ResultRecord&)> listener;
    static inline bool timerIsOn = false;

private:
    static inline std::vector<std::string> log;
};

using Answers = std::vector<std::string>;

}  // namespace kx
