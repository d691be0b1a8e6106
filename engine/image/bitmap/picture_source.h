// The base class for the encoded pictures of a document. Derived classes of the readers know where the bytes
// are stored (a record of an Office file, a part of a package, a file of an HTML page), and the display
// attributes. The document owns the objects.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/common/geometry.h"
#include "engine/common/text/ref_string.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/image_source.h"

namespace kx {

class EngineBitmap;
class OpcPackage;
struct DecodeOptions;

class PictureSource {
public:
    PictureSource();
    virtual ~PictureSource();
    PictureSource(const PictureSource&) = delete;
    PictureSource& operator=(const PictureSource&) = delete;

    // Decodes the picture, or copies it from the cache. With useCache it is added to the cache.
    virtual bool loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool useCache) = 0;
    // The encoded bytes; empty when they cannot be read.
    virtual SharedBytes getData() = 0;

    // For a source without bytes, such as a chart: lays it out for a frame of this size in twips, and draws
    // it at the size given in the options.
    virtual bool drawForFrame(VxPoint /*frame*/, const DecodeOptions& options, EngineBitmap& target) {
        return loadBitmap(options, target, false);
    }
    // For such a source: a copy that does not need the document. Null for other sources, and when it cannot
    // be read.
    virtual std::shared_ptr<PictureSource> copyOutOfDocument() const { return nullptr; }

    virtual ImageCrop getCrop() const { return {}; }
    virtual int32_t getBrightness() const { return 0; }
    virtual int32_t getContrast() const { return 0; }
    virtual void copyAttributes(const ImageAttributes&) {}
    virtual OpcPackage* getPackage() const { return nullptr; }
    virtual RefString getName() const { return {}; }
    virtual void releaseCache();

protected:
    // Implements loadBitmap: `decode` is called if the picture is not in the cache, and returns whether it
    // has filled the target.
    template <typename Decode>
    bool loadThroughCache(EngineBitmap& target, bool useCache, Decode decode) {
        if (copyCachedTo(target)) return true;
        if (!decode()) return false;
        if (useCache) storeCached(target);
        return true;
    }

private:
    bool copyCachedTo(EngineBitmap& target) const;
    // Does nothing if there is too little memory: then the picture is decoded each time.
    void storeCached(const EngineBitmap& picture);

    std::unique_ptr<EngineBitmap> m_cachedBitmap;
};

}  // namespace kx
