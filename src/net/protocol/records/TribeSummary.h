#pragma once

class RecordReader;
class RecordWriter;
class TribeInst;

// Replays contain their tribes in a short form: name, chief, grade, VIP level and rank.
TribeInst* ReadTribeSummary(RecordReader& reader, int id);
void WriteTribeSummary(RecordWriter& writer, TribeInst& tribe);

// Writes a tribe with empty lists and without its total data. The client then updates the tribe itself and keeps all
// records that belong to it.
void WriteBareTribe(RecordWriter& writer, TribeInst& tribe);
