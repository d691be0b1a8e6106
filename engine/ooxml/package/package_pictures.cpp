/*
 * Finds, reads and draws the pictures and charts to which the relationships of a package lead. A
 * source keeps just the part and the relationship id, and looks up its target whenever it is asked
 * for data or a drawing. The package hands out one source for equal requests, so that a picture
 * used repeatedly shares its source. Pictures are decoded from their bytes and charts drawn by
 * RenderPackageChart, in both cases through the cache of the base class when loadBitmap is called.
 */
#include "engine/ooxml/package/package_pictures.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/task/work_budget.h"
#include "engine/common/text/code_page.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"

namespace kx {

namespace {

constexpr size_t kUsualImageHeader = 65536;

// A damaged picture can often be shown for the most part. What is missing of it is zero.
HeapBlock ReadUpToDamage(const OpcPackage& package, const std::string& item) {
    constexpr size_t kBytesPerOperation = 16;
    // Declared outside the try block, so that the bytes read before an exception are still there
    // after it. The block has the full size from the start, which leaves zeros behind the last
    // byte read.
    HeapBlock bytes;
    size_t done = 0;
    try {
        const std::unique_ptr<CStream> data = package.openItem(item);
        bytes = HeapBlock::zeroed(data->getSize());
        // An empty item also has no block, so the size decides whether memory was short.
        if (!bytes && data->getSize() > 0) throw EngineError(kErrorOutOfMemory, "no room for a picture");
        while (const size_t got = data->read(bytes.data() + done, bytes.size() - done)) done += got;
        // Large pictures count as work: 1 MiB costs 1048576 / 16 = 65536 operations.
        WorkBudget::spend(static_cast<int64_t>(done / kBytesPerOperation));
    } catch (const DamagedData&) {
        NoteCaughtError("picture");
    }
    // Without a single byte read, the result is an empty block and not a picture full of zeros.
    return done > 0 ? std::move(bytes) : HeapBlock();
}

}  // namespace

bool OpcPackage::getImageInfoByRel(std::string_view part, const Utf8Text& id, ImageInfo& info) {
    const ZipItem* item = findItem(getImageTarget(part, id));
    if (!item) return false;
    try {
        // Opens the item anew for each try, so that the second one starts at the beginning again
        // and not behind the first 65536 bytes.
        auto isKnown = [&](size_t size) { return GetImageInfo(open(*item)->readBlock(size).span(), info); };
        // Some formats keep it further behind.
        return isKnown(kUsualImageHeader) || (item->size > kUsualImageHeader && isKnown(item->size));
    } catch (const DamagedData&) {
        return false;
    }
}

OpcImageSource* OpcPackage::addImage(std::string_view part, const Utf8Text& id, const ImageCrop& crop) {
    // The crop is part of the comparison, as one picture can be shown with different crops. The
    // sources are held by pointer, so those handed out earlier stay valid when the list grows.
    auto known = std::find_if(m_images.begin(), m_images.end(),
                              [&](const auto& image) { return image->isFor(part, id.str(), crop); });
    if (known != m_images.end()) return known->get();
    m_images.push_back(std::make_unique<OpcImageSource>(*this, std::string(part), id.str(), crop));
    return m_images.back().get();
}

OpcChartSource* OpcPackage::addChart(std::string_view part, const Utf8Text& id,
                                     std::shared_ptr<const ChartSurroundings> surroundings) {
    // The surroundings are not compared: a known chart keeps those with which it was first added.
    auto known = std::find_if(m_charts.begin(), m_charts.end(),
                              [&](const auto& chart) { return chart->isFor(part, id.str()); });
    if (known != m_charts.end()) return known->get();
    m_charts.push_back(
        std::make_unique<OpcChartSource>(*this, std::string(part), id.str(), std::move(surroundings)));
    return m_charts.back().get();
}

// The requested crop is kept apart from the attributes, because copyAttributes can replace these,
// and isFor must still recognize the source by what was asked for.
OpcImageSource::OpcImageSource(OpcPackage& package, std::string part, std::string id, const ImageCrop& crop)
    : m_package(package), m_part(std::move(part)), m_id(std::move(id)), m_requestedCrop(crop) {
    m_attributes.crop = crop;
}

OpcImageSource::OpcImageSource(const OpcImageSource& preview, EmbeddedObject object)
    : OpcImageSource(preview.m_package, preview.m_part, preview.m_id, preview.m_requestedCrop) {
    // The other constructor has set only the crop; this takes over brightness, contrast and any
    // later change of the preview as well.
    m_attributes = preview.m_attributes;
    m_object = std::move(object);
}

bool OpcImageSource::isFor(std::string_view part, std::string_view id, const ImageCrop& crop) const {
    return !m_object && m_part == part && m_id == id && m_requestedCrop == crop;
}

bool OpcImageSource::loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool useCache) {
    return loadThroughCache(target, useCache, [&] {
        SharedBytes data = getData();
        DecodeOptions own = options;
        own.attributes = &m_attributes;
        // A crop is a share of the whole picture.
        if (m_attributes.crop) own.width = own.height = 0;
        return data && target.decodeMemory(data.span(), own);
    });
}

SharedBytes OpcImageSource::getData() {
    return SharedBytes(ReadUpToDamage(m_package, m_package.getImageTarget(m_part, m_id)));
}

RefString OpcImageSource::getName() const { return Utf8ToRefString(m_package.getImageTarget(m_part, m_id)); }

OpcChartSource::OpcChartSource(OpcPackage& package, std::string part, std::string id,
                               std::shared_ptr<const ChartSurroundings> surroundings)
    : m_package(package),
      m_part(std::move(part)),
      m_id(std::move(id)),
      m_surroundings(std::move(surroundings)) {}

std::string OpcChartSource::chartPart() const { return m_package.findPart(m_part, {{"chart", m_id}}); }

// Goes past the cache, since what loadBitmap keeps there was drawn without a frame.
bool OpcChartSource::drawForFrame(VxPoint frame, const DecodeOptions& options, EngineBitmap& target) {
    return RenderPackageChart(target, chart(), {options.width, options.height}, frame);
}

bool OpcChartSource::loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool useCache) {
    return loadThroughCache(target, useCache, [&] {
        return RenderPackageChart(target, chart(), {options.width, options.height});
    });
}

}  // namespace kx
