#pragma once

// The condition under which a request is sent.
enum class Guard {
  Login,                 // the login server is connected
  Game,                  // the game server is connected; if this connection was lost, the client reconnects
  OwnTribe,              // like Game, and the screen must show the player's own tribe
  GameWithoutReconnect,  // the game server is connected; if not, nothing happens
};

// Whether a request with this condition can be sent now. Call it before you change the model, so that the change need
// not be undone. With Game and OwnTribe, this begins to reconnect if the connection to the game server was lost.
bool CanSend(Guard guard = Guard::OwnTribe);
