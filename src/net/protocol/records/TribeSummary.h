#pragma once

class RecordReader;
class RecordWriter;
class TribeInst;

// Replays contain their tribes in a short form: name, chief, grade, VIP level and rank.
TribeInst* ReadTribeSummary(RecordReader& reader, int id);
void WriteTribeSummary(RecordWriter& writer, TribeInst& tribe);

// Writes only the tribe's own fields, such as its diamonds, but not its buildings and avatars.
void WriteBareTribe(RecordWriter& writer, TribeInst& tribe);
