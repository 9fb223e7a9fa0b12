#pragma once

// What has to hold, or else a request does not go out.
enum class Guard {
  Login,                 // the connection to the login server
  Game,                  // that to the game server; without it the client begins to reconnect
  OwnTribe,              // and the tribe on the screen is the player's own
  GameWithoutReconnect,  // the connection to the game server; without it nothing more happens
};

// For whoever would rather not change the model in vain. It begins to reconnect, as sending would.
bool CanSend(Guard guard = Guard::OwnTribe);
