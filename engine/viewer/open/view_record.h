// Stores the view position of the last 100 documents, so that they open there again. They are in one file
// (BGetBookmarkPath). The app also lists these positions with their labels.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;

struct ViewRecord {
    // The position has 16 bits for each coordinate. A text on one long page, which is not scrolled sideways,
    // needs more: there x has the upper bits of y.
    static VxPoint packLong(VxPoint position) { return {position.y >> 15, position.y & 0x7FFF}; }
    static VxPoint unpackLong(VxPoint position) { return {0, (position.x << 15) + position.y}; }

    std::string path;
    // Both of the document when it was closed; the record is ignored if they have changed.
    uint32_t fileSize = 0;
    uint32_t modified = 0;
    uint16_t zoom = 100;
    VxPoint position;
    uint16_t page = 1;
    int32_t rotation = 0;
    bool isContinuous = false;
    bool refreshLayout = false;
    std::string label;
};

// Oldest first. Empty if the file does not exist or has another format.
std::vector<ViewRecord> ReadViewRecords();
// Replaces the file. If that fails it throws EngineError, and the old file is unchanged.
void WriteViewRecords(const std::vector<ViewRecord>& records);

// Returns the record of a document that has not changed since.
std::optional<ViewRecord> loadPosition(std::string_view path);

// The current view position of the open document, without file and label.
ViewRecord CurrentPlace(const EngineContext& context);
// Stores the record of the open document as the latest one. Without a label it keeps its old label, or gets
// its file name. Returns false for documents whose position is not stored.
bool SaveViewRecord(const EngineContext& context, std::string_view label = {});

}  // namespace kx
