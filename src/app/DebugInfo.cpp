#include "app/DebugInfo.h"

#include "platform/device/Device.h"

COMPONENT(DebugInfo)

// Shows the frame rate and the use of memory, and updates both twice a second.
void DebugInfo::Step(float) {
  constexpr float RefreshPeriod = 0.5f;
  constexpr float LowestGoodRate = 20;  // frames per second; a lower rate is written in red
  const float seconds = Engine::RealFrameTime();
  m_since_refresh += seconds;
  if (m_since_refresh <= RefreshPeriod) return;
  m_since_refresh = 0;
  const float rate = 1 / seconds;
  const char* colour = rate < LowestGoodRate ? "[FF0000]" : "[00FF00]";
  SetText(UILabelFPS, "{0}{1}[-]", colour, rate);
  const Device::MemoryFigures memory = Device::Memory();
  const auto megabytes = [](std::size_t bytes) { return bytes >> 20; };
  SetText(UILabelDebugInfo, "Total = {0}\r\nReserve = {1}\r\nUnUsed = {2}\r\n{3}\r\n{4}", megabytes(memory.Total),
          megabytes(memory.Reserved), megabytes(memory.Unused), megabytes(memory.HeapSize), megabytes(memory.HeapUsed));
}
