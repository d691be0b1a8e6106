// The pictures and charts of a package, as sources that documents draw. The package owns them
// (OpcPackage::addImage, addChart) and must live longer than the document that uses them.
#pragma once

#include <optional>
#include <string>

#include "engine/image/bitmap/picture_source.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/package_chart.h"

namespace kx {

// An embedded object of another program, which the document shows as a preview picture.
struct EmbeddedObject {
    std::string part;  // the part with the relationship `id` to the object's data
    std::string id;
    std::string programId;
    std::string aspect;
};

// A picture that is the target of a relationship.
class OpcImageSource : public PictureSource {
public:
    OpcImageSource(OpcPackage& package, std::string part, std::string id, const ImageCrop& crop);
    // The preview of an embedded object. The package does not own this one.
    OpcImageSource(const OpcImageSource& preview, EmbeddedObject object);

    // Null for an ordinary picture.
    const EmbeddedObject* object() const { return m_object ? &*m_object : nullptr; }
    bool isFor(std::string_view part, std::string_view id, const ImageCrop& crop) const;

    bool loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool useCache) override;
    SharedBytes getData() override;
    ImageCrop getCrop() const override { return m_attributes.crop; }
    int32_t getBrightness() const override { return m_attributes.brightness; }
    int32_t getContrast() const override { return m_attributes.contrast; }
    void copyAttributes(const ImageAttributes& attributes) override { m_attributes = attributes; }
    OpcPackage* getPackage() const override { return &m_package; }
    // The name of the picture's part.
    RefString getName() const override;

private:
    OpcPackage& m_package;
    std::string m_part;
    std::string m_id;
    ImageCrop m_requestedCrop;
    ImageAttributes m_attributes;
    std::optional<EmbeddedObject> m_object;
};

// A chart that is the target of a relationship. It has no encoded bytes, but is drawn.
class OpcChartSource : public PictureSource {
public:
    OpcChartSource(OpcPackage& package, std::string part, std::string id,
                   std::shared_ptr<const ChartSurroundings> surroundings);

    bool isFor(std::string_view part, std::string_view id) const { return m_part == part && m_id == id; }
    // Empty if the relationship has no valid target.
    std::string chartPart() const;
    PackageChart chart() const { return {m_package, chartPart(), *m_surroundings}; }

    bool loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool useCache) override;
    bool drawForFrame(VxPoint frame, const DecodeOptions& options, EngineBitmap& target) override;
    std::shared_ptr<PictureSource> copyOutOfDocument() const override { return CopyPackageChart(chart()); }
    SharedBytes getData() override { return {}; }
    OpcPackage* getPackage() const override { return &m_package; }

private:
    OpcPackage& m_package;
    std::string m_part;
    std::string m_id;
    std::shared_ptr<const ChartSurroundings> m_surroundings;
};

}  // namespace kx
