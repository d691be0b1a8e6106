// Formulas and the like, which only the reader of a file knows: the text has marks of them with negative ids
// (DocumentFilter::meaningOf). They go along with copied text into other documents of the same format.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>

namespace kx {

class CWpDocument;

class CarriedMark {
public:
    // The places of the source's attributes and styles in the target.
    struct Places {
        std::function<int32_t(int32_t)> look;
        std::function<int32_t(int32_t)> style;
    };

    virtual ~CarriedMark() = default;
    // Returns the id for its marks in the target. 0 for a document of another format.
    virtual int32_t addTo(CWpDocument& target, const Places& places) const = 0;
};

// A reader whose marks can be copied.
class MarkCarrier {
public:
    virtual ~MarkCarrier() = default;
    // Null for what depends on its file.
    virtual std::shared_ptr<const CarriedMark> copyMark(int32_t id) const = 0;
};

}  // namespace kx
