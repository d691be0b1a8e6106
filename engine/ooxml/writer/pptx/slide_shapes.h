// The frames of a slide as the shapes of PresentationML (ECMA-376 19.3). Every format is spelled out, so that
// they look the same on any master.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/ooxml/writer/drawingml/shape_tree.h"

namespace kx {
class CFrame;
class CPage;
class CWpDocument;
class OpcWriter;
}  // namespace kx

namespace kx::pptx {

// A package that is being written.
struct SlidePackage {
    CWpDocument& document;
    OpcWriter& writer;
    std::string freshPrefix;  // of file names that the source has none of
};

// From back to front.
std::vector<CFrame*> FramesToWrite(CWpDocument& document, const CPage& page);

class SlideShapeWriter {
public:
    // Without a part's name nothing is added to the package: such shapes are only for comparing.
    SlideShapeWriter(SlidePackage& package, std::string part) : m_package(package), m_part(std::move(part)) {}

    // New shapes get ids above this one. A frame keeps its own, unless that is taken.
    uint32_t lastId = 1;
    std::set<uint32_t> takenIds = {0, 1};
    std::map<int32_t, uint32_t> idOfFrame;  // by CFrame::m_nOrderId

    void writeFrame(XmlElementNode& parent, CFrame& frame);
    // "p:bg"; nothing for a page without a background of its own.
    void writeBackground(XmlElementNode& parent, const CPage& page);
    // text.cpp
    drawingml::TextBody textOf(const CFrame& frame);

private:
    drawingml::NonVisualProperties identify(const CFrame& frame);
    std::string relateLink(std::u16string_view target);
    std::string relatePicture(CFrame& frame);
    drawingml::Fill fillOf(CFrame& frame);
    void writeShape(XmlElementNode& parent, CFrame& frame);
    void writePicture(XmlElementNode& parent, CFrame& frame);
    void writeTable(XmlElementNode& parent, CFrame& frame);

    SlidePackage& m_package;
    std::string m_part;
    drawingml::DrawingMLWriter m_writer{drawingml::Vocabulary::presentation};
};

}  // namespace kx::pptx
