"""Whole conversations with the server, as clients have them."""
import json
import os
import tempfile
import threading
import time
import unittest

from client import Client
from faults import Fault
from server import RegistrationServer
from server_key import ServerKey

MEMBER = dict(FIRSTNAME="Eve", LASTNAME="Adams", ADDRESS1="1 Main Street", CITY="Macon", STATE="GA",
              ZIP="31201", COUNTRY="1", DAYPHONE="9125550100", HOMEPHONE="",
              DOMAIN="quorvanta.example")
CARD = dict(CREDITCARDNAME="Visa", CREDITCARDNUMBER="4111111111111111", EXPIRATIONDATE="08/03",
            ABANUMBER="", BANKACCOUNTNUMBER="", BANKACCOUNTTYPE="")


class ServerTest(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = folder.name

    def start(self, *faults, **cipher_rules):
        server = RegistrationServer(0, self.folder, map(Fault, faults), **cipher_rules)
        thread = threading.Thread(target=server.serve_forever, kwargs={"poll_interval": 0.01})
        thread.start()
        self.addCleanup(server.server_close)
        self.addCleanup(thread.join)
        self.addCleanup(server.shutdown)
        return server.port

    def connect(self, port, **options):
        client = Client(port, **options)
        self.addCleanup(client.__exit__)
        return client

    def open(self, *faults, cipher=False):
        port = self.start(*faults)
        server_key = ServerKey(self.folder).public if cipher else None
        return self.connect(port, server_key=server_key).open()

    def account(self, name):
        with open(os.path.join(self.folder, "accounts.json"), encoding="utf-8") as file:
            return next((a for a in json.load(file) if a["USERNAME"] == name), None)

    def transcript(self, number=1):
        path = os.path.join(self.folder, "sessions", f"{number:04}.txt")
        limit = time.monotonic() + 5
        while time.monotonic() < limit:
            with open(path, encoding="utf-8") as file:
                lines = file.read().splitlines()
            if lines and lines[-1] == "- end":
                return lines
            time.sleep(0.01)
        self.fail(f"the session has no end: {lines}")


class AccountTest(ServerTest):
    def order(self, client, name, *items, referee_domain="@quorvanta.example"):
        client.group(**CARD)
        self.assertEqual(client.ask("AUTHORIZE"), "OK")
        client.group(AUTHTYPE="EMail", USERNAME=name, PASSWORD="apple", DOMAIN="quorvanta.example")
        client.group(SERIALNO="S1", REGISTRATIONNO="R1")
        client.group(TRACKINGNO="T1", REFEREE=f"joe{referee_domain}")
        client.group(**MEMBER)
        client.send(*(f"ORDER={n}={item}=1=NA=R1" for n, item in enumerate(items, 1)))
        return client.list("CEND")

    def test_sign_up_lasts_beyond_the_server(self):
        client = self.open(cipher=True)
        self.assertEqual(self.order(client, "eve", "MONTHLY", "WEBSPACE"),
                         ["FIELD=ACCOUNTNUMBER=100006", "MESSAGE=Order accepted", "OK"])
        self.assertIn("|RECEIVEMAIL=pop://eve:apple@mail.quorvanta.example:110|",
                      client.list("GETINTERNETFIELDS")[-2])
        self.assertEqual([client.ask("CLOSE"), client.receive()], ["OK", ""])
        self.assertEqual(self.account("eve")["ORDERS"], ["MONTHLY", "WEBSPACE"])
        self.assertEqual(self.open().login("eve", "apple"), "OK")
        with open(os.path.join(self.folder, "accounts.json"), "w", encoding="utf-8") as damaged:
            damaged.write("[{")
        self.assertEqual(self.open().login("eve", "apple"), "OK")

    def test_the_referring_member_must_exist(self):
        for number, (referee_domain, answer) in enumerate([
                ("", "OK"), ("@quorvanta.example", "OK"), ("@isp.example", "ERROR=12=")]):
            with self.subTest(referee_domain=referee_domain):
                replies = self.order(self.open(), f"eve{number}", "MONTHLY",
                                     referee_domain=referee_domain)
                self.assertEqual(replies[-1], answer)

    def test_taken_user_name_brings_a_suggestion(self):
        client = self.open()
        self.assertEqual(self.order(client, "Tim", "MONTHLY"), ["ERROR=8="])
        self.assertEqual(client.list("GETFIELD=TRYUSERNAME"), ["FIELD=TRYUSERNAME=tim2", "OK"])

    def test_refused_logins(self):
        port = self.start()
        for name, password, reply in [
                ("joe", "Secret", "ERROR=5="), ("joe", "", "ERROR=5="),
                ("nobody", "secret", "ERROR=4="), ("tim", "secret", "ERROR=5="),
                ("blocked", "secret", "ERROR=14=This account is blocked."),
                ("greeted", "secret", "MESSAGE=Your next bill comes on Monday.")]:
            with self.subTest(name=name, password=password):
                self.assertEqual(self.connect(port).open().login(name, password), reply)

    def test_refused_payments(self):
        client = self.open()
        for changes, code in [
                (dict(CREDITCARDNUMBER="4000 0000 0000 0002"), 3), (dict(CREDITCARDNUMBER=""), 6),
                (dict(CREDITCARDNUMBER="TESTCARD"), 6), (dict(EXPIRATIONDATE="13/09"), 7),
                (dict(CREDITCARDNUMBER="", ABANUMBER="000000000", BANKACCOUNTNUMBER="1"), 15)]:
            with self.subTest(changes=changes):
                client.group(**CARD | changes)
                self.assertEqual(client.ask("AUTHORIZE"), f"ERROR={code}=")

    def test_question_must_be_answered_with_yes(self):
        client = self.open()
        question = "YESNO=Your account is closed. Open it again?"
        self.assertEqual(client.login("sleepy"), question)
        self.assertEqual(client.ask("RESULT=0", "AUTHORIZE"), "ERROR=14=The account stays closed.")
        self.assertEqual(client.ask("AUTHORIZE"), question)
        self.assertEqual(client.ask("RESULT=1", "AUTHORIZE"), "OK")
        self.assertEqual(client.login("sleepy"), "OK")

    def test_update_changes_name_password_and_address(self):
        client = self.open()
        self.assertEqual([client.login(), client.ask("READ")], ["OK", "OK"])
        client.group(NEWUSERNAME="joseph", PASSWORD="new", DOMAIN="quorvanta.example")
        client.group(**MEMBER)
        self.assertEqual([client.ask("UPDATE"), client.ask("RESET")], ["OK", "OK"])
        self.assertEqual(client.ask("READ"), "ERROR=2=READ needs a login.")
        self.assertEqual(client.login("joe"), "ERROR=4=")
        self.assertEqual([client.login("joseph", "new"), client.ask("READ")], ["OK", "OK"])
        fields = client.list("GETALLFIELDS")
        self.assertIn("FIELD=CITY=Macon", fields)
        self.assertIn("FIELD=USERNAME=joseph@quorvanta.example", fields)

    def test_refused_update_changes_nothing(self):
        client = self.open()
        self.assertEqual([client.login(), client.ask("READ")], ["OK", "OK"])
        client.group(NEWUSERNAME="ann")
        client.group(**MEMBER)
        self.assertEqual(client.ask("UPDATE"), "ERROR=8=")
        client.group(NEWUSERNAME="joseph", ZIP="123")
        self.assertEqual(client.ask("UPDATE"), "ERROR=11=")
        self.assertEqual(client.list("GETFIELD=CITY")[0], "FIELD=CITY=Atlanta")

    def test_new_mailbox_gets_settings_of_its_own(self):
        client = self.open()
        self.assertEqual(client.login(), "OK")
        client.group(CREDITCARDNAME="Other", CREDITCARDNUMBER="TESTCARD", EXPIRATIONDATE="12/99")
        client.group(USERNAME="jim", PASSWORD="a/b")
        client.group(**MEMBER)
        self.assertEqual(client.list("ORDER=1=MAILBOX=1=NA=R1", "CEND")[-1], "OK")
        services = client.list("GETINTERNETFIELDS")[-2]
        for service in ["EMAILADDRESS=mailto://jim@quorvanta.example|",
                        "|RECEIVEMAIL=pop://jim:a%2Fb@",
                        "|ACCESS=QVAACCESS://joe%40quorvanta.example:secret@quorvanta.example|"]:
            self.assertIn(service, services)
        self.assertEqual(self.account("joe")["MAILBOXES"], [{"USERNAME": "jim", "PASSWORD": "a/b"}])

    def test_mailbox_has_a_login_of_its_own(self):
        client = self.open()
        self.assertEqual([client.login("tim", "football"), client.ask("READ")], ["OK", "OK"])
        fields = client.list("GETALLFIELDS")
        self.assertIn("FIELD=USERNAME=tim@quorvanta.example", fields)
        self.assertIn("FIELD=CITY=San Francisco", fields)
        self.assertFalse([field for field in fields if "MAILBOX" in field])
        self.assertIn("|RECEIVEMAIL=pop://tim:football@", client.list("GETINTERNETFIELDS")[-2])
        client.group(NEWUSERNAME="timothy", PASSWORD="chess", CITY="Oakland")
        self.assertEqual(client.ask("UPDATE"), "OK")
        self.assertEqual(client.login("timothy", "chess"), "OK")
        client.group(USERNAME="tom", PASSWORD="x")
        self.assertIn("ERROR=14=", client.list("ORDER=1=MAILBOX=1=NA=R1", "CEND")[-1])
        ann = self.account("ann")
        self.assertEqual((ann["PASSWORD"], ann["CITY"]), ("p:a%ss|w@rd/1=2", "San Francisco"))


class OrderOfCommandsTest(ServerTest):
    def test_handshake_comes_first(self):
        client = self.connect(self.start())
        self.assertIn("ERROR=2=", client.ask("AUTHORIZE"))
        self.assertIn("ERROR=2=", client.ask("CID=VEFHMTdmMDAwMDAxPW2CyTveJFUUHlj8c2QkmqY="))
        self.assertEqual(client.identify(), "OK")
        self.assertIn("ERROR=2=", client.ask("VERSION=WinNT=5.06.8=OTHER=R1"))

    def test_misplaced_commands(self):
        for lines in [("READ",), ("UPDATE",), ("GETALLFIELDS",), ("GETINTERNETFIELDS",),
                      ("AUTHORIZE",), ("CEND",), ("CID=x",), ("\nREAD",),
                      ("SETMANYFIELDS=USERNAME=joe", "AUTHORIZE"),
                      ("SETMANYFIELDS=USERNAME", "CEND", "GET=DEALINFO=R1"),
                      ("ORDER=1=MONTHLY=1=NA=R1", "CEND"), ("ORDER=2=MONTHLY=1=NA=R1", "CEND"),
                      ("SETMANYFIELDS=A=b", "ORDER=1=MONTHLY=1=NA=R1", "CEND"),
                      ("GET=POPS=SOME",), ("GET=MESSAGES=ALL",), ("GET=NOTHING",)]:
            with self.subTest(lines=lines):
                client = self.open()
                self.assertIn("ERROR=2=", client.ask(*lines))
                self.assertEqual(client.ask("CLOSE"), "OK")

    def test_cipher_rules(self):
        client = self.connect(self.start(demands_cipher=True)).open()
        self.assertEqual(client.login(), "ERROR=2=Accounts need an enciphered session.")
        self.assertEqual(client.list("GET=DEALINFO=R1")[-1], "OK")
        client = self.connect(self.start(allows_cipher=False)).open()
        self.assertIn("ERROR=2=", client.ask("CRYPTMODE=PGP3=AAAA"))


class ListTest(ServerTest):
    def test_access_numbers_in_the_columns_asked_for(self):
        numbers = self.open().list("GET=POPS=ALL,COLUMNS=(NPA,NXX,NUMBER,CITY)")
        self.assertIn("DATA=POPS=404|555|0115|ATLANTA", numbers)
        self.assertIn("USA#=POPS=800|555|0124|Toll free", numbers)

    def test_near_access_numbers(self):
        client = self.open()
        request = "GET=POPS=NEAR=PHONE:{},COUNTRY=(1),LOCAL=(0,1),COLUMNS=(NPA,NXX)"
        self.assertEqual(client.list(request.format("404556")), [
            "DATA=POPS=404|556", "DATA=POPS=404|555", "DATA=POPS=706|555", "DATA=POPS=912|555",
            "OK"])
        self.assertEqual(client.list(request.format("555-12")),
                         ["MESSAGE=Unknown area code / prefix", "OK"])

    def test_messages_come_again_only_after_a_change(self):
        client = self.open()
        self.assertEqual(len(client.list("GET=MESSAGES=000000000000=ALL")), 5)
        stamp = time.strftime("%Y%m%d%H%M")
        self.assertEqual(client.list(f"GET=MESSAGES={stamp}=ALL"), ["OK"])
        with open(os.path.join(self.folder, "lists", "messages.txt"), "w") as file:
            file.write("101|Changed")
        self.assertEqual(client.list(f"GET=MESSAGES={stamp}=ALL"),
                         ["DATA=MESSAGES=101|Changed", "OK"])


class FaultTest(ServerTest):
    def test_closes_at_once_several_times(self):
        port = self.start("2*close")
        self.assertEqual([self.connect(port).greeting[:4] for _ in range(3)], ["", "", "SID="])

    def test_answers(self):
        for fault, replies in [
                ("answer@AUTHORIZE:ERROR=40=", ["ERROR=40=", "OK"]),
                ("answer@AUTHORIZE#2:TIME=12", ["OK", "TIME=12"]),
                ("all*answer@AUTHORIZE:YESNO=Sure?", ["YESNO=Sure?", "YESNO=Sure?"]),
                ("close@SETMANYFIELDS=PASSWORD#2", ["OK", ""]),
                ("half@AUTHORIZE", ["O"]), ("last-words@AUTHORIZE:ERROR=8=", ["ERROR=8=", ""]),
                ("damaged@AUTHORIZE", ["O\0\xffK", "OK"])]:
            with self.subTest(fault=fault):
                client = self.open(fault)
                self.assertEqual([client.login() for _ in replies], replies)

    def test_cut_lists(self):
        for detail, end in [("2", ""), ("2,ERROR=1=Busy", "ERROR=1=Busy")]:
            with self.subTest(detail=detail):
                numbers = self.open(f"cut@GET=POPS:{detail}").list("GET=POPS=ALL,COLUMNS=(NPA)")
                self.assertEqual(numbers, ["DATA=POPS=213", "DATA=POPS=619", end])

    def test_question_about_an_order_lets_the_client_repeat_it(self):
        client = self.open("answer@ORDER:OKCANCEL=Buy?")
        self.assertEqual(client.login(), "OK")
        client.group(USERNAME="jim", PASSWORD="x")
        order = "ORDER=1=MAILBOX=1=NA=R1", "CEND"
        self.assertEqual(client.list(*order), ["OKCANCEL=Buy?", "OK"])
        self.assertEqual(client.list("RESULT=1", *order)[-1], "OK")
        self.assertEqual(len(self.account("joe")["MAILBOXES"]), 1)

    def test_wrong_cipher(self):
        client = self.open("wrong-cipher@READ", cipher=True)
        self.assertEqual([client.login(), client.ask("READ")], ["OK", "OK"])
        with self.assertRaises(Exception):
            client.list("GETALLFIELDS")


class TranscriptTest(ServerTest):
    def test_tells_the_session_without_its_secrets(self):
        client = self.open(cipher=True)
        client.login("ann", "p:a%ss|w@rd/1=2")
        client.ask("READ")
        client.list("GETALLFIELDS")
        client.list("GETINTERNETFIELDS")
        client.ask("CLOSE")
        client.__exit__()
        lines = self.transcript()
        self.assertIn("C* SETMANYFIELDS=PASSWORD=***", lines)
        self.assertIn("S* FIELD=MAILBOX=pop://tim:***@quorvanta.example", lines)
        self.assertEqual(lines[-3:], ["S OK", "- closed as asked", "- end"])
        for secret in ["w@rd", "w%40rd", "football", "0012345678"]:
            self.assertNotIn(secret, "\n".join(lines))


if __name__ == "__main__":
    unittest.main()
