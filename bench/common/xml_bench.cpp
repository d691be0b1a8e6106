/*
 * Times the engine's SAX reader against expat on one generated document of 50000 paragraphs, about
 * 6.7 MB. Both sides parse the same bytes in memory and do the same small work, counting elements
 * and adding up the length of the text. The engine hands over an element's text at its end,
 * whereas expat passes text to a callback of its own.
 */
#include <expat.h>

#include <cstring>

#include "bench/ratio.h"
#include "engine/common/xml/xml_reader.h"

namespace kx {
namespace {

class Counter : public ElementHandler {
public:
    size_t elements = 0, textLength = 0;
    void startElement(ElementEvent&) override { ++elements; }
    void endElement(ElementEvent& event) override { textLength += event.text.size(); }
};

// At most 1.3.
void XmlReaderAgainstExpat(benchmark::State& state) {
    std::string xml = "<w:document><w:body>";
    for (int i = 0; i < 50000; ++i) {
        xml +=
            "<w:p w:rsidR=\"00A77B3E\"><w:pPr><w:jc w:val=\"left\"/></w:pPr><w:r><w:t xml:space=\"preserve\">"
            "some words of a paragraph </w:t></w:r></w:p>";
    }
    xml += "</w:body></w:document>";
    std::span<const uint8_t> bytes(reinterpret_cast<const uint8_t*>(xml.data()), xml.size());
    CompareTimes(
        state,
        [&] {
            // A new counter, stream and parser for each run, so nothing carries over from the one
            // before.
            Counter counter;
            CMemStream stream(bytes);
            SaxParseStream(stream, {&counter});
            benchmark::DoNotOptimize(counter.elements);
        },
        [&] {
            Counter counter;
            XML_Parser parser = XML_ParserCreate(nullptr);
            XML_SetUserData(parser, &counter);
            XML_SetElementHandler(
                parser,
                [](void* data, const char*, const char**) { ++static_cast<Counter*>(data)->elements; },
                [](void*, const char*) {});
            // Expat may deliver one run of text in several pieces, so the lengths are added up.
            XML_SetCharacterDataHandler(parser, [](void* data, const char*, int length) {
                static_cast<Counter*>(data)->textLength += static_cast<size_t>(length);
            });
            // The final 1 says that this buffer is the whole document.
            XML_Parse(parser, xml.data(), static_cast<int>(xml.size()), 1);
            XML_ParserFree(parser);
            benchmark::DoNotOptimize(counter.elements);
        });
}
BENCHMARK(XmlReaderAgainstExpat)->UseManualTime();

}  // namespace
}  // namespace kx
