"""The subscribers' accounts. They persist in a file that tests and developers may read."""
import collections
import json
import re
import threading

from stored import write_file


class Refusal(Exception):
    """A request that the server answers with ERROR. Without a text the client finds the words."""

    def __init__(self, code, text=""):
        super().__init__(code, text)
        self.code = code
        self.text = text


OUT_OF_ORDER = 2
CARD_REFUSED = 3
UNKNOWN_ACCOUNT = 4
WRONG_PASSWORD = 5
WRONG_CARD = 6
EXPIRED_CARD = 7
USER_NAME = 8
NOT_OFFERED = 9
PLACE = 11
REFERRAL = 12
PHONE = 13
ACCESS_DENIED = 14
BANK_DETAILS = 15

# Cards and bank accounts with a fate of their own; every other one is accepted.
CARD_TROUBLE = {
    "4000000000000002": CARD_REFUSED,
    "4000000000000127": WRONG_CARD,
    "4000000000000069": EXPIRED_CARD,
}
BANK_TROUBLE = "000000000"
PLACEHOLDER_CARD = "TESTCARD"

ADDRESS_FIELDS = ("FIRSTNAME", "LASTNAME", "MINITIAL", "ADDRESS1", "CITY", "STATE", "ZIP",
                  "COUNTRY", "COMPANYNAME", "DAYPHONE", "HOMEPHONE", "COMPUTERID")
PAYMENT_FIELDS = ("CREDITCARDNAME", "CREDITCARDNUMBER", "EXPIRATIONDATE", "ABANUMBER",
                  "BANKACCOUNTNUMBER", "BANKACCOUNTTYPE")
UNITED_STATES = "1"


def check_payment(fields):
    card = re.sub("[ -]", "", fields.get("CREDITCARDNUMBER", ""))
    if not card:
        if not fields.get("BANKACCOUNTNUMBER"):
            raise Refusal(WRONG_CARD)
        if fields.get("ABANUMBER") in (None, "", BANK_TROUBLE):
            raise Refusal(BANK_DETAILS)
        return
    if card == PLACEHOLDER_CARD:
        raise Refusal(WRONG_CARD)
    if not re.fullmatch(r"(0[1-9]|1[0-2])/\d\d", fields.get("EXPIRATIONDATE", "")):
        raise Refusal(EXPIRED_CARD)
    if card in CARD_TROUBLE:
        raise Refusal(CARD_TROUBLE[card])


def check_address(fields):
    if fields.get("COUNTRY") == UNITED_STATES:
        if not re.fullmatch(r"\d{5}(-?\d{4})?", fields.get("ZIP", "00000")):
            raise Refusal(PLACE)
    for name in ("DAYPHONE", "HOMEPHONE"):
        if fields.get(name) and not re.search(r"\d", fields[name]):
            raise Refusal(PHONE)


class Accounts:
    """Every account is a dictionary of protocol fields, with MAILBOXES and ORDERS as lists.

    It may also hold NOTICE (a message at each login), QUESTION (to be answered with yes before the
    account opens again) and BLOCKED.
    """

    def __init__(self, file, domain):
        self._file = file
        self._domain = domain
        self._lock = threading.Lock()
        with open(file, encoding="utf-8") as stored:
            self._accounts = json.load(stored)

    def login(self, name, domain, password):
        with self._lock:
            account = self._find(name, domain)
            if not account:
                raise Refusal(UNKNOWN_ACCOUNT)
            if account["PASSWORD"] != password:
                raise Refusal(WRONG_PASSWORD)
            if account.get("BLOCKED"):
                raise Refusal(ACCESS_DENIED, "This account is blocked.")
            return account

    def reopen(self, account):
        with self._lock:
            account.pop("QUESTION", None)
            self._save()

    def create(self, fields, orders):
        check_address(fields)
        with self._lock:
            domain = fields.get("DOMAIN") or self._domain
            self._check_new_name(fields.get("USERNAME", ""), domain, fields.get("PASSWORD"))
            referee, _, referee_domain = fields.get("REFEREE", "").partition("@")
            if referee and not self._is_taken(referee, referee_domain or domain):
                raise Refusal(REFERRAL)
            account = {name: value for name, value in fields.items()
                       if name != "AUTHTYPE" and value}
            account |= {"DOMAIN": domain, "ACCOUNTNUMBER": str(100001 + len(self._accounts)),
                        "MAILBOXES": [], "ORDERS": orders}
            self._accounts.append(account)
            self._save()
            return account

    def add_mailbox(self, account, fields, orders):
        if account not in self._accounts:
            raise Refusal(ACCESS_DENIED, "Mailboxes are ordered by the owner of the account.")
        with self._lock:
            self._check_new_name(fields.get("USERNAME", ""), account["DOMAIN"],
                                 fields.get("PASSWORD"))
            mailbox = {"USERNAME": fields["USERNAME"], "PASSWORD": fields["PASSWORD"]}
            account["MAILBOXES"].append(mailbox)
            account["ORDERS"] += orders
            self._save()
            return mailbox

    def update(self, account, changes):
        """All changes or, when one is refused, none."""
        if any(name in changes for name in PAYMENT_FIELDS):
            check_payment(changes)
        check_address(changes)
        with self._lock:
            name = changes.get("NEWUSERNAME")
            if name and name.lower() != account["USERNAME"].lower():
                self._check_new_name(name, account["DOMAIN"], account["PASSWORD"])
            for field in ADDRESS_FIELDS + PAYMENT_FIELDS:
                if field in changes:
                    account[field] = changes[field]
            account["USERNAME"] = name or account["USERNAME"]
            account["PASSWORD"] = changes.get("PASSWORD") or account["PASSWORD"]
            self._save()

    def suggestion(self, name, domain):
        """A free user name that resembles a taken or invalid one."""
        stem = re.sub("[^a-z0-9._-]", "", name.lower()).strip("._-") or "member"
        with self._lock:
            number = 2
            while self._is_taken(f"{stem}{number}", domain or self._domain):
                number += 1
            return f"{stem}{number}"

    def _check_new_name(self, name, domain, password):
        if not re.fullmatch(r"[A-Za-z0-9][A-Za-z0-9._-]*", name) or self._is_taken(name, domain):
            raise Refusal(USER_NAME)
        if not password:
            raise Refusal(WRONG_PASSWORD, "Please choose a password.")

    def _find(self, name, domain):
        """An account, or a mailbox of one: that has a name and a password of its own, and what else
        its owner changes there; all other fields are the account's."""
        for account in self._accounts:
            if account["DOMAIN"].lower() != (domain or self._domain).lower():
                continue
            if account["USERNAME"].lower() == name.lower():
                return account
            for mailbox in account["MAILBOXES"]:
                if mailbox["USERNAME"].lower() == name.lower():
                    return collections.ChainMap(mailbox, {"MAILBOXES": ()}, account)
        return None

    def _is_taken(self, name, domain):
        return any(name.lower() == owner["USERNAME"].lower()
                   for account in self._accounts if account["DOMAIN"].lower() == domain.lower()
                   for owner in [account, *account["MAILBOXES"]])

    def _save(self):
        text = json.dumps(self._accounts, indent=2, ensure_ascii=False)
        write_file(f"{self._file}.copy", text)
        write_file(self._file, text)
