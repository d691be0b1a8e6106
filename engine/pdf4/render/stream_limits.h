// Keeps from the PDF core what would take it more memory than the app has. The core takes a font, a function,
// a mesh or a JPEG 2000 image into memory whole, believes their sizes, and ends the process when that fails;
// a few bytes of a file can stand for gigabytes.
//
// So each stream is measured before the core first gets to it. One that is too large is taken out of the open
// document, and the page is shown without it.
#pragma once

#include <unordered_set>

class BaseStream;
class Object;
class XRef;
struct Ref;

namespace kx::pdf {

class StreamLimits {
public:
    explicit StreamLimits(XRef& objects) : m_objects(objects) {}

    // Looks at all that can be reached from this object, unless it has done so before. Whether it has taken
    // something out. May yield.
    bool dropOversized(const Object& root);
    // A few bytes of a picture, read as the operators of a page, would keep the core busy for minutes.
    // Operators that hold too large a picture themselves go as well.
    void dropPictures(const Object& contents);

private:
    void drop(Ref object);

    XRef& m_objects;
    std::unordered_set<int> m_passed;  // object numbers
};

// The core decodes the stream of many small objects whole for the first of them, and it needs the catalog
// before it can be asked for anything. `table` is where the file's cross-references begin. May yield.
bool HasOversizedObjectStream(BaseStream& file, int64_t table);

}  // namespace kx::pdf
