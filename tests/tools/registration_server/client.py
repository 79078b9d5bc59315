"""A client for the server's own tests: sends lines and reads replies, as plain as the protocol.
Who imports it finds the server's modules, too."""
import base64
import hashlib
import os
import socket
import sys

SERVER = os.path.join(os.path.dirname(os.path.abspath(__file__)),
                      os.pardir, os.pardir, os.pardir, "tools", "registration_server")
sys.path.append(SERVER)
import wire
from server_key import PUBLIC_EXPONENT


class Client:
    def __init__(self, port, server_key=None):
        """With the server's public key it enciphers what it says."""
        self._socket = socket.create_connection(("127.0.0.1", port), timeout=5)
        self._lines = self._socket.makefile("rb")
        self.cipher = None
        self.greeting = self.receive()
        self._server_key = server_key

    def __enter__(self):
        return self

    def __exit__(self, *_):
        self._lines.close()
        self._socket.close()

    def open(self):
        """The whole handshake."""
        assert self.identify() == "OK"
        assert self.ask("VERSION=WinNT=5.06.8=Q5-CLIENT=R1") == "OK"
        if self._server_key:
            key = bytes(range(16))
            cipher = wire.TextCipher(key)
            verification = self.ask(f"CRYPTMODE=PGP3={wrapped(key, self._server_key)}").removeprefix("OK=")
            answer = wire.verification_answer(cipher.decrypt(verification))
            assert self.ask(f"CRYPTENABLE={cipher.encrypt(answer)}") == "OK"
            self.cipher = cipher
        return self

    def identify(self):
        plain = b"TAG17f000001="
        digest = hashlib.md5(plain + self.greeting.removeprefix("SID=").encode()).digest()
        return self.ask("CID=" + base64.b64encode(plain + digest).decode())

    def send(self, *lines):
        for line in lines:
            keyword, equals, value = line.partition("=")
            if equals and self.cipher:
                line = f"{keyword}={self.cipher.encrypt(value)}"
            self._socket.sendall(line.encode("latin-1") + b"\r")

    def receive(self):
        """The next reply; empty when the server has gone."""
        line = self._lines.readline().decode("latin-1").rstrip("\r\n")
        keyword, equals, data = line.partition("=")
        if equals and self.cipher and keyword != "OK":
            line = f"{keyword}={self.cipher.decrypt(data)}"
        return line

    def ask(self, *lines):
        self.send(*lines)
        return self.receive()

    def list(self, *lines):
        """The replies up to OK, an error or the end."""
        self.send(*lines)
        replies = [self.receive()]
        while replies[-1] and replies[-1] != "OK" and not replies[-1].startswith("ERROR"):
            replies.append(self.receive())
        return replies

    def group(self, **fields):
        self.send(*(f"SETMANYFIELDS={name}={value}" for name, value in fields.items()), "CEND")

    def login(self, name="joe", password="secret", domain="quorvanta.example"):
        self.group(AUTHTYPE="EMail", USERNAME=name, PASSWORD=password, DOMAIN=domain)
        return self.ask("AUTHORIZE")


def wrapped(key, server_key):
    block = bytes([wire.KEY_PLACE]) + bytes(wire.KEY_PLACE - 1) + key
    number = pow(int.from_bytes(block, "big"), PUBLIC_EXPONENT, int(server_key, 16))
    return base64.b64encode(number.to_bytes((number.bit_length() + 7) // 8, "big")).decode()
