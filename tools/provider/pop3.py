"""The POP3 server: commands and replies of RFC 1939."""
import os
import socketserver
import threading

from maildrop import unique_id

LONGEST_LINE = 1024
PATIENCE = 600  # seconds without a command


class Refused(Exception):
    """The text of a "-ERR" reply."""


class Session(socketserver.StreamRequestHandler):
    timeout = PATIENCE
    disable_nagle_algorithm = True  # or a message waits until its first line is acknowledged

    def setup(self):
        super().setup()
        self.user = None
        self.mailbox = None
        self.messages = []
        self.deleted = set()

    def handle(self):
        self._say("+OK Quorvanta mail")
        try:
            while line := self.rfile.readline(LONGEST_LINE):
                command, *arguments = line.decode("latin-1").split() or [""]
                if command.upper() == "QUIT":
                    self._quit()
                    return
                self._answer(command.upper(), arguments)
        except OSError:
            pass  # the reader has gone; nothing is deleted then

    def finish(self):
        self._leave_mailbox()
        super().finish()

    def _answer(self, command, arguments):
        action = COMMANDS.get(command)
        try:
            if not action or (not self.mailbox and command not in BEFORE_LOGIN):
                raise Refused("this can't be done now")
            action(self, *arguments)
        except Refused as reason:
            self._say(f"-ERR {reason}")
        except (TypeError, ValueError):
            self._say("-ERR that makes no sense")

    def _say(self, *lines):
        self.wfile.write("".join(f"{line}\r\n" for line in lines).encode("latin-1"))

    def _say_list(self, title, lines):
        self._say(f"+OK {title}", *lines, ".")

    # --- Before the login

    def _capabilities(self):
        self._say_list("can do", ["USER", "TOP", "UIDL"])

    def _name(self, name):
        self.user = name
        self._say("+OK and the password?")

    def _password(self, *words):
        # An address is as good as the name before its domain.
        name = (self.user or "").lower().removesuffix("@" + self.server.subscribers.domain)
        if not self.server.subscribers.accepts(name, " ".join(words)):
            raise Refused("wrong name or password")
        if not self.server.reserve(name):
            raise Refused("[IN-USE] the mailbox is being read elsewhere")
        self.mailbox = name
        self.messages = self.server.maildrops.waiting(name)
        self._say(f"+OK {len(self.messages)} messages")

    # --- The mailbox

    def _path(self, number):
        index = int(number) - 1
        if not 0 <= index < len(self.messages) or index in self.deleted:
            raise Refused("no such message")
        return self.messages[index]

    def _kept(self):
        return [(index + 1, path) for index, path in enumerate(self.messages)
                if index not in self.deleted]

    def _state(self):
        sizes = [os.path.getsize(path) for _, path in self._kept()]
        self._say(f"+OK {len(sizes)} {sum(sizes)}")

    def _tell_each(self, number, describe):
        if number is None:
            self._say_list("messages", [f"{each} {describe(path)}" for each, path in self._kept()])
        else:
            self._say(f"+OK {number} {describe(self._path(number))}")

    def _sizes(self, number=None):
        self._tell_each(number, os.path.getsize)

    def _ids(self, number=None):
        self._tell_each(number, unique_id)

    def _send(self, number, body_lines=None):
        with open(self._path(number), "rb") as file:
            lines = file.read().split(b"\r\n")
        if lines[-1] == b"":
            lines.pop()
        if body_lines is not None:
            head = lines.index(b"") + 1 if b"" in lines else len(lines)
            lines = lines[:head + int(body_lines)]
        self._say("+OK here it is")
        self.wfile.write(b"".join((b"." if line.startswith(b".") else b"") + line + b"\r\n"
                                  for line in lines) + b".\r\n")

    def _delete(self, number):
        self._path(number)
        self.deleted.add(int(number) - 1)
        self._say("+OK gone when you leave")

    def _nothing(self):
        self._say("+OK")

    def _reset(self):
        self.deleted.clear()
        self._say("+OK all are back")

    def _quit(self):
        for index in self.deleted:
            os.remove(self.messages[index])
        self._leave_mailbox()  # who hears the answer may come again at once
        self._say("+OK bye")

    def _leave_mailbox(self):
        if self.mailbox:
            self.server.release(self.mailbox)
        self.mailbox = None


BEFORE_LOGIN = ("CAPA", "USER", "PASS")
COMMANDS = {
    "CAPA": Session._capabilities, "USER": Session._name, "PASS": Session._password,
    "STAT": Session._state, "LIST": Session._sizes, "UIDL": Session._ids, "RETR": Session._send,
    "TOP": Session._send, "DELE": Session._delete, "NOOP": Session._nothing,
    "RSET": Session._reset,
}


class Pop3Server(socketserver.ThreadingTCPServer):
    """One reader at a time for each mailbox."""
    allow_reuse_address = True
    daemon_threads = True
    block_on_close = False

    def __init__(self, subscribers, maildrops, port):
        super().__init__(("127.0.0.1", port), Session)
        self.subscribers = subscribers
        self.maildrops = maildrops
        self._lock = threading.Lock()
        self._read = set()

    def reserve(self, mailbox):
        with self._lock:
            is_free = mailbox not in self._read
            self._read.add(mailbox)
            return is_free

    def release(self, mailbox):
        with self._lock:
            self._read.discard(mailbox)
