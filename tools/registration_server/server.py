"""The server: a folder with its data, a port, one thread for each connection."""
import itertools
import json
import os
import shutil
import socketserver

from accounts import Accounts
from faults import SessionFaults
from lists import Lists
from server_key import ServerKey
from session import Session
from stored import read_json
from transcript import Transcript
from wire import Connection

SAMPLES = os.path.join(os.path.dirname(os.path.abspath(__file__)), "samples")
LONG_AGO = 946684800  # the samples are older than any client's copy


class Provider:
    """What all sessions share. The folder gets the samples that it doesn't have yet."""

    def __init__(self, folder, allows_cipher=True, demands_cipher=False):
        self.allows_cipher = allows_cipher
        self.demands_cipher = demands_cipher
        for name in ("accounts.json", "provider.json"):
            self._mend(os.path.join(folder, name))
        self._fill(folder)
        self.key = ServerKey(folder)
        with open(os.path.join(folder, "provider.json"), encoding="utf-8") as file:
            self.settings = json.load(file)
        self.accounts = Accounts(os.path.join(folder, "accounts.json"), self.settings["domain"])
        self.lists = Lists(os.path.join(folder, "lists"))

    @staticmethod
    def _mend(file):
        """The copy of the last change takes the place of a damaged file; without one, the sample."""
        copy = f"{file}.copy"
        if not read_json(file) and read_json(copy):
            shutil.copyfile(copy, file)

    @staticmethod
    def _fill(folder):
        for path, _, names in os.walk(SAMPLES):
            target = os.path.join(folder, os.path.relpath(path, SAMPLES))
            os.makedirs(target, mode=0o700, exist_ok=True)
            for name in names:
                file = os.path.join(target, name)
                if not os.path.exists(file):
                    shutil.copyfile(os.path.join(path, name), file)
                    os.utime(file, (LONG_AGO, LONG_AGO))


class RegistrationServer(socketserver.ThreadingTCPServer):
    """Listens on this computer only."""
    allow_reuse_address = True
    daemon_threads = True
    block_on_close = False
    request_queue_size = 64

    def __init__(self, port, folder, faults=(), **cipher_rules):
        self._provider = Provider(folder, **cipher_rules)
        self._faults = list(faults)
        self._sessions = os.path.join(folder, "sessions")
        os.makedirs(self._sessions, mode=0o700, exist_ok=True)
        self._numbers = itertools.count(1 + len(os.listdir(self._sessions)))
        super().__init__(("127.0.0.1", port), None)
        self.port = self.server_address[1]

    @property
    def settings(self):
        """The domain and the addresses of its services; changes count from the next session."""
        return self._provider.settings

    @property
    def public_key(self):
        return self._provider.key.public

    def process_request(self, request, client_address):
        """Numbers the sessions in the order of their connections."""
        path = os.path.join(self._sessions, f"{next(self._numbers):04}.txt")
        super().process_request(request, Transcript(path))

    def finish_request(self, request, transcript):
        try:
            Session(Connection(request, transcript), transcript, self._provider,
                    SessionFaults(self._faults)).run()
        finally:
            transcript.close()

    def shutdown_request(self, request):
        request.close()
