/*
 * Tests the playing of sounds, mostly without an audio device: Sound::Step moves the time on, so a
 * clip of two seconds needs no real waiting. The fixture writes small silent files into a
 * temporary folder and makes it the only place where resources are looked for. It puts the normal
 * folder back afterwards, because the test of the shipped sounds reads from there.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <thread>

#include "platform/sound/Sound.h"
#include "tests/platform/LogWatch.h"
#include "tests/platform/TemporaryFolder.h"

namespace {

// Returns a silent WAV file of this length, with one channel and 8000 samples per second.
std::string Wave(float seconds) {
  // Gives the four bytes as they lie in memory, which is the order that WAV needs only on a
  // little-endian machine.
  const auto number = [](std::uint32_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
  // Each sample takes two bytes, so 0.5 seconds give 4000 samples and 8000 bytes.
  const auto size = static_cast<std::uint32_t>(seconds * 8000) * 2;
  // The number 36 counts the header bytes after the first size field. 0x10001 and 0x100002 each
  // hold two 16-bit fields: PCM with one channel, and two bytes per sample frame with 16 bits per
  // sample.
  return "RIFF" + number(36 + size) + "WAVEfmt " + number(16) + number(0x10001) + number(8000) + number(16000) +
         number(0x100002) + "data" + number(size) + std::string(size, '\0');
}

class SoundTest : public testing::Test {
 protected:
  SoundTest() {
    m_folder.Write("Click.wav", Wave(0.5f));
    m_folder.Write("Music/Home.wav", Wave(2));
    m_folder.Write("Torn.ogg", "OggS and nothing more");
    Resources::SetFolders({m_folder.Path()});
  }
  ~SoundTest() override {
    Resources::SetFolders({"content"});
    // Lets the clips that are still playing run out, so that they count as unused in the next
    // call.
    Sound::Step(1000);
    Sound::FreeUnused();
  }
  TemporaryFolder m_folder;
  LogWatch m_log;
};

TEST_F(SoundTest, ASourcePlaysForTheLengthOfItsClip) {
  SoundSource source;
  source.SetClip(SoundClip("Click"));
  EXPECT_FALSE(source.IsPlaying());
  source.Play();
  Sound::Step(0.4f);
  EXPECT_TRUE(source.IsPlaying());
  source.Play();  // starts again from the beginning
  Sound::Step(0.4f);
  EXPECT_TRUE(source.IsPlaying());
  // It is now 0.6 seconds since the second Play, and the clip lasts 0.5. Without the restart it
  // would have ended one step earlier.
  Sound::Step(0.2f);
  EXPECT_FALSE(source.IsPlaying());

  source.SetPitch(2);
  source.Play();
  // At double pitch the clip lasts only 0.25 seconds.
  Sound::Step(0.3f);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundTest, ALoopPlaysUntilItIsStopped) {
  SoundSource music;
  music.SetClip(SoundClip("Music/Home"));
  music.SetLoop(true);
  music.Play();
  for (int i = 0; i < 100; ++i) Sound::Step(0.3f);
  EXPECT_TRUE(music.IsPlaying());
  // A copied source controls the same sound, so a new clip set through the copy also stops the
  // original.
  SoundSource same = music;
  same.SetClip(SoundClip("Click"));
  EXPECT_FALSE(music.IsPlaying());
}

TEST_F(SoundTest, AFileThatCannotBeReadIsLoggedOnce) {
  for (int i = 0; i < 3; ++i) {
    EXPECT_FALSE(SoundClip("Torn"));
    EXPECT_FALSE(SoundClip("Missing"));
    EXPECT_FALSE(Sound::PlayOnce(SoundClip("../Click")).IsPlaying());
  }
  EXPECT_EQ(m_log.Count("Torn.ogg"), 1);
  EXPECT_EQ(m_log.Count("\"Missing\""), 1);
  // Three names fail in three rounds each, but each name is logged only the first time.
  EXPECT_EQ(m_log.Count(), 3);
}

TEST(ShippedSounds, CanAllBeRead) {
  for (const std::string folder : {"Music/", "Sounds/"}) {
    const std::vector<std::string> names = Resources::List(folder);
    // Without this, an empty list would let the loop pass without reading anything.
    EXPECT_FALSE(names.empty()) << folder;
    for (const std::string& name : names) EXPECT_TRUE(SoundClip(folder + name)) << name;
  }
}

// Uses the real sound library, with an audio device that plays nothing.
TEST_F(SoundTest, PlaysOnADeviceWithoutErrors) {
  ::setenv("ALSOFT_DRIVERS", "null", 1);
  Sound::OpenDevice();
  SoundSource music;
  music.SetClip(SoundClip("Music/Home"));
  music.SetLoop(true);
  music.SetPlace({3, 4});
  music.Play();
  for (int frame = 0; frame < 30; ++frame) {
    if (frame % 5 == 0) Sound::PlayOnce(SoundClip("Click"), 0.5f, 1.5f);
    Sound::SetListener({static_cast<float>(frame), 0}, 10);
    // The last paused frame is 28, so the music is running again when it is checked after frame
    // 29.
    Sound::SetPaused(frame % 7 == 0);
    Sound::Step(0.02f);
    // Gives the sound library some real time to play, since Step only moves the program's own
    // time.
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  EXPECT_TRUE(music.IsPlaying());
  Sound::CloseDevice();
  // This comes after CloseDevice, so errors from closing count too.
  EXPECT_EQ(m_log.Count(), 0);
}

}  // namespace
