// An open presentation package: the data of its presentation part (ECMA-376 19.2.1), and the parts shared by
// its slides. Masters and layouts are read on first use, and then cached; slides are not cached.
#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/common/platform.h"
#include "engine/image/bitmap/stored_bytes.h"
#include "engine/ooxml/drawing/table_style.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/pptx_reader/slide_part.h"

namespace kx::pptx {

// A master or slide in the presentation's lists.
struct SlidePartEntry {
    uint32_t id = 0;  // if missing in the file, 2^31 plus its index in the list
    std::string relationshipId;
};

// A master, or a layout.
struct SlideTemplate {
    int32_t key = 0;
    std::string partName;
    SlidePartHandler part;                  // empty when it cannot be read
    const SlideTemplate* master = nullptr;  // of a layout
    dml::DmlTheme theme;                    // of a master, with its colour map
};

// The theme for what lies on this master or layout. An empty theme if `base` is null.
const dml::DmlTheme& ThemeOf(const SlideTemplate* base);

class SlideStore : private ElementHandler {
public:
    enum class List : uint8_t { masters, slides };

    // Throws DamagedData when the package has no presentation.
    explicit SlideStore(std::unique_ptr<OpcPackage> package);

    OpcPackage& package() { return *m_package; }
    // A picture of it, which keeps it open. Throws DamagedData when it cannot be read.
    StoredBytes picture(const std::string& part) const;
    VxPoint slideSize() const { return m_slideSize; }  // twips
    int32_t firstSlideNumber() const { return m_firstSlideNumber; }
    const DateTime& openTime() const { return m_openTime; }
    bool isModifyProtected() const { return m_isModifyProtected; }
    const dml::DmlTextListStyle& defaultTextStyle() const { return m_defaultTextStyle; }
    // Read on first use.
    dml::TableStyleList& readTableStyles();

    std::span<const SlidePartEntry> getList(List kind) const {
        return kind == List::masters ? m_masters : m_slides;
    }
    // Empty when it is missing.
    std::string partOf(const SlidePartEntry& slide) {
        return m_package->findPart({{"slide", slide.relationshipId}});
    }

    // Keys count from 0: each master in the order of its list, followed by its layouts. Layouts that are not
    // listed by a master get a key when a slide uses them.
    int32_t templateCount() const { return static_cast<int32_t>(m_templates.size()); }
    // Throws DamagedData for an unknown key.
    const SlideTemplate& templateAt(int32_t key);
    // For a slide without a layout, the first master; null if there is none.
    const SlideTemplate* templateOfSlide(const std::string& slidePart);
    // The one master of all notes pages; null if there is none.
    const SlideTemplate* masterOfNotes(const std::string& notesPart);
    // For a slide or layout with a theme override, whose base may be null.
    void readOwnTheme(const std::string& partName, const SlideTemplate* base, SlidePartHandler& part);

private:
    struct Slot {
        std::string partName;
        bool isMaster = false;
        std::unique_ptr<SlideTemplate> content = {};
    };

    void startElement(ElementEvent& event) override;
    int32_t keyOf(const std::string& partName, bool isMaster);
    std::unique_ptr<SlideTemplate> readTemplate(int32_t key);
    void readMaster(SlideTemplate& master);

    std::shared_ptr<OpcPackage> m_package;
    VxPoint m_slideSize{14400, 10800};
    int32_t m_firstSlideNumber = 1;
    DateTime m_openTime = LocalDateTime();
    bool m_isPresentation = false;
    bool m_isModifyProtected = false;
    dml::DmlTextListStyle m_defaultTextStyle;
    std::optional<dml::TableStyleList> m_tableStyles;
    std::vector<SlidePartEntry> m_masters;
    std::vector<SlidePartEntry> m_slides;
    std::deque<Slot> m_templates;
    std::unique_ptr<SlideTemplate> m_notesMaster;
    std::unordered_map<std::string, int32_t> m_keys;  // by the PartKey
};

}  // namespace kx::pptx
