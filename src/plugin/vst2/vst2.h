// The VST 2.4 interface as data: the records, numbers and text sizes that hosts and effects agree on.
#pragma once

#include <cstddef>
#include <cstdint>

namespace vst2 {

struct Effect;

using HostCallback = intptr_t (*)(Effect* effect, int32_t opcode, int32_t index, intptr_t value, void* data,
                                  float option);
using Dispatcher = HostCallback;

// Takes exactly four characters and the terminator; a literal of another length doesn't compile.
// The first character lands in the highest byte: "VstP" gives 0x56737450.
constexpr int32_t FourCC(const char (&code)[5]) {
  return static_cast<int32_t>(static_cast<uint32_t>(code[0]) << 24 | static_cast<uint32_t>(code[1]) << 16 |
                              static_cast<uint32_t>(code[2]) << 8 | static_cast<uint32_t>(code[3]));
}

constexpr int32_t kMagic = FourCC("VstP");
constexpr int32_t kIdentify = FourCC("NvEf");
constexpr int32_t kVersion = 2400;

// Single bits, joined with "or" in Effect::flags.
enum EffectFlags : int32_t {
  HasEditor = 1,
  CanReplace = 16,
  ProgramChunks = 32,
  IsSynth = 256,
  SilentWhenStopped = 512,
  CanDoubleReplace = 4096,
};

// Host and effect read this record by offset, so the order and width of the fields are fixed. A
// new field could only take bytes from `future`.
struct Effect {
  int32_t magic;
  Dispatcher dispatcher;
  void (*process)(Effect* effect, float** inputs, float** outputs, int32_t frames);  // adds to the outputs
  void (*setParameter)(Effect* effect, int32_t index, float value);
  float (*getParameter)(Effect* effect, int32_t index);
  int32_t programs;
  int32_t parameters;
  int32_t inputs;
  int32_t outputs;
  int32_t flags;
  intptr_t hostReserved[2];
  int32_t initialDelay;
  int32_t zero[2];
  float one;
  // The adapter finds itself again through this pointer when a call brings nothing but the effect.
  void* object;
  void* user;
  int32_t uniqueId;
  int32_t version;
  void (*processReplacing)(Effect* effect, float** inputs, float** outputs, int32_t frames);
  void (*processDoubleReplacing)(Effect* effect, double** inputs, double** outputs, int32_t frames);
  uint8_t future[56];
};
// These offsets include the padding before `dispatcher` and `hostReserved`, and need pointers of 8
// bytes. A 32-bit build stops here.
static_assert(offsetof(Effect, hostReserved) == 64 && offsetof(Effect, object) == 96);
static_assert(offsetof(Effect, processReplacing) == 120 && sizeof(Effect) == 192);

// What the host asks of the effect.
enum EffectOpcode : int32_t {
  // The numbers are part of the interface and have gaps. A new entry needs its own number, not the
  // next one in line.
  Open = 0,
  Close = 1,
  SetProgram = 2,
  GetProgram = 3,
  SetProgramName = 4,
  GetProgramName = 5,
  GetParameterLabel = 6,
  GetParameterDisplay = 7,
  GetParameterName = 8,
  SetSampleRate = 10,
  SetBlockSize = 11,
  SetActive = 12,
  GetEditorRectangle = 13,
  OpenEditor = 14,
  CloseEditor = 15,
  EditorIdle = 19,
  Identify = 22,
  GetChunk = 23,
  SetChunk = 24,
  ProcessEvents = 25,
  CanBeAutomated = 26,
  TextToParameter = 27,
  GetProgramNameByIndex = 29,
  GetInputProperties = 33,
  GetOutputProperties = 34,
  GetCategory = 35,
  SetSpeakerArrangement = 42,
  SetBypass = 44,
  GetEffectName = 45,
  GetVendor = 47,
  GetProduct = 48,
  GetVendorVersion = 49,
  VendorSpecific = 50,
  CanDo = 51,
  GetTailSize = 52,
  GetParameterProperties = 56,
  GetVstVersion = 58,
  KeyDown = 59,
  KeyUp = 60,
  SetKnobMode = 61,
  BeginSetProgram = 67,
  EndSetProgram = 68,
  GetSpeakerArrangement = 69,
  StartProcess = 71,
  StopProcess = 72,
  SetPrecision = 77,
  GetMidiInputs = 78,
  GetMidiOutputs = 79,
};

// What the effect asks of the host.
enum HostOpcode : int32_t {
  HostAutomate = 0,
  HostVersion = 1,
  HostCurrentId = 2,
  HostIdle = 3,
  HostWantMidi = 6,
  HostGetTime = 7,
  HostProcessEvents = 8,
  HostTempoAt = 10,
  HostIoChanged = 13,
  HostSizeWindow = 15,
  HostGetSampleRate = 16,
  HostGetBlockSize = 17,
  HostGetProcessLevel = 23,
  HostGetAutomationState = 24,
  HostGetVendor = 32,
  HostGetProduct = 33,
  HostGetVendorVersion = 34,
  HostCanDo = 37,
  HostGetLanguage = 38,
  HostUpdateDisplay = 42,
  HostBeginEdit = 43,
  HostEndEdit = 44,
};

enum Category : int32_t { CategoryUnknown = 0, CategoryEffect = 1, CategorySynth = 2 };

// Room that hosts give for a text, terminator included.
constexpr int32_t kParameterText = 24;
constexpr int32_t kProgramName = 24;
constexpr int32_t kEffectName = 32;
constexpr int32_t kVendorText = 64;

// The order is top, left, bottom, right, so the width is `right - left`, the fourth value less the
// second.
struct EditorRectangle {
  int16_t top, left, bottom, right;
};

enum ProcessLevel : int32_t { LevelRealtime = 2, LevelPrefetch = 3, LevelOffline = 4 };

// The first bits describe the transport's state. Those with Valid in their names say which fields
// of TimeInfo hold something; without its bit, a field must not be read.
enum TimeFlags : int32_t {
  TransportChanged = 1,
  TransportPlaying = 2,
  CycleActive = 4,
  Recording = 8,
  AutomationWriting = 0x40,
  AutomationReading = 0x80,
  NanosecondsValid = 0x100,
  PositionValid = 0x200,
  TempoValid = 0x400,
  BarsValid = 0x800,
  CycleValid = 0x1000,
  SignatureValid = 0x2000,
  SmpteValid = 0x4000,
  ClockValid = 0x8000,
};

// The sample position and the sample rate have no bit of their own among TimeFlags.
struct TimeInfo {
  double samplePosition;
  double sampleRate;
  double nanoseconds;
  double position;  // in quarter notes
  double tempo;
  double barStart;
  double cycleStart;
  double cycleEnd;
  int32_t numerator;
  int32_t denominator;
  int32_t smpteOffset;
  int32_t smpteRate;
  int32_t samplesToNextClock;
  int32_t flags;
};

enum EventType : int32_t { MidiEventType = 1, SysexEventType = 6 };

// The common head of all events. `type` has to be looked at before the pointer is cast to a longer
// record such as MidiEvent.
struct Event {
  int32_t type;
  int32_t size;
  int32_t offset;  // in frames
  int32_t flags;
};

// The head's 16 bytes come first, then 16 of its own, which makes the 32 that are checked below.
struct MidiEvent : Event {
  int32_t noteLength;
  int32_t noteOffset;
  uint8_t data[4];
  int8_t detune;
  uint8_t offVelocity;
  uint8_t zero[2];
};
static_assert(sizeof(MidiEvent) == 32);

// The list goes on past the two declared pointers when `count` is larger, so sizeof doesn't give
// its length. The adapter's own record begins with the same fields and has room for a whole queue.
struct Events {
  int32_t count;
  intptr_t zero;
  Event* events[2];  // `count` of them
};

enum PinFlags : int32_t { PinActive = 1, PinStereo = 2, PinUsesArrangement = 4 };

struct PinProperties {
  char label[64];
  int32_t flags;
  int32_t arrangement;
  char shortLabel[8];
  uint8_t zero[48];
};
static_assert(sizeof(PinProperties) == 128);

enum ArrangementType : int32_t { UserDefined = -2, Empty = -1, Mono = 0, Stereo = 1, Cine71 = 25 };

// 16 bytes of numbers, 64 of name, 4 of type and 28 of zeros make the 112 checked below.
struct Speaker {
  float azimuth, elevation, radius, reserved;
  char name[64];
  int32_t type;
  uint8_t zero[28];
};
static_assert(sizeof(Speaker) == 112);

// Eight speakers are declared, which makes 904 bytes. Code that walks them by `channels` has to
// stop at eight.
struct SpeakerArrangement {
  int32_t type;
  int32_t channels;
  Speaker speakers[8];
};

}  // namespace vst2
