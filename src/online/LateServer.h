#pragma once

// The server may come later than the game. A window that waits for it calls this in every frame.
void lookForServer();
