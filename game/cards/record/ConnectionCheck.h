#pragma once

// Whether the device is online, which claiming, buying and upgrading need. If not, the player is told so while the menu
// of the card game is open.
bool ConnectionCheck();
