#pragma once

class CombatInst;
struct TribeData;

// Helpers for the panels that report past battles.

bool IsNews(const CombatInst& combat);  // another tribe has attacked, and the player has not seen the report yet
// The table row of the pirates in a battle against pirates, else null. The server has no tribe record of pirates.
const TribeData* PiratesOf(const CombatInst& combat);
