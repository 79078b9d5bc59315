"""The lists that clients download: access numbers, offers, cards and messages.

Each is a text file with one row a line; "#" starts a comment. Changes count from the next request.
"""
import os
import re
import time

from accounts import NOT_OFFERED, OUT_OF_ORDER, Refusal

COLUMNS = ("COUNTRY", "STATE", "CITY", "NPA", "NXX", "NUMBER", "SERVICES", "BILLTYPE", "POPID",
           "SPEED", "LOGIN", "DISPLAY", "DEPSTATUS", "MIGRATION", "SHORTMSG", "SELECTIONMSG")
TOLL_FREE = ("800", "888", "877")


class Lists:
    """Answers the requests for lists from the files of a folder."""

    def __init__(self, folder):
        self._folder = folder

    def answer(self, request):
        """The replies for what a client asked with GET, but for the closing OK."""
        name, _, details = request.partition("=")
        if name not in REQUESTS:
            raise Refusal(OUT_OF_ORDER, f"There is no list {name}.")
        return REQUESTS[name](self, name, details)

    def check_order(self, item):
        offers = [row for name in OFFERS for row in self._rows(name)]
        if f"ITEM={item}" not in [row.split("|")[0] for row in offers]:
            raise Refusal(NOT_OFFERED, f"The product {item} is not offered.")

    def _access_numbers(self, _, details):
        columns = re.search(r"COLUMNS=\(([A-Z,]+)\)$", details)
        columns = columns[1].split(",") if columns else COLUMNS
        unknown = [column for column in columns if column not in COLUMNS]
        if unknown:
            raise Refusal(OUT_OF_ORDER, f"Access numbers have no column {unknown[0]}.")
        numbers = [dict(zip(COLUMNS, row.split("|"))) for row in self._rows("POPS")]
        near = re.match(r"NEAR=PHONE:([^,]*),", details)
        if near:
            numbers = self._near(numbers, near[1])
            if not numbers:
                return [("MESSAGE", "Unknown area code / prefix")]
        elif not details.startswith("ALL,"):
            raise Refusal(OUT_OF_ORDER, "Ask for access numbers with ALL or NEAR.")
        return [("USA#" if number["NPA"] in TOLL_FREE else "DATA",
                 "POPS=" + "|".join(number[column] for column in columns)) for number in numbers]

    @staticmethod
    def _near(numbers, phone):
        """Those of the telephone's state, the ones of its own area code first. The client doesn't say
        which device will call, so ISDN numbers are in the list of all numbers only."""
        digits = re.sub(r"\D", "", phone)
        area, exchange = digits[:3], int(digits[3:6] or 0)
        place = next(((n["COUNTRY"], n["STATE"]) for n in numbers if n["NPA"] == area), None)
        near = [n for n in numbers
                if (n["COUNTRY"], n["STATE"]) == place and n["SPEED"] != "ISDN"]
        return sorted(near, key=lambda n: (n["NPA"] != area, abs(int(n["NXX"] or 0) - exchange)))

    def _offers(self, name, registration_number):
        return [("DATA", f"DEALTERMS={row}|REGISTRATIONNO={registration_number}")
                for row in self._rows(name)]

    def _dated(self, name, details):
        """Nothing when the client's copy is newer. Clients keep card names under this name only."""
        stamp, _, which = details.partition("=")
        if not re.fullmatch(r"\d{12}", stamp) or which != "ALL":
            raise Refusal(OUT_OF_ORDER, f"Ask for {name} with a time stamp and ALL.")
        if stamp > self._stamp(name):
            return []
        return [("DATA", f"MESSAGES={row}") for row in self._rows(name)]

    def _path(self, name):
        return os.path.join(self._folder, f"{name.lower()}.txt")

    def _rows(self, name):
        with open(self._path(name), encoding="latin-1") as file:
            return [line.rstrip("\n") for line in file if line.strip() and not line.startswith("#")]

    def _stamp(self, name):
        return time.strftime("%Y%m%d%H%M", time.localtime(os.path.getmtime(self._path(name))))


OFFERS = ("DEALINFO", "OTHERDEALS", "INCREMENTALDEALS")
REQUESTS = {
    "POPS": Lists._access_numbers,
    **{name: Lists._offers for name in OFFERS},
    "CCNAMES": Lists._dated,
    "MESSAGES": Lists._dated,
}
