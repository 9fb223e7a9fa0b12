#pragma once

// What must be true so that a request can be sent.
enum class Guard {
  Login,                 // the login server is connected
  Game,                  // the game server is connected; if this connection was lost, the client reconnects
  OwnTribe,              // like Game, and the screen must show the player's own tribe
  GameWithoutReconnect,  // the game server is connected; if not, nothing happens
};

// Whether a request can be sent now that needs the condition `guard`, such as a connection to the game server. Call
// this before you change the client's records, so that you need not undo the change if the request cannot be sent. For
// Guard::Game and Guard::OwnTribe, also begins to reconnect if the connection to the game server was lost.
bool CanSend(Guard guard = Guard::OwnTribe);
