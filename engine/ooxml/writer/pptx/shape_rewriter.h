// Carries what the user has changed in the shapes of a slide into its "p:spTree". A shape that is as it was
// stays byte for byte, and so does all that never became a frame.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/ooxml/writer/pptx/slide_shapes.h"
#include "engine/ooxml/writer/pptx/timing.h"

namespace kx::pptx {

class ShapeRewriter {
public:
    // `asRead` are the frames that the tree gives. It outlives this, as they do.
    ShapeRewriter(PartRelations& relations, XmlSource tree, const std::vector<CFrame*>& asRead);

    // With the frames that the slide has now.
    std::string rewrite(const std::vector<CFrame*>& frames);

    // ---- What follows from that for the rest of the slide
    TimingRewriter timing;
    struct ResizedDiagram {
        std::string dataId;  // of the relationship
        double scaleX, scaleY;
    };
    std::vector<ResizedDiagram> resizedDiagrams;

private:
    struct SourceShape {
        XmlSource element;
        XmlSource shape;              // the same, or the fallback in an "mc:AlternateContent"
        std::string namespaces = {};  // what it takes along when it leaves its group
        CFrame* asRead = nullptr;
        const SourceShape* group = nullptr;
        std::vector<SourceShape> members = {};
    };
    // What becomes of the transform of a shape.
    enum class Placing : uint8_t {
        merged,    // it counts on the slide, as the frame does
        kept,      // it counts in a group, in which nothing has moved
        replaced,  // it counted in a group that is gone, or has changed its space
    };

    void index(SourceShape& group, const std::vector<CFrame*>& asRead, int depth);
    void findFrames(const std::vector<CFrame*>& frames);
    const SourceShape* sourceOf(const CFrame& frame) const;
    const std::string& describe(CFrame& frame, const SourceShape& source);
    Change changeOf(CFrame& frame, const SourceShape& source);
    bool hasSameMembers(const CFrame& group, const SourceShape& source) const;

    std::string writeMembers(const SourceShape* source, const std::vector<CFrame*>& frames, Placing placing);
    std::string writeFrame(CFrame& frame, const SourceShape* group, Placing placing);
    std::string writeAnew(CFrame& frame, const SourceShape* source);
    std::string rewriteGroup(CFrame& frame, const SourceShape& source, Placing placing);
    std::optional<std::string> rewriteDiagram(CFrame& frame, const SourceShape& source, Placing placing);
    std::optional<std::string> rewriteBranches(CFrame& frame, const SourceShape& source, Placing placing);
    std::optional<std::string> rewriteShape(XmlSource element, CFrame& frame, const SourceShape& source,
                                            Placing placing);

    PartRelations& m_relations;
    SlideShapeWriter m_writer;
    SourceShape m_tree;
    std::multimap<uint32_t, const SourceShape*> m_unclaimed;  // by id
    std::map<const CFrame*, const SourceShape*> m_sources;
    std::map<const CFrame*, std::string> m_descriptions;
};

}  // namespace kx::pptx
