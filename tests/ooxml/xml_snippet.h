// Pieces of XML through the real parser.
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "engine/common/xml/xml_reader.h"
#include "tests/support/independent.h"

namespace kx {

// The handler gets the elements of the snippet as the children of its own element.
inline void ReadChildren(ElementHandler& handler, const std::string& xml) {
    struct Root : ElementHandler {
        ElementHandler* inner = nullptr;
        void startElement(ElementEvent& event) override { event.target = inner; }
    } root;
    root.inner = &handler;
    const std::string document = "<root>" + xml + "</root>";
    CMemStream input(BytesOf(document));
    ASSERT_TRUE(SaxParseStream(input, {&root}, "part.xml")) << xml;
}

template <typename Handler>
Handler Read(const std::string& xml) {
    Handler handler;
    ReadChildren(handler, xml);
    return handler;
}

}  // namespace kx
