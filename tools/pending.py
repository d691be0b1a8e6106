#!/usr/bin/env python3
"""Finds what the engine's objects call and none of them defines.

  pending.py OBJECTS OUT.cpp   write a stand-in for each: it throws "not built: NAME"
  pending.py OBJECTS           list them, each with the files that call it, and then what the headers declare
                               and nothing defines or calls

OBJECTS is a file with the path of an object file on each line. Everything of the engine lives in namespace kx,
so a symbol of a library is never taken for one of ours.
"""
import collections
import pathlib
import re
import subprocess
import sys

ENGINE = pathlib.Path(__file__).resolve().parent.parent / "engine"
ARGUMENTS = r"\((?:[^();]|\([^();]*\))*\)(?: const)?(?: noexcept)?(?: override)?"
# At the indentation of a namespace or a class, behind a type, and with typed arguments or none.
DECLARATION = re.compile(r"^(?: {4})?(?!return|throw|else|using)[\w\[][\w:<>,*&\[\] ]*[\w>*&] (\w+)"
                         r"(?=\((?:\)|[\w:<>, ]+[*&]* \w+[,) ]))" + ARGUMENTS + ";", re.M)
DEFINITION = re.compile(r"(\w+)" + ARGUMENTS + r"\s*\{")


def symbols(objects, kind):
    """(object file, symbol) for every defined or undefined symbol of the engine."""
    out = subprocess.run(["nm", "-A", kind, "--format=posix", *objects], capture_output=True, text=True, check=True)
    for line in out.stdout.splitlines():
        file, rest = line.split(": ", 1)
        name = rest.split()[0]
        if "2kx" in name:
            yield file, name


def demangled(names):
    out = subprocess.run(["c++filt"], input="\n".join(names), capture_output=True, text=True, check=True)
    return dict(zip(names, out.stdout.splitlines()))


def missing(objects):
    defined = {name for _, name in symbols(objects, "--defined-only")}
    callers = collections.defaultdict(set)
    for file, name in symbols(objects, "--undefined-only"):
        if name not in defined:
            callers[name].add(re.sub(r".*engine_objects\.dir/|\.o$", "", file))
    return callers


def uncalled(objects, called):
    """(header, name) of declared functions of whose name the objects have none. Overloads are not told apart."""
    symbols_named = [*demangled(sorted({name for _, name in symbols(objects, "--defined-only")})).values(), *called]
    known = {name for symbol in symbols_named for name in re.findall(r"::(\w+)(?:\[abi:\w+\])?[(<]", symbol)}
    for header in sorted(ENGINE.rglob("*.h")):
        text = re.sub(r"//.*", "", header.read_text())
        declared = set(DECLARATION.findall(text)) - set(DEFINITION.findall(text)) - known
        yield from ((header.relative_to(ENGINE.parent), name) for name in sorted(declared))


def stand_in(index, symbol, name):
    text = name.replace("\\", "\\\\").replace('"', '\\"')
    return (f'extern "C" void pending{index}() __asm__("{symbol}");\n'
            f'extern "C" void pending{index}() {{ kx::ThrowNotBuilt("{text}"); }}\n')


def main():
    objects = pathlib.Path(sys.argv[1]).read_text().split()
    callers = missing(objects)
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
        declared = list(uncalled(objects, names.values()))
        for header, name in declared:
            print(f"{name}\n    {header}")
        print(f"{len(declared)} more are declared, and neither called nor built.")
        return
    lines = [stand_in(index, symbol, name) for index, (symbol, name) in enumerate(names.items())]
    pathlib.Path(sys.argv[2]).write_text('#include "engine/common/errors.h"\n' + "".join(lines))


main()
