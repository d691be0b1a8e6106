// The pictures and charts of a package, as the document shows them. The package owns them
// (OpcPackage::addImage, addChart) and outlives nobody who holds one.
#pragma once

#include <optional>
#include <string>

#include "engine/image/bitmap/picture_source.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/package_chart.h"

namespace kx {

// An object of another program, of which the document shows a picture: where its data is, and whose they are.
struct EmbeddedObject {
    std::string part;  // whose relationship leads to the data
    std::string id;
    std::string programId;
    std::string aspect;
};

// A picture that a relationship of a part leads to.
class OpcImageSource : public PictureSource {
public:
    OpcImageSource(OpcPackage& package, std::string part, std::string id, const ImageCrop& crop);
    // The same picture, for an object. The package does not own this one.
    OpcImageSource(const OpcImageSource& preview, EmbeddedObject object);

    // Null for a mere picture.
    const EmbeddedObject* object() const { return m_object ? &*m_object : nullptr; }
    bool isFor(std::string_view part, std::string_view id, const ImageCrop& crop) const;

    bool loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool useCache) override;
    SharedBytes getData() override;
    ImageCrop getCrop() const override { return m_attributes.crop; }
    int32_t getBrightness() const override { return m_attributes.brightness; }
    int32_t getContrast() const override { return m_attributes.contrast; }
    void copyAttributes(const ImageAttributes& attributes) override { m_attributes = attributes; }
    OpcPackage* getPackage() const override { return &m_package; }
    // The picture's part.
    RefString getName() const override;

private:
    OpcPackage& m_package;
    std::string m_part;
    std::string m_id;
    ImageCrop m_requestedCrop;
    ImageAttributes m_attributes;
    std::optional<EmbeddedObject> m_object;
};

// A chart that a relationship of a part leads to. It has no encoded bytes: it is drawn.
class OpcChartSource : public PictureSource {
public:
    OpcChartSource(OpcPackage& package, std::string part, std::string id,
                   std::shared_ptr<const ChartSurroundings> surroundings);

    bool isFor(std::string_view part, std::string_view id) const { return m_part == part && m_id == id; }
    // Empty when the relationship leads nowhere.
    std::string chartPart() const;
    PackageChart chart() const { return {m_package, chartPart(), *m_surroundings}; }

    bool loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool useCache) override;
    bool drawForFrame(VxPoint frame, const DecodeOptions& options, EngineBitmap& target) override;
    SharedBytes getData() override { return {}; }
    OpcPackage* getPackage() const override { return &m_package; }

private:
    OpcPackage& m_package;
    std::string m_part;
    std::string m_id;
    std::shared_ptr<const ChartSurroundings> m_surroundings;
};

}  // namespace kx
