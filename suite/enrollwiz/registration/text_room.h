#pragma once

class CWnd;

// What a provider or a modem has to say may be longer than a dialog expects: the text gets the
// height that it needs, as far as the screen goes, and what is below it moves down.
void MakeRoomForText(CWnd& dialog, int textId);
