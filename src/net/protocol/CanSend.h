#pragma once

// What a request needs before it can be sent.
enum class Guard {
  Login,                 // a connection to the login server
  Game,                  // a connection to the game server; if it was lost, the client reconnects
  OwnTribe,              // like Game, and the screen must show the player's own tribe
  GameWithoutReconnect,  // like Game, but does not make the client reconnect
};

// Whether a request with this guard can be sent now. Callers that change the client's records before they send the
// request should check this first.
bool CanSend(Guard guard = Guard::OwnTribe);
