// MPEG audio, layers I to III: the files it comes in and its decoder, a thin layer over libmpg123.
#pragma once

#include <cstdint>

class MStream;
struct mpg123_handle_struct;

namespace mp3dec {

inline constexpr char kLibraryName[] = "libmpg123.so.0";

// Where the decoder takes its input from.
class binfile {
 public:
  virtual ~binfile() = default;
  // Answers how many bytes were read; fewer than asked for only at the end.
  virtual int32_t read(void* data, int32_t size) = 0;
};

// A stream from its position on, which can be searched for what the decoder needs.
class binfileMStream : public binfile {
 public:
  explicit binfileMStream(MStream& stream) : m_stream(stream) {}

  int32_t read(void* data, int32_t size) override;
  int32_t peek(void* data, int32_t size);
  int64_t seek(int64_t position);
  int64_t tell();
  int64_t length();

 private:
  MStream& m_stream;
};

// A part of another file, from its position on.
class abinfile : public binfile {
 public:
  abinfile(binfile& file, int64_t length) : m_file(file), m_left(length) {}

  int32_t read(void* data, int32_t size) override;

 private:
  binfile& m_file;
  int64_t m_left;
};

// One audio stream of an MPEG program stream, which carries it in packets among others.
class mpegsplitstream : public binfile {
 public:
  // Answers false when the file does not begin with a packet of this kind.
  bool open(binfile& file, uint8_t streamId);
  int32_t read(void* data, int32_t size) override;

 private:
  bool NextPacket();
  bool Skip(int32_t count);
  // The start code's last byte, or -1 at the end or when there is none.
  int32_t ReadStartCode();
  bool SkipPackHeader();
  bool SkipPacketHeader();

  binfile* m_file = nullptr;
  uint8_t m_streamId = 0;
  int32_t m_left = 0;  // in the packet
};

class ampegdecoder {
 public:
  ampegdecoder();
  ~ampegdecoder();
  ampegdecoder(const ampegdecoder&) = delete;
  ampegdecoder& operator=(const ampegdecoder&) = delete;

  // Whether the machine has libmpg123. Without it, no input can be opened.
  static bool isInstalled();
  // Reads up to the first frame, with which the input must begin; answers whether it does.
  bool open(binfile& input);
  int32_t rate() const { return m_rate; }
  int32_t channels() const { return m_channels; }
  // 16-bit samples, the channels of a frame next to each other. Answers how many bytes there are; 0 at the end, -1 when
  // the decoder gives up.
  int32_t read(void* data, int32_t size);

 private:
  binfile* m_input = nullptr;
  mpg123_handle_struct* m_decoder;
  int32_t m_rate = 0;
  int32_t m_channels = 0;
};

}  // namespace mp3dec
