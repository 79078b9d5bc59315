"""The start command as tests use it."""
import os
import subprocess
import sys
import tempfile
import unittest

from client import SERVER, Client

START = os.path.join(SERVER, "start")


class StartTest(unittest.TestCase):
    def test_tells_its_port_and_ends_on_a_signal(self):
        with subprocess.Popen([START, "--fault", "close"], stdout=subprocess.PIPE,
                              text=True) as server:
            port = int(server.stdout.readline().split()[0])
            for greeting in ["", "SID="]:
                with Client(port) as client:
                    self.assertEqual(client.greeting[:4], greeting)
            server.terminate()
            self.assertEqual(server.wait(5), 0)

    def test_ends_with_its_parent(self):
        parent = "import subprocess, sys; subprocess.Popen(sys.argv[1:]).poll(); sys.stdin.read()"
        with tempfile.TemporaryDirectory() as folder, subprocess.Popen(
                [sys.executable, "-c", parent, START, "--folder", folder],
                stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True) as process:
            int(process.stdout.readline().split()[0])
            process.kill()
            # The server holds the other end of this pipe until it is gone.
            self.assertEqual(process.stdout.read(), "")

    def test_refuses_an_unknown_fault(self):
        result = subprocess.run([START, "--fault", "explode"], capture_output=True, text=True)
        self.assertEqual(result.returncode, 2)
        self.assertIn("explode", result.stderr)


if __name__ == "__main__":
    unittest.main()
