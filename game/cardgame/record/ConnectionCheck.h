#pragma once

// Whether the player can be served now: he claims, buys and upgrades only with a connection. While the menu of the card
// game is open it tells him what is wrong.
bool ConnectionCheck();
