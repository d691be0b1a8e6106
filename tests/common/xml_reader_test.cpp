/*
 * Feeds XML to the reader and compares what its handlers are told with an expected log. Recorder
 * writes one entry for each start and end it receives, and Parse runs a whole text through it in
 * one go. The suspension test drives a SaxReaderContext itself instead, and takes its expected log
 * from Python's expat. The number in each entry begins at 5 and shows how a value set at a start
 * reaches the children and the element's own end.
 */
#include "engine/common/xml/xml_reader.h"

#include <gtest/gtest.h>

#include "engine/common/errors.h"
#include "engine/common/stream/file.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Writes down what it is told. Names say what it does: "skip" and "want" elements set those, "other" hands
// its children to another handler, "throw" throws, and every element is suspended when asked.
class Recorder : public ElementHandler {
public:
    // The log is held by reference and the other handler as a plain pointer, so both must outlive
    // the recorder. Several recorders may share one log; the label then tells whose entry it is.
    explicit Recorder(std::string& log, std::string label = {}, ElementHandler* other = nullptr)
        : m_log(log), m_label(std::move(label)), m_other(other) {}
    bool suspends = false;

    // The entry is written before anything is changed, so it shows the number as it arrived, and
    // an element that throws is still in the log.
    void startElement(ElementEvent& event) override {
        m_log += m_label + "<" + std::string(event.name);
        for (XmlAttribute attribute : event.attributes) {
            m_log += " " + std::string(attribute.name) + "=" + std::string(attribute.value);
        }
        m_log += ":" + std::to_string(event.data1) + "> ";
        if (event.name == "skip") event.skip = true;
        if (event.name == "want") event.wantEnd = true;
        if (event.name == "other") event.target = m_other;
        if (event.name == "throw") throw EngineError(99);
        // A start that logs 5 is followed by an end that logs 6, and its children start with 6.
        // Siblings do not add up: in "<a>x<b/>y<want/></a>" both b and want get 6.
        ++event.data1;
        if (suspends) event.reader.suspend();
    }
    void endElement(ElementEvent& event) override {
        m_log += m_label + "</" + std::string(event.name) + ":" + std::to_string(event.data1) + " " +
                 std::string(event.text) + "> ";
    }

private:
    std::string& m_log;
    std::string m_label;
    ElementHandler* m_other;
};

// The 5 is the number that the root element receives. The result is false for damaged or empty
// input, while an exception from a handler comes through to the caller.
bool Parse(std::string_view xml, ElementHandler& handler) {
    CMemStream stream(BytesOf(xml));
    return SaxParseStream(stream, {&handler, 5});
}

TEST(XmlReader, HandsElementsToTheirHandlers) {
    using namespace std::literals;
    // Inputs with a zero byte need the sv suffix, as a plain literal would end at the first zero.
    // The expected logs can stay plain, since such a byte arrives as a space.
    const std::pair<std::string_view, const char*> cases[] = {
        {"<a x='1' w:y='&lt;2'>t</a>", "<a x=1 w:y=<2:5> </a:6 t> "},
        // No end without text, unless it is wanted; only the last text counts.
        {"<a>x<b/>y<want/></a>", "<a:5> <b:6> <want:6> </want:7 > "},
        {"<a>x<b/>y</a>", "<a:5> <b:6> </a:6 y> "},
        {"<a><skip>t<b>u</b></skip><c>v</c></a>", "<a:5> <skip:6> <c:6> </c:7 v> "},
        // Who gets the children gets neither the start nor the end of the element itself.
        {"<a><other><b>u</b>t</other><c/></a>", "<a:5> <other:6> 2<b:7> 2</b:8 u> </other:7 t> <c:6> "},
        // Control characters are not allowed, but occur. Their bytes are also in letters of UTF-16.
        {"<a>x\x1E\0y</a>"sv, "<a:5> </a:6 x  y> "},
        {"<a n='&#x1F;'>x&#31;y&#xB;z&amp;&#65;&#xAC00;</a>", "<a n= :5> </a:6 x y z&A\uAC00> "},
        // So do letters of another encoding than the declared one, and damaged ones.
        {"<a>caf\xE9 \xED\x95\x9C\xED\x95?\xEA\xB0\x80\xF0\x9F</a>", "<a:5> </a:6 caf? 한?\?\?가?\?> "},
        {"<?xml version='1.0' encoding='ISO-8859-1'?><a>caf\xE9</a>", "<a:5> </a:6 café> "},
        // And emoji in two halves, or without one.
        {"<a>&#xD83D;&#xDE00;&#55357;&#56832;&#xD83D;x&#xDE00;</a>", "<a:5> </a:6 😀😀\uFFFDx\uFFFD> "},
        {"\xFF\xFE<\0a\0>\0\x01\x0E<\0/\0a\0>\0"sv, "<a:5> </a:6 \u0E01> "},
    };
    for (auto [xml, expected] : cases) {
        std::string log;
        // The second recorder comes first because the other one takes its address. With both
        // writing to one log, the order of their entries is checked too, and a 2 marks those of
        // the second.
        Recorder second(log, "2"), first(log, "", &second);
        EXPECT_TRUE(Parse(xml, first)) << xml;
        EXPECT_EQ(log, expected) << xml;
    }
}

// Each round adds 16 characters of references after a gap of 0 to 22 letters, about 135,000 bytes
// in all. The halves thus fall at ever different offsets, and some pairs are likely to be split
// wherever the input is cut into buffers.
TEST(XmlReader, JoinsTheHalvesOfEmojiWhereverTheyAre) {
    std::string xml = "<a>", expected = "<a:5> </a:6 ";
    for (int i = 0; i < 5000; ++i) {
        const std::string gap(i % 23, 'x');
        xml += gap + "&#xD83D;&#xDE00;";
        expected += gap + "😀";
    }
    std::string log;
    Recorder recorder(log, "");
    EXPECT_TRUE(Parse(xml + "</a>", recorder));
    // A failed EXPECT_EQ would print both long strings, so only their equality is tested.
    EXPECT_TRUE(log == expected + "> ");
}

TEST(XmlReader, LongTextsOfUtf16KeepTheirLetters) {
    using namespace std::literals;
    std::string letters, expected;
    // The letter is the bytes 01 0E in UTF-16, both of which would be control characters if taken
    // singly. It takes two bytes in the input and three in the UTF-8 of the log, so the text grows
    // from 100,000 to 150,000 bytes.
    for (int i = 0; i < 50000; ++i) letters += "\x01\x0E", expected += "\u0E01";
    std::string log;
    Recorder recorder(log, "");
    EXPECT_TRUE(Parse("\xFF\xFE<\0a\0>\0"s + letters + "<\0/\0a\0>\0"s, recorder));
    EXPECT_TRUE(log == "<a:5> </a:6 " + expected + "> ");
}

TEST(XmlReader, AgreesWithPythonAndGoesOnWhereItWasSuspended) {
    TestFolder folder;
    // The script writes the document and prints the log that a Recorder should make of it. It
    // clears its pending text at every tag, so only the text after the last child is reported at
    // an end, and no end is logged when that is empty. The fixed seed keeps the document the same
    // for each run of one Python version.
    std::string expected = RunPython(R"(
import random, xml.parsers.expat
random.seed(7)
def text():
    return ''.join(random.choice(['word ', '&amp;', '&#xAC00;', '<![CDATA[<&]]>', '\n', '한글', 'x' * 9000])
                   for _ in range(random.randrange(5)))
def element(depth):
    content = text()
    for _ in range(random.randrange(4) if depth < 9 else 0): content += element(depth + 1) + text()
    return '<e%d n="%s">%s</e%d>' % (depth, random.choice(['1', 'a&quot;b', '']), content, depth)
document = '<?xml version="1.0" encoding="UTF-8"?>\r\n<root>' + ''.join(element(1) for _ in range(30)) + '</root>'
open(sys.argv[1] + '/a.xml', 'w', newline='').write(document)
depth, pending, log = 5, '', []
def start(name, attributes):
    global depth, pending
    log.append('<' + name + ''.join(' %s=%s' % pair for pair in attributes.items()) + ':%d> ' % depth)
    depth += 1; pending = ''
def end(name):
    global depth, pending
    if pending: log.append('</%s:%d %s> ' % (name, depth, pending))
    depth -= 1; pending = ''
def characters(text):
    global pending
    pending += text
parser = xml.parsers.expat.ParserCreate()
parser.StartElementHandler, parser.EndElementHandler, parser.CharacterDataHandler = start, end, characters
parser.Parse(document.encode(), True)
sys.stdout.buffer.write(''.join(log).encode())
)",
                                     folder.path());
    for (bool suspends : {false, true}) {
        std::string log;
        Recorder recorder(log);
        recorder.suspends = suspends;
        SaxReaderContext reader(std::make_unique<CFile>(folder / "a.xml", FileMode::read), {&recorder, 5});
        // Counts the calls of run() that came back suspended; the next call has to go on right
        // after the element where the last one stopped.
        size_t steps = 0;
        while (reader.run() == SaxReaderContext::State::suspended) ++steps;
        EXPECT_EQ(reader.state(), SaxReaderContext::State::ended);
        // One check for both rounds: more than 100 stops when each start suspends, and not more
        // than that when none does.
        EXPECT_EQ(steps > 100, suspends);
        EXPECT_TRUE(log == expected) << log.size() << " against " << expected.size();
    }
}

TEST(XmlReader, EndsAtDamageAndPassesOnWhatHandlersThrow) {
    std::string log;
    Recorder recorder(log);
    EXPECT_FALSE(Parse("<a><b>text</b><c></a>", recorder));
    // What was read before the damage has been handed on and stays. The wrong end tag gives
    // neither c nor a an end.
    EXPECT_EQ(log, "<a:5> <b:6> </b:7 text> <c:6> ");
    EXPECT_FALSE(Parse("", recorder));
    EXPECT_THROW(Parse("<a><throw/><b/></a>", recorder), EngineError);

    // None of these elements is closed, so the result must be false, but the reader has to come
    // back from 100,000 levels without running out of stack.
    std::string deep;
    for (int i = 0; i < 100000; ++i) deep += "<a>";
    EXPECT_FALSE(Parse(deep, recorder));

    // An attribute that fills many buffers takes no longer than its length asks for.
    log.clear();
    EXPECT_TRUE(Parse("<a b='" + std::string(20000000, 'x') + "'/>", recorder));
    // The value plus nine characters: five for "<a b=" and four for ":5> ". An element without
    // text adds no end.
    EXPECT_EQ(log.size(), 20000009u);
}

}  // namespace
}  // namespace kx
