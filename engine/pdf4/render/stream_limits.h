// Protects the PDF core from streams that would need more memory than the app has. The core loads a whole
// font, function, mesh or JPEG 2000 image into memory, trusts their declared sizes, and ends the process when
// an allocation fails; a few bytes of a file can declare gigabytes.
//
// So each stream is measured before the core first uses it. One that is too large is removed from the open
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

    // Checks all objects that can be reached from this one, unless they have been checked before. Returns
    // whether something was removed. May yield.
    bool dropOversized(const Object& root);
    // Removes content streams that are really pictures: interpreted as operators, a few bytes of them could
    // keep the core busy for minutes. Also removes those with an oversized inline image.
    void dropPictures(const Object& contents);

private:
    void drop(Ref object);

    XRef& m_objects;
    std::unordered_set<int> m_passed;  // object numbers
};

// The core decodes a whole object stream to read one object, and it reads the catalog when it opens the file,
// before StreamLimits can be used. `table` is the offset of the cross-reference table. May yield.
bool HasOversizedObjectStream(BaseStream& file, int64_t table);

}  // namespace kx::pdf
