#include "engine/ppt/edit/new_slides.h"

#include <algorithm>
#include <cmath>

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

constexpr DefaultPlaceholder kTitle{title, 5, 4, 90, 16.7, 8.136}, kBody{body, 5, 23.35, 90, 66, 5.92};

DefaultPlaceholders createTitleSlidePlaceholders() {
    return {{centredTitle, 7.5, 31.07, 85, 21, 8.136}, {subtitle, 15, 56.69, 70, 25, 5.92}};
}

DefaultPlaceholders createLayoutPlaceholders(NewLayout layout) {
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
    bool holds(const ContentCount& less) const {
        return titles >= less.titles && subtitles >= less.subtitles && bodies >= less.bodies &&
               others >= less.others;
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
    for (const Master* each : {RootOf(master), master}) {
        for (const SlideShape& shape : each ? each->record.shapes : std::span<const SlideShape>()) {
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
    if (!model || form.type == centredTitle || form.type == subtitle) {
        const auto twips = [](double percent, int32_t side) { return std::trunc(percent * side / 100); };
        return ShapePose::fromDrawingMl(twips(form.left, slide.x), twips(form.top, slide.y),
                                        twips(form.width, slide.x), twips(form.height, slide.y));
    }
    const VxRect area = model->pose.rect();
    const SlideShape* above = form.top < usual.top ? FindModel(master, title) : nullptr;
    const int32_t top = above ? std::min(above->pose.rect().top, area.top) : area.top;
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
    format.size =
        ToInt((sample ? form.textSize / usualSize * format.size : form.textSize * slide.y / 100) + 0.5);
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
    shape.text->paragraphs.resize(1);
    std::vector<TextRun>& runs = shape.text->paragraphs[0].runs;
    runs = {{.format = runs.empty() ? TextRunFormat() : runs[0].format}};
    return shape;
}

// One that says nothing of what the layout holds.
bool HasPlainType(const LayoutEntry& entry) {
    using enum SlideLayoutType;
    return entry.type == titleBody || entry.type == blank || entry.type == custom;
}

// How well a layout suits such slides; 0 for not at all. What it holds counts more than how it is called.
int FitnessOf(const LayoutEntry& entry, NewLayout wanted) {
    using enum SlideLayoutType;
    const SlideLayoutType type = LayoutTypeOf(wanted);
    const bool isOfType = entry.type == type;
    if (ContentOf(entry) != ContentOf(type == blank ? NewLayout::blank : wanted) ||
        !(isOfType || HasPlainType(entry)))
        return isOfType ? 1 : 0;
    return isOfType ? 3 : 2;
}

// Its title stands where the master has it, which that of a section header does not.
bool HasUsualTitle(const Master& layout) {
    constexpr double kNear = 0.5;  // of its height
    const auto titleOf = [](const Master& master) -> const SlideShape* {
        const auto found = std::ranges::find_if(master.record.shapes, [](const SlideShape& shape) {
            return shape.placeholder && IsTitle(shape.placeholder->type);
        });
        return found != master.record.shapes.end() ? &*found : nullptr;
    };
    const SlideShape *own = titleOf(layout), *usual = titleOf(*RootOf(&layout));
    return !own || !usual || std::abs(own->pose.y - usual->pose.y) < kNear * usual->pose.height;
}

// For its texts, without the title. A cover or section header has little.
double RoomIn(const Master& layout) {
    double room = 0;
    for (const SlideShape& shape : layout.record.shapes) {
        if (TakesContent(shape) && !IsTitle(shape.placeholder->type))
            room += shape.pose.width * shape.pose.height;
    }
    return room;
}

// Prefers a layout of the same master, and `usual` if no other suits better.
const Master* FindOwnLayout(CWpDocument& document, SlideFilter& filter, NewLayout wanted,
                            const Master* beside, const Master* usual = nullptr) {
    const NoYield noYield;
    const std::vector<LayoutEntry> layouts = filter.loader().layouts();
    const Master* found = nullptr;
    for (const int fitness : {3, 2, 1}) {
        const Master* own = nullptr;
        const auto isUsual = [&](const LayoutEntry& entry) {
            return FitnessOf(entry, wanted) == fitness &&
                   filter.findMaster(document, entry.masterKey) == usual;
        };
        if (usual && std::ranges::any_of(layouts, isUsual)) return usual;
        for (const LayoutEntry& entry : layouts) {
            if (FitnessOf(entry, wanted) != fitness) continue;
            const Master* layout = filter.findMaster(document, entry.masterKey);
            if (!found) found = layout;
            if (!layout || RootOf(layout) != RootOf(beside)) continue;
            if (HasUsualTitle(*layout)) return layout;
            if (!own || (wanted != NewLayout::titleSlide && RoomIn(*layout) > RoomIn(*own))) own = layout;
        }
        if (own) return own;
    }
    return beside ? nullptr : found;
}

// For slides that no layout suits, and for which the one beside them has too little: one that has more.
const Master* FindRoomierLayout(CWpDocument& document, SlideFilter& filter, NewLayout wanted,
                                const Master& beside) {
    const NoYield noYield;
    const ContentCount content = ContentOf(wanted);
    if (ContentOf(beside).holds(content)) return nullptr;
    for (const LayoutEntry& entry : filter.loader().layouts()) {
        if (!HasPlainType(entry) || !ContentOf(entry).holds(content)) continue;
        const Master* layout = filter.findMaster(document, entry.masterKey);
        if (layout && RootOf(layout) == RootOf(&beside)) return layout;
    }
    return nullptr;
}

// Writers give this one to a slide that names none.
const Master* FindFirstLayout(CWpDocument& document, SlideFilter& filter) {
    const NoYield noYield;
    for (const LayoutEntry& entry : filter.loader().layouts()) {
        if (const Master* layout = filter.findMaster(document, entry.masterKey)) return layout;
    }
    return nullptr;
}

// A title slide may have more than a title and a subtitle.
bool HasPlaceholdersFor(const Master& own, NewLayout layout) {
    const ContentCount content = ContentOf(own);
    return content == ContentOf(layout) || (layout == NewLayout::titleSlide && content.titles == 1);
}

const Master* LayoutUnder(CWpDocument& document, SlideFilter& filter, const CPage* slide) {
    const CPage* under = slide ? slide->getMasterPage(&document) : nullptr;
    return under ? filter.findMaster(document, under->m_Slide.id) : nullptr;
}

void FillNewSlide(CWpDocument& document, NewLayout layout, const Master* own, const Master* master,
                  CPage& page) {
    SlideRecord slide{.layout = LayoutTypeOf(layout)};
    if (master) slide.layoutName = master->record.layoutName;
    if (master) slide.transition = master->record.transition;
    if (own && HasPlaceholdersFor(*own, layout)) {
        for (const SlideShape& shape : own->record.shapes) {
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
    FillNewSlide(document, layout < NewLayout::blank ? NewLayout::titleSlide : layout, nullptr, nullptr,
                 first);
}

void FillOnlySlide(CWpDocument& document) {
    SlideFilter& filter = *GetSlideFilter(document);
    const Master* layout = FindOwnLayout(document, filter, NewLayout::titleSlide, nullptr);
    if (!layout) layout = FindOwnLayout(document, filter, NewLayout::titleBody, nullptr);
    if (!layout) layout = FindFirstLayout(document, filter);
    if (!layout) return;
    CPage& page = *document.m_Pages.getPage(1);
    page.m_nMasterPage = layout->page;
    FillNewSlide(document, NewLayout::titleSlide, layout, layout, page);
}

CPage& InsertSlideAfter(CWpDocument& document, const CPage& before, NewLayout layout) {
    const Master *beside = nullptr, *own = nullptr;
    if (SlideFilter* filter = GetSlideFilter(document)) {
        // The first slide is a cover, as a rule, so what follows looks like the second one.
        const CPage* model = before.m_nPageNumber > 1 ? &before : document.m_Pages.getPage(2);
        const Master* usual = LayoutUnder(document, *filter, model);
        const auto layoutOf = [&](NewLayout wanted) {
            return FindOwnLayout(document, *filter, wanted, beside, usual);
        };
        beside = LayoutUnder(document, *filter, &before);
        if (RootOf(usual) != RootOf(beside)) usual = nullptr;
        own = layoutOf(layout);
        // A master for covers only has no room for a title above a text.
        if (!own && beside && !(FindModel(RootOf(beside), title) && FindModel(RootOf(beside), body)))
            own = FindOwnLayout(document, *filter, layout, nullptr);
        // Only title slides look like the title slide before them.
        if (const Master* usual = layoutOf(NewLayout::titleBody);
            usual && beside && beside == layoutOf(NewLayout::titleSlide))
            beside = usual;
        if (!own) {
            const Master* other = beside ? FindRoomierLayout(document, *filter, layout, *beside)
                                         : FindFirstLayout(document, *filter);
            if (other) beside = other;
        }
    }
    const Master* master = own ? own : beside;
    CPage& page = *document.m_Pages.insertPageAt(before.m_nPageNumber + 1, std::make_unique<CPage>());
    page.m_Size = before.m_Size;  // the user may have changed that of all slides
    page.m_Setup.setMargins(page.m_Size, 0, 0, 0, 0);
    page.m_nMasterPage = master ? master->page : before.m_nMasterPage;
    FillNewSlide(document, layout, own, master, page);
    return page;
}

}  // namespace kx::ppt
