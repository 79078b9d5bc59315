"""A subscriber's day with the provider: mail, web space, pages, the next start."""
import ftplib
import io
import os
import poplib
import smtplib
import socket
import ssl
import subprocess
import sys
import tempfile
import time
import unittest
import urllib.error
import urllib.parse
import urllib.request

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path.append(os.path.join(HERE, os.pardir, "registration_server"))
from client import Client

START = os.path.join(HERE, os.pardir, os.pardir, os.pardir, "tools", "provider", "start")

ANN = "p:a%ss|w@rd/1=2"


class Provider:
    def __init__(self, folder, *options, country="C.UTF-8"):
        self.told = os.path.join(folder, "told")
        self.process = subprocess.Popen(
            [START, "--folder", folder, "--told", self.told, *options],
            stdout=subprocess.PIPE, text=True, env=os.environ | {"LC_ALL": country})
        lines = [self.process.stdout.readline().strip() for _ in range(8)]
        with open(self.told, encoding="utf-8") as file:
            assert file.read().splitlines() == lines, lines
        told = dict(line.split("=", 1) for line in lines)
        self.moved = told.pop("MOVED")
        self.ports = {name: int(place.partition(":")[2])
                      for name, place in told.items() if ":" in place}

    def __enter__(self):
        return self

    def __exit__(self, *_):
        self.process.terminate()
        self.process.wait(5)
        self.process.stdout.close()
        assert not os.path.exists(self.told)

    def mailbox(self, name, password):
        reader = poplib.POP3("127.0.0.1", self.ports["POP3"], timeout=5)
        reader.user(name)
        reader.pass_(password)
        return reader

    def send(self, sender, receivers, text):
        with smtplib.SMTP("127.0.0.1", self.ports["SMTP"], timeout=5) as server:
            return server.sendmail(sender, receivers, text)

    def web_space(self, name, password):
        server = ftplib.FTP(timeout=5)
        server.connect("127.0.0.1", self.ports["FTP"])
        server.login(name, password)
        return server

    def page(self, path, host="127.0.0.1"):
        request = urllib.request.Request(f"http://127.0.0.1:{self.ports['WEB']}{path}",
                                         headers={"Host": host})
        with urllib.request.urlopen(request, timeout=5) as answer:
            return answer.read().decode()


class ProviderTest(unittest.TestCase):
    @classmethod
    def setUpClass(cls):
        # It says what it lacks, before a test waits for it.
        subprocess.run([START, "--help"], stdout=subprocess.DEVNULL, check=True)

    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = folder.name

    def test_mail_to_oneself_arrives_and_outlives_a_restart(self):
        me = "joe@quorvanta.example"
        text = f"From: {me}\r\nTo: {me}\r\nSubject: Note\r\n\r\nBuy bread.\r\n.\r\n..and milk\r\n"
        with Provider(self.folder) as provider:
            provider.send(me, [me, "Tim@Quorvanta.Example"], text)
            ports = provider.ports
        with Provider(self.folder) as provider:
            self.assertEqual(provider.ports, ports)
            reader = provider.mailbox("joe", "secret")
            self.assertEqual(reader.stat()[0], 1)
            lines = b"\r\n".join(reader.retr(1)[1]) + b"\r\n"
            self.assertTrue(lines.endswith(text.encode()), lines)
            self.assertEqual(reader.top(1, 1)[1][-1], b"Buy bread.")
            self.assertEqual(len(reader.uidl()[1]), 1)
            reader.dele(1)
            reader.quit()
            self.assertEqual(provider.mailbox(me, "secret").stat()[0], 0)
            self.assertEqual(provider.mailbox("tim", "football").stat()[0], 1)

    def test_support_takes_mail(self):
        with Provider(self.folder) as provider:
            self.assertEqual(provider.send("joe@quorvanta.example", ["Support@quorvanta.example"],
                                           "Subject: Help\r\n\r\n"), {})
            self.assertRaises(poplib.error_proto, provider.mailbox, "support", "")

    def test_what_it_has_no_room_for_can_be_sent_again(self):
        me, text = "joe@quorvanta.example", "Subject: Note\r\n\r\nBuy bread.\r\n"
        os.mkdir(os.path.join(self.folder, "mail"))
        obstacle = os.path.join(self.folder, "mail", "joe")
        with open(obstacle, "wb"):
            pass
        with Provider(self.folder) as provider:
            with self.assertRaises(smtplib.SMTPDataError) as refusal:
                provider.send(me, [me], text)
            self.assertEqual(refusal.exception.smtp_code, 452)
            os.unlink(obstacle)
            provider.send(me, [me], text)
            self.assertEqual(provider.mailbox("joe", "secret").stat()[0], 1)

    def test_a_message_waits_for_no_acknowledgement(self):
        me = "joe@quorvanta.example"
        with Provider(self.folder) as provider:
            provider.send(me, [me], "Subject: Note\r\n\r\nBuy bread.\r\n")
            reader = provider.mailbox("joe", "secret")

            def fetching_time():
                start = time.monotonic()
                reader.retr(1)
                return time.monotonic() - start
            # Systems acknowledge after 40 ms. However busy this one is, one of them is faster.
            self.assertLess(min(fetching_time() for _ in range(20)), 0.03)
            reader.quit()

    def test_strangers_are_refused_everywhere(self):
        with Provider(self.folder) as provider:
            for name, password in (("joe", "wrong"), ("nobody", ""), ("blocked", "secret")):
                self.assertRaises(poplib.error_proto, provider.mailbox, name, password)
                self.assertRaises(ftplib.error_perm, provider.web_space, name, password)
            for receiver in ("nobody@quorvanta.example", "joe@elsewhere.example"):
                self.assertRaises(smtplib.SMTPRecipientsRefused, provider.send,
                                  "joe@quorvanta.example", [receiver], "Subject: x\r\n\r\n")

    def test_files_of_the_web_space_are_pages(self):
        with Provider(self.folder, country="de_DE.ISO-8859-1") as provider:
            server = provider.web_space("ann", ANN)
            server.storbinary("STOR index.html", io.BytesIO(b"<p>Ann's garden</p>"))
            server.mkd("pictures")
            server.storbinary("STOR pictures/rose one.txt", io.BytesIO(b"red"))
            server.storbinary("STOR 发票.txt", io.BytesIO(b"paid"))
            self.assertLessEqual({"index.html", "发票.txt"}, set(server.nlst()))
            self.assertEqual(provider.page("/~ann/" + urllib.parse.quote("发票.txt")), "paid")
            self.assertEqual(provider.page("/~ann/"), "<p>Ann's garden</p>")
            self.assertEqual(provider.page("/~Ann/pictures/rose%20one.txt"), "red")
            # As a file that goes while the others are read.
            os.symlink("gone", os.path.join(self.folder, "webspace", "ann", "old.html"))
            self.assertIn("/~ann/index.html", provider.page("/AL/Search?q=garden"))
            self.assertIn("Your disk quota is:  6 megabytes", provider.page("/AL/Quota/ann"))
            self.assertIn("/~ann/", provider.page("/members/"))
            for path in ("/", "/help/", "/AL/Outrider"):
                self.assertIn("Quorvanta", provider.page(path))
            for path in ("/~ann/../joe/", "/~nobody/", "/~ann/%2e%2e/%2e%2e/ports.json",
                         "/AL/Quota/nobody"):
                self.assertRaises(urllib.error.HTTPError, provider.page, path)
            self.assertRaises(ftplib.error_perm, server.cwd, "../joe")

    def test_answers_under_its_own_names(self):
        with Provider(self.folder) as provider:
            with provider.web_space("joe", "secret") as space:
                space.storbinary("STOR index.html", io.BytesIO(b"Joe's fish"))
            for host, path, text in [
                    ("support", "/", "Is your password refused?"), ("start", "/", "Welcome"),
                    ("home", "/~joe/", "Joe's fish"), ("joe.home", "/", "Joe's fish"),
                    ("ann.home", "/", "ann has put up no page yet")]:
                with self.subTest(host=host):
                    self.assertIn(text, provider.page(path, f"{host}.quorvanta.example"))

    def test_the_registration_server_names_these_services(self):
        with Provider(self.folder) as provider, Client(provider.ports["REGISTRATION"]) as client:
            client.open()
            self.assertEqual(client.login(), "OK")
            services = "".join(client.list("GETINTERNETFIELDS"))
            for expected in ("pop://joe:secret@127.0.0.1:{POP3}", "smtp://127.0.0.1:{SMTP}",
                             "ftp://joe:secret@127.0.0.1:{FTP}",
                             "http://home.quorvanta.example/~joe"):  # as sign-up has promised
                self.assertIn(expected.format(**provider.ports), services)

    @unittest.skipUnless("SUBSCRIBE" in os.environ, "the suite isn't built")
    def test_a_desktop_becomes_a_subscribers(self):
        desktop = os.path.join(self.folder, "desktop")
        os.mkdir(desktop, 0o700)
        environment = os.environ | {"HOME": desktop, "QUORVANTA_DESKTOP": desktop}
        # Else the lists would go to the folder with the programs.
        drive = os.path.join(desktop, "drives", "c")
        os.makedirs(os.path.join(drive, "Quorvanta"))
        with open(os.path.join(drive, "install.reg"), "w", encoding="ascii") as script:
            script.write("REGEDIT4\n\n[HKEY_LOCAL_MACHINE\\SOFTWARE\\Quorvanta Network\\5.0]\n"
                         '"InstallDir"="C:\\\\Quorvanta"\n')
        subprocess.run([os.environ["REGEDIT"], "-s", "C:\\install.reg"], env=environment,
                       check=True, timeout=60)
        with Provider(self.folder) as provider:
            for password, name in (("wrong", ""), ("secret", "joe@quorvanta.example"),
                                   ("secret", "joe@quorvanta.example")):
                told = subprocess.run([os.environ["SUBSCRIBE"], provider.told, "joe", password],
                                      env=environment, capture_output=True, text=True, timeout=60)
                self.assertEqual(told.stdout.strip(), name, told.stderr)
                self.assertEqual(told.returncode == 0, bool(name))
        self.assertIn("phones.txt", os.listdir(os.path.join(drive, "Quorvanta")))

    def test_the_update_channel_has_what_the_medium_has(self):
        medium = os.path.join(self.folder, "medium")
        os.mkdir(medium)
        script = os.path.join(medium, "SETUP.CFG")
        with open(os.path.join(medium, "dialing.dll"), "wb"):
            pass
        # In Turkish, "i" isn't between "a" and "z".
        with Provider(self.folder, "--medium", medium, country="tr_TR.UTF-8") as provider:
            address = f"https://127.0.0.1:{provider.ports['UPDATES']}/suite/properties.txt"
            trusting = ssl._create_unverified_context()
            for built, content in ((1_000_000, "one"), (2_000_000, "second")):
                with open(script, "w", encoding="ascii") as file:
                    file.write(content)
                os.utime(script, (built, built))
                with urllib.request.urlopen(address, timeout=60, context=trusting) as answer:
                    listed = answer.read().decode()
                self.assertIn(f" {len(content)} SETUP.CFG", listed)
                self.assertIn(" 0 dialing.dll", listed)

    def test_a_chosen_port_is_kept_and_a_taken_one_told(self):
        with Provider(self.folder) as provider:
            port = provider.ports["WEB"]
            other = subprocess.run([START, "--port", f"web={port}"],
                                   capture_output=True, text=True, timeout=20)
            self.assertNotEqual(other.returncode, 0)
            self.assertIn("in use", other.stderr)

    def test_members_find_it_again_where_it_was(self):
        with Provider(self.folder) as provider:
            ports = provider.ports
        before = f"127.0.0.1:{ports['POP3']}"
        with socket.create_server(("127.0.0.1", ports["POP3"])), Provider(self.folder) as provider:
            self.assertEqual(provider.moved, f"{before}:127.0.0.1:{provider.ports['POP3']}")
            with Client(provider.ports["REGISTRATION"]) as client:
                client.open()
                client.login()
                self.assertIn(f"pop://joe:secret@{before}",
                              "".join(client.list("GETINTERNETFIELDS")))
        with Provider(self.folder) as provider:
            self.assertEqual(provider.ports, ports)
        with open(os.path.join(self.folder, "ports.json"), "w", encoding="utf-8"):
            pass  # damaged: empty
        with Provider(self.folder) as provider:
            self.assertEqual(provider.mailbox("joe", "secret").stat()[0], 0)

    def test_it_ends_with_its_parent(self):
        parent = "import subprocess, sys; subprocess.Popen(sys.argv[1:]).poll(); sys.stdin.read()"
        with subprocess.Popen([sys.executable, "-c", parent, START],
                              stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True) as process:
            self.assertTrue(process.stdout.readline())
            process.kill()
            process.stdout.read()  # ends when the last holder of the pipe is gone


if __name__ == "__main__":
    unittest.main()
