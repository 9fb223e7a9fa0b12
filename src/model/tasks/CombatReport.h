#pragma once

class CombatInst;
struct TribeData;

// Helpers for the panels that report past battles.

bool IsNews(const CombatInst& combat);  // another tribe has attacked, and the player has not seen the report yet
// The table row of the pirates, or null if the battle was not against pirates.
const TribeData* PiratesOf(const CombatInst& combat);
