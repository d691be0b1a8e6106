/*
 * Fills new slides with empty placeholders, either copies of those on a layout of the presentation
 * or ones computed from percentages of the slide. InsertSlideAfter and FillOnlySlide let
 * FindLayout choose a layout through the document's SlideFilter, while buildSlideMasters works
 * without one. All three then call FillNewSlide, which gathers the shapes in a SlideRecord,
 * converts it to frames on the page and marks these as new. The page needs its size before that
 * call, since computed placeholders are measured by it. A null master is valid there and leads to
 * the percentages and a plain background.
 */
#include "engine/ppt/edit/new_slides.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <vector>

#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/ooxml/drawing/placeholder.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/ppt/edit/slide_to_page.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx::ppt {

namespace {

using Master = SlideFilter::Master;
using enum PlaceholderType;

// In percent of the slide; the size of the text in percent of its height.
struct DefaultPlaceholder {
    PlaceholderType type;
    double left, top, width, height;
    double textSize;
};

using DefaultPlaceholders = std::vector<DefaultPlaceholder>;

// The title ends at 20.7 and the body runs from 23.35 to 89.35. PoseOf and MakePlaceholder also
// take these two as the usual forms against which the others are scaled.
constexpr DefaultPlaceholder kTitle{title, 5, 4, 90, 16.7, 8.136}, kBody{body, 5, 23.35, 90, 66, 5.92};

DefaultPlaceholders createTitleSlidePlaceholders() {
    return {{centredTitle, 7.5, 31.07, 85, 21, 8.136}, {subtitle, 15, 56.69, 70, 25, 5.92}};
}

DefaultPlaceholders createLayoutPlaceholders(NewLayout layout) {
    // Two halves span the usual body but for a gap: the left one ends at 5 + 44.17 = 49.17, the
    // right one goes from 50.84 to 95.01.
    const auto half = [](PlaceholderType type, double left) {
        return DefaultPlaceholder{type, left, kBody.top, 44.17, kBody.height, 5.18};
    };
    // clang-format off
    switch (layout) {
        case NewLayout::blank: return {};
        case NewLayout::titleSlide: return createTitleSlidePlaceholders();
        case NewLayout::titleBody: return {kTitle, kBody};
        case NewLayout::twoBodies: return {kTitle, half(body, 5), half(body, 50.84)};
        case NewLayout::bodyOnly: return {{body, 5, 4, 90, 85.35, 5.92}};
        case NewLayout::bodyAndPicture: return {kTitle, half(body, 5), half(picture, 50.84)};
        case NewLayout::titlePicture: return {kTitle, {picture, kBody.left, kBody.top, kBody.width, kBody.height}};
        default: return {kTitle};
    }
    // clang-format on
}

SlideLayoutType LayoutTypeOf(NewLayout layout) {
    // clang-format off
    switch (layout) {
        case NewLayout::titleSlide: return SlideLayoutType::titleSlide;
        case NewLayout::titleOnly: return SlideLayoutType::titleOnly;
        case NewLayout::titleBody: return SlideLayoutType::titleBody;
        case NewLayout::twoBodies: return SlideLayoutType::twoColumns;
        case NewLayout::bodyOnly: return SlideLayoutType::bigObject;
        default: return SlideLayoutType::blank;
    }
    // clang-format on
}

uint8_t KindOf(PlaceholderType type) {
    using Kind = dml::PlaceholderKind;
    const Kind kind = type == title          ? Kind::title
                      : type == centredTitle ? Kind::ctrTitle
                      : type == subtitle     ? Kind::subTitle
                      : type == picture      ? Kind::pic
                                             : Kind::body;
    return static_cast<uint8_t>(kind);
}

bool IsTitle(PlaceholderType type) { return type == title || type == centredTitle || type == verticalTitle; }

// Depends on the order of the enumerators: those before title take no content, so a new one has to
// be put on the right side of it.
bool TakesContent(PlaceholderType type) { return type >= title; }
bool TakesContent(const SlideShape& shape) {
    return shape.placeholder && TakesContent(shape.placeholder->type);
}

struct ContentCount {
    int32_t titles = 0, subtitles = 0, bodies = 0, others = 0;

    void add(PlaceholderType type) {
        if (TakesContent(type))
            ++(type == title || type == centredTitle ? titles
               : type == subtitle                    ? subtitles
               : type == body || type == object      ? bodies
                                                     : others);
    }
    // Adds up the surplus of each kind, without letting a lack in one offset it in another. A
    // title and two bodies against a title, a body and a picture give 1, for the second body; the
    // other way round the picture gives 1.
    int32_t countBeyond(const ContentCount& less) const {
        return std::max(titles - less.titles, 0) + std::max(subtitles - less.subtitles, 0) +
               std::max(bodies - less.bodies, 0) + std::max(others - less.others, 0);
    }
    friend bool operator==(const ContentCount&, const ContentCount&) = default;
};

ContentCount ContentOf(NewLayout layout) {
    ContentCount content;
    for (const DefaultPlaceholder& placeholder : createLayoutPlaceholders(layout))
        content.add(placeholder.type);
    return content;
}

ContentCount ContentOf(const LayoutEntry& entry) {
    ContentCount content;
    for (const PlaceholderType placeholder : entry.placeholders) content.add(placeholder);
    return content;
}

ContentCount ContentOf(const Master& master) {
    ContentCount content;
    for (const SlideShape& shape : master.record.shapes) {
        if (shape.placeholder) content.add(shape.placeholder->type);
    }
    return content;
}

const Master* RootOf(const Master* master) { return master && master->under ? master->under : master; }

// The master's title or body, whose format is used for new ones. It has a text. Those of a layout are only
// for slides of its kind.
const SlideShape* FindModel(const Master* master, PlaceholderType type) {
    // The master comes before the layout, so a layout's shape serves only if its master has no
    // fitting one. For a master itself both entries are the same, which merely repeats the search.
    for (const Master* each : {RootOf(master), master}) {
        for (const SlideShape& shape : each ? each->record.shapes : std::span<const SlideShape>()) {
            // Subtitles and pictures get a body as their model, since all that is compared is
            // whether both are titles. Callers read paragraphs[0].runs[0] unchecked, so a text
            // without a run must not get through.
            if (TakesContent(shape) && IsTitle(shape.placeholder->type) == IsTitle(type) && shape.text &&
                !shape.text->paragraphs.empty() && !shape.text->paragraphs[0].runs.empty())
                return &shape;
        }
    }
    return nullptr;
}

ShapePose PoseOf(const DefaultPlaceholder& form, const Master* master, VxPoint slide) {
    const DefaultPlaceholder& usual = IsTitle(form.type) ? kTitle : kBody;
    const SlideShape* model = FindModel(master, form.type);
    // Cover placeholders are placed by percent even if there is a model, whose place is that of an
    // ordinary title or body. On a slide 14400 wide a centredTitle starts at 1080 and is 12240
    // wide.
    if (!model || form.type == centredTitle || form.type == subtitle) {
        const auto twips = [](double percent, int32_t side) { return std::trunc(percent * side / 100); };
        return ShapePose::fromDrawingMl(twips(form.left, slide.x), twips(form.top, slide.y),
                                        twips(form.width, slide.x), twips(form.height, slide.y));
    }
    const VxRect area = model->pose.rect();
    // Concerns the body of bodyOnly, whose top of 4 lies above the usual 23.35: it is raised to
    // the top of the master's title, and its bottom stays that of the model.
    const SlideShape* above = form.top < usual.top ? FindModel(master, title) : nullptr;
    const int32_t top = above ? std::min(above->pose.rect().top, area.top) : area.top;
    // Slide units per percent of the usual width. A model body from 720 to 13680 gives 12960 / 90
    // = 144, so the right half starts at 720 + 45.84 * 144 = 7320.96 and is 6360.48 wide, which
    // ends it close to the model's right edge.
    const double scale = (area.right - area.left) / usual.width;
    return ShapePose::fromDrawingMl(area.left + (form.left - usual.left) * scale, top, form.width * scale,
                                    area.bottom - top);
}

// An item of the master that a new presentation is saved with.
TextParagraph NewItem() {
    return {.textIndent = 540,
            .spaceBefore = {TextSpacing::Unit::percent, 20},
            .bullet = Bullet{.sign = BulletChar{u'\u25CF'}}};
}

SlideShape MakePlaceholder(const CWpDocument& document, VxPoint slide, const DefaultPlaceholder& form,
                           const Master* master) {
    TextRunFormat format{.faceName = FaceOfNewText(document)};
    const SlideShape* model = FindModel(master, form.type);
    const TextParagraph* sample = model ? &model->text->paragraphs[0] : nullptr;
    if (sample) format = sample->runs[0].format;
    const double usualSize = IsTitle(form.type) ? kTitle.textSize : kBody.textSize;
    // With a sample the size is relative to it: a half body gets 5.18 / 5.92 = 0.875 of the
    // master's size, a centredTitle the full size of its title. Without one it is a share of the
    // slide's height, which for a body at a height of 10800 is 639.36 before rounding.
    format.size =
        ToInt((sample ? form.textSize / usualSize * format.size : form.textSize * slide.y / 100) + 0.5);
    // Only a body takes over the paragraph format, with its bullet and indent. A subtitle starts
    // from a plain paragraph, although its font comes from the same sample.
    TextParagraph paragraph = form.type != body ? TextParagraph() : sample ? *sample : NewItem();
    paragraph.runs = {{.format = format}};
    if (IsTitle(form.type) || form.type == subtitle)
        paragraph.alignment = form.type == title && sample ? sample->alignment : TextAlignment::centre;

    SlideShape shape{.pose = PoseOf(form, master, slide)};
    shape.placeholder = {.type = form.type, .kind = KindOf(form.type)};
    if (form.type == picture) {
        shape.placeholder->size = form.width > 50 ? PlaceholderSize::full : PlaceholderSize::half;
        shape.picture.emplace();
        return shape;
    }
    using enum ShapeTextFormat::Anchor;
    // A subtitle or centredTitle may have a model too, but takes just its font and autofit; the
    // anchor then follows from the type.
    const bool isUsual = model && (form.type == title || form.type == body);
    shape.text = {.paragraphs = {std::move(paragraph)},
                  .anchor = isUsual              ? model->text->anchor
                            : IsTitle(form.type) ? middle
                                                 : top,
                  .isBlockCentred = isUsual && model->text->isBlockCentred,
                  .autofit = model ? model->text->autofit : ShapeTextFormat::Autofit::shrinkText};
    return shape;
}

// The layout's placeholder without its prompt.
SlideShape EmptyCopy(SlideShape shape) {
    shape.id = 0;
    shape.isVisible = true;
    if (!shape.text || shape.text->paragraphs.empty()) return shape;
    // A prompt with five levels becomes a single empty item, which keeps the format of the first
    // paragraph and of its first run.
    shape.text->paragraphs.resize(1);
    std::vector<TextRun>& runs = shape.text->paragraphs[0].runs;
    runs = {{.format = runs.empty() ? TextRunFormat() : runs[0].format}};
    return shape;
}

// How little a layout suits such a slide: by its name, by what it lacks, and by what it has besides.
using Misfit = std::tuple<int32_t, int32_t, int32_t>;

Misfit MisfitOf(const LayoutEntry& entry, NewLayout wanted) {
    using enum SlideLayoutType;
    // The parts are compared in order, so the type outweighs the counts. For twoBodies, a
    // twoColumns layout with a title and two bodies gets {0, 0, 0}, a custom one with the same
    // placeholders {1, 0, 0}, and a titleSlide one with a title and a subtitle {2, 2, 1}.
    const ContentCount has = ContentOf(entry), needs = ContentOf(wanted);
    // Many programs call all of their layouts so.
    const bool saysNothing = entry.type == titleBody || entry.type == blank || entry.type == custom;
    // A blank slide takes no placeholders from a layout that has some, however few these are.
    const int32_t spare = has.countBeyond(needs);
    // As saysNothing is asked first, a titleBody layout gets 1 even when titleBody is wanted, and
    // its placeholders decide.
    return {saysNothing                          ? 1
            : entry.type == LayoutTypeOf(wanted) ? 0
                                                 : 2,
            needs.countBeyond(has), wanted == NewLayout::blank ? std::min(spare, 1) : spare};
}

// For its texts, without titles. A section header has little.
double RoomIn(const Master& layout) {
    double room = 0;
    for (const SlideShape& shape : layout.record.shapes) {
        if (TakesContent(shape) && !IsTitle(shape.placeholder->type) && shape.placeholder->type != subtitle)
            room += shape.pose.width * shape.pose.height;
    }
    return room;
}

// The one of this master that fits best; among equals that of the neighbour, or else the roomiest.
const Master* FindLayout(CWpDocument& document, SlideFilter& filter, NewLayout wanted, const Master* master,
                         const Master* neighbour) {
    const NoYield noYield;
    const auto misfitOf = [&](const LayoutEntry& entry) { return MisfitOf(entry, wanted); };
    std::vector<LayoutEntry> layouts = filter.loader().layouts();
    std::ranges::stable_sort(layouts, {}, misfitOf);
    const Master* best = nullptr;
    Misfit least;
    for (const LayoutEntry& entry : layouts) {
        // The list is sorted, so nothing better can follow. Stopping here also spares the
        // conversion of further layouts, which findMaster does for those it does not know yet.
        if (best && misfitOf(entry) != least) break;
        const Master* layout = filter.findMaster(document, entry.masterKey);
        if (!layout || (master && RootOf(layout) != master)) continue;
        if (layout == neighbour) return layout;
        if (!best || RoomIn(*layout) > RoomIn(*best)) best = layout;
        least = misfitOf(entry);
    }
    return best;
}

// A title slide may have more than a title and a subtitle.
bool HasPlaceholdersFor(const Master& own, NewLayout layout) {
    // Apart from title slides the counts must be equal, because FillNewSlide copies either all
    // content placeholders of the layout or none.
    const ContentCount content = ContentOf(own);
    return content == ContentOf(layout) || (layout == NewLayout::titleSlide && content.titles == 1);
}

const Master* LayoutUnder(CWpDocument& document, SlideFilter& filter, const CPage* slide) {
    const CPage* under = slide ? slide->getMasterPage(&document) : nullptr;
    return under ? filter.findMaster(document, under->m_Slide.id) : nullptr;
}

void FillNewSlide(CWpDocument& document, NewLayout layout, const Master* master, CPage& page) {
    SlideRecord slide{.layout = LayoutTypeOf(layout)};
    if (master) slide.layoutName = master->record.layoutName;
    if (master) slide.transition = master->record.transition;
    // The best layout available may still have other placeholders than wanted. They are then
    // computed with the master's title and body as models, while name, transition and background
    // come from the layout all the same.
    if (master && HasPlaceholdersFor(*master, layout)) {
        for (const SlideShape& shape : master->record.shapes) {
            if (TakesContent(shape)) slide.shapes.push_back(EmptyCopy(shape));
        }
    } else {
        for (const DefaultPlaceholder& placeholder : createLayoutPlaceholders(layout))
            slide.shapes.push_back(
                MakePlaceholder(document, {page.m_Size.width, page.m_Size.height}, placeholder, master));
    }
    if (SlideFilter* filter = master ? GetSlideFilter(document) : nullptr) {
        const int32_t key = document.m_MasterPages.getPage(master->page)->m_Slide.id;
        std::ranges::move(filter->loader().newFooters(key, slide.layout), std::back_inserter(slide.shapes));
    }
    ConvertSlideToPage(document, slide, master ? master->background : PlainBackground(), page);
    // The list holds the frames of all pages. Whatever is on this page gets the mark, so the page
    // must have been empty before.
    for (CFrame& frame : document.m_Frames) {
        if (frame.m_pPage == &page) frame.m_nEditFlags = kNewFrame;
    }
    page.m_bChanged = true;
}

}  // namespace

std::u16string FaceOfNewText(const CWpDocument& document) {
    return std::u16string(
        document.m_FontTable->getFont(document.m_CharAttrPool.m_Default.fontIdLatin)->faceName.view());
}

void buildSlideMasters(CWpDocument& document, NewLayout layout) {
    document.m_MasterPages.removeAllPages();
    AppendSlidePage(document, document.m_MasterPages);
    CPage& first = *document.m_Pages.getPage(1);
    SetSlideSize(document, first);
    // Numbers below blank, such as 0, give a title slide; those above the enumeration give a title
    // alone.
    FillNewSlide(document, layout < NewLayout::blank ? NewLayout::titleSlide : layout, nullptr, first);
}

void FillOnlySlide(CWpDocument& document) {
    SlideFilter& filter = *GetSlideFilter(document);
    const Master* layout = FindLayout(document, filter, NewLayout::titleSlide, nullptr, nullptr);
    if (!layout) return;
    CPage& page = *document.m_Pages.getPage(1);
    page.m_nMasterPage = layout->page;
    FillNewSlide(document, NewLayout::titleSlide, layout, page);
}

CPage& InsertSlideAfter(CWpDocument& document, const CPage& before, NewLayout layout) {
    const Master* under = nullptr;
    if (SlideFilter* filter = GetSlideFilter(document)) {
        // The first slide is a cover, as a rule, so only title slides look like it, and others like the
        // second.
        const bool isLikeBefore = before.m_nPageNumber > 1 || layout == NewLayout::titleSlide;
        // A titleBody slide inserted after slide 1 looks like slide 2, one inserted after slide 3
        // like slide 3.
        const Master* neighbour =
            LayoutUnder(document, *filter, isLikeBefore ? &before : document.m_Pages.getPage(2));
        const Master* master = RootOf(neighbour ? neighbour : LayoutUnder(document, *filter, &before));
        // One for covers only has no room for a title above a text.
        if (!FindModel(master, title) || !FindModel(master, body)) master = nullptr;
        under = FindLayout(document, *filter, layout, master, neighbour);
    }
    // Must come after the choice of the layout: with `before` as page 1, page 2 would otherwise be
    // the new page itself, whose master page is not set yet.
    CPage& page = *document.m_Pages.insertPageAt(before.m_nPageNumber + 1, std::make_unique<CPage>());
    page.m_Size = before.m_Size;  // the user may have changed that of all slides
    page.m_Setup.setMargins(page.m_Size, 0, 0, 0, 0);
    // Without a filter or a readable layout the slide shares the master page of its predecessor,
    // but its placeholders are computed without a model.
    page.m_nMasterPage = under ? under->page : before.m_nMasterPage;
    FillNewSlide(document, layout, under, page);
    return page;
}

}  // namespace kx::ppt
