// Stars, ribbons, scrolls and waves.
#include "engine/shape/preset/preset_tables.h"

namespace kx {

namespace {

// clang-format off
constexpr PresetShape kShapes[] = {

{"star5", R"(
adjust adj = 19098, hf = 105146, vf = 110557
a = pin(0, adj, 50000); swd2 = wd2*hf/100000; shd2 = hd2*vf/100000; svc = vc*vf/100000
dx1 = swd2*cos(18d); dx2 = swd2*cos(306d); dy1 = shd2*sin(18d); dy2 = shd2*sin(306d); x1 = hc - dx1
x2 = hc - dx2; x3 = hc + dx2; x4 = hc + dx1; y1 = svc - dy1; y2 = svc - dy2; iwd2 = swd2*a/50000
ihd2 = shd2*a/50000; sdx1 = iwd2*cos(342d); sdx2 = iwd2*cos(54d); sdy1 = ihd2*sin(54d)
sdy2 = ihd2*sin(342d); sx1 = hc - sdx1; sx2 = hc - sdx2; sx3 = hc + sdx2; sx4 = hc + sdx1
sy1 = svc - sdy1; sy2 = svc - sdy2; sy3 = svc + ihd2; yAdj = svc - ihd2
text sx1 sy1 sx4 sy3
handle hc yAdj: y adj 0 50000
path: M x1 y1 L sx2 sy1 hc t sx3 sy1 x4 y1 sx4 sy2 x3 y2 hc sy3 x2 y2 sx1 sy2 Z)"},

{"ribbon", R"(
adjust adj1 = 16667, adj2 = 50000
a1 = pin(0, adj1, 33333); a2 = pin(25000, adj2, 75000); x10 = r - wd8; dx2 = w*a2/200000; x2 = hc - dx2
x9 = hc + dx2; x3 = x2 + wd32; x8 = x9 - wd32; x5 = x2 + wd8; x6 = x9 - wd8; x4 = x5 - wd32
x7 = x6 + wd32; y1 = h*a1/200000; y2 = h*a1/100000; y4 = b - y2; y3 = y4/2; hR = h*a1/400000
y5 = b - hR; y6 = y2 - hR
text x2 y2 x9 b
handle hc y2: y adj1 0 33333
handle x2 t: x adj2 25000 75000
path unstroked: M l t L x4 t A wd32 hR 270d 180d L x3 y1 A wd32 hR 270d -180d L x8 y2 A wd32 hR 90d
  -180d L x7 y1 A wd32 hR 90d 180d L r t x10 y3 r y4 x9 y4 x9 y5 A wd32 hR 0 90d L x3 b A wd32 hR 90d 90d
  L x2 y4 l y4 wd8 y3 Z
path darkenLess unstroked: M x5 hR A wd32 hR 0 90d L x3 y1 A wd32 hR 270d -180d L x5 y2 Z M x6 hR A wd32
  hR 180d -90d L x8 y1 A wd32 hR 270d 180d L x6 y2 Z
path unfilled: M l t L x4 t A wd32 hR 270d 180d L x3 y1 A wd32 hR 270d -180d L x8 y2 A wd32 hR 90d -180d
  L x7 y1 A wd32 hR 90d 180d L r t x10 y3 r y4 x9 y4 x9 y5 A wd32 hR 0 90d L x3 b A wd32 hR 90d 90d L x2
  y4 l y4 wd8 y3 Z M x5 hR L x5 y2 M x6 y2 L x6 hR M x2 y4 L x2 y6 M x9 y6 L x9 y4)"},

{"ribbon2", R"(
adjust adj1 = 16667, adj2 = 50000
a1 = pin(0, adj1, 33333); a2 = pin(25000, adj2, 75000); x10 = r - wd8; dx2 = w*a2/200000; x2 = hc - dx2
x9 = hc + dx2; x3 = x2 + wd32; x8 = x9 - wd32; x5 = x2 + wd8; x6 = x9 - wd8; x4 = x5 - wd32
x7 = x6 + wd32; dy1 = h*a1/200000; y1 = b - dy1; dy2 = h*a1/100000; y2 = b - dy2; y4 = t + dy2
y3 = (y4 + b)/2; hR = h*a1/400000; y6 = b - hR; y7 = y1 - hR
text x2 t x9 y2
handle hc y2: y adj1 0 33333
handle x2 b: x adj2 25000 75000
path unstroked: M l b L x4 b A wd32 hR 90d -180d L x3 y1 A wd32 hR 90d 180d L x8 y2 A wd32 hR 270d 180d
  L x7 y1 A wd32 hR 270d -180d L r b x10 y3 r y4 x9 y4 x9 hR A wd32 hR 0 -90d L x3 t A wd32 hR 270d -90d L
  x2 y4 l y4 wd8 y3 Z
path darkenLess unstroked: M x5 y6 A wd32 hR 0 -90d L x3 y1 A wd32 hR 90d 180d L x5 y2 Z M x6 y6 A wd32
  hR 180d 90d L x8 y1 A wd32 hR 90d -180d L x6 y2 Z
path unfilled: M l b L wd8 y3 l y4 x2 y4 x2 hR A wd32 hR 180d 90d L x8 t A wd32 hR 270d 90d L x9 y4 x9
  y4 r y4 x10 y3 r b x7 b A wd32 hR 90d 180d L x8 y1 A wd32 hR 90d -180d L x3 y2 A wd32 hR 270d -180d L x4
  y1 A wd32 hR 270d 180d Z M x5 y2 L x5 y6 M x6 y6 L x6 y2 M x2 y7 L x2 y4 M x9 y4 L x9 y7)"},

{"star8", R"(
adjust adj = 37500
a = pin(0, adj, 50000); dx1 = wd2*cos(45d); x1 = hc - dx1; x2 = hc + dx1; dy1 = hd2*sin(45d)
y1 = vc - dy1; y2 = vc + dy1; iwd2 = wd2*a/50000; ihd2 = hd2*a/50000; sdx1 = iwd2*92388/100000
sdx2 = iwd2*38268/100000; sdy1 = ihd2*92388/100000; sdy2 = ihd2*38268/100000; sx1 = hc - sdx1
sx2 = hc - sdx2; sx3 = hc + sdx2; sx4 = hc + sdx1; sy1 = vc - sdy1; sy2 = vc - sdy2; sy3 = vc + sdy2
sy4 = vc + sdy1; yAdj = vc - ihd2
text sx1 sy1 sx4 sy4
handle hc yAdj: y adj 0 50000
path: M l vc L sx1 sy2 x1 y1 sx2 sy1 hc t sx3 sy1 x2 y1 sx4 sy2 r vc sx4 sy3 x2 y2 sx3 sy4 hc b sx2 sy4
  x1 y2 sx1 sy3 Z)"},

{"star16", R"(
adjust adj = 37500
a = pin(0, adj, 50000); dx1 = wd2*92388/100000; dx2 = wd2*70711/100000; dx3 = wd2*38268/100000
dy1 = hd2*92388/100000; dy2 = hd2*70711/100000; dy3 = hd2*38268/100000; x1 = hc - dx1; x2 = hc - dx2
x3 = hc - dx3; x4 = hc + dx3; x5 = hc + dx2; x6 = hc + dx1; y1 = vc - dy1; y2 = vc - dy2; y3 = vc - dy3
y4 = vc + dy3; y5 = vc + dy2; y6 = vc + dy1; iwd2 = wd2*a/50000; ihd2 = hd2*a/50000
sdx1 = iwd2*98079/100000; sdx2 = iwd2*83147/100000; sdx3 = iwd2*55557/100000; sdx4 = iwd2*19509/100000
sdy1 = ihd2*98079/100000; sdy2 = ihd2*83147/100000; sdy3 = ihd2*55557/100000; sdy4 = ihd2*19509/100000
sx1 = hc - sdx1; sx2 = hc - sdx2; sx3 = hc - sdx3; sx4 = hc - sdx4; sx5 = hc + sdx4; sx6 = hc + sdx3
sx7 = hc + sdx2; sx8 = hc + sdx1; sy1 = vc - sdy1; sy2 = vc - sdy2; sy3 = vc - sdy3; sy4 = vc - sdy4
sy5 = vc + sdy4; sy6 = vc + sdy3; sy7 = vc + sdy2; sy8 = vc + sdy1; idx = iwd2*cos(45d)
idy = ihd2*sin(45d); il = hc - idx; it = vc - idy; ir = hc + idx; ib = vc + idy; yAdj = vc - ihd2
text il it ir ib
handle hc yAdj: y adj 0 50000
path: M l vc L sx1 sy4 x1 y3 sx2 sy3 x2 y2 sx3 sy2 x3 y1 sx4 sy1 hc t sx5 sy1 x4 y1 sx6 sy2 x5 y2 sx7
  sy3 x6 y3 sx8 sy4 r vc sx8 sy5 x6 y4 sx7 sy6 x5 y5 sx6 sy7 x4 y6 sx5 sy8 hc b sx4 sy8 x3 y6 sx3 sy7 x2
  y5 sx2 sy6 x1 y4 sx1 sy5 Z)"},

{"star32", R"(
adjust adj = 37500
a = pin(0, adj, 50000); dx1 = wd2*98079/100000; dx2 = wd2*92388/100000; dx3 = wd2*83147/100000
dx4 = wd2*cos(45d); dx5 = wd2*55557/100000; dx6 = wd2*38268/100000; dx7 = wd2*19509/100000
dy1 = hd2*98079/100000; dy2 = hd2*92388/100000; dy3 = hd2*83147/100000; dy4 = hd2*sin(45d)
dy5 = hd2*55557/100000; dy6 = hd2*38268/100000; dy7 = hd2*19509/100000; x1 = hc - dx1; x2 = hc - dx2
x3 = hc - dx3; x4 = hc - dx4; x5 = hc - dx5; x6 = hc - dx6; x7 = hc - dx7; x8 = hc + dx7; x9 = hc + dx6
x10 = hc + dx5; x11 = hc + dx4; x12 = hc + dx3; x13 = hc + dx2; x14 = hc + dx1; y1 = vc - dy1
y2 = vc - dy2; y3 = vc - dy3; y4 = vc - dy4; y5 = vc - dy5; y6 = vc - dy6; y7 = vc - dy7; y8 = vc + dy7
y9 = vc + dy6; y10 = vc + dy5; y11 = vc + dy4; y12 = vc + dy3; y13 = vc + dy2; y14 = vc + dy1
iwd2 = wd2*a/50000; ihd2 = hd2*a/50000; sdx1 = iwd2*99518/100000; sdx2 = iwd2*95694/100000
sdx3 = iwd2*88192/100000; sdx4 = iwd2*77301/100000; sdx5 = iwd2*63439/100000; sdx6 = iwd2*47140/100000
sdx7 = iwd2*29028/100000; sdx8 = iwd2*9802/100000; sdy1 = ihd2*99518/100000; sdy2 = ihd2*95694/100000
sdy3 = ihd2*88192/100000; sdy4 = ihd2*77301/100000; sdy5 = ihd2*63439/100000; sdy6 = ihd2*47140/100000
sdy7 = ihd2*29028/100000; sdy8 = ihd2*9802/100000; sx1 = hc - sdx1; sx2 = hc - sdx2; sx3 = hc - sdx3
sx4 = hc - sdx4; sx5 = hc - sdx5; sx6 = hc - sdx6; sx7 = hc - sdx7; sx8 = hc - sdx8; sx9 = hc + sdx8
sx10 = hc + sdx7; sx11 = hc + sdx6; sx12 = hc + sdx5; sx13 = hc + sdx4; sx14 = hc + sdx3
sx15 = hc + sdx2; sx16 = hc + sdx1; sy1 = vc - sdy1; sy2 = vc - sdy2; sy3 = vc - sdy3; sy4 = vc - sdy4
sy5 = vc - sdy5; sy6 = vc - sdy6; sy7 = vc - sdy7; sy8 = vc - sdy8; sy9 = vc + sdy8; sy10 = vc + sdy7
sy11 = vc + sdy6; sy12 = vc + sdy5; sy13 = vc + sdy4; sy14 = vc + sdy3; sy15 = vc + sdy2
sy16 = vc + sdy1; idx = iwd2*cos(45d); idy = ihd2*sin(45d); il = hc - idx; it = vc - idy; ir = hc + idx
ib = vc + idy; yAdj = vc - ihd2
text il it ir ib
handle hc yAdj: y adj 0 ssd2
path: M l vc L sx1 sy8 x1 y7 sx2 sy7 x2 y6 sx3 sy6 x3 y5 sx4 sy5 x4 y4 sx5 sy4 x5 y3 sx6 sy3 x6 y2 sx7
  sy2 x7 y1 sx8 sy1 hc t sx9 sy1 x8 y1 sx10 sy2 x9 y2 sx11 sy3 x10 y3 sx12 sy4 x11 y4 sx13 sy5 x12 y5 sx14
  sy6 x13 y6 sx15 sy7 x14 y7 sx16 sy8 r vc sx16 sy9 x14 y8 sx15 sy10 x13 y9 sx14 sy11 x12 y10 sx13 sy12
  x11 y11 sx12 sy13 x10 y12 sx11 sy14 x9 y13 sx10 sy15 x8 y14 sx9 sy16 hc b sx8 sy16 x7 y14 sx7 sy15 x6
  y13 sx6 sy14 x5 y12 sx5 sy13 x4 y11 sx4 sy12 x3 y10 sx3 sy11 x2 y9 sx2 sy10 x1 y8 sx1 sy9 Z)"},

{"wave", R"(
adjust adj1 = 12500, adj2 = 0
a1 = pin(0, adj1, 20000); a2 = pin(-10000, adj2, 10000); y1 = h*a1/100000; dy2 = y1*10/3; y2 = y1 - dy2
y3 = y1 + dy2; y4 = b - y1; y5 = y4 - dy2; y6 = y4 + dy2; dx1 = w*a2/100000; of2 = w*a2/50000
dx2 = if(of2, 0, of2); x2 = l - dx2; dx5 = if(of2, of2, 0); x5 = r - dx5; dx3 = (dx2 + x5)/3
x3 = x2 + dx3; x4 = (x3 + x5)/2; x6 = l + dx5; x10 = r + dx2; x7 = x6 + dx3; x8 = (x7 + x10)/2
xAdj = hc + dx1; il = max(x2, x6); ir = min(x5, x10); it = h*a1/50000; ib = b - it
text il it ir ib
handle l y1: y adj1 0 20000
handle xAdj b: x adj2 -10000 10000
path: M x2 y1 C x3 y2 x4 y3 x5 y1 L x10 y4 C x8 y6 x7 y5 x6 y4 Z)"},

{"irregularSeal1", R"(
x5 = w*4627/21600; x21 = w*16702/21600; y3 = h*6320/21600; y9 = h*13937/21600
text x5 y3 x21 y9
path 21600 21600: M 10800 5800 L 14522 0 14155 5325 18380 4457 16702 7315 21097 8137 17607 10475 21600
  13290 16837 12942 18145 18095 14020 14457 13247 19737 10532 14935 8485 21600 7715 15627 4762 17617 5667
  13937 135 14587 3722 11775 0 8615 4627 7617 370 2295 7312 6320 8352 2295 Z)"},

{"irregularSeal2", R"(
x5 = w*5372/21600; x19 = w*14640/21600; y3 = h*6382/21600; y17 = h*15935/21600
text x5 y3 x19 y17
path 21600 21600: M 11462 4342 L 14790 0 14525 5777 18007 3172 16380 6532 21600 6645 16985 9402 18270
  11290 16380 12310 18877 15632 14640 14350 14942 17370 12180 15935 11612 18842 9872 17370 8700 19712 7527
  18125 4917 21600 4805 18240 1285 17825 3330 15370 0 12877 3935 11592 1172 8270 5372 7817 4502 3625 8550
  6382 9722 1887 Z)"},

{"star24", R"(
adjust adj = 37500
a = pin(0, adj, 50000); dx1 = wd2*cos(15d); dx2 = wd2*cos(30d); dx3 = wd2*cos(45d); dx4 = wd4
dx5 = wd2*cos(75d); dy1 = hd2*sin(75d); dy2 = hd2*sin(60d); dy3 = hd2*sin(45d); dy4 = hd4
dy5 = hd2*sin(15d); x1 = hc - dx1; x2 = hc - dx2; x3 = hc - dx3; x4 = hc - dx4; x5 = hc - dx5
x6 = hc + dx5; x7 = hc + dx4; x8 = hc + dx3; x9 = hc + dx2; x10 = hc + dx1; y1 = vc - dy1; y2 = vc - dy2
y3 = vc - dy3; y4 = vc - dy4; y5 = vc - dy5; y6 = vc + dy5; y7 = vc + dy4; y8 = vc + dy3; y9 = vc + dy2
y10 = vc + dy1; iwd2 = wd2*a/50000; ihd2 = hd2*a/50000; sdx1 = iwd2*99144/100000
sdx2 = iwd2*92388/100000; sdx3 = iwd2*79335/100000; sdx4 = iwd2*60876/100000; sdx5 = iwd2*38268/100000
sdx6 = iwd2*13053/100000; sdy1 = ihd2*99144/100000; sdy2 = ihd2*92388/100000; sdy3 = ihd2*79335/100000
sdy4 = ihd2*60876/100000; sdy5 = ihd2*38268/100000; sdy6 = ihd2*13053/100000; sx1 = hc - sdx1
sx2 = hc - sdx2; sx3 = hc - sdx3; sx4 = hc - sdx4; sx5 = hc - sdx5; sx6 = hc - sdx6; sx7 = hc + sdx6
sx8 = hc + sdx5; sx9 = hc + sdx4; sx10 = hc + sdx3; sx11 = hc + sdx2; sx12 = hc + sdx1; sy1 = vc - sdy1
sy2 = vc - sdy2; sy3 = vc - sdy3; sy4 = vc - sdy4; sy5 = vc - sdy5; sy6 = vc - sdy6; sy7 = vc + sdy6
sy8 = vc + sdy5; sy9 = vc + sdy4; sy10 = vc + sdy3; sy11 = vc + sdy2; sy12 = vc + sdy1
idx = iwd2*cos(45d); idy = ihd2*sin(45d); il = hc - idx; it = vc - idy; ir = hc + idx; ib = vc + idy
yAdj = vc - ihd2
text il it ir ib
handle hc yAdj: y adj 0 ssd2
path: M l vc L sx1 sy6 x1 y5 sx2 sy5 x2 y4 sx3 sy4 x3 y3 sx4 sy3 x4 y2 sx5 sy2 x5 y1 sx6 sy1 hc t sx7
  sy1 x6 y1 sx8 sy2 x7 y2 sx9 sy3 x8 y3 sx10 sy4 x9 y4 sx11 sy5 x10 y5 sx12 sy6 r vc sx12 sy7 x10 y6 sx11
  sy8 x9 y7 sx10 sy9 x8 y8 sx9 sy10 x7 y9 sx8 sy11 x6 y10 sx7 sy12 hc b sx6 sy12 x5 y10 sx5 sy11 x4 y9 sx4
  sy10 x3 y8 sx3 sy9 x2 y7 sx2 sy8 x1 y6 sx1 sy7 Z)"},

{"verticalScroll", R"(
adjust adj = 12500
a = pin(0, adj, 25000); ch = ss*a/100000; ch2 = ch/2; ch4 = ch/4; x3 = ch + ch2; x4 = ch + ch
x6 = r - ch; x7 = r - ch2; y3 = b - ch; y4 = b - ch2
text ch ch x6 y4
handle l ch: y adj 0 25000
path unstroked: M ch2 b A ch2 ch2 90d -90d L ch2 y4 A ch4 ch4 90d -180d L ch y3 ch ch2 A ch2 ch2 180d
  90d L x7 t A ch2 ch2 270d 180d L x6 ch x6 y4 A ch2 ch2 0 90d Z M x4 ch2 A ch2 ch2 0 90d ch4 ch4 90d 180d
  Z
path darkenLess unstroked: M x4 ch2 A ch2 ch2 0 90d ch4 ch4 90d 180d Z M ch y4 A ch2 ch2 0 270d ch4 ch4
  270d 180d Z
path unfilled: M ch y3 L ch ch2 A ch2 ch2 180d 90d L x7 t A ch2 ch2 270d 180d L x6 ch x6 y4 A ch2 ch2 0
  90d L ch2 b A ch2 ch2 90d 180d Z M x3 t A ch2 ch2 270d 180d ch4 ch4 90d 180d L x4 ch2 M x6 ch L x3 ch M
  ch2 y3 A ch4 ch4 270d 180d L ch y4 M ch2 b A ch2 ch2 90d -90d L ch y3)"},

{"horizontalScroll", R"(
adjust adj = 12500
a = pin(0, adj, 25000); ch = ss*a/100000; ch2 = ch/2; ch4 = ch/4; y3 = ch + ch2; y4 = ch + ch
y6 = b - ch; y7 = b - ch2; y5 = y6 - ch2; x3 = r - ch; x4 = r - ch2
text ch ch x4 y6
handle ch t: x adj 0 25000
path unstroked: M r ch2 A ch2 ch2 0 90d L x4 ch2 A ch4 ch4 0 180d L x3 ch ch2 ch A ch2 ch2 270d -90d L l
  y7 A ch2 ch2 180d -180d L ch y6 x4 y6 A ch2 ch2 90d -90d Z M ch2 y4 A ch2 ch2 90d -90d ch4 ch4 0 -180d Z
path darkenLess unstroked: M ch2 y4 A ch2 ch2 90d -90d ch4 ch4 0 -180d Z M x4 ch A ch2 ch2 90d -270d ch4
  ch4 180d -180d Z
path unfilled: M l y3 A ch2 ch2 180d 90d L x3 ch x3 ch2 A ch2 ch2 180d 180d L r y5 A ch2 ch2 0 90d L ch
  y6 ch y7 A ch2 ch2 0 180d Z M x3 ch L x4 ch A ch2 ch2 90d -90d M x4 ch L x4 ch2 A ch4 ch4 0 180d M ch2
  y4 L ch2 y3 A ch4 ch4 180d 180d ch2 ch2 0 180d M ch y3 L ch y6)"},

{"ellipseRibbon", R"(
adjust adj1 = 25000, adj2 = 50000, adj3 = 12500
a1 = pin(0, adj1, 100000); a2 = pin(25000, adj2, 75000); q10 = 100000 - a1; q11 = q10/2; q12 = a1 - q11
minAdj3 = max(0, q12); a3 = pin(minAdj3, adj3, a1); dx2 = w*a2/200000; x2 = hc - dx2; x3 = x2 + wd8
x4 = r - x3; x5 = r - x2; x6 = r - wd8; dy1 = h*a3/100000; f1 = 4*dy1/w; q1 = x3*x3/w; q2 = x3 - q1
y1 = f1*q2; cx1 = x3/2; cy1 = f1*cx1; cx2 = r - cx1; q1 = h*a1/100000; dy3 = q1 - dy1; q3 = x2*x2/w
q4 = x2 - q3; q5 = f1*q4; y3 = q5 + dy3; q6 = dy1 + dy3 - y3; q7 = q6 + dy1; cy3 = q7 + dy3; rh = b - q1
q8 = dy1*14/16; y2 = (q8 + rh)/2; y5 = q5 + rh; y6 = y3 + rh; cx4 = x2/2; q9 = f1*cx4; cy4 = q9 + rh
cx5 = r - cx4; cy6 = cy3 + rh; y7 = y1 + dy3; cy7 = q1 + q1 - y7; y8 = b - dy1
text x2 q1 x5 y6
handle hc q1: y adj1 0 100000
handle x2 b: x adj2 25000 75000
handle l y8: y adj3 minAdj3 a1
path unstroked: M l t Q cx1 cy1 x3 y1 L x2 y3 Q hc cy3 x5 y3 L x4 y1 Q cx2 cy1 r t L x6 y2 r rh Q cx5
  cy4 x5 y5 L x5 y6 Q hc cy6 x2 y6 L x2 y5 Q cx4 cy4 l rh L wd8 y2 Z
path darkenLess unstroked: M x3 y7 L x3 y1 x2 y3 Q hc cy3 x5 y3 L x4 y1 x4 y7 Q hc cy7 x3 y7 Z
path unfilled: M l t Q cx1 cy1 x3 y1 L x2 y3 Q hc cy3 x5 y3 L x4 y1 Q cx2 cy1 r t L x6 y2 r rh Q cx5 cy4
  x5 y5 L x5 y6 Q hc cy6 x2 y6 L x2 y5 Q cx4 cy4 l rh L wd8 y2 Z M x2 y5 L x2 y3 M x5 y3 L x5 y5 M x3 y1 L
  x3 y7 M x4 y7 L x4 y1)"},

{"ellipseRibbon2", R"(
adjust adj1 = 25000, adj2 = 50000, adj3 = 12500
a1 = pin(0, adj1, 100000); a2 = pin(25000, adj2, 75000); q10 = 100000 - a1; q11 = q10/2; q12 = a1 - q11
minAdj3 = max(0, q12); a3 = pin(minAdj3, adj3, a1); dx2 = w*a2/200000; x2 = hc - dx2; x3 = x2 + wd8
x4 = r - x3; x5 = r - x2; x6 = r - wd8; dy1 = h*a3/100000; f1 = 4*dy1/w; q1 = x3*x3/w; q2 = x3 - q1
u1 = f1*q2; y1 = b - u1; cx1 = x3/2; cu1 = f1*cx1; cy1 = b - cu1; cx2 = r - cx1; q1 = h*a1/100000
dy3 = q1 - dy1; q3 = x2*x2/w; q4 = x2 - q3; q5 = f1*q4; u3 = q5 + dy3; y3 = b - u3; q6 = dy1 + dy3 - u3
q7 = q6 + dy1; cu3 = q7 + dy3; cy3 = b - cu3; rh = b - q1; q8 = dy1*14/16; u2 = (q8 + rh)/2; y2 = b - u2
u5 = q5 + rh; y5 = b - u5; u6 = u3 + rh; y6 = b - u6; cx4 = x2/2; q9 = f1*cx4; cu4 = q9 + rh
cy4 = b - cu4; cx5 = r - cx4; cu6 = cu3 + rh; cy6 = b - cu6; u7 = u1 + dy3; y7 = b - u7
cu7 = q1 + q1 - u7; cy7 = b - cu7
text x2 y6 x5 rh
handle hc rh: y adj1 0 100000
handle x2 t: x adj2 25000 100000
handle l dy1: y adj3 minAdj3 a1
path unstroked: M l b Q cx1 cy1 x3 y1 L x2 y3 Q hc cy3 x5 y3 L x4 y1 Q cx2 cy1 r b L x6 y2 r q1 Q cx5
  cy4 x5 y5 L x5 y6 Q hc cy6 x2 y6 L x2 y5 Q cx4 cy4 l q1 L wd8 y2 Z
path darkenLess unstroked: M x3 y7 L x3 y1 x2 y3 Q hc cy3 x5 y3 L x4 y1 x4 y7 Q hc cy7 x3 y7 Z
path unfilled: M l b L wd8 y2 l q1 Q cx4 cy4 x2 y5 L x2 y6 Q hc cy6 x5 y6 L x5 y5 Q cx5 cy4 r q1 L x6 y2
  r b Q cx2 cy1 x4 y1 L x5 y3 Q hc cy3 x2 y3 L x3 y1 Q cx1 cy1 l b Z M x2 y3 L x2 y5 M x5 y5 L x5 y3 M x3
  y7 L x3 y1 M x4 y1 L x4 y7)"},

{"star4", R"(
adjust adj = 12500
a = pin(0, adj, 50000); iwd2 = wd2*a/50000; ihd2 = hd2*a/50000; sdx = iwd2*cos(45d); sdy = ihd2*sin(45d)
sx1 = hc - sdx; sx2 = hc + sdx; sy1 = vc - sdy; sy2 = vc + sdy; yAdj = vc - ihd2
text sx1 sy1 sx2 sy2
handle hc yAdj: y adj 0 50000
path: M l vc L sx1 sy1 hc t sx2 sy1 r vc sx2 sy2 hc b sx1 sy2 Z)"},

{"doubleWave", R"(
adjust adj1 = 6250, adj2 = 0
a1 = pin(0, adj1, 12500); a2 = pin(-10000, adj2, 10000); y1 = h*a1/100000; dy2 = y1*10/3; y2 = y1 - dy2
y3 = y1 + dy2; y4 = b - y1; y5 = y4 - dy2; y6 = y4 + dy2; dx1 = w*a2/100000; of2 = w*a2/50000
dx2 = if(of2, 0, of2); x2 = l - dx2; dx8 = if(of2, of2, 0); x8 = r - dx8; dx3 = (dx2 + x8)/6
x3 = x2 + dx3; dx4 = (dx2 + x8)/3; x4 = x2 + dx4; x5 = (x2 + x8)/2; x6 = x5 + dx3; x7 = (x6 + x8)/2
x9 = l + dx8; x15 = r + dx2; x10 = x9 + dx3; x11 = x9 + dx4; x12 = (x9 + x15)/2; x13 = x12 + dx3
x14 = (x13 + x15)/2; xAdj = hc + dx1; il = max(x2, x9); ir = min(x8, x15); it = h*a1/50000; ib = b - it
text il it ir ib
handle l y1: y adj1 0 12500
handle xAdj b: x adj2 -10000 10000
path: M x2 y1 C x3 y2 x4 y3 x5 y1 x6 y2 x7 y3 x8 y1 L x15 y4 C x14 y6 x13 y5 x12 y4 x11 y6 x10 y5 x9 y4
  Z)"},

{"star6", R"(
adjust adj = 28868, hf = 115470
a = pin(0, adj, 50000); swd2 = wd2*hf/100000; dx1 = swd2*cos(30d); x1 = hc - dx1; x2 = hc + dx1
y2 = vc + hd4; iwd2 = swd2*a/50000; ihd2 = hd2*a/50000; sdx2 = iwd2/2; sx1 = hc - iwd2; sx2 = hc - sdx2
sx3 = hc + sdx2; sx4 = hc + iwd2; sdy1 = ihd2*sin(60d); sy1 = vc - sdy1; sy2 = vc + sdy1
yAdj = vc - ihd2
text sx1 sy1 sx4 sy2
handle hc yAdj: y adj 0 50000
path: M x1 hd4 L sx2 sy1 hc t sx3 sy1 x2 hd4 sx4 vc x2 y2 sx3 sy2 hc b sx2 sy2 x1 y2 sx1 vc Z)"},

{"star7", R"(
adjust adj = 34601, hf = 102572, vf = 105210
a = pin(0, adj, 50000); swd2 = wd2*hf/100000; shd2 = hd2*vf/100000; svc = vc*vf/100000
dx1 = swd2*97493/100000; dx2 = swd2*78183/100000; dx3 = swd2*43388/100000; dy1 = shd2*62349/100000
dy2 = shd2*22252/100000; dy3 = shd2*90097/100000; x1 = hc - dx1; x2 = hc - dx2; x3 = hc - dx3
x4 = hc + dx3; x5 = hc + dx2; x6 = hc + dx1; y1 = svc - dy1; y2 = svc + dy2; y3 = svc + dy3
iwd2 = swd2*a/50000; ihd2 = shd2*a/50000; sdx1 = iwd2*97493/100000; sdx2 = iwd2*78183/100000
sdx3 = iwd2*43388/100000; sx1 = hc - sdx1; sx2 = hc - sdx2; sx3 = hc - sdx3; sx4 = hc + sdx3
sx5 = hc + sdx2; sx6 = hc + sdx1; sdy1 = ihd2*90097/100000; sdy2 = ihd2*22252/100000
sdy3 = ihd2*62349/100000; sy1 = svc - sdy1; sy2 = svc - sdy2; sy3 = svc + sdy3; sy4 = svc + ihd2
yAdj = svc - ihd2
text sx2 sy1 sx5 sy3
handle hc yAdj: y adj 0 50000
path: M x1 y2 L sx1 sy2 x2 y1 sx3 sy1 hc t sx4 sy1 x5 y1 sx6 sy2 x6 y2 sx5 sy3 x4 y3 hc sy4 x3 y3 sx2
  sy3 Z)"},

{"star10", R"(
adjust adj = 42533, hf = 105146
a = pin(0, adj, 50000); swd2 = wd2*hf/100000; dx1 = swd2*95106/100000; dx2 = swd2*58779/100000
x1 = hc - dx1; x2 = hc - dx2; x3 = hc + dx2; x4 = hc + dx1; dy1 = hd2*80902/100000
dy2 = hd2*30902/100000; y1 = vc - dy1; y2 = vc - dy2; y3 = vc + dy2; y4 = vc + dy1; iwd2 = swd2*a/50000
ihd2 = hd2*a/50000; sdx1 = iwd2*80902/100000; sdx2 = iwd2*30902/100000; sdy1 = ihd2*95106/100000
sdy2 = ihd2*58779/100000; sx1 = hc - iwd2; sx2 = hc - sdx1; sx3 = hc - sdx2; sx4 = hc + sdx2
sx5 = hc + sdx1; sx6 = hc + iwd2; sy1 = vc - sdy1; sy2 = vc - sdy2; sy3 = vc + sdy2; sy4 = vc + sdy1
yAdj = vc - ihd2
text sx2 sy2 sx5 sy3
handle hc yAdj: y adj 0 50000
path: M x1 y2 L sx2 sy2 x2 y1 sx3 sy1 hc t sx4 sy1 x3 y1 sx5 sy2 x4 y2 sx6 vc x4 y3 sx5 sy3 x3 y4 sx4
  sy4 hc b sx3 sy4 x2 y4 sx2 sy3 x1 y3 sx1 vc Z)"},

{"star12", R"(
adjust adj = 37500
a = pin(0, adj, 50000); dx1 = wd2*cos(30d); dy1 = hd2*sin(60d); x1 = hc - dx1; x3 = w*3/4; x4 = hc + dx1
y1 = vc - dy1; y3 = h*3/4; y4 = vc + dy1; iwd2 = wd2*a/50000; ihd2 = hd2*a/50000; sdx1 = iwd2*cos(15d)
sdx2 = iwd2*cos(45d); sdx3 = iwd2*cos(75d); sdy1 = ihd2*sin(75d); sdy2 = ihd2*sin(45d)
sdy3 = ihd2*sin(15d); sx1 = hc - sdx1; sx2 = hc - sdx2; sx3 = hc - sdx3; sx4 = hc + sdx3
sx5 = hc + sdx2; sx6 = hc + sdx1; sy1 = vc - sdy1; sy2 = vc - sdy2; sy3 = vc - sdy3; sy4 = vc + sdy3
sy5 = vc + sdy2; sy6 = vc + sdy1; yAdj = vc - ihd2
text sx2 sy2 sx5 sy5
handle hc yAdj: y adj 0 50000
path: M l vc L sx1 sy3 x1 hd4 sx2 sy2 wd4 y1 sx3 sy1 hc t sx4 sy1 x3 y1 sx5 sy2 x4 hd4 sx6 sy3 r vc sx6
  sy4 x4 y3 sx5 sy5 x3 y4 sx4 sy6 hc b sx3 sy6 wd4 y4 sx2 sy5 x1 y3 sx1 sy4 Z)"},

{"leftRightRibbon", R"(
adjust adj1 = 50000, adj2 = 50000, adj3 = 16667
a3 = pin(0, adj3, 33333); maxAdj1 = 100000 - a3; a1 = pin(0, adj1, maxAdj1); w1 = wd2 - wd32
maxAdj2 = 100000*w1/ss; a2 = pin(0, adj2, maxAdj2); x1 = ss*a2/100000; x4 = r - x1; dy1 = h*a1/200000
dy2 = h*a3/(-200000); ly1 = vc + dy2 - dy1; ry4 = vc + dy1 - dy2; ly2 = ly1 + dy1; ry3 = b - ly2
ly4 = ly2*2; ry1 = b - ly4; ly3 = ly4 - ly1; ry2 = b - ly3; hR = a3*ss/400000; x2 = hc - wd32
x3 = hc + wd32; y1 = ly1 + hR; y2 = ry2 - hR
text x1 ly1 x4 ry4
handle x4 ry2: y adj1 0 maxAdj1
handle x1 t: x adj2 0 maxAdj2
handle x3 ry2: y adj3 0 33333
path unstroked: M l ly2 L x1 t x1 ly1 hc ly1 A wd32 hR 270d 180d wd32 hR 270d -180d L x4 ry2 x4 ry1 r
  ry3 x4 b x4 ry4 hc ry4 A wd32 hR 90d 90d L x2 ly3 x1 ly3 x1 ly4 Z
path darkenLess unstroked: M x3 y1 A wd32 hR 0 90d wd32 hR 270d -180d L x3 ry2 Z
path unfilled: M l ly2 L x1 t x1 ly1 hc ly1 A wd32 hR 270d 180d wd32 hR 270d -180d L x4 ry2 x4 ry1 r ry3
  x4 b x4 ry4 hc ry4 A wd32 hR 90d 90d L x2 ly3 x1 ly3 x1 ly4 Z M x3 y1 L x3 ry2 M x2 y2 L x2 ly3)"},

};
// clang-format on

}  // namespace

// Formulas run in order and may reuse a name: ellipseRibbon sets q1 = x3*x3/w for q2, then
// overwrites it with h*a1/100000 for all later uses, so its lines must not be reordered. In the
// stars, a/50000 is the ratio of the inner to the outer radius: with w = 2000 and the default
// 37500, star8 has iwd2 = 1000*37500/50000 = 750. In wave, the sign of of2 picks the edge to move
// in: w = 1000 and adj2 = 10000 give of2 = 200, so the top spans 0 to 800 and the bottom 200 to
// 1000.
const std::span<const PresetShape> kStarPresets(kShapes);

}  // namespace kx
