#pragma once

void connectRooms(); // once, at the program's start
