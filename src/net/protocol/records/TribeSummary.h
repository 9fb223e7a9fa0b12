#pragma once

class RecordReader;
class RecordWriter;
class TribeInst;

// Replays contain their tribes in a short form: name, chief, grade, VIP level and rank.
TribeInst* ReadTribeSummary(RecordReader& reader, int id);
void WriteTribeSummary(RecordWriter& writer, TribeInst& tribe);

// Writes a tribe with its own fields, such as its name and its diamonds, but without its buildings, avatars and other
// records. A client that reads this only updates these fields, and keeps its records of the tribe's buildings, avatars
// and so on.
void WriteBareTribe(RecordWriter& writer, TribeInst& tribe);
