// Opens a PPTX file, protected or not, and loads its slides one at a time. A slide is read again for each
// request; its layout and master only once.
#pragma once

#include <memory>

#include "engine/ppt/model/presentation_loader.h"

namespace kx {
class OpcPackage;
struct DocumentFile;
}  // namespace kx

namespace kx::pptx {

class SlidePartHandler;
class SlideStore;

// Throws EngineError if it is not a package, or needs another password.
std::unique_ptr<OpcPackage> PptxPackageOpen(const DocumentFile& file);

class PptxLoader : public ppt::PresentationLoader {
public:
    // Throw EngineError if it is not a presentation, or needs another password.
    explicit PptxLoader(const DocumentFile& file);
    explicit PptxLoader(std::unique_ptr<OpcPackage> package);
    ~PptxLoader() override;

    SlideStore& store() { return *m_store; }

    int32_t slideCount() const override;
    VxPoint slideSize() const override;
    int32_t firstSlideNumber() const override;
    std::u16string password() const override;
    bool isModifyProtected() const override;

    // If a slide is damaged, the shapes before the damage are returned.
    ppt::SlideRecord loadSlide(int32_t slide) override;
    // The same as if its part had this content.
    ppt::SlideRecord loadSlide(int32_t slide, const std::string& content);
    ppt::SlideRecord loadMaster(int32_t masterKey) override;
    std::vector<ppt::LayoutEntry> layouts() override;
    // Those that the slides have which are there already: the file has no other word on that.
    std::vector<ppt::SlideShape> newFooters(int32_t masterKey, SlideLayoutType layout) override;
    std::optional<ppt::TextParagraph> sampleOfLevel(int32_t masterKey, const ppt::Placeholder& placeholder,
                                                    int32_t level) override;
    Contents contentsOfSlide(int32_t slide, const std::set<uint32_t>& deletedShapes) override;
    DocumentProperties properties() override;
    bool isWhole() const override;

private:
    std::string partOfSlide(int32_t slide) const;
    int32_t keyOfLayout(int32_t slide);
    ppt::SlideRecord convertSlide(int32_t slide, const std::string& partName, SlidePartHandler& part);

    std::unique_ptr<SlideStore> m_store;
};

}  // namespace kx::pptx
