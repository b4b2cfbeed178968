#pragma once

// Returns whether the device is online, which is required for claiming, buying and upgrading. If it is offline, a toast
// says so while the menu of the card game is open.
bool ConnectionCheck();
