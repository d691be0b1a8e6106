// Reads XML from a stream and hands its elements to handlers (element_handler.h).
#pragma once

#include <exception>
#include <memory>
#include <string>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/common/xml/element_handler.h"

struct XML_ParserStruct;

namespace kx {

// Parses a whole stream. False when the XML is damaged; what came before the damage has reached the handlers.
bool SaxParseStream(CStream& input, ElementBinding root, const std::string& partName = {});

// A parse that handlers can interrupt, so that a large part is read in several steps.
class SaxReaderContext {
public:
    enum class State { suspended, ended, failed };

    SaxReaderContext(std::shared_ptr<CStream> input, ElementBinding root, std::string partName = {});
    ~SaxReaderContext();
    SaxReaderContext(const SaxReaderContext&) = delete;
    SaxReaderContext& operator=(const SaxReaderContext&) = delete;

    // Starts the parse or goes on with it, until it ends or a handler suspends it.
    State run();
    // For handlers: run() returns after the current event.
    void suspend();
    State state() const { return m_state; }
    // For handlers: where the current tag is among the bytes of the stream. An empty element has its start
    // and its end in one tag.
    size_t tagStart() const;
    size_t tagEnd() const;

private:
    struct Callbacks;
    // What the start of an open element decided, for its children and its end.
    struct Entry : ElementBinding {
        bool skip = false;
        bool wantEnd = false;
    };

    void startElement(const char* name, const char** attributes);
    void endElement(const char* name);
    void addText(const char* text, size_t length);
    bool feed();
    void stop(std::exception_ptr reason = nullptr);

    std::shared_ptr<CStream> m_input;
    std::string m_partName;
    XML_ParserStruct* m_parser;
    // The parse's own binding is in the first until the root element has ended.
    std::vector<Entry> m_open;
    size_t m_depth = 0;
    std::string m_text;
    size_t m_tokenLength = 0;  // fed since the last event
    State m_state = State::suspended;
    std::exception_ptr m_thrown;  // by a handler
};

}  // namespace kx
