"""People who start the suite where it can't run are told why."""
import json
import os
import pathlib
import shutil
import socket
import subprocess
import tempfile
import threading
import unittest

START = pathlib.Path(__file__).resolve().parents[3] / "tools" / "start"


class StartTest(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = pathlib.Path(folder.name)
        self.home = self.folder / "home"
        self.desktop = self.home / ".local/share/quorvanta/desktop"
        self.desktop.mkdir(parents=True)
        self.program("tell", 'printf %s "$1" >"$0.text"')
        self.program("insert.exe", 'dirname "$0"')  # where the suite is installed
        self.program("Quorvanta.exe", "touch $0.started")

    def program(self, name, script):
        path = self.folder / "build" / "bin" / name
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_text(f"#!/bin/sh\n{script}\n", encoding="utf-8")
        path.chmod(0o755)

    def start(self, before="", screen=":7"):
        """What the person reads on the screen and on the terminal."""
        environment = {"PATH": os.environ["PATH"], "HOME": str(self.home)}
        if screen:
            environment["DISPLAY"] = screen
        script = f'{before}\nexec "{START}" "{self.folder}/build"'
        own_disks = ["unshare", "-rm"] if before else []
        ended = subprocess.run([*own_disks, "bash", "-ec", script], env=environment,
                               stderr=subprocess.PIPE, text=True, timeout=60,
                               start_new_session=True)  # it waits for all programs of its session
        bin_folder = self.folder / "build" / "bin"
        started = (bin_folder / "Quorvanta.exe.started").exists()
        told = bin_folder / "tell.text"
        text = told.read_text(encoding="utf-8") if told.exists() else ""
        self.assertNotEqual(started, bool(ended.stderr), ended.stderr)
        return text, ended.stderr

    def test_starts_where_it_can(self):
        self.assertEqual(self.start(), ("", ""))

    def test_without_a_screen(self):
        text, terminal = self.start(screen=None)
        self.assertEqual(text, "")
        self.assertIn("no screen was found", terminal)

    def test_homes_that_are_not_fit(self):
        for options, reason in (("noexec", "Programs can't run in"), ("ro", "can't write to")):
            with self.subTest(options):
                text, terminal = self.start(f'mount -t tmpfs -o {options} tmpfs "$HOME"')
                self.assertIn(reason, text)
                self.assertIn(text, terminal)

    def test_a_home_where_no_program_can_work(self):
        self.program("insert.exe", "echo 'quorvanta: It has no locks.' >&2; exit 67")
        text, terminal = self.start()
        self.assertEqual(text, "It has no locks.")
        self.assertIn(text, terminal)

    def test_while_it_is_open_on_another_screen(self):
        medium = self.folder / "build" / "medium"
        medium.mkdir()
        for program in (self.desktop / "Sign On.exe", medium / "_Setup.exe"):
            with self.subTest(program.name):
                shutil.copy("/usr/bin/sleep", program)
                running = subprocess.Popen([program, "60"], env={"DISPLAY": ":6.0"})
                try:
                    self.assertIn("another screen of yours, :6.0", self.start()[0])
                finally:
                    running.kill()
                    running.wait()

    def test_on_a_desktop_with_a_name(self):
        self.assertEqual(self.start("export QUORVANTA_DESKTOP=trial"), ("", ""))
        self.assertTrue((self.desktop.parent / "trial").is_dir())

    def test_an_update_that_was_broken_off_goes_on(self):
        asked = self.folder / "asked"
        self.program("patchtray.exe", f'echo "$1" >{asked}')
        self.program("Quorvanta.exe",
                     f"touch $0.started\nwhile [ ! -s {asked} ]; do sleep 0.1; done")
        self.assertEqual(self.start(), ("", ""))
        self.assertEqual(asked.read_text(encoding="utf-8"), "/GoOn\n")

    def test_an_update_that_is_half_installed_comes_before_the_suite(self):
        done = self.folder / "done"
        waiting = self.folder / "build" / "bin" / "Update" / "Demo" / "a.dll"
        waiting.parent.mkdir(parents=True)
        waiting.touch()
        self.program("patchtray.exe", f'[ "$1" = /GoOn ] && {{ "$0" & exit; }}\n'
                     f"while [ ! -e {done} ]; do sleep 0.1; done")
        self.program("../medium/ACCESS/patchtray.exe", f"touch {done}")
        self.program("Quorvanta.exe", f"[ -e {done} ] && touch $0.started")
        self.assertEqual(self.start(), ("", ""))

    def test_an_update_that_has_closed_the_suite_goes_on(self):
        updater = self.folder / "updater"
        (self.folder / "build" / "bin" / "patchtray.exe").symlink_to("/usr/bin/sleep")
        self.program("Quorvanta.exe", "touch $0.started\n"
                     f'"${{0%/*}}/patchtray.exe" 60 &\necho $! >{updater}')
        # The installed one is what the update replaces.
        self.program("../medium/ACCESS/patchtray.exe",
                     f'kill -0 $(cat {updater}) && echo "$1" >{updater}')
        self.assertEqual(self.start(), ("", ""))
        self.assertEqual(updater.read_text(encoding="utf-8"), "/WaitForUpdate\n")

    def test_where_a_package_is_missing(self):
        (self.folder / "build" / "provider").symlink_to(START.parent / "provider")
        missing = self.folder / "aiosmtpd.py"
        missing.write_text("raise ModuleNotFoundError(name='aiosmtpd')", encoding="utf-8")
        self.program("insert.exe", "")  # nothing is installed yet
        text, _ = self.start(f'export PYTHONPATH="{self.folder}"')
        self.assertIn("the Debian package python3-aiosmtpd is missing", text)

    def test_the_provider_goes_with_the_suite_but_not_with_mail(self):
        (self.folder / "build" / "provider").symlink_to(START.parent / "provider")
        provider = self.home / ".local/share/quorvanta-provider"
        letter = provider / "mail" / "joe" / "1.eml"
        self.program("setting", "")
        self.start()
        letter.parent.mkdir()
        letter.write_text("Dear Joe")
        self.program("insert.exe", "")  # the suite was uninstalled
        self.program("../medium/Setup.exe", "")  # and isn't wanted again
        self.start()
        self.assertTrue(letter.exists())
        letter.unlink()
        self.program("insert.exe", '[ "$1" = find ] && dirname "$0"; true')  # in a repair
        self.start()
        self.assertTrue(provider.exists())
        self.program("insert.exe", "")
        self.start()
        self.assertFalse(provider.exists())

    def test_a_stranger_in_the_providers_place_gets_no_password(self):
        (self.folder / "build" / "provider").symlink_to(START.parent / "provider")
        provider = self.home / ".local/share/quorvanta-provider"
        hosts = self.folder / "hosts"
        self.program("setting", "")
        (self.desktop / "registry.sqlite").touch()
        kept = self.desktop / "hosts"  # for programs that a setup from elsewhere starts
        self.program("Quorvanta.exe", f'touch $0.started\necho "$QUORVANTA_HOSTS" >{hosts}\n'
                                      f'cmp {kept} {hosts} || rm {hosts}')
        self.start()
        self.assertEqual(provider.stat().st_mode & 0o777, 0o700)
        place = ("127.0.0.1", json.loads((provider / "ports.json").read_text("utf-8"))["POP3"])
        with socket.create_server(place):
            self.start()
        self.assertIn("%s:%d:127.0.0.1:" % place, hosts.read_text("utf-8"))
        self.assertIn("%s:%d:127.0.0.1:1\n" % place, kept.read_text("utf-8").replace(" ", "\n"))

    def test_stays_while_a_setup_from_elsewhere_repairs_the_suite(self):
        setup = self.folder / "build/medium/ACCESS/_Setup.exe"
        setup.parent.mkdir(parents=True)
        shutil.copy("/usr/bin/sleep", setup)
        with subprocess.Popen([setup, "3"], env={"DISPLAY": ":7", "HOME": str(self.home)},
                              start_new_session=True) as repairing:
            threading.Thread(target=repairing.wait).start()  # it would stay as a zombie
            self.assertEqual(self.start(), ("", ""))
            self.assertIsNotNone(repairing.returncode)


if __name__ == "__main__":
    unittest.main()
