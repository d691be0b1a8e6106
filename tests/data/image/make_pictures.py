#!/usr/bin/python3
"""Makes the pictures of this folder, and beside each what ImageMagick sees in it.

  make_pictures.py     in the folder itself

All show one small test card, whose odd size lets every row end within a byte or a block. NAME.rgba holds the
pixels of NAME, 4 bytes each. Pillow and ImageMagick write what they can; what they cannot is put together here.
"""
import itertools
import pathlib
import struct
import subprocess
import zlib

from PIL import Image, ImageCms, ImageDraw, ImageFilter

WIDTH, HEIGHT = 27, 19


def test_card():
    """Colours that change smoothly, hard edges, and a hole with a soft rim."""
    card = Image.new("RGBA", (WIDTH, HEIGHT))
    card.putdata([(x * 255 // WIDTH, y * 255 // HEIGHT, 255 - x * 255 // WIDTH, 255)
                  for y in range(HEIGHT) for x in range(WIDTH)])
    draw = ImageDraw.Draw(card)
    for x, color in ((2, "red"), (10, "black"), (18, "white")):
        draw.rectangle((x, 2, x + 6, 6), fill=color)
    draw.line((1, 17, 12, 8), fill="yellow")
    draw.ellipse((14, 8, 25, 17), fill=(0, 128, 0, 0), outline=(0, 0, 128, 128))
    return card


CARD = test_card()
HOLE = CARD.copy()
HOLE.putalpha(CARD.getchannel("A").point(lambda value: 255 if value > 127 else 0))
FLAT = Image.alpha_composite(Image.new("RGBA", CARD.size, "white"), CARD).convert("RGB")
GREY = FLAT.convert("L")


def convert(image, name, *options):
    """Has ImageMagick write the picture."""
    image.save("/tmp/card.png")
    subprocess.run(["/usr/bin/convert", "/tmp/card.png", "-strip", *options, name], check=True)


def pack(values, bits):
    """A row of samples, each of so many bits."""
    number = 0
    for value in values:
        number = number << bits | value
    spare = -len(values) * bits % 8
    return (number << spare).to_bytes((len(values) * bits + spare) // 8, "big")


# ---- PNG: every colour type and depth, as the standard lists them

ADAM7 = ((0, 0, 8, 8), (4, 0, 8, 8), (0, 4, 4, 8), (2, 0, 4, 4), (0, 2, 2, 4), (1, 0, 2, 2), (0, 1, 1, 2))


def write_png(name, kind, depth, samples, interlaced=False, **chunks):
    """samples(x, y) gives the samples of a pixel, of `depth` bits each."""
    passes = ADAM7 if interlaced else ((0, 0, 1, 1),)
    data = b""
    for left, top, right, down in passes:
        for y in range(top, HEIGHT, down):
            row = [sample for x in range(left, WIDTH, right) for sample in samples(x, y)]
            if row:
                data += b"\0" + pack(row, depth)
    header = struct.pack(">IIBBBBB", WIDTH, HEIGHT, depth, kind, 0, 0, int(interlaced))
    with open(name, "wb") as file:
        file.write(b"\x89PNG\r\n\x1a\n")
        for tag, body in {"IHDR": header, **chunks, "IDAT": zlib.compress(data, 9), "IEND": b""}.items():
            chunk = tag.encode() + body
            file.write(struct.pack(">I", len(body)) + chunk + struct.pack(">I", zlib.crc32(chunk)))


def make_png():
    def scaled(image, depth):
        def samples(x, y):
            pixel = image.getpixel((x, y))
            return [value * (2 ** depth - 1) // 255 for value in (pixel if isinstance(pixel, tuple) else (pixel,))]
        return samples

    for depth, interlaced in itertools.product((1, 2, 4, 8, 16), (False, True)):
        suffix = f"{depth}{'_interlaced' if interlaced else ''}.png"
        write_png("grey" + suffix, 0, depth, scaled(GREY, depth), interlaced)
        if depth < 16:
            few = CARD.quantize(2 ** depth)
            palette = few.getpalette("RGBA")[:4 << depth]
            write_png("palette" + suffix, 3, depth, lambda x, y: (few.getpixel((x, y)),), interlaced,
                      PLTE=bytes(value for i, value in enumerate(palette) if i % 4 < 3), tRNS=bytes(palette[3::4]))
        if depth >= 8:
            write_png("rgb" + suffix, 2, depth, scaled(FLAT, depth), interlaced)
            write_png("rgba" + suffix, 6, depth, scaled(CARD, depth), interlaced)
            write_png("grey_opacity" + suffix, 4, depth, scaled(CARD.convert("LA"), depth), interlaced)
    for depth, white in ((4, 15), (16, 65535)):
        write_png(f"grey{depth}_key.png", 0, depth, scaled(GREY, depth), tRNS=struct.pack(">H", white))
    for depth, red in ((8, 255), (16, 65535)):
        write_png(f"rgb{depth}_key.png", 2, depth, scaled(FLAT, depth), tRNS=struct.pack(">HHH", red, 0, 0))


# ---- JPEG

def make_jpeg():
    options = {"quality": 90, "optimize": True}
    soft = FLAT.filter(ImageFilter.GaussianBlur(2))  # hard edges look a little different in every program
    soft.convert("L").save("grey.jpg", **options)
    soft.save("color.jpg", subsampling=0, **options)
    soft.save("subsampled.jpg", subsampling=2, dpi=(118, 118), **options)
    soft.save("progressive.jpg", subsampling=2, progressive=True, **options)
    soft.convert("CMYK").save("cmyk.jpg", **options)


# ---- BMP

def write_bmp(name, header, palette, pixels):
    offset = 14 + len(header) + len(palette)
    file = b"BM" + struct.pack("<III", offset + len(pixels), 0, offset) + header + palette + pixels
    pathlib.Path(name).write_bytes(file)


def info_header(bits, compression=0, height=HEIGHT, size=40):
    return struct.pack("<IiiHHIIiiII", size, WIDTH, height, 1, bits, compression, 0, 0, 0, 0, 0).ljust(size, b"\0")


def runs(row, bits):
    """Run-length code of a row: the first pixels one by one, the others in runs."""
    def unit(value):
        return bytes(reversed(value)) if bits == 24 else bytes([value * 17 if bits == 4 else value])

    literal = pack(row[:5], 4) if bits == 4 else b"".join(map(unit, row[:5]))
    code = b"\0\5" + literal + b"\0" * (len(literal) % 2)
    for value, group in itertools.groupby(row[5:]):
        code += bytes([len(list(group))]) + unit(value)
    return code + b"\0\0"


def make_bmp():
    for name, image, options in (
            ("core8", FLAT.quantize(200), ("BMP2:",)), ("core24", FLAT, ("BMP2:",)),
            ("info1", FLAT.convert("1"), ("BMP3:",)), ("info8", FLAT.quantize(200), ("-compress", "None", "BMP3:")),
            ("info24", FLAT, ("BMP3:",)), ("runs8", FLAT.quantize(20), ("-compress", "RLE", "BMP3:")),
            ("v5", CARD, ("BMP:",)),
            *((kind.lower(), HOLE if kind[0] == "A" else FLAT, ("-define", f"bmp:subtype={kind}", "BMP:"))
              for kind in ("RGB555", "RGB565", "ARGB1555"))):
        convert(image, f"{options[-1]}{name}.bmp", *options[:-1])

    v5 = pathlib.Path("v5.bmp").read_bytes()
    write_bmp("v4.bmp", struct.pack("<I", 108) + v5[18:122], b"", v5[138:])

    few = FLAT.quantize(16)
    palette = b"".join(bytes((*reversed(few.getpalette()[i:i + 3]), 0)) for i in range(0, 48, 3))
    indexes = [[few.getpixel((x, y)) for x in range(WIDTH)] for y in reversed(range(HEIGHT))]
    colors = [[FLAT.getpixel((x, y)) for x in range(WIDTH)] for y in reversed(range(HEIGHT))]
    rows = [b"".join(bytes(reversed(color)) for color in row).ljust(84, b"\0") for row in colors]
    write_bmp("info4.bmp", info_header(4), palette, b"".join(pack(row, 4).ljust(16, b"\0") for row in indexes))
    write_bmp("runs4.bmp", info_header(4, 2), palette, b"".join(runs(row, 4) for row in indexes) + b"\0\1")
    write_bmp("top_down.bmp", info_header(24, height=-HEIGHT), b"", b"".join(reversed(rows)))
    write_bmp("os2_runs24.bmp", info_header(24, 4, size=64), b"", b"".join(runs(row, 24) for row in colors) + b"\0\1")
    for number, inner in ((4, "color.jpg"), (5, "rgb8.png")):
        write_bmp(f"inner_{inner[-3:]}.bmp", info_header(0, number), b"", pathlib.Path(inner).read_bytes())
    pathlib.Path("packed.dib").write_bytes(pathlib.Path("info8.bmp").read_bytes()[14:])


# ---- GIF, PCX, WBMP

def make_small():
    for colors in (2, 16, 256):
        FLAT.quantize(colors).save(f"colors{colors}.gif", interlace=0)
    convert(HOLE, "hole.gif")
    convert(HOLE, "hole_interlaced.gif", "-interlace", "GIF")
    convert(FLAT.crop((4, 3, 20, 15)), "part.gif", "-page", f"{WIDTH}x{HEIGHT}+4+3")
    FLAT.quantize(64).save("moving.gif", save_all=True, append_images=[GREY.convert("P")])

    FLAT.convert("1").save("mono.pcx")
    GREY.save("grey.pcx")
    FLAT.quantize(200).save("palette.pcx")
    FLAT.save("color.pcx")
    convert(CARD, "opacity.pcx")
    few = FLAT.quantize(16)
    header = struct.pack("<BBBBHHHHHH", 10, 5, 1, 1, 0, 0, WIDTH - 1, HEIGHT - 1, 96, 96)
    header += bytes(few.getpalette()[:48]) + struct.pack("<BBHH", 0, 4, 4, 1)
    planes = b""
    for y in range(HEIGHT):
        for bit in range(4):
            planes += pack([few.getpixel((x, y)) >> bit & 1 for x in range(WIDTH)], 1).ljust(4, b"\0")
    code = b"".join(bytes([0xC0 | 1, byte]) for byte in planes)
    pathlib.Path("planes.pcx").write_bytes(header.ljust(128, b"\0") + code)

    convert(FLAT.convert("1"), "mono.wbmp")


# ---- TIFF

def make_tiff():
    mono = FLAT.convert("1")
    for name, image, compression in (
            ("mono", mono, "raw"), ("fax3", mono, "group3"), ("fax4", mono, "group4"), ("grey", GREY, "tiff_lzw"),
            ("palette", FLAT.quantize(200), "packbits"), ("color", FLAT, "tiff_lzw"),
            ("opacity", CARD, "tiff_adobe_deflate"),
            ("grey_opacity", CARD.convert("LA"), "tiff_lzw"), ("cmyk", FLAT.convert("CMYK"), "tiff_deflate"),
            ("jpeg", FLAT, "jpeg")):
        image.save(f"{name}.tif", compression=compression)
    for name, image, *options in (
            ("tiles", FLAT, "-define", "tiff:tile-geometry=16x16"),
            ("plain_tiles", FLAT, "-compress", "None", "-define", "tiff:tile-geometry=16x16"),
            ("grey_opacity16", CARD.convert("LA"), "-depth", "16"), ("planes", FLAT, "-interlace", "plane"),
            ("color16", FLAT, "-depth", "16"), ("grey16", GREY, "-depth", "16"),
            ("big_endian", FLAT, "-define", "tiff:endian=msb"), ("white_is_zero", GREY, "-define", "quantum:polarity=min-is-white"),
            ("strips", FLAT, "-compress", "Zip", "-define", "tiff:rows-per-strip=4")):
        convert(image, f"{name}.tif", *options)
    write_numbers("float_grey.tif", GREY, "e", rows_in_strip=5)
    write_numbers("float_opacity.tif", CARD, "f", tile=16)
    write_numbers("double_planes.tif", FLAT, "d", apart=True)
    write_numbers("measured.tif", GREY, "i")
    write_numbers("cmyk16.tif", FLAT.convert("CMYK"), "H")
    to_lab = ImageCms.buildTransform(ImageCms.createProfile("sRGB"), ImageCms.createProfile("LAB"), "RGB", "LAB")
    ImageCms.applyTransform(GREY.convert("RGB"), to_lab).save("lab_grey.tif", compression="tiff_lzw")


def write_numbers(name, image, code, rows_in_strip=HEIGHT, tile=0, apart=False):
    """Samples that few programs write: floating-point ones from 0 to 1, or signed ones around 0."""
    kinds = {"e": (16, 3), "f": (32, 3), "d": (64, 3), "i": (32, 2), "H": (16, 1)}
    convert_value = {"i": lambda value: (value - 128) * 1000, "H": lambda value: value * 257}.get(code, lambda value: value / 255)
    bits, sample_format = kinds[code]
    count = len(image.getbands())
    width, height = (tile, tile) if tile else (WIDTH, rows_in_strip)

    def block(left, top, bands):
        rows = height if tile else min(height, HEIGHT - top)
        values = [image.getpixel((min(x, WIDTH - 1), min(y, HEIGHT - 1))) for y in range(top, top + rows)
                  for x in range(left, left + width)]
        samples = [(value if count > 1 else (value,))[band] for value in values for band in bands]
        return struct.pack(f"<{len(samples)}{code}", *map(convert_value, samples))

    planes = [[band] for band in range(count)] if apart else [range(count)]
    blocks = [block(left, top, bands) for bands in planes for top in range(0, HEIGHT, height) for left in range(0, WIDTH, width)]
    entries = {256: WIDTH, 257: HEIGHT, 258: [bits] * count, 259: 1, 262: 5 if image.mode == "CMYK" else 2 if count > 1 else 1, 277: count,
               284: 2 if apart else 1, 339: [sample_format] * count}
    if image.mode == "RGBA":
        entries[338] = 2
    places, sizes = (324, 325) if tile else (273, 279)
    entries.update({322: tile, 323: tile} if tile else {278: rows_in_strip})
    entries[sizes] = [len(data) for data in blocks]
    entries[places] = [0] * len(blocks)
    short = {258, 338, 339}
    pixels_at = 8 + 2 + 12 * len(entries) + 4 + 4 * sum(len(v) for v in entries.values() if isinstance(v, list))
    entries[places] = [pixels_at + sum(entries[sizes][:i]) for i in range(len(blocks))]

    directory, behind = struct.pack("<H", len(entries)), b""
    for tag, value in sorted(entries.items()):
        values = value if isinstance(value, list) else [value]
        packed = struct.pack(f"<{len(values)}{'H' if tag in short else 'I'}", *values)
        if len(packed) > 4:
            packed, behind = struct.pack("<I", 8 + 2 + 12 * len(entries) + 4 + len(behind)), behind + packed
        directory += struct.pack("<HHI", tag, 3 if tag in short else 4, len(values)) + packed.ljust(4, b"\0")
    file = b"II*\0\x08\0\0\0" + directory + bytes(4) + behind
    pathlib.Path(name).write_bytes(file.ljust(pixels_at, b"\0") + b"".join(blocks))


# ImageMagick reads these wrongly or not at all.
SAME_AS = {"argb1555.bmp": "hole.gif", "mono.pcx": "mono.tif", "inner_jpg.bmp": "color.jpg", "inner_png.bmp": "rgb8.png", "os2_runs24.bmp": "info24.bmp",
           "packed.dib": "info8.bmp", "float_grey.tif": "grey.tif", "measured.tif": "grey.tif",
           "float_opacity.tif": "opacity.tif", "double_planes.tif": "color.tif", "cmyk16.tif": "cmyk.tif",
           "lab_grey.tif": "grey.tif"}


def write_expected(name):
    source = SAME_AS.get(name, name)
    subprocess.run(["/usr/bin/convert", "-background", "none", f"{source}[0]", "-flatten", "-colorspace", "sRGB", "-depth", "8",
                    f"RGBA:{name}.rgba"], check=True)


if __name__ == "__main__":
    for make in (make_png, make_jpeg, make_bmp, make_small, make_tiff):
        make()
    for path in sorted(pathlib.Path().iterdir()):
        if path.suffix not in (".py", ".rgba"):
            write_expected(path.name)
