// Writes a complete package from the pages of a presentation that is new, or from a binary file.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/ooxml/writer/pptx/default_placeholders.h"
#include "engine/ooxml/writer/pptx/slide_package.h"
#include "engine/xwp/model/slide_info.h"

namespace kx {
class CPage;
}

namespace kx::pptx {

class PptxWriter {
public:
    PptxWriter(CWpDocument& document, OpcWriter& output) : m_package(document, output) {}

    // The title and the kind of file are taken from the path.
    void write(const std::string& path);

private:
    struct PptxLayoutEntry {
        LayoutKind kind = LayoutKind::custom;
        SlideLayoutType code = SlideLayoutType::custom;  // of a custom one
        const CPage* page = nullptr;  // the page with its shapes and background; null for a standard layout
        bool isBare = false;          // its slides do not show the shapes of layout and master
        std::vector<std::string> slides = {};
    };
    struct PptxMasterEntry {
        const CPage* page = nullptr;
        std::vector<PptxLayoutEntry> layouts;  // the standard ones first
    };

    void writeSlides();
    void recordLayout(const CPage& slide, const std::string& part);
    // Returns its entry in the list of masters.
    std::string writeMaster(const PptxMasterEntry& master);
    std::string writeLayout(const PptxLayoutEntry& layout, const std::string& master, int& customCount);
    void writeProperties(const std::string& path);

    SlidePackage m_package;
    std::map<int32_t, PptxMasterEntry> m_masters;  // by the number of their page
    std::vector<std::string> m_slides;
    std::vector<std::string> m_themes;
    uint32_t m_nextMasterId = 0x80000000;  // shared with the layouts
    int32_t m_notesCount = 0;
    int32_t m_hiddenCount = 0;
};

}  // namespace kx::pptx
