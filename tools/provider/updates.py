"""The server for updates: the suite's own channel, signed when somebody first asks for it. The keys
are made at the first start, so that no two computers have the same."""
import functools
import http.server
import os
import shutil
import ssl
import subprocess
import tempfile
import threading

HERE = os.path.dirname(os.path.realpath(__file__))
SIGN_CHANNEL = os.path.join(HERE, os.pardir, "sign_channel")
CHANNEL = """Component=Quorvanta5
Name=Quorvanta Software
URL=https://updates.{domain}/suite/
Type=1
Subscribed=1
"""
OF_THE_MEDIUM_ALONE = shutil.ignore_patterns("_Setup.exe", "IAPPS.CFG")


def make_keys(folder, domain):
    """All of them or none, as the first start may be broken off."""
    if os.path.exists(folder):
        return
    with tempfile.TemporaryDirectory(prefix="keys-", dir=os.path.dirname(folder)) as work:
        made = os.path.join(work, "made")
        os.mkdir(made, mode=0o700)
        for what in (["authority"], ["signer", "Release"],
                     ["server", f"updates.{domain}", f"beta.{domain}"]):
            subprocess.run([SIGN_CHANNEL, what[0], made, *what[1:]], check=True)
        os.rename(made, folder)


class Channel:
    """Holds what the installation medium holds, as it is now."""

    def __init__(self, folder, keys, medium, domain):
        self._folder = os.path.join(folder, "suite")
        self._keys = keys
        self._medium = medium
        self._settings = CHANNEL.format(domain=domain)
        self._lock = threading.Lock()

    def renew(self):
        with self._lock:
            if self._medium and not self._is_current():
                self._sign()

    def _list(self):
        return os.path.join(self._folder, "properties.txt")

    def _age(self):
        """That of the medium. A newer one may have been built before the channel was signed."""
        return os.stat(os.path.join(self._medium, "SETUP.CFG")).st_mtime_ns

    def _is_current(self):
        signature = os.path.join(self._folder, "channel.sig")
        signer = os.path.join(self._keys, "signer.pem")
        return (os.path.exists(self._list()) and os.stat(self._list()).st_mtime_ns == self._age()
                and os.stat(signature).st_mtime_ns >= os.stat(signer).st_mtime_ns)

    def _sign(self):
        age = self._age()
        with tempfile.TemporaryDirectory("-channel") as work:
            files, settings = os.path.join(work, "files"), os.path.join(work, "settings")
            shutil.copytree(self._medium, files, ignore=OF_THE_MEDIUM_ALONE)
            with open(settings, "w", encoding="utf-8") as text:
                text.write(self._settings)
            subprocess.run([SIGN_CHANNEL, "channel", self._keys, settings, files, self._folder],
                           check=True)
        os.utime(self._list(), ns=(age, age))


class Request(http.server.SimpleHTTPRequestHandler):
    server_version = "Quorvanta"
    protocol_version = "HTTP/1.1"

    def do_GET(self):
        self.server.channel.renew()
        super().do_GET()

    def log_message(self, *_):
        pass


class UpdateServer(http.server.ThreadingHTTPServer):
    daemon_threads = True
    block_on_close = False

    def __init__(self, folder, keys, medium, domain, port):
        os.makedirs(folder, mode=0o700, exist_ok=True)
        super().__init__(("127.0.0.1", port), functools.partial(Request, directory=folder))
        make_keys(keys, domain)
        self.channel = Channel(folder, keys, medium, domain)
        self._tls = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
        self._tls.load_cert_chain(*(os.path.join(keys, name) for name in ("server.pem",
                                                                         "server.key")))

    def finish_request(self, request, client_address):
        """In the client's own thread: one that says nothing holds nobody up."""
        with self._tls.wrap_socket(request, server_side=True) as secured:
            super().finish_request(secured, client_address)

    def handle_error(self, request, client_address):
        pass  # the client has gone, or doesn't trust us
