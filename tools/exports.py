#!/usr/bin/env python3
"""Writes the linker's list of what the engine's library exports: what Java calls, and what the host's inspector uses.

  exports.py NM MAP OBJECT...   (the inspector's objects)
"""
import pathlib
import re
import subprocess
import sys


def main():
    nm, target, *objects = sys.argv[1:]
    symbols = subprocess.run([nm, *objects], capture_output=True, text=True, check=True).stdout

    def of(kinds):
        return set(re.findall(rf"^[0-9a-f ]* [{kinds}] (_Z\w*2kx\w*)$", symbols, re.M))

    # Variables too that both libraries would else have for themselves.
    used = (of("U") | {name for name in of("uV") if not name.startswith("_ZT")}) - of("TB")
    names = "".join(f"    {name};\n" for name in ["JNI_OnLoad", "JNI_OnUnload", *sorted(used)])
    pathlib.Path(target).write_text(f"{{\n  global:\n{names}  local: *;\n}};\n")


main()
