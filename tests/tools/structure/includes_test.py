"""Who may include and call what: the layer nothing of the suite, the suite nothing of the host."""
import pathlib
import re
import unittest

ROOT = pathlib.Path(__file__).resolve().parents[3]
INCLUDE = re.compile(r'^#include "((?:platform|suite)/[^"]+)"', re.MULTILINE)


def includes(folder):
    """Each source file below the folder with the paths that it includes."""
    for path in sorted((ROOT / folder).rglob("*")):
        if path.suffix in {".h", ".cpp"}:
            yield path.relative_to(ROOT), INCLUDE.findall(path.read_text("latin-1"))


def find_circle(edges, start):
    """A way from the folder back to itself, empty without one."""
    ways = [[start]]
    seen = set()
    while ways:
        way = ways.pop()
        for follower in edges.get(way[-1], ()):
            if follower == start:
                return way + [start]
            if follower not in seen:
                seen.add(follower)
                ways.append(way + [follower])
    return []


class Includes(unittest.TestCase):
    def test_the_layer_does_not_know_the_suite(self):
        for path, included in includes("platform"):
            self.assertEqual([name for name in included if name.startswith("suite/")], [], path)

    def test_the_suite_leaves_the_host_to_the_layer(self):
        for path, included in includes("suite"):
            self.assertEqual([name for name in included if "/host/" in name], [], path)
            text = (ROOT / path).read_text("latin-1")
            self.assertNotRegex(text, r"#include <(Q\w+|sys/.*|(unistd|fcntl|strings)\.h)>", path)

    def test_folders_of_the_suite_form_no_circle(self):
        edges = {}
        for path, included in includes("suite"):
            folders = {name.split("/")[1] for name in included if name.startswith("suite/")}
            edges.setdefault(path.parts[1], set()).update(folders - {path.parts[1]})
        self.assertTrue(edges)
        for folder in edges:
            self.assertEqual(find_circle(edges, folder), [])


class Calls(unittest.TestCase):
    def test_one_place_alone_sets_the_hosts_variables(self):
        callers = {
            str(path)
            for folder in ("platform", "suite", "tests")
            for path, _ in includes(folder)
            if "bench" not in path.parts
            and re.search(r"\b(un)?setenv\(", (ROOT / path).read_text("latin-1"))
        }
        self.assertEqual(callers, {"platform/kernel/processes/environment.cpp"})


if __name__ == "__main__":
    unittest.main()
