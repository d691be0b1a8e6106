#include "engine/ooxml/math/math_text.h"

#include <algorithm>

#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/letter_case.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/math/math_letters.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/xwp/model/char_attr.h"

namespace kx {

namespace {

using Runs = std::vector<MathRun>;

constexpr std::string_view kObjects[] = {"r",    "f",    "rad",      "sSup",   "sSub",   "sSubSup",
                                         "sPre", "nary", "d",        "limLow", "limUpp", "acc",
                                         "m",    "mr",   "groupChr", "eqArr"};
constexpr std::string_view kParts[] = {"num", "den", "deg", "e", "sub", "sup", "lim"};

template <size_t count>
bool IsAmong(const std::string_view (&names)[count], std::string_view name) {
    return std::ranges::find(names, name) != std::end(names);
}

bool IsLetter(char16_t code) { return ToCapitalLetter(code) != code || ToSmallLetter(code) != code; }

void Add(Runs& runs, const Runs& more) { runs.insert(runs.end(), more.begin(), more.end()); }
void Add(Runs& runs, std::u16string_view text) {
    if (!text.empty()) runs.push_back({std::u16string(text)});
}

// In parentheses, unless it is one number or name.
Runs Grouped(const Runs& runs) {
    const bool isWord = std::ranges::all_of(runs, [](const MathRun& run) {
        return std::ranges::all_of(run.text, [](char16_t code) {
            return IsLetter(code) || (code >= u'0' && code <= u'9') || code == u'.' || code == u',';
        });
    });
    const bool isGroup = !runs.empty() && runs.front().text.starts_with(u'(') &&
                         runs.back().text.ends_with(u')') && runs.front().effects == 0 &&
                         runs.back().effects == 0;
    if (isWord || isGroup) return runs;
    Runs grouped;
    Add(grouped, u"(");
    Add(grouped, runs);
    Add(grouped, u")");
    return grouped;
}

// Text can only be raised or lowered once.
void AddScript(Runs& runs, const Runs& script, CharEffect effect) {
    const bool isPlain = std::ranges::none_of(
        script, [](const MathRun& run) { return run.effects & (kSuperscript | kSubscript); });
    if (!isPlain) Add(runs, effect == kSuperscript ? u"^" : u"_");
    for (MathRun run : isPlain ? script : Grouped(script)) {
        if (isPlain) run.effects |= effect;
        runs.push_back(std::move(run));
    }
}

}  // namespace

MathText::MathText(std::function<void(ElementEvent&)> takeLook)
    : m_nodes(1), m_takeLook(std::move(takeLook)) {}

void MathText::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "rPr" && !event.name.starts_with("m:")) {
        event.skip = !m_takeLook;
        if (m_takeLook) m_takeLook(event);
        m_nodes.back().look = ++m_looks;
    } else if (IsAmong(kObjects, name) || IsAmong(kParts, name)) {
        m_nodes.push_back({std::string(name)});
        event.wantEnd = true;
    } else if (name == "ctrlPr" || name == "del" || name == "moveFrom") {
        event.skip = true;
    } else if (!FollowFallback(event)) {
        readProperty(name, event);
    }
}

void MathText::readProperty(std::string_view name, const ElementEvent& event) {
    Node& node = m_nodes.back();
    const AttributeReader attributes(event);
    const std::u16string value = attributes.wideText("m:val");
    if (name == "chr") node.sign = value;
    if (name == "begChr") node.opening = value;
    if (name == "endChr") node.closing = value;
    if (name == "sepChr") node.separator = value;
    if (name == "nor" || (name == "sty" && (value == u"p" || value == u"b"))) node.isUpright = true;
}

void MathText::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "t") return appendText(Utf8ToUtf16(event.text));
    if (m_nodes.size() < 2 || m_nodes.back().name != name) return;
    const Node done = std::move(m_nodes.back());
    m_nodes.pop_back();
    if (IsAmong(kParts, name) || name == "mr")
        m_nodes.back().parts.emplace_back(name, name == "mr" ? compose(done) : done.content);
    else
        Add(m_nodes.back().content, compose(done));
}

// Variables are italic, numbers and signs upright.
void MathText::appendText(std::u16string_view text) {
    Node& node = m_nodes.back();
    for (const char16_t code : WithUsualLetters(text)) {
        const uint16_t effects = IsLetter(code) && !node.isUpright ? kItalic : 0;
        if (node.content.empty() || node.content.back().effects != effects)
            node.content.push_back({{}, effects, node.look});
        node.content.back().text += code;
    }
}

MathText::Runs MathText::partOf(const Node& node, std::string_view name) {
    const auto found = std::ranges::find(node.parts, name, &std::pair<std::string, Runs>::first);
    return found == node.parts.end() ? Runs() : found->second;
}

MathText::Runs MathText::compose(const Node& node) {
    const std::string_view name = node.name;
    const auto part = [&](std::string_view of) { return partOf(node, of); };
    const auto join = [&](std::u16string_view separator) {
        Runs all;
        for (size_t i = 0; i < node.parts.size(); ++i) {
            if (i > 0) Add(all, separator);
            Add(all, node.parts[i].second);
        }
        return all;
    };
    Runs runs;
    if (name == "f") {
        Add(runs, Grouped(part("num")));
        Add(runs, u"/");
        Add(runs, Grouped(part("den")));
    } else if (name == "rad") {
        AddScript(runs, part("deg"), kSuperscript);
        Add(runs, u"√");
        Add(runs, Grouped(part("e")));
    } else if (name == "d") {
        Add(runs, node.opening.value_or(u"("));
        Add(runs, join(node.separator.value_or(u"|")));
        Add(runs, node.closing.value_or(u")"));
    } else if (name == "m" || name == "eqArr") {
        runs = join(u"; ");
    } else if (name == "mr") {
        runs = join(u" ");
    } else if (name == "acc" || name == "groupChr") {
        runs = part("e");
        if (name == "acc") Add(runs, node.sign.value_or(u"\u0302"));
    } else if (!node.parts.empty()) {  // scripts, limits and large operators
        const bool isOperator = name == "nary";
        if (isOperator) Add(runs, node.sign.value_or(u"∫"));
        if (!isOperator && name != "sPre") runs = part("e");
        AddScript(runs, part(name == "limLow" ? "lim" : "sub"), kSubscript);
        AddScript(runs, part(name == "limUpp" ? "lim" : "sup"), kSuperscript);
        if (isOperator || name == "sPre") Add(runs, part("e"));
    }
    Add(runs, node.content);
    return runs;
}

std::u16string ReadMathText(std::string_view xml) {
    CMemStream stream(AsBytes(xml));
    MathText formula(nullptr);
    SaxParseStream(stream, {&formula});
    std::u16string text;
    for (const MathRun& run : formula.runs()) text += run.text;
    return text;
}

}  // namespace kx
