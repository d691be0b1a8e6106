#!/usr/bin/env python3
"""Checks every include of the engine against tools/floors.txt. Prints what breaks the table; exit 1 then."""
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
INCLUDE = re.compile(r'^#include "((?:engine|platform)/[^"]+)"', re.M)


def short(path):
    return path.removeprefix("engine/")


def read_table():
    """The floor of each folder, and the exceptions as pairs of path prefixes."""
    floors, exceptions = {}, set()
    for line in (ROOT / "tools/floors.txt").read_text().splitlines():
        words = line.split("#")[0].split()
        if words and words[0] == "except":
            exceptions.add((words[1], words[2]))
        elif words:
            floors.update(dict.fromkeys(words[1:], float(words[0])))
    return floors, exceptions


def floor_of(path, floors):
    """That of the innermost folder around the file that the table names."""
    return next((floors[str(folder)] for folder in pathlib.PurePath(path).parents if str(folder) in floors), None)


def faults():
    floors, exceptions = read_table()
    unused = set(exceptions)
    for file in sorted([*ROOT.glob("engine/**/*.*"), *ROOT.glob("platform/**/*.*")]):
        path = short(str(file.relative_to(ROOT)))
        floor = floor_of(path, floors)
        if floor is None:
            yield f"{path}: its folder is on no floor"
            continue
        for included in INCLUDE.findall(file.read_text()):
            if not (ROOT / included).exists():
                yield f"{path} includes {included}, which is not there"
            header = short(included)
            other = floor_of(header, floors)
            if other is None or other <= floor:
                continue
            allowed = {pair for pair in exceptions if path.startswith(pair[0]) and header.startswith(pair[1])}
            unused -= allowed
            if not allowed:
                yield f"{path} (floor {floor:g}) includes {header} (floor {other:g})"
    for source, header in sorted(unused):
        yield f"the exception {source} {header} is no longer needed"


if __name__ == "__main__":
    found = list(faults())
    print("\n".join(found + ["See tools/floors.txt."]) if found else "The floors hold.")
    sys.exit(bool(found))
