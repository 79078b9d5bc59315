"""One client's session: which command may follow which, what it does and what it is answered."""
import enum
import hashlib
import hmac
import re
import secrets
from typing import Callable, NamedTuple
from urllib.parse import quote

import accounts
from accounts import OUT_OF_ORDER, Refusal
from faults import Exchange, SessionOver
from wire import TextCipher, WireError, base64_bytes, unwrapped_key, verification_answer

OK = ("OK", "")
SYSTEMS = ("Win3.x", "Win95", "Win98", "WinNT", "Ver UOS")


class Stage(enum.Enum):
    NEW = enum.auto()
    GREETED = enum.auto()
    IDENTIFIED = enum.auto()
    READY = enum.auto()
    KEYED = enum.auto()
    AT_WORK = enum.auto()


class Answer(enum.Enum):
    NONE = enum.auto()
    ONE = enum.auto()  # OK, or what the command returns in its place
    LIST = enum.auto()  # what the command returns, then OK


class Command(NamedTuple):
    stages: tuple
    answer: Answer
    run: Callable


def is_client_identification(text, session_id):
    """Four characters of a scheme, the client's address in hexadecimal (or none) and "=", followed
    by the digest of that and the session's identifier."""
    data = base64_bytes(text)
    plain, digest = data[:-16], data[-16:]
    return (re.fullmatch(rb"[!-~]{4}([0-9a-f]{8})?=", plain) is not None and
            hmac.compare_digest(hashlib.md5(plain + session_id.encode("latin-1")).digest(), digest))


class Session:
    """Serves one connection to its end."""

    def __init__(self, connection, transcript, provider, faults):
        self._connection = connection
        self._transcript = transcript
        self._provider = provider
        self._faults = faults
        self._stage = Stage.NEW
        self._id = secrets.token_hex(8).upper()
        self._offered_cipher = None
        self._verification = ""
        self._complaint = None  # about a line without an answer; the next answer tells it
        self._question_answer = None
        self._forget()

    def _forget(self):
        self._fields = {}
        self._orders = []
        self._is_group_open = False
        self._account = None
        self._mailbox = None
        self._is_read = False
        self._is_payment_accepted = False

    def run(self):
        try:
            self._serve("CONNECT")
            while (line := self._connection.receive()) is not None:
                self._serve(*self._read(line))
            self._transcript.note("the client closed the connection")
        except SessionOver as over:
            self._transcript.note(str(over))
        except WireError as error:
            self._transcript.note(f"unreadable: {error}")
            self._connection.close()
        except OSError as error:
            self._transcript.note(f"connection lost: {error.strerror or error}")

    def _read(self, line):
        keyword, _, value = line.partition("=")
        cipher = self._connection.incoming_cipher
        if value and cipher:
            value = cipher.decrypt(value)
        self._transcript.received(f"{keyword}={value}" if value else keyword,
                                  enciphered=bool(value and cipher))
        return keyword, value

    def _serve(self, keyword, value=""):
        command = COMMANDS.get(keyword, UNKNOWN)
        line = f"{keyword}={value}" if value else keyword
        if keyword == "CEND":
            command, line, value = self._end_group()
        exchange = Exchange(line, command.answer is not Answer.NONE, command.answer is Answer.LIST,
                            lambda: self._replies(command, value))
        if not self._faults.strike(exchange, self._connection, self._transcript):
            for reply in exchange.replies():
                self._connection.send(*reply)
        if keyword == "CLOSE":
            self._connection.close()
            raise SessionOver("closed as asked")
        self._switch_cipher_on()

    def _end_group(self):
        """What CEND stands for: only the end of an order is answered."""
        orders, was_open = self._orders, self._is_group_open
        self._orders, self._is_group_open = [], False
        if orders:
            return ORDER_END, "ORDER", orders
        return (FIELDS_END if was_open else UNKNOWN), "CEND", ""

    def _replies(self, command, value):
        try:
            self._check_sequence(command)
            replies = command.run(self, value) or []
        except WireError as error:
            return [("ERROR", f"{OUT_OF_ORDER}={error}")]
        except Refusal as refusal:
            if command.answer is not Answer.NONE:
                return [("ERROR", f"{refusal.code}={refusal.text}")]
            self._complaint = self._complaint or refusal
            self._transcript.note(f"to be refused: {refusal.text}")
            return []
        if command.answer is Answer.LIST:
            return [*replies, OK]
        return replies or ([OK] if command.answer is Answer.ONE else [])

    def _check_sequence(self, command):
        self._expect(self._stage in command.stages, "This command may not come here.")
        if command.stages is not OPEN:
            return
        self._stage = Stage.AT_WORK
        if command.answer is Answer.NONE:
            return
        complaint, self._complaint = self._complaint, None
        was_open = self._is_group_open
        self._orders, self._is_group_open = [], False
        if complaint:
            raise complaint
        self._expect(not was_open, "CEND is missing.")

    @staticmethod
    def _expect(condition, text):
        if not condition:
            raise Refusal(OUT_OF_ORDER, text)

    # The handshake

    def _greet(self, _):
        self._stage = Stage.GREETED
        return [("SID", self._id)]

    def _identify(self, value):
        self._expect(is_client_identification(value, self._id), "The identification is wrong.")
        self._stage = Stage.IDENTIFIED

    def _note_version(self, value):
        parts = value.split("=")
        self._expect(len(parts) == 4 and parts[0] in SYSTEMS and parts[2] == "Q5-CLIENT" and
                     re.fullmatch(r"[\d.]+", parts[1]), "This client is not known.")
        self._stage = Stage.READY

    def _take_key(self, value):
        scheme, _, token = value.partition("=")
        self._expect(scheme == "PGP3", f"There is no cipher {scheme}.")
        self._expect(self._provider.allows_cipher, "Sessions are not enciphered here.")
        self._offered_cipher = TextCipher(unwrapped_key(token, self._provider.key))
        self._verification = secrets.token_hex(8)
        self._stage = Stage.KEYED
        return [("OK", self._offered_cipher.encrypt(self._verification))]

    def _check_key(self, value):
        self._expect(self._offered_cipher.decrypt(value) == verification_answer(self._verification),
                     "The answer to the verification text is wrong.")
        self._stage = Stage.AT_WORK

    def _switch_cipher_on(self):
        if self._offered_cipher and self._stage is Stage.AT_WORK:
            self._connection.encipher(self._offered_cipher)
            self._offered_cipher = None

    # Fields and groups

    def _set_field(self, value):
        self._is_group_open = True
        self._expect(not self._orders, "An order holds no fields.")
        name, equals, text = value.partition("=")
        self._expect(name and equals, "A field needs a name and a value.")
        self._fields[name.upper()] = text

    def _add_order(self, value):
        is_in_place = self._orders or not self._is_group_open
        self._is_group_open = True
        self._orders.append(value)
        self._expect(is_in_place, "CEND is missing before ORDER.")

    def _take_answer(self, value):
        self._expect(value in ("0", "1"), "RESULT is 0 or 1.")
        self._question_answer = value == "1"

    # Accounts

    def _authorize(self, _):
        """A login when the client sent a user name, else the check of a new payment."""
        self._expect_cipher()
        if "USERNAME" not in self._fields:
            self._expect("CREDITCARDNUMBER" in self._fields, "There is nothing to authorize.")
            accounts.check_payment(self._fields)
            self._is_payment_accepted = True
            return []
        self._expect(self._fields.get("AUTHTYPE") == "EMail", "Only EMail accounts can log in.")
        account = self._provider.accounts.login(
            self._fields["USERNAME"], self._fields.get("DOMAIN"), self._fields.get("PASSWORD"))
        if account.get("QUESTION"):
            answer, self._question_answer = self._question_answer, None
            if answer is None:
                return [("YESNO", account["QUESTION"])]
            if not answer:
                raise Refusal(accounts.ACCESS_DENIED, "The account stays closed.")
            self._provider.accounts.reopen(account)
        self._forget()
        self._account = account
        return [("MESSAGE", account["NOTICE"])] if account.get("NOTICE") else []

    def _expect_cipher(self):
        self._expect(self._connection.incoming_cipher or not self._provider.demands_cipher,
                     "Accounts need an enciphered session.")

    def _read_account(self, _):
        self._expect(self._account, "READ needs a login.")
        self._is_read = True

    def _update_account(self, _):
        self._expect(self._is_read, "UPDATE needs READ.")
        self._provider.accounts.update(self._account, self._fields)

    def _reset(self, _):
        self._forget()

    def _place_order(self, orders):
        self._expect_cipher()
        items = []
        for number, order in enumerate(orders, 1):
            parts = order.split("=")
            self._expect(len(parts) == 5 and parts[0] == str(number) and parts[2:4] == ["1", "NA"],
                         f"Line {number} of the order is wrong.")
            self._provider.lists.check_order(parts[1])
            items.append(parts[1])
        self._expect("USERNAME" in self._fields, "An order needs a user name.")
        if self._account:
            self._mailbox = self._provider.accounts.add_mailbox(self._account, self._fields, items)
        else:
            self._expect(self._is_payment_accepted, "An order needs an accepted payment.")
            self._account = self._provider.accounts.create(self._fields, items)
        return [("FIELD", f"ACCOUNTNUMBER={self._account['ACCOUNTNUMBER']}"),
                ("MESSAGE", "Order accepted")]

    def _get_field(self, value):
        if value == "TRYUSERNAME":
            name = self._provider.accounts.suggestion(self._fields.get("USERNAME", ""),
                                                      self._fields.get("DOMAIN"))
            return [("FIELD", f"TRYUSERNAME={name}")]
        self._expect(self._is_read and value in ACCOUNT_FIELDS, f"There is no field {value}.")
        return [("FIELD", f"{value}={self._account.get(value, '')}")]

    def _get_all_fields(self, _):
        """Only fields with a value: clients take an empty one for a fault."""
        self._expect(self._is_read, "GETALLFIELDS needs READ.")
        account = self._account
        fields = [(name, account[name]) for name in ACCOUNT_FIELDS if account.get(name)]
        fields += [("USERNAME", f"{account['USERNAME']}@{account['DOMAIN']}"),
                   ("PASSWORD", account["PASSWORD"])]
        fields += [("MAILBOX", f"pop://{login_part(mailbox)}@{account['DOMAIN']}")
                   for mailbox in account["MAILBOXES"]]
        return [("FIELD", f"{name}={value}") for name, value in fields]

    def _get_internet_fields(self, _):
        """The settings of the account, or of the mailbox that was just ordered."""
        self._expect(self._account, "GETINTERNETFIELDS needs an account.")
        owner = self._mailbox or self._account
        domain = self._account["DOMAIN"]
        access = self._account | {"USERNAME": f"{self._account['USERNAME']}@{domain}"}
        values = {
            "domain": domain,
            "user": quote(owner["USERNAME"], safe="", encoding="latin-1"),
            "login": login_part(owner),
            "access": login_part(access),
        }
        settings = self._provider.settings
        fields = {"DOMAIN": domain, **settings["fields"]}
        services = "|".join(f"{name}={address.format(**values)}"
                            for name, address in settings["services"].items())
        return [("FIELD", f"{name}={value}") for name, value in fields.items()] + [
            ("FIELD", f"SERVICEURLS={services}")]

    # Lists

    def _get_list(self, value):
        return self._provider.lists.answer(value)

    def _refuse(self, _):
        raise Refusal(OUT_OF_ORDER, "This command is not known here.")

    def _nothing(self, _):
        pass


ACCOUNT_FIELDS = accounts.ADDRESS_FIELDS + accounts.PAYMENT_FIELDS + (
    "REGISTRATIONNO", "TRACKINGNO", "SERIALNO", "DOMAIN", "REFEREE", "ACCOUNTTYPE", "ACCOUNTNUMBER")


def login_part(owner):
    """User name and password as an address holds them."""
    return ":".join(quote(owner[name], safe="", encoding="latin-1")
                    for name in ("USERNAME", "PASSWORD"))


OPEN = (Stage.READY, Stage.AT_WORK)
UNKNOWN = Command(tuple(Stage), Answer.ONE, Session._refuse)
FIELDS_END = Command(OPEN, Answer.NONE, Session._nothing)
ORDER_END = Command(OPEN, Answer.LIST, Session._place_order)
COMMANDS = {
    "CONNECT": Command((Stage.NEW,), Answer.ONE, Session._greet),
    "CID": Command((Stage.GREETED,), Answer.ONE, Session._identify),
    "VERSION": Command((Stage.IDENTIFIED,), Answer.ONE, Session._note_version),
    "CRYPTMODE": Command((Stage.READY,), Answer.ONE, Session._take_key),
    "CRYPTENABLE": Command((Stage.KEYED,), Answer.ONE, Session._check_key),
    "SETMANYFIELDS": Command(OPEN, Answer.NONE, Session._set_field),
    "ORDER": Command(OPEN, Answer.NONE, Session._add_order),
    "RESULT": Command(OPEN, Answer.NONE, Session._take_answer),
    "AUTHORIZE": Command(OPEN, Answer.ONE, Session._authorize),
    "READ": Command(OPEN, Answer.ONE, Session._read_account),
    "UPDATE": Command(OPEN, Answer.ONE, Session._update_account),
    "RESET": Command(OPEN, Answer.ONE, Session._reset),
    "GETFIELD": Command(OPEN, Answer.LIST, Session._get_field),
    "GETALLFIELDS": Command(OPEN, Answer.LIST, Session._get_all_fields),
    "GETINTERNETFIELDS": Command(OPEN, Answer.LIST, Session._get_internet_fields),
    "GET": Command(OPEN, Answer.LIST, Session._get_list),
    "CLOSE": Command(tuple(Stage), Answer.ONE, Session._nothing),
}
