// The names of line styles, arrowheads, gradients and patterns in the VML of web pages.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/html/text/ascii.h"
#include "engine/paint/pen_attributes.h"

namespace kx::html {

constexpr Keyword<uint8_t> kDashStyles[] = {{"dot", kPenDot},
                                            {"dash", kPenDash},
                                            {"dashdot", kPenDashDot},
                                            {"longdash", kPenLongDash},
                                            {"longdashdot", kPenLongDashDot},
                                            {"longdashdotdot", kPenLongDashDotDot},
                                            {"shortdashdotdot", kPenLongDashDotDot + 1}};
// As the model numbers them.
constexpr Keyword<uint8_t> kCompoundLines[] = {
    {"thinthin", 2}, {"thickthin", 3}, {"thinthick", 4}, {"thickbetweenthin", 5}};
constexpr Keyword<uint8_t> kArrowheads[] = {
    {"block", 1}, {"open", 2}, {"classic", 3}, {"diamond", 4}, {"oval", 5}};
// Sizes of arrowheads: three lengths for each width.
constexpr std::string_view kArrowheadWidths[] = {"narrow", "medium", "wide"},
                           kArrowheadLengths[] = {"short", "medium", "long"};

// The CSS property of a text box that makes it as high as its text.
constexpr std::string_view kFitShapeToText = "mso-fit-shape-to-text";

struct Gradient {
    int32_t angle;
    int32_t focus;

    friend bool operator==(const Gradient&, const Gradient&) = default;
};

// clang-format off
// By CFillAttr::gradientStyle.
constexpr Gradient kGradients[] = {
    {-90, 100},  {-90, 0},  {0, 100}, {0, 0},     {-90, -50},  {-90, 50},  {0, -50},   {0, 50},
    {-135, 100}, {-135, 0}, {-45, 100}, {-45, 0}, {-135, -50}, {-135, 50}, {-45, -50}, {-45, 50}};

// The titles of the patterns, in their order. Programs that use these have none for the last six.
constexpr std::string_view kPatternNames[] = {
    "5%", "10%", "20%", "25%", "30%", "40%", "50%", "60%", "70%", "75%", "80%", "90%",
    "밝은 하향 대각선", "밝은 상향 대각선", "어두운 하향 대각선", "어두운 상향 대각선",
    "넓은 하향 대각선", "넓은 상향 대각선", "밝은 수직선", "밝은 수평선", "좁은 수직선", "좁은 수평선",
    "어두운 수직선", "어두운 수평선", "수평 하향 대각선", "수평 상향 대각선", "점선 수평선", "점선 수직선",
    "작은 색종이 조각", "색종이 조각", "지그재그", "물결", "벽돌 사선 무늬", "수평 벽돌 무늬", "평직",
    "격자 무늬", "양방향 사선", "점선 눈금", "점선 다이아몬드", "지붕 널", "격자 울타리", "타원 무늬",
    "좁은 눈금", "넓은 눈금", "좁은 체크 보드", "넓은 체크 보드", "체크 무늬", "큰 다이아몬드",
    "divot", "wave", "shingle", "weave", "plaid", "sphere"};
// clang-format on

}  // namespace kx::html
