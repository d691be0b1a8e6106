/*
 * Builds the element tree of a page from its tokens. importHtml feeds each token to
 * HtmlElementBuilder::add, which joins text to the current run, stores what describes the whole
 * page in the root, and opens or closes elements on the stack m_open. Start tags first close what
 * they end implicitly and then open what they lack, such as the table around a loose cell. Open
 * tables are kept apart in m_tables and enter the tree when they close, so closeAllOpen must run
 * before CountChildren numbers the finished tree.
 */
#include "engine/html/parse/element_builder.h"

#include "engine/common/stream/local_path.h"
#include "engine/common/task/task.h"
#include "engine/html/parse/entities.h"
#include "engine/html/parse/tokenizer.h"
#include "engine/html/text/ascii.h"

namespace kx::html {

namespace {

using Kind = HtmlElement::Kind;
using Tags = std::initializer_list<Tag>;

bool IsOneOf(Tag tag, Tags tags) { return std::ranges::find(tags, tag) != tags.end(); }

// How a tag is represented in the tree.
enum class Role : uint8_t { nothing, container, leaf, marker };

// Tags that are not listed, unknown ones included, are containers.
Role RoleOf(Tag tag) {
    using enum Tag;
    if (IsOneOf(tag, {a, b, cite, del, dfn, em, i, ins, s, strike, strong, u, tbody, thead, tfoot, form}))
        return Role::marker;
    if (IsOneOf(tag, {br, col, colgroup, frame, hr, img, input, basefont, embed, vFill, vImagedata, vShadow,
                      vStroke, vTextpath, wWrap}))
        return Role::leaf;
    if (IsOneOf(tag, {area, base, bgsound, head, isindex, map, meta, nextid, param, script, spacer, tab,
                      title, wbr, vPath, vHandles, vFomulas}))
        return Role::nothing;
    return Role::container;
}

// Applied once at the start of add, so that all later comparisons need only one tag for a table
// and one for an image.
Tag Canonical(Tag tag) { return tag == Tag::htmlTable ? Tag::table : tag == Tag::image ? Tag::img : tag; }

// What cannot be in a paragraph and so ends one.
bool EndsParagraph(Tag tag) {
    using enum Tag;
    // TABLE is not among them, so a table stays in the paragraph in which it begins.
    return IsHeading(tag) ||
           IsOneOf(tag, {address, article, aside,    blockquote, center, dd,     details, dl,
                         div,     dt,      fieldset, figure,     footer, header, hr,      li,
                         main,    menu,    nav,      ol,         p,      pre,    section, ul});
}

// A DIV with a position is a text box, which we save in the paragraph that it is in.
bool IsTextBox(const HtmlToken& token) {
    // For "left:0; position:absolute" the names are "left" and "position". The value does not
    // matter.
    const std::vector<std::string_view> style = Split(token.attributes["style"], ";");
    return token.tag == Tag::div && std::ranges::any_of(style, [](std::string_view declaration) {
               return EqualsNoCase(Trimmed(TakeUpTo(declaration, ":")), "position");
           });
}

// What goes on behind the end of a paragraph, unless the page has ended it.
bool IsFont(Tag tag) { return IsOneOf(tag, {Tag::big, Tag::code, Tag::font, Tag::small, Tag::tt}); }

// Each paragraph gets a copy.
bool IsHuge(const Attributes& attributes) {
    constexpr size_t kLargest = 4096;
    size_t size = 0;
    for (const auto& [name, value] : attributes.pairs()) size += name.size() + value.size();
    return size > kLargest;
}

// endParagraphAt steps over these to find the P around them.
bool IsWithinParagraph(Tag tag) {
    return IsFont(tag) || IsOneOf(tag, {Tag::label, Tag::span, Tag::sub, Tag::sup});
}

bool IsTableStructure(const HtmlElement& element) { return element.is(Tag::table) || element.is(Tag::tr); }

bool BelongsInTable(Tag tag) {
    using enum Tag;
    return IsOneOf(tag, {caption, tr, td, th, col, colgroup, tbody, thead, tfoot});
}

std::unique_ptr<HtmlElement> NewElement(Kind kind, Tag tag, Attributes attributes) {
    return std::make_unique<HtmlElement>(
        HtmlElement{.kind = kind, .tag = tag, .attributes = std::move(attributes)});
}

// m_open starts with the root, which is never closed, so it is never empty and level 0 can mean
// "not found". Its pointers own nothing: an element belongs to its parent or, while it is an open
// table, to m_tables.
class HtmlElementBuilder {
public:
    explicit HtmlElementBuilder(HtmlDocumentElement& root) : m_root(root), m_open{&root} {}

    void add(HtmlToken token) {
        token.tag = Canonical(token.tag);
        // Has to come first, as the steps below move the attributes away. "#" alone leads to no
        // place, and "#a%20b" is stored as "a b".
        const std::string_view address = Trimmed(token.attributes["href"]);
        if (address.starts_with('#') && address != "#")
            m_root.linkedPlaces.insert(DecodePercents(address.substr(1)));
        if (token.kind == HtmlToken::Kind::text) return appendText(token.text);
        if (token.kind == HtmlToken::Kind::endTag) return endElement(token.tag);
        if (!readHeadElement(token)) startElement(token);
    }

    void closeAllOpen() { closeAbove(0); }

private:
    using Font = std::pair<Tag, Attributes>;

    HtmlElement& getOpenElement() { return *m_open.back(); }

    // ---- Finding the parent of new content

    // A table is attached to its parent when it ends, so content that does not belong in it comes before it.
    HtmlElement& parentFor(Tag tag) {
        // Ends at the root at the latest, since BODY is no table. Text directly in a TR therefore
        // goes to the element around the table, while text in a cell stays there.
        size_t level = m_open.size() - 1;
        while (!BelongsInTable(tag) && IsTableStructure(*m_open[level])) --level;
        return *m_open[level];
    }

    HtmlElement& append(Kind kind, Tag tag, Attributes attributes = {}) {
        return parentFor(tag).attachChild(NewElement(kind, tag, std::move(attributes)));
    }

    // In "<thead><tr><tr></thead><tr>" the first row follows the start marker and takes it, the
    // second copies it from the first, and the third follows an end marker and has none.
    static const HtmlElement* rowGroupBehind(const HtmlElement& sibling) {
        return sibling.is(Tag::tr)                 ? sibling.rowGroup
               : sibling.kind == Kind::startMarker ? &sibling
                                                   : nullptr;
    }

    void pushOpenElement(Tag tag, Attributes attributes = {}) {
        if (tag != Tag::table) {
            HtmlElement& element = append(Kind::element, tag, std::move(attributes));
            const auto& siblings = element.parent->children;
            if (tag == Tag::tr && siblings.size() > 1)
                element.rowGroup = rowGroupBehind(*siblings[siblings.size() - 2]);
            return m_open.push_back(&element);
        }
        // The table has no parent yet. m_open keeps its address, which stays the same when the
        // vector grows.
        m_tables.push_back({NewElement(Kind::element, tag, std::move(attributes))});
        m_open.push_back(m_tables.back().element.get());
    }

    // Leaves the element at this level open as the innermost one; level - 1 closes that one as
    // well.
    void closeAbove(size_t level) {
        while (m_open.size() > level + 1) {
            const bool isTable = getOpenElement().is(Tag::table);
            // Keeps m_fontsGoingOn in step with the stack, so that it names open elements only.
            if (!m_fontsGoingOn.empty() && m_fontsGoingOn.back() == m_open.back()) m_fontsGoingOn.pop_back();
            m_open.pop_back();
            if (!isTable) continue;
            // The table is off the stack by now, so parentFor finds the element around it. The
            // innermost open table is the last of m_tables.
            parentFor(Tag::table).attachChild(std::move(m_tables.back().element));
            m_tables.pop_back();
        }
    }

    // The level of the innermost open element with one of these tags; 0 when there is none inside the
    // innermost fence.
    size_t findOpen(Tags wanted, Tags fences = {}) const {
        for (size_t level = m_open.size() - 1; level > 0; --level) {
            // Wanted tags are tested before fences, so a tag that is in both is found. endElement
            // relies on this for TABLE.
            if (IsOneOf(m_open[level]->tag, wanted)) return level;
            if (IsOneOf(m_open[level]->tag, fences)) break;
        }
        return 0;
    }

    void closeElement(Tags wanted, Tags fences = {}) {
        if (const size_t level = findOpen(wanted, fences)) closeAbove(level - 1);
    }

    // ---- Tokens

    void appendText(std::string_view text) {
        // Blanks between rows are dropped before the next step, so they neither land in front of
        // the table nor end an implied one.
        if (IsTableStructure(getOpenElement()) && Trimmed(text).empty()) return;
        leaveImpliedTable();
        // A cell is a fence: a PRE around the table does not reach into it.
        const Kind kind = findOpen({Tag::pre}, {Tag::td, Tag::th}) ? Kind::preformatted : Kind::text;
        auto& siblings = parentFor(Tag::unknown).children;
        // Text that follows text of the same kind continues it. A marker or an element in between
        // starts a new run.
        HtmlElement& run = !siblings.empty() && siblings.back()->kind == kind ? *siblings.back()
                                                                              : append(kind, Tag::unknown);
        run.text += text;
    }

    // Returns false for an element of the page's body.
    bool readHeadElement(HtmlToken& token) {
        const bool isSheet = token.tag == Tag::style || token.tag == Tag::link;
        if (isSheet && findOpen({Tag::templateText})) return true;  // it is for that component only
        const std::string media(isSheet ? token.attributes["media"] : std::string_view());
        if (token.tag == Tag::style) {
            m_root.styleSheets.push_back({std::string(token.text), "", media});
        } else if (token.tag == Tag::link) {
            if (EqualsNoCase(token.attributes["rel"], "stylesheet"))
                m_root.styleSheets.push_back({"", std::string(token.attributes["href"]), media});
        } else if (token.tag == Tag::title) {
            if (m_root.title.empty()) m_root.title = decodeCharacterReferences(Trimmed(token.text));
        } else if (token.tag == Tag::meta) {
            // Only those with a name are kept.
            if (token.attributes.has("name")) m_root.descriptions.push_back(std::move(token.attributes));
        } else if (token.tag == Tag::base) {
            // The first address that is not empty wins, as with the title above.
            if (m_root.baseAddress.empty()) m_root.baseAddress = token.attributes["href"];
        } else if (token.tag == Tag::body) {
            // Only attributes are taken, and only from the first BODY that has some; a second one
            // does not open an element.
            if (m_root.attributes.pairs().empty()) m_root.attributes = std::move(token.attributes);
        } else if (token.tag == Tag::html) {
            if (m_root.page.attributes.pairs().empty()) m_root.page.attributes = std::move(token.attributes);
        } else if (token.tag == Tag::vShapetype) {
            m_root.shapeTypes.push_back(std::move(token.attributes));
        } else {
            // Tags without a place in the tree count as read, so they vanish here.
            return RoleOf(token.tag) == Role::nothing;
        }
        return true;
    }

    void startElement(HtmlToken& token) {
        const Role role = RoleOf(token.tag);
        // Must come before the new element is opened, so that the element becomes a sibling of the
        // paragraph and not a part of it.
        const std::vector<Font> fonts = endParagraphAt(token);
        closeImplicitly(token.tag);
        if (!BelongsInTable(token.tag)) leaveImpliedTable();
        if (role == Role::container) {
            // Room is made before the implied table and row are opened, since makeRoom would close
            // them again.
            makeRoom(token.tag);
            openImplicitly(token.tag);
            pushOpenElement(token.tag, std::move(token.attributes));
            getOpenElement().text = token.text;
            // Closes just the new element, which also attaches it if it is a table.
            if (token.isComplete) closeAbove(m_open.size() - 2);
        } else {
            append(role == Role::marker ? Kind::startMarker : Kind::element, token.tag,
                   std::move(token.attributes));
            // A complete marker such as "<a name=x/>" gets its end at once, so that it does not
            // reach over the text behind it.
            if (role == Role::marker && token.isComplete) append(Kind::endMarker, token.tag);
        }
        // In "<p><font>a<ul>b" the FONT is opened again inside the UL, so b has it, too. Behind a
        // leaf such as HR it is opened next to it.
        goOnWith(fonts);
    }

    void goOnWith(const std::vector<Font>& fonts) {
        for (const auto& [tag, attributes] : fonts) {
            const HtmlElement* last = m_fontsGoingOn.empty() ? nullptr : m_fontsGoingOn.back();
            // A font that already goes on around this place is not nested in itself once more for
            // each new paragraph.
            if (last && last->tag == tag && last->attributes == attributes) continue;
            makeRoom(tag);
            pushOpenElement(tag, attributes);
            m_fontsGoingOn.push_back(m_open.back());
        }
    }

    // Returns the fonts that go on behind the paragraph.
    std::vector<Font> endParagraphAt(const HtmlToken& token) {
        constexpr size_t kMostFonts = 8;
        if (!EndsParagraph(token.tag)) return {};
        // Stops at BODY at the latest.
        size_t level = m_open.size() - 1;
        while (IsWithinParagraph(m_open[level]->tag)) --level;
        if (!m_open[level]->is(Tag::p) || IsTextBox(token)) return {};
        std::vector<Font> fonts;
        // Goes from the inside out, so the eight innermost fonts are kept if there are more. A
        // repeated font counts once.
        for (size_t inner = m_open.size() - 1; inner > level && fonts.size() < kMostFonts; --inner) {
            const HtmlElement& open = *m_open[inner];
            if (!IsFont(open.tag) || IsHuge(open.attributes)) continue;
            if (Font font(open.tag, open.attributes); !std::ranges::count(fonts, font))
                fonts.push_back(std::move(font));
        }
        closeAbove(level - 1);
        // Back to the order of nesting, as goOnWith opens the outermost first:
        // "<p><font><span><tt>" gives FONT, TT.
        std::ranges::reverse(fonts);
        return fonts;
    }

    void closeImplicitly(Tag tag) {
        using enum Tag;
        if (IsOneOf(tag, {tr, tbody, thead, tfoot})) {
            // Closes the row and cell but not the table, so that the new row or group becomes its
            // child.
            if (const size_t level = findOpen({table})) closeAbove(level);
        } else if (tag == td || tag == th) {
            // The innermost row stays open, or the table if it has none yet.
            if (const size_t level = findOpen({tr, table})) closeAbove(level);
        } else if (tag == table) {
            // A table directly in a table ends that one. In a caption or a cell it is nested.
            closeElement({table}, {caption, td, th});
        } else if (tag == option) {
            closeElement({option}, {select});
        } else if (EndsParagraph(tag)) {
            // Only a heading that is itself the innermost open element ends here.
            if (IsHeading(tag) && IsHeading(getOpenElement().tag)) closeAbove(m_open.size() - 2);
            // The lists are fences: in "<li>a<ul><li>b" the inner item does not close the outer
            // one.
            if (tag == li) closeElement({li}, {ul, ol, td, th});
            if (tag == dd || tag == dt) closeElement({dd, dt}, {dl, td, th});
        }
    }

    // A loose TD gets a table and a row, a loose TR a table, and a TD directly in a table only a
    // row. closeImplicitly has already closed what was open inside the table.
    void openImplicitly(Tag tag) {
        const bool isCell = tag == Tag::td || tag == Tag::th;
        if ((isCell || tag == Tag::tr) && !IsTableStructure(getOpenElement())) {
            pushOpenElement(Tag::table);
            m_tables.back().isImplied = true;
        }
        if (isCell && getOpenElement().is(Tag::table)) pushOpenElement(Tag::tr);
    }

    // Nothing else ends the table of rows that the page has outside of any.
    void leaveImpliedTable() {
        // Applies only between cells. Inside a cell the innermost element is no table or row, so
        // its content stays there.
        if (IsTableStructure(getOpenElement()) && m_tables.back().isImplied)
            closeAbove(findOpen({Tag::table}) - 1);
    }

    // Closes elements if the tree would become too deep, so that new content becomes a sibling. Leaves three
    // levels for the table, row and cell that a cell may need.
    void makeRoom(Tag tag) {
        constexpr size_t kLevelsOfTable = 3;
        // The room for these was left when their table was opened.
        if (BelongsInTable(tag) && IsTableStructure(getOpenElement())) return;
        if (m_open.size() + kLevelsOfTable < HtmlElement::kDeepest) return;
        // At most 92 elements stay open here. A table, its row and a cell make 95, and text in
        // that cell is at 96, which is kDeepest. It also goes on past a table or row, as content
        // does not belong directly in them.
        while (m_open.size() + kLevelsOfTable >= HtmlElement::kDeepest || IsTableStructure(getOpenElement()))
            closeAbove(m_open.size() - 2);
    }

    // The fonts of a paragraph before the element go on behind it, too.
    void endAmongText(Tags wanted, Tags fences) {
        const size_t level = findOpen(wanted, fences);
        if (level == 0) return;
        std::vector<Font> fonts;
        // Takes only fonts that came from an ended paragraph. Those that the page opened within
        // this element end with it.
        for (size_t inner = level + 1; inner < m_open.size(); ++inner)
            if (std::ranges::count(m_fontsGoingOn, m_open[inner]) > 0)
                fonts.emplace_back(m_open[inner]->tag, m_open[inner]->attributes);
        closeAbove(level - 1);
        // In "<p><font>a<div>b</div>c" the DIV ends the paragraph and holds a copy of the FONT.
        // The end of the DIV closes this copy, and a new one behind it covers c.
        goOnWith(fonts);
    }

    void endElement(Tag tag) {
        using enum Tag;
        // "</br>" counts as a line break.
        if (tag == br) {
            append(Kind::element, br);
        } else if (RoleOf(tag) == Role::marker) {
            // For a row group, this closes the last row first, so that the end marker lands behind
            // it in the table.
            closeImplicitly(tag);
            append(Kind::endMarker, tag);
        } else if (IsHeading(tag)) {
            // Any heading's end tag closes the open heading, whichever level it has: "<h1>a</h2>"
            // ends the H1.
            endAmongText({h1, h2, h3, h4, h5, h6}, {table, td, th});
        } else if (tag == td || tag == th) {
            closeElement({td, th}, {table});
        } else if (tag == table || tag == tr) {
            // The fence keeps the "</tr>" of an inner table from closing a row of the outer one.
            closeElement({tag}, {table});
        } else if (tag == li) {
            closeElement({li}, {ul, ol, table, td, th});
        } else {
            // An end tag without an open element inside the current cell or table has no effect.
            endAmongText({tag}, {table, td, th});
        }
    }

    // Owns the table until closeAbove hands it to its parent.
    struct OpenTable {
        std::unique_ptr<HtmlElement> element;
        bool isImplied = false;
    };

    HtmlDocumentElement& m_root;
    std::vector<HtmlElement*> m_open;          // from the root on
    std::vector<OpenTable> m_tables;           // among them
    std::vector<HtmlElement*> m_fontsGoingOn;  // among them, from a paragraph that has ended
};

// Goes no deeper than the tree, whose depth makeRoom limits.
void CountChildren(const HtmlElement& parent) {
    HtmlElement* last = nullptr;
    for (const auto& child : parent.children) {
        if (child->kind != Kind::element) continue;
        // A row continues the count only behind a row of the same group. Two rows in a THEAD and
        // one behind it get places 1, 2 and 1, and both the second and the third are last.
        const bool follows =
            last && (!child->is(Tag::tr) || (last->is(Tag::tr) && last->rowGroup == child->rowGroup));
        // Each element is taken for the last one until another follows it.
        if (follows) last->isLast = false;
        child->place = follows ? last->place + 1 : 1;
        child->previous = follows ? last : nullptr;
        child->isLast = true;
        last = child.get();
        CountChildren(*child);
    }
}

}  // namespace

// As browsers decide. A document type with a name but without an address is that of an old page.
static bool FollowsStandards(std::string_view text) {
    constexpr size_t kLongestPrologue = 1024;
    text = text.substr(0, kLongestPrologue);
    const size_t start = FindNoCase(text, "<!doctype");
    if (start == text.npos) return false;
    // Without a ">" the length is larger than what is left, and substr takes the rest.
    const std::string_view type = text.substr(start, text.find('>', start) - start);
    // "<!DOCTYPE html>" has no " public " and follows the standards. One with " public " does so
    // only if it also has an "http" address.
    return FindNoCase(type, " public ") == type.npos || FindNoCase(type, "http") != type.npos;
}

std::unique_ptr<HtmlDocumentElement> importHtml(std::string_view text) {
    constexpr int kTokensPerSlice = 4096;
    // Lives on the heap and must not move: its parent points to its own member page, and its
    // children point back to it.
    auto root = std::make_unique<HtmlDocumentElement>();
    root->followsStandards = FollowsStandards(text);
    HtmlElementBuilder builder(*root);
    HtmlTokenizer tokenizer(text);
    for (int count = 1; std::optional<HtmlToken> token = tokenizer.next(); ++count) {
        builder.add(std::move(*token));
        // Lets other tasks run during a long page, after every 4096 tokens.
        if (count % kTokensPerSlice == 0) YieldToNextTask();
    }
    // Attaches the tables that the page has left open; without this they would be lost with the
    // builder and missing from the count.
    builder.closeAllOpen();
    CountChildren(*root);
    return root;
}

}  // namespace kx::html
