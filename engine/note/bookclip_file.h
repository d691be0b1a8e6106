// Places in documents to which the user has given names, in a file of their own: records of 1,315 bytes, the
// oldest first. Only copies make it grow beyond 100. Every change is written at once, and throws EngineError
// when it cannot be.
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

// The app knows these by their numbers.
enum class BookclipAnswer : int32_t { added = 0, refused = 1, nameIsUsed = 2, placeIsStored = 3 };

class BookclipFile {
public:
    // An empty path names the default file. One that is missing has no bookclips. A damaged one has those
    // before the damage, and is set aside as "PATH.damaged" when it is first written anew.
    explicit BookclipFile(const std::string& path);

    std::vector<Bookclip> of(const std::string& document) const;
    const Bookclip* find(const std::string& document, const std::string& name) const;

    // In a full file it takes the place of the oldest.
    BookclipAnswer add(Bookclip clip);
    void remove(const std::string& document, const std::string& name);

    // When a document is copied, moved or deleted.
    void copyForFile(const std::string& from, const std::string& to);
    void moveForFile(const std::string& from, const std::string& to);
    void deleteForFile(const std::string& document);

private:
    void write();

    std::string m_path;
    std::vector<Bookclip> m_clips;
    bool m_isDamaged = false;
};

}  // namespace kx::note
