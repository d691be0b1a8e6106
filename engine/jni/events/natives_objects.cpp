// Drawing objects, the charts in text, and the slides of a presentation.

#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/events_slides.h"
#include "engine/api/protocol/events_text.h"
#include "engine/jni/events/post.h"

namespace kx {
namespace {

using enum EventCode;

// ---- The selected objects

void ISetObjectAttribute(uint32_t mask, JavaColor fillColor, int32_t fillValue, JavaColor lineColor,
                         int32_t lineWidth, int32_t dash, int32_t width, int32_t height, int32_t arrows,
                         int32_t rate, int32_t transparency) {
    // The mask travels with all the values, so the receiver can tell which of them the app meant
    // to set. Arrows come before width here although the parameters have them after height,
    // because designated initialisers must follow the order of the struct's members.
    Post(objectAttributes, ObjectAttributesEvent{.mask = mask,
                                                 .fillColor = fillColor,
                                                 .fillValue = fillValue,
                                                 .lineColor = lineColor,
                                                 .lineWidth = lineWidth,
                                                 .dash = dash,
                                                 .arrows = arrows,
                                                 .width = width,
                                                 .height = height,
                                                 .rate = rate,
                                                 .transparency = transparency});
}

void ISetShapeStyle(int32_t style) {
    // Uses the general attribute event with a mask for the style alone. The other members keep
    // their defaults and are not meant as new values, so the mask must not be widened without
    // filling them.
    Post(objectAttributes,
         ObjectAttributesEvent{.mask = ObjectAttributesEvent::kShapeStyle, .shapeStyle = style});
}

void ISetImageEffect(int32_t mask, int32_t brightness, int32_t contrast, int32_t transparency,
                     ByteFlag mirror, ByteFlag flip) {
    // Flip and mirror change places between the parameters and the event. Both have the same type,
    // so the compiler would not notice a mix-up if the names were dropped.
    Post(imageEffects, ImageEffectsEvent{.mask = mask,
                                         .brightness = brightness,
                                         .contrast = contrast,
                                         .transparency = transparency,
                                         .flip = flip,
                                         .mirror = mirror});
}

void AddSelectedObjects(NativeTable& natives) {
    natives.add<PostNumber<objectOrder, uint16_t>>("ISetObjPos");
    natives.add("ISetObjResize", [](int32_t width, int32_t height) {
        Post(resizeObject, ObjectSizeEvent{.width = width, .height = height});
    });
    natives.add<PostPlain<deleteObject>>("ISetObjDelete");
    natives.add<PostPlain<editObjectText>>("ISetObjTextEdit");
    natives.add<PostNumber<rotateObject>>("IRotateFrame");
    natives.add<ISetObjectAttribute>("ISetObjectAttribute");
    natives.add<ISetShapeStyle>("ISetShapeStyle");
    // Two names lead to the same function, so a change to ISetShapeStyle affects both.
    natives.add<ISetShapeStyle>("ISetShapeStyleNum");
    // Works as ISetShapeStyle does, with the mask and the member for shadows.
    natives.add("ISetShadowStyle", [](int32_t style) {
        Post(objectAttributes,
             ObjectAttributesEvent{.mask = ObjectAttributesEvent::kShadowStyle, .shadowStyle = style});
    });
    natives.add<ISetImageEffect>("ISetImageEffect");
    natives.add<PostNumber<groupObjects>>("ISetFrameGroup");
    natives.add<PostNumber<alignObjects>>("ISetMultiObjectAlign");
    natives.add<PostNumber<selectSeveral, uint8_t>>("ISetMultiSelect");
    natives.add("ISetCroppingMode", [](ByteFlag crop, ByteFlag option) {
        Post(croppingMode, CroppingModeEvent{.crop = crop, .option = option});
    });
}

// ---- New objects

// The data are ordered by series, with `itemCount` values each. Missing elements are empty.
void ISetXwpChart(uint32_t changes, uint16_t type, const std::vector<std::string>& data,
                  std::vector<std::string> seriesNames, std::vector<std::string> itemNames, int32_t itemCount,
                  int32_t seriesCount, uint16_t seriesIn, const std::string& title,
                  const std::string& xAxisTitle, const std::string& yAxisTitle, uint16_t legend,
                  uint16_t dimension, uint16_t barType, uint16_t style) {
    // The names are brought to exactly the number of series: missing ones are added as empty
    // strings and surplus ones are cut. The limit comes from the data really given, so a wild
    // count cannot demand a huge allocation. With a count of 3, two names and six values, the
    // limit is 6 and the third name is empty.
    seriesNames.resize(CountWithin(seriesCount, std::max(seriesNames.size(), data.size())));
    // The same is done for the items. From here on the sizes of the two name lists, and not the
    // counts from the app, say how large the chart is.
    itemNames.resize(CountWithin(itemCount, std::max(itemNames.size(), data.size())));
    std::vector<std::string> values;
    // Builds a full table, one series after the other, with seriesNames.size() times
    // itemNames.size() values. The receiver can thus find a value by its position without any
    // gaps.
    for (size_t series = 0; series < seriesNames.size(); ++series) {
        for (size_t item = 0; item < itemNames.size(); ++item) {
            // The step between series is the count given by the app, since that is how the data
            // were laid out, even if the item names were cut shorter. With 4 items per series,
            // item 1 of series 2 is at 2 * 4 + 1 = 9. The product is taken in 64 bits so that
            // large counts do not wrap around in 32.
            const uint64_t index = series * static_cast<uint64_t>(itemCount) + item;
            // A place beyond the data gets an empty string and is not skipped, since skipping
            // would shift all later values to the wrong item.
            values.push_back(index < data.size() ? data[index] : "");
        }
    }
    // The three lists are moved into the event and are no longer usable afterwards. Their sizes
    // must therefore be read before this point.
    Post(textChart, TextChartEvent{.changes = changes,
                                   .type = type,
                                   .seriesNames = std::move(seriesNames),
                                   .itemNames = std::move(itemNames),
                                   .values = std::move(values),
                                   .seriesIn = seriesIn,
                                   .title = title,
                                   .xAxisTitle = xAxisTitle,
                                   .yAxisTitle = yAxisTitle,
                                   .legend = legend,
                                   .dimension = dimension,
                                   .barType = barType,
                                   .style = style});
}

void AddNewObjects(NativeTable& natives) {
    // The three insertShape requests differ only in the members they fill: the code alone, with a
    // style, or with a colour. What is not given stays at the default of InsertShapeEvent.
    natives.add("IInsertShape", [](int32_t shape) { Post(insertShape, InsertShapeEvent{.code = shape}); });
    natives.add("IInsertShapeStyle", [](int32_t shape, int32_t style) {
        Post(insertShape, InsertShapeEvent{.code = shape, .style = style});
    });
    natives.add("ISetTemplateShape", [](int32_t shape, JavaColor color) {
        Post(insertShape, InsertShapeEvent{.code = shape, .color = color});
    });
    // Has an event code of its own because the shape gets a point, though the data type is the
    // same as for the other shapes.
    natives.add("IInsertShapeEx", [](int32_t shape, Coordinate x, Coordinate y, int32_t style) {
        Post(insertShapeAt, InsertShapeEvent{.code = shape, .style = style, .point = {x, y}});
    });
    natives.add("ISetLineShape", [](int32_t style, int32_t arrows, int32_t width, JavaColor color) {
        Post(insertLine, InsertLineEvent{.style = style, .arrows = arrows, .color = color, .width = width});
    });
    natives.add("IInsertTextBox",
                [](Coordinate x, Coordinate y) { Post(insertTextBox, InsertTextBoxEvent{.x = x, .y = y}); });
    natives.add<ISetXwpChart>("ISetXwpChart");
    natives.add<PostNumber<chartStyle, uint16_t>>("ISetChartStyle");
}

// ---- Slides

template <EventCode code>
void PostSlidePicture(int32_t width, int32_t height, int32_t slide) {
    // One function serves all the slide pictures, and the event code given as template argument
    // decides what is made of the size and slide number. The app passes the slide last, while the
    // event has it first.
    Post(code, SlideThumbnailEvent{.slide = slide, .width = width, .height = height});
}

void AddSlides(NativeTable& natives) {
    natives.add<PostSlidePicture<slideThumbnails>>("ISlideObjStart");
    natives.add<PostSlidePicture<slideThumbnailInto>>("ISlideNote");
    natives.add<PostSlidePicture<slideShow>>("ISlideShow");
    natives.add<PostSlidePicture<insertSlideWithThumbnail>>("ISlideObjInsert");
    natives.add<PostSlidePicture<cachedSlideThumbnail>>("ISlideObjStartEx");
    // The app gives no slide for this picture, so 0 is filled in.
    natives.add("IGetMasterSlideImage",
                [](int32_t width, int32_t height) { PostSlidePicture<slideThumbnail>(width, height, 0); });
    // The action chooses the event by its place in the list. The order is therefore part of the
    // agreement with the app: a new action belongs at the end, and rearranging the list would, for
    // example, turn an insertion into a deletion.
    natives.add("ISlideAddMove", [](int32_t action, int32_t slide, int32_t layout) {
        Post(Select(action,
                    {duplicateSlide, insertSlide, deleteSlide, moveSlideDown, moveSlideUp, moveSlideTo}),
             SlideEvent{.slide = slide, .layout = layout});
    });
    // The length from the app is limited to the size of the text before the cut, and both count
    // UTF-16 units, not characters. A text of five units with length 3 keeps its first three.
    natives.add("ISlideNoteInput", [](int32_t slide, const std::u16string& text, int32_t length) {
        Post(setSlideNote,
             SlideNoteEvent{.slide = slide, .text = text.substr(0, CountWithin(length, text.size()))});
    });
}

}  // namespace

void AddObjectNatives(NativeTable& natives) {
    AddSelectedObjects(natives);
    AddNewObjects(natives);
    AddSlides(natives);
}

}  // namespace kx
