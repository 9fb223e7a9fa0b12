#pragma once

class RecordReader;
class RecordWriter;
class TribeInst;

// Replays contain their tribes in a short form: name, chief, grade, VIP level and rank.
TribeInst* ReadTribeSummary(RecordReader& reader, int id);
void WriteTribeSummary(RecordWriter& writer, TribeInst& tribe);

// Writes only the own fields of a tribe, with empty lists and without TotalDatas. The client then updates these fields
// and keeps all records that belong to the tribe.
void WriteBareTribe(RecordWriter& writer, TribeInst& tribe);
