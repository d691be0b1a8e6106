// Reads a binary presentation of the versions 97 to 2003 ([MS-PPT]). The document's global records and used
// masters are cached; slides are read from the file for each request.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "engine/ppt/model/presentation_loader.h"
#include "engine/ppt/read/slide_reader.h"

namespace kx::ppt {

class PptReader final : public PresentationLoader {
public:
    // For a protected presentation, throws as DecryptionContext::unlock does.
    explicit PptReader(const CompoundFile& file)
        : m_document(file), m_plainStyles({}, m_document.environment) {}

    const PptSourceFile& document() const { return m_document; }

    int32_t slideCount() const override { return static_cast<int32_t>(m_document.slides.size()); }
    VxPoint slideSize() const override { return m_document.slideSize; }
    int32_t firstSlideNumber() const override { return m_document.firstSlideNumber; }
    std::u16string password() const override {
        const std::optional<PresentationCipher>& cipher = m_document.directory.cipher();
        return cipher ? cipher->password() : u"";
    }

    SlideRecord loadSlide(int32_t slide) override;
    Contents contentsOfSlide(int32_t slide, const std::set<uint32_t>& deletedShapes) override;
    SlideRecord loadMaster(int32_t masterKey) override;
    std::vector<LayoutEntry> layouts() override;
    std::vector<SlideShape> newFooters(int32_t masterKey, SlideLayoutType layout) override;
    std::optional<TextParagraph> sampleOfLevel(int32_t masterKey, const Placeholder&, int32_t level) override;
    DocumentProperties properties() override { return ReadSummaryStreams(m_document.summary()); }
    bool isWhole() const override { return m_document.isWhole(); }
    const ColorScheme& schemeOf(int32_t masterKey) const { return m_keys.at(masterKey).scheme; }

private:
    struct Master {
        SlideEntry container;
        const Master* main = nullptr;  // the main master of a title master
        std::shared_ptr<const MasterTextStyles> styles;
        ColorScheme scheme;
    };
    // The shapes of a master have the colours of the slide on which they are shown, so a key identifies both.
    struct ColoredMaster {
        const Master* master;
        ColorScheme scheme;

        friend bool operator==(const ColoredMaster&, const ColoredMaster&) = default;
    };

    // Null for a master that does not exist or cannot be read.
    const Master* findMaster(uint32_t slideId, bool mayBeTitleMaster = true);
    int32_t keyOf(const Master& master, const ColorScheme& scheme);
    std::optional<SlideShape> readNotesOf(const SlideEntry& slide, const SlideContext& context) const;

    PptSourceFile m_document;
    MasterTextStyles m_plainStyles;  // of a slide without a master
    std::map<uint32_t, std::unique_ptr<Master>> m_masters;
    std::vector<ColoredMaster> m_keys;
};

}  // namespace kx::ppt
