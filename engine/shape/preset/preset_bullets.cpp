// The signs that presentations draw before list items.
#include "engine/shape/preset/preset_tables.h"

namespace kx {

namespace {

// clang-format off
constexpr BulletShape kShapes[] = {

// A disc
{0, "path: M r vc A wd2 hd2 0 360d Z"},

// Diamonds: one, and four together
{3, "path: M hc t L r vc hc b l vc Z"},
{4, R"(path 21600 21600: M 0 10800 L 4492 15292 8985 10800 4492 6307 Z M 6307 17107 L 10800 21600
  15292 17107 10800 12614 Z M 12614 10800 L 17107 15292 21600 10800 17107 6307 Z
  M 6307 4492 L 10800 8985 15292 4492 10800 0 Z)"},

// Squares
{5, "path: M l t L r t r b l b Z"},
{6, "path: M l t L r t r b l b Z"},
{11, "path: M l t L r t r b l b Z"},
{12, "path: M l t L r t r b l b Z"},
{13, "path: M l t L r t r b l b Z"},

// An arrow head with a lighter upper half, a check mark, a dash
{7, R"(path 21600 21600: M 0 0 L 8100 10800 0 21600 21600 10800 Z M 0 0 L 8100 10800 21600 10800 Z)"},
{8, R"(path 21600 21600: M 2268 13824 L 3779 14688 4860 16308 6739 21600 10065 19526 13716 12744 17712 7236
  22960 2592 22572 1944 17280 5400 12528 10692 8316 16308 6696 13500 5227 12419 5032 12311 4924 12441
  3196 13068 2268 13780 Z)"},
{9, "path 21600 21600: M 0 9720 L 21600 9720 21600 11880 0 11880 Z"},

};
// clang-format on

}  // namespace

const std::span<const BulletShape> kBulletShapes(kShapes);

}  // namespace kx
