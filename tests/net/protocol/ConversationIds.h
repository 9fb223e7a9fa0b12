#pragma once

// Ids of rows in the static tables. Grade is an exception: it is the key of the tribe's grade in Conversation::Wealth.
namespace Row {

constexpr int Grade = 0, Diamonds = 1, Gold = 4, Woods = 5, Souls = 6, Exp = 7, Stars = 8, Obsidian = 12, Tickets = 19,
              Power = 50, EliteCoins = 53, SmallHammer = 61, BigBomb = 62;
constexpr int Flatbread = 3001, RiceBall = 3003, Millet = 3101, Fish = 3201, Handle = 3601, Bracer = 4001,
              PirateBadge = 4101, RefiningStone = 200119;
constexpr int Store = 101, EliteMarket = 118, Lumberyard = 501, GoldMine = 502, Bakery = 505;
constexpr int Chief = 901, Spearman = 100500, Archer = 100501, Bear = 100217, DragonGuard = 100401,
              CrocodileKing = 100902;
constexpr int Stag = 7003;
constexpr int FirstChapter = 1101, Shallows = 110101, Wreck = 110102, HardShallows = 110111, BoneBeach = 110301,
              Graveyard = 110302, OracleIsland = 1211;

}  // namespace Row
