// Named positions in documents ("bookclips"), stored in one file: records of 1,315 bytes, the oldest first.
// There are at most 100, except for those copied with their document. Every change is written to the file
// immediately, and throws EngineError if that fails.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/common/geometry.h"

namespace kx::note {

struct BookclipPlace {
    uint16_t page = 1;
    uint16_t zoom = 100;
    VxPoint position;
    int32_t rotation = 0;  // degrees
    bool isContinuous = false;

    friend bool operator==(const BookclipPlace&, const BookclipPlace&) = default;
};

struct Bookclip {
    std::string document;  // its path
    std::string name;
    BookclipPlace place;
};

// The numbers are defined by the app.
enum class BookclipAnswer : int32_t { added = 0, refused = 1, nameIsUsed = 2, placeIsStored = 3 };

class BookclipFile {
public:
    // An empty path means the default file. A missing file has no bookclips. Of a damaged file, the records
    // before the damage are used, and it is kept as "PATH.damaged" when it is next written. The path may also
    // name a file of another kind, which has no bookclips, and refuses them.
    explicit BookclipFile(const std::string& path);

    std::vector<Bookclip> of(const std::string& document) const;
    const Bookclip* find(const std::string& document, const std::string& name) const;

    // In a full file it replaces the oldest one.
    BookclipAnswer add(Bookclip clip);
    void remove(const std::string& document, const std::string& name);

    // To be called when a document is copied, moved or deleted.
    void copyForFile(const std::string& from, const std::string& to);
    void moveForFile(const std::string& from, const std::string& to);
    void deleteForFile(const std::string& document);

private:
    void write();

    std::string m_path;
    std::vector<Bookclip> m_clips;
    bool m_isDamaged = false;
    bool m_isForeign = false;
};

}  // namespace kx::note
