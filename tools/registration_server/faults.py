"""Misbehaviour on demand, written as [TIMES*]KIND[@LINE[#N]][:DETAIL].

The fault waits for a client's line that begins with LINE (without it: for the connection itself),
the N-th such line of a session, and strikes TIMES times ("all" for always, else once). The kinds
are in KINDS below. A completed order is the line "ORDER".
"""
import re
import threading
from typing import Callable, NamedTuple

from wire import TextCipher

ENDLESS = 256 * 1024 * 1024


class SessionOver(Exception):
    """Ends a session; the text goes to its transcript."""


class Exchange(NamedTuple):
    """A client's line and what the server would answer. Asking for the replies runs the command."""
    line: str
    is_answered: bool
    is_list: bool
    replies: Callable


def close(connection, exchange, detail):
    connection.close()
    raise SessionOver("closed")


def reset(connection, exchange, detail):
    connection.reset()
    raise SessionOver("reset")


def silence(connection, exchange, detail):
    connection.wait_for_end()
    raise SessionOver("the client gave up waiting")


def cut(connection, exchange, detail):
    """DETAIL is how many lines of the answer are sent and, after a comma, what ends them."""
    count, _, line = detail.partition(",")
    for reply in exchange.replies()[:int(count or 1)]:
        connection.send(*reply)
    if not line:
        close(connection, exchange, detail)
    keyword, _, data = line.partition("=")
    connection.send(keyword, data)


def half(connection, exchange, detail):
    """Closes in the middle of the answer's first line."""
    line = connection.encoded(*exchange.replies()[0])
    connection.send_bytes(line[:(len(line) - 2) // 2])
    close(connection, exchange, detail)


def endless(connection, exchange, detail):
    """A line that never ends."""
    connection.send_bytes(b"MESSAGE=")
    for _ in range(ENDLESS // 65536):
        connection.send_bytes(b"x" * 65536)
    close(connection, exchange, detail)


def damaged(connection, exchange, detail):
    """Two bytes that belong to no text, in the middle of the answer's first line."""
    first, *others = exchange.replies()
    line = connection.encoded(*first)
    middle = (len(line) - 2) // 2
    connection.send_bytes(line[:middle] + b"\x00\xff" + line[middle:])
    for reply in others:
        connection.send(*reply)


def wrong_cipher(connection, exchange, detail):
    """From here on the server enciphers with a key that nobody has."""
    connection.outgoing_cipher = TextCipher()
    for reply in exchange.replies():
        connection.send(*reply)


def answer(connection, exchange, detail):
    """DETAIL is the answer. An error or a question keeps the command from being carried out."""
    keyword, _, data = detail.partition("=")
    replies = [(keyword, data)]
    if keyword in ("YESNO", "OKCANCEL"):
        replies += [("OK", "")] if exchange.is_list else []
    elif keyword in ("MESSAGE", "TIME", "OK"):
        regular = exchange.replies()
        if exchange.is_list:
            replies += regular
        elif regular[0][0] == "ERROR":
            replies = regular
    for reply in replies:
        connection.send(*reply)


def last_words(connection, exchange, detail):
    """DETAIL is the answer, then the server closes."""
    keyword, _, data = detail.partition("=")
    connection.send(keyword, data)
    close(connection, exchange, detail)


class Kind(NamedTuple):
    strike: Callable
    needs_answer: bool  # waits for a line that the client wants an answer to


KINDS = {
    "close": Kind(close, False),
    "reset": Kind(reset, False),
    "silence": Kind(silence, False),
    "cut": Kind(cut, True),
    "half": Kind(half, True),
    "endless": Kind(endless, True),
    "damaged": Kind(damaged, True),
    "wrong-cipher": Kind(wrong_cipher, True),
    "answer": Kind(answer, True),
    "last-words": Kind(last_words, True),
}


class Fault:
    """One fault of the command line, shared by all sessions."""

    def __init__(self, text):
        parts = re.fullmatch(r"(?:(\d+|all)\*)?([a-z-]+)(?:@([^:#]+)(?:#(\d+))?)?(?::(.*))?", text,
                             re.DOTALL)
        if not parts or parts[2] not in KINDS:
            raise ValueError(f"no fault: {text}")
        self.text = text
        self.kind = KINDS[parts[2]]
        self.line = (parts[3] or "CONNECT").upper()
        self.place = int(parts[4] or 0)
        self.detail = parts[5] or ""
        self._lock = threading.Lock()
        self._times_left = float("inf") if parts[1] == "all" else int(parts[1] or 1)

    def meets(self, exchange):
        return (exchange.line.upper().startswith(self.line) and
                (exchange.is_answered or not self.kind.needs_answer))

    def take(self):
        with self._lock:
            self._times_left -= 1
            return self._times_left >= 0


class SessionFaults:
    """The faults as one session meets them."""

    def __init__(self, faults):
        self._faults = faults
        self._met = dict.fromkeys(faults, 0)

    def strike(self, exchange, connection, transcript):
        """Lets the first fault that waits for this line answer it. False when there is none."""
        waiting = [fault for fault in self._faults if fault.meets(exchange)]
        for fault in waiting:
            self._met[fault] += 1
        for fault in waiting:
            if fault.place in (0, self._met[fault]) and fault.take():
                transcript.note(f"fault {fault.text}")
                fault.kind.strike(connection, exchange, fault.detail)
                return True
        return False
