// A picture of a document that isn't decoded: an object that knows where the encoded bytes live (a record of
// an Office file, a part of a package, a file of an HTML page) and how the document wants them shown. The
// readers of the formats derive from it; the document owns the objects.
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

    // Decodes the picture, or copies the decoded one that is kept. With useCache it is kept from then on.
    virtual bool loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool useCache) = 0;
    // The encoded bytes; empty when they cannot be read.
    virtual SharedBytes getData() = 0;

    // For a source without bytes, such as a chart: it is laid out for a frame of so many twips, and drawn at
    // the size that the options ask for.
    virtual bool drawForFrame(VxPoint /*frame*/, const DecodeOptions& options, EngineBitmap& target) {
        return loadBitmap(options, target, false);
    }

    virtual ImageCrop getCrop() const { return {}; }
    virtual int32_t getBrightness() const { return 0; }
    virtual int32_t getContrast() const { return 0; }
    virtual void copyAttributes(const ImageAttributes&) {}
    virtual OpcPackage* getPackage() const { return nullptr; }
    virtual RefString getName() const { return {}; }
    virtual void releaseCache();

protected:
    // For loadBitmap: `decode` puts the picture into the target when none is kept, and answers whether it
    // could.
    template <typename Decode>
    bool loadThroughCache(EngineBitmap& target, bool useCache, Decode decode) {
        if (copyCachedTo(target)) return true;
        if (!decode()) return false;
        if (useCache) storeCached(target);
        return true;
    }

private:
    bool copyCachedTo(EngineBitmap& target) const;
    // Pictures for which there is no room are decoded each time.
    void storeCached(const EngineBitmap& picture);

    std::unique_ptr<EngineBitmap> m_cachedBitmap;
};

}  // namespace kx
