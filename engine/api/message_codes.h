// The engine's own numbering of what it does. Most requests of the app keep their code as a message; the
// view's have others, and several of them share one.
#pragma once

#include <cstdint>

namespace kx {

enum class MessageCode : uint16_t {
    open = 0,
    openWithPassword = 1,
    redraw = 2,
    goToPage = 3,
    pageStep = 4,
    changeView = 5,
    scroll = 6,
    rotate = 7,
    changeScreen = 8,
    loadPage = 9,
    animationStep = 10,
    pageMap = 11,
    bookmark = 12,
    search = 13,
    waitForPage = 14,
    holdView = 15,
    print = 16,
    refresh = 17,
    findWord = 18,
    scrollToPoint = 19,
    hyperlink = 20,
    captionTicker = 21,
    thumbnails = 22,
    zoomStep = 23,
    gestureStep = 24,
    afterReload = 25,
    speechText = 26,
    changeDisplay = 27,
    linkItems = 28,
    bookclip = 29,
    flick = 30,
    movement = 37,  // a step of an animation: only its answers are sent
    timer = 46,     // only drawn, never queued
    lineMark = 50,
    pdfZoomAtPoint = 53,
    pdfTouch = 54,
    pdfPress = 55,
    pdfAnimationStep = 57,

    // From here on the codes are those of the requests, but for the ones below.
    editMode = 256,
    viewMode = 257,
    webLayout = 258,
    printLayout = 259,
    refreshMode = 260,
    newDocument = 261,
    save = 262,
    undo = 263,
    redo = 264,
    touch = 284,
    fontPreview = 290,
    undoAll = 338,
    redoAll = 339,
    insertTable = 513,
    resetVisibleArea = 522,
    pageThumbnail = 545,
    memo = 560,
    editSheets = 773,

    chartTitle = 794,
    chartAxes = 795,
    chartDataLabels = 796,
    chartFont = 797,
    toggleFilter = 798,
    filterCommand = 799,
    loadChartSheet = 1023,
    setSlideNote = 1030,
    duplicateSlide = 1031,
    slideShow = 1034,

    penMode = 1280,
    deleteMarkedObjects = 1281,
    toggleNoteOption = 1282,
    penColor = 1283,
    penOption = 1284,
    penSize = 1285,
    isHighlightArea = 1286,
    applyLinkRun = 1287,
    removeLinkRun = 1288,
    penPoints = 1289,
    selectLinkRun = 1290,
    renewPage = 1291,
    searchObjects = 1292,
    setObjectText = 1293,
    noteLock = 1294,
    replaceObjectText = 1295,
    viewPosition = 1296,
    fillNoteFields = 1297,
    insertRecognizedText = 1298,
    externalUndo = 1299,
    placeCaret = 1300,

    goToAnnotation = 1538,
    goToOutlineItem = 1539,
    showAnnotations = 1540,
};

constexpr uint16_t Number(MessageCode code) { return static_cast<uint16_t>(code); }

}  // namespace kx
