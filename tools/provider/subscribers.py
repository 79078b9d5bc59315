"""Who may use the services: the accounts of the registration server, as they are now."""
import json
import os
import threading

OWN_MAILBOXES = ("support", "postmaster")  # nobody reads them, but subscribers write there


class Subscribers:
    """Reads the registration server's file again whenever it has changed."""

    def __init__(self, file, domain):
        self.domain = domain
        self._file = file
        self._lock = threading.Lock()
        self._stamp = None
        self._passwords = {}

    def knows(self, name):
        return name.lower() in self._current()

    def accepts(self, name, password):
        return self._current().get(name.lower()) == password

    def mailbox_of(self, address):
        """The name before the domain, when the mailbox is one of ours; else None."""
        name, _, domain = address.rpartition("@")
        ours = domain.lower() == self.domain and (self.knows(name) or name.lower() in OWN_MAILBOXES)
        return name.lower() if ours else None

    def _current(self):
        with self._lock:
            state = os.stat(self._file)
            stamp = state.st_mtime_ns, state.st_ino
            if stamp != self._stamp:
                with open(self._file, encoding="utf-8") as file:
                    accounts = json.load(file)
                self._passwords = {owner["USERNAME"].lower(): owner["PASSWORD"]
                                   for account in accounts if not account.get("BLOCKED")
                                   for owner in [account, *account["MAILBOXES"]]}
                self._stamp = stamp
            return self._passwords
