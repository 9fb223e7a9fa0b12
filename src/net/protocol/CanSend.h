#pragma once

// What a request needs before it can be sent.
enum class Guard {
  Login,                 // the request needs a connection to the login server
  Game,                  // the request needs a connection to the game server; if it was lost, the client reconnects
  OwnTribe,              // like Game, but the screen must also show the player's own tribe
  GameWithoutReconnect,  // like Game, but does not make the client reconnect
};

// Whether the condition `guard` for sending a request is met now. Check this before you change the client's records
// for the request.
bool CanSend(Guard guard = Guard::OwnTribe);
