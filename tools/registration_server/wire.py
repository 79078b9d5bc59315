"""Bytes on the wire: lines, the cipher of a session and the key that a client wraps for us.

All text is Latin-1, so that every byte passes unchanged.
"""
import base64
import binascii
import re
import secrets
import socket
import struct

LONGEST_LINE = 64 * 1024

MASK = 0x5A  # as in suite/provider/provider.h

KEY_LENGTH = 16
KEY_PLACE = 49


class WireError(Exception):
    """What the client sent can't be read."""


def base64_text(data):
    return base64.b64encode(data).decode("ascii")


def base64_bytes(text):
    try:
        return base64.b64decode(text.encode("latin-1"), validate=True)
    except binascii.Error as error:
        raise WireError(f"no Base64 text ({error})") from error


def _multiply(a, b):
    return (a or 0x10000) * (b or 0x10000) % 0x10001 & 0xFFFF


def _inverse(word):
    return pow(word or 0x10000, -1, 0x10001) & 0xFFFF


class Idea:
    """The block cipher: 8 bytes at a time, each block by itself."""

    def __init__(self, key):
        self._encryption = self._schedule(key)
        self._decryption = self._inverted(self._encryption)

    def encrypt(self, data):
        return self._blocks(data + bytes(-len(data) % 8), self._encryption)

    def decrypt(self, data):
        return self._blocks(data, self._decryption)

    @staticmethod
    def _schedule(key):
        bits = int.from_bytes(key, "big")
        words = []
        while len(words) < 52:
            words += struct.unpack(">8H", bits.to_bytes(16, "big"))
            bits = (bits << 25 | bits >> 103) & (1 << 128) - 1
        return words[:52]

    @staticmethod
    def _inverted(words):
        inverted = []
        for start in range(48, -1, -6):
            first, second, third, fourth = words[start:start + 4]
            if 0 < start < 48:
                second, third = third, second
            inverted += [_inverse(first), -second & 0xFFFF, -third & 0xFFFF, _inverse(fourth)]
            inverted += words[start - 2:start] if start else []
        return inverted

    @staticmethod
    def _blocks(data, keys):
        return b"".join(Idea._block(data[start:start + 8], keys)
                        for start in range(0, len(data) - 7, 8))

    @staticmethod
    def _block(block, keys):
        a, b, c, d = struct.unpack(">4H", block)
        for start in range(0, 48, 6):
            k = keys[start:start + 6]
            a, d = _multiply(a, k[0]), _multiply(d, k[3])
            b, c = b + k[1] & 0xFFFF, c + k[2] & 0xFFFF
            left = _multiply(a ^ c, k[4])
            right = _multiply((b ^ d) + left & 0xFFFF, k[5])
            left = left + right & 0xFFFF
            a, b, c, d = a ^ right, c ^ right, b ^ left, d ^ left
        k = keys[48:]
        return struct.pack(">4H", _multiply(a, k[0]), c + k[1] & 0xFFFF, b + k[2] & 0xFFFF,
                           _multiply(d, k[3]))


class TextCipher:
    """Texts under one key. The first byte of the plain text tells how much its end was filled."""

    def __init__(self, key=None):
        self._blocks = Idea(key or secrets.token_bytes(KEY_LENGTH))

    def encrypt(self, text):
        count = 8 - len(text) % 8
        return base64_text(self._blocks.encrypt(bytes([count]) + text.encode("latin-1")))

    def decrypt(self, text):
        data = base64_bytes(text)
        if not data or len(data) % 8:
            raise WireError("no whole number of cipher blocks")
        plain = self._blocks.decrypt(data)
        count = plain[0]
        if not 1 <= count <= 8 or any(plain[len(plain) - count + 1:]):
            raise WireError("enciphered with another key")
        return plain[1:len(plain) - count + 1].decode("latin-1")


def unwrapped_key(token, server_key):
    """The session key from the text that a client sends to switch the cipher on."""
    block = server_key.opened(int.from_bytes(base64_bytes(token), "big")).lstrip(b"\0")
    if len(block) != KEY_PLACE + KEY_LENGTH or block[0] != KEY_PLACE or any(block[1:KEY_PLACE]):
        raise WireError("the key was not wrapped for this server")
    return block[KEY_PLACE:]


def verification_answer(text):
    """What a client must send back for a verification text."""
    return "".join(chr(ord(c) ^ MASK) for c in text[:4]) + text[4:]


class Connection:
    """One client's socket as lines. Owns the socket."""

    def __init__(self, client, transcript):
        self._socket = client
        self._socket.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
        self._transcript = transcript
        self._pending = b""
        self.incoming_cipher = None
        self.outgoing_cipher = None

    def encipher(self, cipher):
        """Both ways, unless a fault has put another cipher in already."""
        self.incoming_cipher = cipher
        self.outgoing_cipher = self.outgoing_cipher or cipher

    def receive(self):
        """The next line, or None when the client has gone. Each line ends with one CR alone."""
        while b"\r" not in self._pending:
            if len(self._pending) > LONGEST_LINE:
                raise WireError("a line without an end")
            # Clients send many short lines, and each would wait for our delayed acknowledgement.
            self._socket.setsockopt(socket.IPPROTO_TCP, socket.TCP_QUICKACK, 1)
            more = self._socket.recv(4096)
            if not more:
                if self._pending:
                    raise WireError("the client went in the middle of a line")
                return None
            self._pending += more
        line, self._pending = self._pending.split(b"\r", 1)
        return line.decode("latin-1")

    def encoded(self, keyword, data=""):
        data = re.sub("[\r\n]", "?", data)
        if data and keyword != "OK" and self.outgoing_cipher:
            data = self.outgoing_cipher.encrypt(data)
        return (f"{keyword}={data}" if data else keyword).encode("latin-1") + b"\r\n"

    def send(self, keyword, data=""):
        self._transcript.sent(keyword, data, enciphered=bool(self.outgoing_cipher))
        self.send_bytes(self.encoded(keyword, data))

    def send_bytes(self, data):
        self._socket.sendall(data)

    def wait_for_end(self):
        while self._socket.recv(4096):
            pass

    def close(self):
        """Ends politely: what was sent still arrives, also when more of the client's waits here."""
        try:
            self._socket.shutdown(socket.SHUT_WR)
            self._socket.settimeout(2)
            self.wait_for_end()
        except OSError:
            pass
        self._socket.close()

    def reset(self):
        self._socket.setsockopt(socket.SOL_SOCKET, socket.SO_LINGER, struct.pack("ii", 1, 0))
        self._socket.close()
