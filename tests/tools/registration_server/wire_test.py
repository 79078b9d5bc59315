"""The cipher, the wrapped key and the client's identification against computed values."""
import ctypes.util
import random
import tempfile
import unittest

import client
import wire
from server_key import ServerKey
from session import is_client_identification


class WireTest(unittest.TestCase):
    def test_published_cipher_vector(self):
        idea = wire.Idea(bytes.fromhex("00010002000300040005000600070008"))
        block = idea.encrypt(bytes.fromhex("0000000100020003"))
        self.assertEqual(block.hex(), "11fbed2b01986de5")
        self.assertEqual(idea.decrypt(block).hex(), "0000000100020003")

    def test_cipher_agrees_with_the_system_library(self):
        name = ctypes.util.find_library("gcrypt")
        if not name:
            self.skipTest("libgcrypt is not installed")
        library = ctypes.CDLL(name)
        library.gcry_check_version(None)
        idea, electronic_codebook = 1, 1
        numbers = random.Random(5)
        for _ in range(50):
            key, data = numbers.randbytes(16), numbers.randbytes(32)
            handle, result = ctypes.c_void_p(), ctypes.create_string_buffer(32)
            self.assertEqual(
                library.gcry_cipher_open(ctypes.byref(handle), idea, electronic_codebook, 0), 0)
            library.gcry_cipher_setkey(handle, key, ctypes.c_size_t(16))
            size = ctypes.c_size_t(32)
            library.gcry_cipher_encrypt(handle, result, size, data, size)
            library.gcry_cipher_close(handle)
            self.assertEqual(wire.Idea(key).encrypt(data), result.raw)
            self.assertEqual(wire.Idea(key).decrypt(result.raw), data)

    def test_texts_come_back_whole(self):
        cipher = wire.TextCipher()
        for text, length in [("", 12), ("1234567", 12), ("12345678", 24), ("a\0b\0\0", 12),
                             ("M\xfcller" + 10 * "x", 32)]:
            with self.subTest(text=text):
                self.assertEqual(len(cipher.encrypt(text)), length)
                self.assertEqual(cipher.decrypt(cipher.encrypt(text)), text)

    def test_only_a_key_wrapped_for_this_server_opens(self):
        key = bytes(range(100, 116))
        with tempfile.TemporaryDirectory() as here, tempfile.TemporaryDirectory() as elsewhere:
            own, other = ServerKey(here), ServerKey(elsewhere)
            self.assertEqual(ServerKey(here).public, own.public, "the next start has the same")
        self.assertEqual(wire.unwrapped_key(client.wrapped(key, own.public), own), key)
        for token in ["", "AAAA", "no base 64", wire.base64_text(b"\xff" * 128),
                      wire.base64_text(key), client.wrapped(key, other.public)]:
            with self.subTest(token=token), self.assertRaises(wire.WireError):
                wire.unwrapped_key(token, own)

    def test_client_identification(self):
        known = "VEFHMTdmMDAwMDAxPW2CyTveJFUUHlj8c2QkmqY="
        self.assertTrue(is_client_identification(known, "SESSION42"))
        self.assertFalse(is_client_identification(known, "SESSION43"))
        self.assertFalse(is_client_identification("VEFHMQ==", "SESSION42"))


if __name__ == "__main__":
    unittest.main()
