#pragma once

class CombatInst;
struct TribeData;

// What the reports of fights ask.

bool IsNews(const CombatInst& combat);  // others have attacked the player, and he has not looked at it yet
// Of a fight with pirates, as their tribe has no record.
const TribeData* PiratesOf(const CombatInst& combat);
