/*
 * Parses a slide part once and sorts its relationship ids by whether the chosen shapes or the rest
 * of the part use them. The result is the first set less the second.
 */
#include "engine/ooxml/pptx_reader/shape_links.h"

#include "engine/common/xml/element_handler.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/package/package.h"

namespace kx::pptx {

namespace {

class LinkCollector final : public ElementHandler {
public:
    explicit LinkCollector(const std::set<uint32_t>& shapes) : m_shapes(shapes) {}

    // A shape begins with its id.
    void startElement(ElementEvent& event) override {
        if (event.name == "p:spTree") event.wantEnd = true;
        if (event.name == "p:cNvPr") {
            const auto id = ParseBounded(event.attributes.find("id").value_or(""));
            // Each id decides for all that follows up to the next one, so a group's id does not
            // cover its members.
            m_isWanted = id && m_shapes.contains(static_cast<uint32_t>(*id));
        }
        for (const XmlAttribute attribute : event.attributes) {
            if (attribute.name.starts_with("r:"))
                (m_isWanted ? wanted : others).insert(std::string(attribute.value));
        }
    }
    void endElement(ElementEvent& event) override {
        // What follows the tree belongs to no shape, so its links count as others.
        if (event.name == "p:spTree") m_isWanted = false;
    }

    std::set<std::string> wanted, others;

private:
    const std::set<uint32_t>& m_shapes;
    bool m_isWanted = false;
};

}  // namespace

std::set<std::string> findLinksOnlyOf(const OpcPackage& package, const std::string& part,
                                      const std::set<uint32_t>& shapes) {
    LinkCollector links(shapes);
    package.parseItem(part, {&links});
    // With wanted {rId2, rId3} and others {rId3}, only rId2 is left.
    for (const std::string& other : links.others) links.wanted.erase(other);
    return std::move(links.wanted);
}

}  // namespace kx::pptx
