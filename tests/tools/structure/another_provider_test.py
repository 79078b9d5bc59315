"""Whoever hands the suite out for another provider changes suite/provider/provider.h alone."""
import pathlib
import re
import subprocess
import tempfile
import unittest

ROOT = pathlib.Path(__file__).resolve().parents[3]
HEADER = ROOT / "suite/provider/provider.h"
HANDED_OUT = ("suite", "platform", "theme", "tools/clips", "tools/package", "tools/rescompile")
# The registry's keys are the suite's, whoever hands it out.
KEYS = re.compile(r"SOFTWARE\\+Quorvanta Network|NoRemove 'Quorvanta Network'|SetRegistryKey\(.*\)",
                  re.IGNORECASE)


def names_of_the_provider():
    """Its hosts, telephone numbers and company, as the header has them."""
    text = HEADER.read_text("utf-8")
    found = {re.search(f'{name}.*? "(.*)"', text)[1] for name in (
        "PROVIDER_COMPANY", "PROVIDER_DOMAIN", "PROVIDER_SUPPORT_PHONE", "PROVIDER_SALES_PHONE",
        "PROVIDER_SLOGAN", r"registrationPhone\[\]", r"registrationAddress\[\]")}
    return re.compile("|".join(map(re.escape, sorted(found))), re.IGNORECASE)


class AnotherProvider(unittest.TestCase):
    maxDiff = None

    def test_only_the_header_names_this_one(self):
        names = names_of_the_provider()
        places = [f"{path.relative_to(ROOT)}: {line.strip()}"
                  for folder in HANDED_OUT for path in sorted((ROOT / folder).rglob("*"))
                  if path.is_file() and path != HEADER
                  for line in path.read_text("latin-1").splitlines()
                  if names.search(KEYS.sub("", line))]
        self.assertEqual(places, [])

    def test_the_mediums_texts_name_the_other_one(self):
        names = names_of_the_provider()
        header = HEADER.read_text("utf-8").replace("quorvanta.example", "people.example")
        header = header.replace("Quorvanta Network", "People's Nät")
        with tempfile.TemporaryDirectory() as folder:
            folder = pathlib.Path(folder)
            (folder / "provider.h").write_text(header, "utf-8")
            subprocess.run(["cmake", "-D", f"PROVIDER={folder}/provider.h", "-D",
                            f"TEXTS={folder}/texts", "-P",
                            ROOT / "tools/build/provider_texts.cmake"], check=True, timeout=60)
            texts = {path.name: path.read_text("utf-8") for path in (folder / "texts").iterdir()}
        for name, text in texts.items():
            self.assertNotRegex(text, names, name)
            self.assertNotRegex(text, r"@\w+@", name)
        self.assertIn("CreateDomains=people.example\n", texts["SETUP.CFG"])
        self.assertIn("the People's Nät and", texts["LICENSE.TXT"])
        services = texts["SrvcUrls.txt"].strip().split("|")
        self.assertEqual(len(services), 13)
        self.assertEqual(services[6], "pop3://%user%:%pass%@mail.people.example:110")
        self.assertEqual(services[7], "http://start.people.example/AL/Search")


if __name__ == "__main__":
    unittest.main()
