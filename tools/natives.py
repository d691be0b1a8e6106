#!/usr/bin/env python3
"""Tells which natives, and which answers of the engine, the tests would miss.

  natives.py BUILD [NAME...]   (all, without names)

Each is taken away in turn: a native does nothing, an answer is not given. Then the sessions of tests/jni that mention
it run, and one of them must fail. Printed is a line for each: its name, and the session, or "nobody".
"""
import concurrent.futures
import os
import pathlib
import re
import signal
import subprocess
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
TESTS = ROOT / "tests/jni"
LONGEST = 120  # seconds; without its timer, say, a session may wait for ever


def read_sessions():
    """The source of each session, with that of the classes it is made of and of its test."""
    texts = {file.stem: file.read_text() for file in [*TESTS.glob("*Session.java"), *ROOT.glob("host/host/*.java")]}

    def whole(name):
        parent = re.search(r"class \w+ extends (\w+)", texts[name])
        return texts[name] + (whole(parent[1]) if parent and parent[1] in texts else "")

    tests = {name: TESTS / f"{to_snake(name)}_test.cpp" for name in texts}
    sessions = {name: whole(name) + test.read_text() for name, test in tests.items() if test.exists()}
    return dict(sorted(sessions.items(), key=lambda session: len(session[1])))  # the shorter ones take less time


def to_snake(name):
    return re.sub(r"(?<!^)(?=[A-Z])", "_", name).lower()


def who_misses(method, sessions, program):
    for session, source in sessions.items():
        if not re.search(rf"\b{method}\b", source):
            continue
        run = subprocess.Popen([program, f"--gtest_filter={session}Test.*"], env=os.environ | {"KX_WITHOUT": method},
                               stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL, start_new_session=True)
        try:
            failed = run.wait(LONGEST) != 0
        except subprocess.TimeoutExpired:
            os.killpg(run.pid, signal.SIGKILL)  # with the Java machine
            run.wait()
            failed = True
        if failed:
            return session
    return "nobody"


def main():
    build, *names = sys.argv[1:]
    app = (ROOT / "host/com/zephalind/kxengine/KxNative.java").read_text()
    names = names or re.findall(r"^    public (?:native )?[\w\[\]]+ (\w+)\(", app, re.M)
    sessions = read_sessions()
    with concurrent.futures.ThreadPoolExecutor(int(os.environ.get("JOBS", os.cpu_count()))) as pool:
        found = pool.map(lambda name: who_misses(name, sessions, f"{build}/test_jni"), names)
        for name, session in zip(names, found):
            print(f"{name:32}{session}", flush=True)


main()
