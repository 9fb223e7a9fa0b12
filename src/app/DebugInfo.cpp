#include "app/DebugInfo.h"

#include "platform/device/Device.h"

COMPONENT(DebugInfo)

void DebugInfo::Step(float) {
  constexpr float Period = 0.5f;
  constexpr float Fluent = 20;  // frames a second
  const float seconds = Engine::RealFrameTime();
  m_time += seconds;
  if (m_time <= Period) return;
  m_time = 0;
  const float rate = 1 / seconds;
  SetText(UILabelFPS, "{0}{1}[-]", rate < Fluent ? "[FF0000]" : "[00FF00]", rate);
  const Device::MemoryFigures memory = Device::Memory();
  const auto megabytes = [](std::size_t bytes) { return bytes >> 20; };
  SetText(UILabelDebugInfo, "Total = {0}\r\nReserve = {1}\r\nUnUsed = {2}\r\n{3}\r\n{4}", megabytes(memory.Total),
          megabytes(memory.Reserved), megabytes(memory.Unused), megabytes(memory.HeapSize), megabytes(memory.HeapUsed));
}
