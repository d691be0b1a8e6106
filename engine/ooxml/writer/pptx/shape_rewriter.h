// Merges the user's changes of shapes into the "p:spTree" of a slide. Unchanged shapes, and elements without
// a frame, are copied.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/ooxml/writer/pptx/slide_shapes.h"
#include "engine/ooxml/writer/pptx/text_rewriter.h"
#include "engine/ooxml/writer/pptx/timing.h"
#include "engine/ppt/save/slide_frames.h"

namespace kx::pptx {

class ShapeRewriter {
public:
    // The tree also has the form controls of the slide, behind its shapes. `asRead` are the frames that were
    // created from the tree. All arguments must outlive this object.
    ShapeRewriter(PartRelations& relations, XmlSource tree, const std::vector<CFrame*>& asRead);

    // `frames` are the present frames of the slide.
    std::string rewrite(const std::vector<CFrame*>& frames);

    // What the slide's texts were like when it was read.
    ppt::TextsAsRead texts;
    // What the model would make of this shape of the slide: an element like those that are written. Empty if
    // it cannot be read.
    std::function<std::string(const std::string& shape)> readAgain;

    // ---- Resulting changes for the rest of the slide
    TimingRewriter timing;
    struct ResizedDiagram {
        std::string dataId;  // of the relationship
        double scaleX, scaleY;
    };
    std::vector<ResizedDiagram> resizedDiagrams;

private:
    struct SourceShape {
        XmlSource element;
        XmlSource shape;              // the same, or the one in an "mc:AlternateContent" that is shown
        XmlSource pictured = {};      // of a shape with formulas: its fallback, which has pictures of them
        std::string namespaces = {};  // the declarations that it needs when it is moved out of its group
        CFrame* asRead = nullptr;
        const SourceShape* group = nullptr;
        std::vector<SourceShape> members = {};
    };
    // How the transform of a shape is written.
    enum class Placing : uint8_t {
        merged,    // it is in slide coordinates, like the frame
        kept,      // it is in the coordinates of a group whose members have not moved
        replaced,  // it was in the coordinates of a group that was deleted or changed
    };

    void index(SourceShape& group, const std::vector<CFrame*>& asRead, int depth);
    void findFrames(const std::vector<CFrame*>& frames);
    const SourceShape* sourceOf(const CFrame& frame) const;
    const std::string& describe(CFrame& frame, const SourceShape& source);
    Change changeOf(CFrame& frame, const SourceShape& source);
    // Whether what has changed of a shape can go into its element, or that of a branch for newer programs.
    bool takesChange(XmlSource element, CFrame& frame, const SourceShape& source);
    // Whether a group has the members of its source, and each its element.
    bool keepsMembers(const CFrame& group, const SourceShape& source);

    std::string writeMembers(const SourceShape* source, const std::vector<CFrame*>& frames, Placing placing);
    std::string writeFrame(CFrame& frame, const SourceShape* group, Placing placing);
    std::string writeAnew(CFrame& frame, const SourceShape* source);
    std::string rewriteGroup(CFrame& frame, const SourceShape& source, Placing placing);
    static std::string placeOnSlide(const SourceShape& source);
    std::optional<std::string> rewriteDiagram(CFrame& frame, const SourceShape& source, Placing placing);
    std::optional<std::string> rewriteBranches(CFrame& frame, const SourceShape& source, Placing placing);
    std::string writeFormulaBranches(const std::string& shape, CFrame& frame, const SourceShape& source);
    RewrittenText rewriteText(XmlSource shape, const Change& text, const ppt::TextAsRead& asRead) const;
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
