#pragma once

class RecordReader;
class RecordWriter;
class TribeInst;

// Lists of tribes contain only a short form of each: name, chief, grades and rank.
TribeInst* ReadTribeSummary(RecordReader& reader, int id);
void WriteTribeSummary(RecordWriter& writer, TribeInst& tribe);

// Writes a tribe with empty lists and without its total data. The client then updates the tribe itself and keeps all
// records that belong to it.
void WriteBareTribe(RecordWriter& writer, TribeInst& tribe);
