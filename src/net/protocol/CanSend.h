#pragma once

// What must be true so that a request can be sent.
enum class Guard {
  Login,                 // the login server is connected
  Game,                  // the game server is connected; if this connection was lost, the client reconnects
  OwnTribe,              // like Game, and the screen must show the player's own tribe
  GameWithoutReconnect,  // the game server is connected; if not, nothing happens
};

// Whether a request that needs the condition `guard` can be sent now. Check this before you change the client's records
// for the request.
bool CanSend(Guard guard = Guard::OwnTribe);
