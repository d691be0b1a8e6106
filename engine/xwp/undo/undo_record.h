// The record of one edit, for undo and redo.
//
// A record owns the content that its edit removed from the document. It refers to places by CDocPosition and
// to frames by id, never by pointer, so it remains valid after a new layout.
#pragma once

#include <cstdint>
#include <memory>
#include <utility>

namespace kx {

class CWpDocument;

enum class UndoType : int32_t {
    typing = 2000,
    textInserted = 2001,
    textDeleted = 2003,
    rangeDeleted = 2004,
    objectsDeleted = 2005,
    cellTexts = 2006,
    rangeInserted = 2007,
    objectsMoved = 2008,
    rowsDeleted = 2011,  // or columns
    rowsInserted = 2012,
    cellsMerged = 2018,
    cellFormat = 2025,
    grouping = 2026,
    toFront = 2028,
    toBack = 2029,
    forward = 2030,
    backward = 2031,
    cellsSplit = 2033,
    charFormat = 2034,
    paraFormat = 2035,
    objectColor = 2038,
    tableGeometry = 2039,
    anchoredInserted = 2043,
    bookmarkInserted = 2048,
    bookmarkDeleted = 2049,
    anchoredDeleted = 2050,
    numbering = 2055,
    tableInserted = 2056,
    textMoved = 2057,
    objectsPasted = 2061,
    framesChanged = 2065,
    replaced = 2069,
    listLevel = 2070,
    pagesInserted = 2072,
    pagesDeleted = 2073,
    pageMoved = 2074,
    frameAlignment = 2075,
    columns = 2076,
    rotation = 2077,
    chartProperties = 2078,
    frameProperties = 2079,
    typingAttr = 2080,
    objectText = 2081,
    wrapping = 2082,
    pageSetup = 2083,
    chartType = 2084,
    textFlow = 2085,
    pictureAttr = 2086,
    tableStyle = 2087,
    objectsAligned = 2088,
    pagePicture = 2089,
    field = 2090,     // an entry of the field list was added, removed or changed
    external = 3000,  // an action that the app keeps itself
};

class CUndoRecord {
public:
    CUndoRecord() = default;
    virtual ~CUndoRecord() = default;
    CUndoRecord(const CUndoRecord&) = delete;
    CUndoRecord& operator=(const CUndoRecord&) = delete;

    // Both lay out the document, and put the caret or the selection at the change. False when the record does
    // not match the document. Nothing is recorded meanwhile.
    virtual bool undo(CWpDocument& document) = 0;
    // Most records exchange their content with that of the document, so that undo and redo are the same
    // operation.
    virtual bool redo(CWpDocument& document) { return undo(document); }
};

// Makes such a record from a function `bool(CWpDocument&)` that owns the stored state.
template <typename Exchange>
std::unique_ptr<CUndoRecord> MakeSwapRecord(Exchange exchange) {
    class SwapRecord final : public CUndoRecord {
    public:
        explicit SwapRecord(Exchange&& exchange) : m_exchange(std::move(exchange)) {}
        bool undo(CWpDocument& document) override { return m_exchange(document); }

    private:
        Exchange m_exchange;
    };
    return std::make_unique<SwapRecord>(std::move(exchange));
}

}  // namespace kx
