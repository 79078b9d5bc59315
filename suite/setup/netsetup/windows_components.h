// The networking parts of Windows 95, 98 and ME, as their registry tells of them.
#pragma once

bool hasRemoteAccess();
bool hasDialUpAdapter();
bool hasNetworkClient();
// An adapter for dialing that TCP/IP isn't bound to is forgotten, so that Windows installs both
// anew.
bool HasTcpIp();
