// Remembers how each document was being viewed, so that it opens there again: the last 100 documents, in one
// file that the platform names (BGetBookmarkPath). The app also lists these places under their labels.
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
    std::string path;
    uint32_t fileSize = 0;  // both of the document when it was left: a changed one begins anew
    uint32_t modified = 0;
    uint16_t zoom = 100;
    VxPoint position;
    uint16_t page = 1;
    int32_t rotation = 0;
    bool isContinuous = false;
    bool refreshLayout = false;
    std::string label;
};

// Oldest first. Empty when there is no such file, or another one in its place.
std::vector<ViewRecord> ReadViewRecords();
// Replaces the file. Throws EngineError when that fails: then the old one stays.
void WriteViewRecords(const std::vector<ViewRecord>& records);

// Of a document that has not changed since.
std::optional<ViewRecord> loadPosition(std::string_view path);

// How the open document is seen now; without its file and label.
ViewRecord CurrentPlace(const EngineContext& context);
// Records the open document as the latest. Without a label it keeps the one that it has, or gets its file
// name. False for a document whose view is not remembered.
bool SaveViewRecord(const EngineContext& context, std::string_view label = {});

}  // namespace kx
