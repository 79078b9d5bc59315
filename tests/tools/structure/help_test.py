"""Help: every topic that a window, an error or another topic leads to stands in its help file."""
import pathlib
import re
import unittest

ROOT = pathlib.Path(__file__).resolve().parents[3]
SUITE = ROOT / "suite"
DIALOGS, MESSAGE_BOXES = 0x20000, 0x30000  # are added to the numbers of their topics
MAIN_FILE = "quorvanta.hlp"
# Up to the first member that it initialises.
CONSTRUCTOR = r"\b(\w+)(?:::\1)?\([^;{}()]*\)\s*:\s+"


def read(path):
    return path.read_text("latin-1")


def help_files():
    """The topics of each help file: the text below its number."""
    files = {}
    for path in SUITE.rglob("*"):
        if path.suffix.lower() == ".hlp":
            parts = re.split(r"^\[(\w+)\]$", read(path), flags=re.MULTILINE)
            files[path.name.lower()] = dict(zip(parts[1::2], parts[2::2]))
    return files


class Module:
    """The sources of one folder with a library or program, and the numbers of its resources."""

    def __init__(self, folder, inner):
        self.name = str(folder.relative_to(ROOT))
        self.sources = {
            path: read(path)
            for path in folder.rglob("*")
            if path.suffix in {".h", ".cpp"} and not any(other in path.parents for other in inner)
        }
        text = "\n".join(self.sources.values())
        defined = re.findall(r"^#define (\w+) (\d+)$", text, re.MULTILINE)
        self.numbers = {name: int(number) for name, number in defined}


def modules():
    folders = [
        path.parent for path in SUITE.rglob("CMakeLists.txt") if "suite_module(" in read(path)
    ]
    return [Module(each, [f for f in folders if each in f.parents]) for each in sorted(folders)]


def classes(all_modules):
    """Each class with its base, and with what its constructors are."""
    bases, constructors = {}, {}
    prefskit = {path: read(path) for path in (SUITE / "prefskit").glob("*.h")}
    texts = [prefskit.values()] + [module.sources.values() for module in all_modules]
    for text in (text for group in texts for text in group):
        for name, base in re.findall(r"class (?:EXPORTED )?(\w+) : public (\w+)", text):
            bases[name] = base
        bases.update(re.findall(r"using (\w+) = (\w+)<", text))
        for match in re.finditer(CONSTRUCTOR + r"([^;]*?)\{(.*?)\}", text, re.DOTALL):
            constructors.setdefault(match[1], []).append(match[3])
    return bases, constructors


def with_bases(name, bases):
    while name:
        yield name
        name = bases.get(name)


def help_of(name, bases, constructors):
    """The help file and the expression for the topic that hold for a class of windows."""
    file = topic = None
    for each in with_bases(name, bases):
        for text in constructors.get(each, []):
            file = file or re.search(r"m_strHelpFile = (.+?);", text, re.DOTALL)
            topic = topic or re.search(r"m_nHelpID = (.+?);", text, re.DOTALL)
    if not file:
        return None, None
    named = re.search(r'"(\w+\.hlp)"', file[1], re.IGNORECASE)
    return named[1].lower() if named else MAIN_FILE, topic and topic[1]


def templates(text):
    """Each class with the dialog templates that its constructor gives to its base."""
    for name, arguments in re.findall(CONSTRUCTOR + r"\w+\(([^;{}]*)", text):
        for template in re.findall(r"IDD_\w+", arguments):
            yield name, template


def window_topics(all_modules):
    """(module, window, help file, topic) for all windows with help."""
    bases, constructors = classes(all_modules)
    for module in all_modules:
        for text in module.sources.values():
            for name, template in templates(text):
                file, topic = help_of(name, bases, constructors)
                if not file or not topic:
                    continue  # no help, or the contents
                named = re.findall(r"\b[A-Z]+_\w+", topic) or ([] if topic == "0" else [template])
                for each in named:
                    yield module.name, name, file, module.numbers[each] + DIALOGS
            if "HELP_CONTEXT," in text:
                file = re.search(r'"(\w+\.hlp)"', text, re.IGNORECASE)
                for topic in re.findall(r"\b\d{5,6}\b", text):
                    yield module.name, "WinHelp", file[1].lower(), int(topic)


def error_topics(all_modules):
    """Those of the errors that the connection manager and the registration client report."""
    by_name = {module.name: module for module in all_modules}
    dialhub, velt = by_name["suite/dialhub"], by_name["suite/velt"]
    table = re.search(r"errorTexts\[\] = \{(.*?)\n\};", "".join(dialhub.sources.values()), re.DOTALL)
    for name in re.findall(r"IDS_\w+", table[1]) + ["IDS_UNKNOWN_RAS_ERROR"]:
        yield name, dialhub.numbers[name] + MESSAGE_BOXES
    text = "".join(velt.sources.values())
    refusals = re.search(r"refusals\[\] = \{(.*?)\};", text, re.DOTALL)
    named = re.findall(r"(?:SetError|Explain)\((IDS_\w+)", text) + re.findall(r"IDS_\w+", refusals[1])
    for name in named:
        yield name, velt.numbers[name] + MESSAGE_BOXES


class Help(unittest.TestCase):
    @classmethod
    def setUpClass(cls):
        cls.files = help_files()
        cls.modules = modules()

    def test_every_window_finds_its_topic(self):
        topics = sorted(set(window_topics(self.modules)), key=str)
        self.assertGreater(len(topics), 60)
        for module, window, file, topic in topics:
            with self.subTest(module=module, window=window, file=file):
                self.assertIn(str(topic), self.files.get(file, {}))

    def test_every_named_file_is_there(self):
        for module in self.modules:
            for text in module.sources.values():
                for name in re.findall(r'"(\w+\.hlp)"', text, re.IGNORECASE):
                    self.assertIn(name.lower(), self.files, module.name)

    def test_every_error_finds_its_topic(self):
        topics = list(error_topics(self.modules))
        self.assertGreater(len(topics), 25)
        for name, topic in topics:
            with self.subTest(error=name):
                self.assertIn(str(topic), self.files[MAIN_FILE])

    def test_topics_lead_to_others_and_have_a_title(self):
        for file, topics in self.files.items():
            self.assertIn("Contents", topics, file)
            for number, text in topics.items():
                with self.subTest(file=file, topic=number):
                    for other in re.findall(r"^(?:See|Same)=(.*)$", text, re.MULTILINE):
                        self.assertIn("Title=", topics.get(other, ""), other)
                    if number == "Contents" or int(number) < 0x40000:
                        self.assertRegex(text, r"Title=.|^\nSame=\d+\n")


if __name__ == "__main__":
    unittest.main()
