#!/usr/bin/env python3
"""Finds what the engine's objects call and none of them defines.

  pending.py OBJECTS OUT.cpp   write a stand-in for each: it throws "not built: NAME"
  pending.py OBJECTS           list them, each with the files that call it, and then what the headers declare
                               and nothing defines or calls

OBJECTS is a file with the path of an object file on each line. Everything of the engine lives in namespace kx,
so a symbol of a library is never taken for one of ours.
"""
import collections
import contextlib
import functools
import os
import pathlib
import pickle
import re
import subprocess
import sys

ENGINE = pathlib.Path(__file__).resolve().parent.parent / "engine"
ARGUMENTS = r"\((?:[^();]|\([^();]*\))*\)(?: const)?(?: noexcept)?(?: override)?"
# At the indentation of a namespace or a class, behind a type, and with typed arguments or none.
DECLARATION = re.compile(r"^(?: {4})?(?!return|throw|else|using)[\w\[][\w:<>,*&\[\] ]*[\w>*&] (\w+)"
                         r"(?=\((?:\)|[\w:<>, ]+(?<!,)[*&]* \w+[,) ]))" + ARGUMENTS + ";", re.M)
DEFINITION = re.compile(r"(\w+)" + ARGUMENTS + r"\s*[{:]")
# Its instances may all be inlined, and then leave no symbol.
TEMPLATE = re.compile(r"template <.*>\s[^;{]*;")


def read_symbols(objects):
    """For each object file the engine's symbols that it defines, and those that it needs."""
    tables = {file: (set(), set()) for file in objects}
    out = subprocess.run(["nm", "-A", "-g", "-p", "--format=posix", *objects], capture_output=True, text=True, check=True)
    for line in out.stdout.splitlines():
        file, name, kind = line.split(maxsplit=3)[:3]
        if "2kx" in name:
            tables[file[:-1]][kind in "Uwv"].add(name)
    return tables


@functools.cache
def symbols(listing):
    """The same for the objects of a listing. Those that have not changed since the last build are not read again."""
    store = listing.with_suffix(".symbols")
    stamps = {file: os.stat(file).st_mtime_ns for file in listing.read_text().split()}
    known = {}
    with contextlib.suppress(OSError, EOFError, pickle.UnpicklingError):
        known = pickle.loads(store.read_bytes())
    changed = [file for file, stamp in stamps.items() if (file, stamp) not in known]
    fresh = read_symbols(changed) if changed else {}
    known = {(file, stamp): fresh.get(file) or known[file, stamp] for file, stamp in stamps.items()}
    store.write_bytes(pickle.dumps(known))
    return {file: table for (file, _), table in known.items()}


def defined_symbols(listing):
    return set().union(*(defined for defined, _ in symbols(listing).values()))


def demangled(names):
    out = subprocess.run(["c++filt"], input="\n".join(names), capture_output=True, text=True, check=True)
    return dict(zip(names, out.stdout.splitlines()))


def missing(listing):
    defined = defined_symbols(listing)
    callers = collections.defaultdict(set)
    for file, (_, needed) in symbols(listing).items():
        for name in needed - defined:
            callers[name].add(re.sub(r".*engine_objects\.dir/|\.o$", "", file))
    return callers


def uncalled(listing, called):
    """(header, name) of declared functions of whose name the objects have none. Overloads are not told apart."""
    symbols_named = [*demangled(sorted(defined_symbols(listing))).values(), *called]
    known = {name for symbol in symbols_named for name in re.findall(r"::(\w+)(?:\[abi:\w+\])?[(<]", symbol)}
    for header in sorted(ENGINE.rglob("*.h")):
        text = TEMPLATE.sub("", re.sub(r"//.*", "", header.read_text()))
        declared = set(DECLARATION.findall(text)) - set(DEFINITION.findall(text)) - known
        yield from ((header.relative_to(ENGINE.parent), name) for name in sorted(declared))


def stand_in(index, symbol, name):
    text = name.replace("\\", "\\\\").replace('"', '\\"')
    return (f'extern "C" void pending{index}() __asm__("{symbol}");\n'
            f'extern "C" void pending{index}() {{ kx::ThrowNotBuilt("{text}"); }}\n')


def main():
    listing = pathlib.Path(sys.argv[1])
    callers = missing(listing)
    names = demangled(sorted(callers))
    # Data has no parameter list in its name; a stand-in can only be a function.
    data = [f"{name}, used in {', '.join(sorted(callers[symbol]))}" for symbol, name in names.items() if "(" not in name]
    if data:
        sys.exit("These are no functions, so nothing can stand in for them. Define them; for a class with virtual\n"
                 "operations that means its destructor, in its own file:\n  " + "\n  ".join(data))
    if len(sys.argv) == 2:
        for symbol, name in sorted(names.items(), key=lambda item: item[1]):
            print(f"{name}\n    {' '.join(sorted(callers[symbol]))}")
        print(f"{len(names)} operations are called and not built yet.")
        declared = list(uncalled(listing, names.values()))
        for header, name in declared:
            print(f"{name}\n    {header}")
        print(f"{len(declared)} more are declared, and neither called nor built.")
        return
    lines = [stand_in(index, symbol, name) for index, (symbol, name) in enumerate(names.items())]
    pathlib.Path(sys.argv[2]).write_text('#include "engine/common/errors.h"\n' + "".join(lines))


main()
