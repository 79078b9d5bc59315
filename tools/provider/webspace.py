"""The web space: a folder for each subscriber, filled by FTP and shown by the web server."""
import logging
import os

from pyftpdlib.authorizers import AuthenticationFailed, DummyAuthorizer
from pyftpdlib.handlers import FTPHandler
from pyftpdlib.servers import ThreadedFTPServer

logging.getLogger("pyftpdlib").addHandler(logging.NullHandler())  # else it tells each command
QUOTA = 6  # megabytes
MEGABYTE = 1024 * 1024


def size_of(path):
    try:
        return os.path.getsize(path)
    except FileNotFoundError:  # its owner has just deleted it
        return 0


class Webspace:
    def __init__(self, folder):
        self.folder = folder

    def of(self, name):
        folder = os.path.join(self.folder, name.lower())
        os.makedirs(folder, mode=0o700, exist_ok=True)
        return folder

    def usage(self, name):
        """In megabytes."""
        return sum(size_of(os.path.join(path, file))
                   for path, _, files in os.walk(self.of(name)) for file in files) / MEGABYTE


class Authorizer(DummyAuthorizer):
    """Lets every subscriber into the own folder, also those who have just signed up."""

    def __init__(self, subscribers, webspace):
        super().__init__()
        self._subscribers = subscribers
        self._webspace = webspace

    def validate_authentication(self, username, password, handler):
        if not self._subscribers.accepts(username, password):
            raise AuthenticationFailed("Login incorrect.")

    def has_user(self, username):
        return self._subscribers.knows(username)

    def get_home_dir(self, username):
        return self._webspace.of(username)

    def get_msg_login(self, username):
        return "Welcome to your web space."

    def get_msg_quit(self, username):
        return "Goodbye."

    def get_perms(self, username):
        return "elradfmwMT"

    def has_perm(self, username, perm, path=None):
        return perm in self.get_perms(username)


class FtpServer:
    def __init__(self, subscribers, webspace, port):
        class Handler(FTPHandler):
            authorizer = Authorizer(subscribers, webspace)
            banner = "Quorvanta web space"
            auth_failed_timeout = 0
        Handler.log_prefix = ""
        self._server = ThreadedFTPServer(("127.0.0.1", port), Handler)
        self.server_address = self._server.address

    def serve_forever(self):
        self._server.serve_forever(handle_exit=False)
