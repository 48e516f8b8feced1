// The VST 3 interface as data: the interfaces in the order of their functions, the records, and the numbers that hosts
// and plug-ins agree on. Function and field names are this interface's own.
//
// Whoever keeps a pointer to an interface holds a reference. An object that answers a query has taken one for the
// asker.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

namespace vst3 {

// The bytes of an identifier: its four numbers, each with the highest byte first.
struct Id {
  // i / 4 picks the number and the shift picks its byte: 0x22888DDB becomes 22, 88, 8D, DB,
  // whatever the machine's own byte order.
  constexpr Id(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    const uint32_t words[] = {a, b, c, d};
    for (int i = 0; i < 16; ++i) bytes[i] = static_cast<uint8_t>(words[i / 4] >> (24 - i % 4 * 8));
  }
  bool operator==(const Id& other) const { return std::memcmp(bytes, other.bytes, sizeof(bytes)) == 0; }

  uint8_t bytes[16];
};

// Ok is 0 and False is 1, so a result must be compared with Ok. Used as a condition, it would mean
// the opposite.
enum Result : int32_t {
  NoInterface = -1,
  Ok = 0,
  False = 1,
  InvalidArgument = 2,
  NotImplemented = 3,
  InternalError = 4,
  NotInitialized = 5,
  OutOfMemory = 6,
};

// Counted in char16_t with the closing zero, so 127 are left for text and the array takes 256
// bytes. Passed to a function it is a bare pointer, and the writer has to keep to this length.
constexpr int32_t kTextLength = 128;
using String128 = char16_t[kTextLength];

// --- Records

struct FactoryInfo {
  char vendor[64];
  char url[256];
  char email[128];
  int32_t flags;
};
constexpr int32_t kUnicodeFactory = 16;
// 64 + 256 + 128 bytes of text and 4 of flags. The host reads the record by these offsets, so a
// field can't be added or moved.
static_assert(sizeof(FactoryInfo) == 452);

constexpr int32_t kManyInstances = 0x7FFFFFFF;

struct ClassInfo {
  uint8_t id[16];
  int32_t cardinality;
  char category[32];
  char name[64];
};

// Begins with the same fields as ClassInfo, up to the name; the rest is added behind them.
struct ClassInfo2 {
  uint8_t id[16];
  int32_t cardinality;
  char category[32];
  char name[64];
  uint32_t flags;
  char subCategories[128];
  char vendor[64];
  char version[64];
  char sdkVersion[64];
};

// Only name, vendor, version and sdkVersion are wide here. The category and subcategories stay
// char, so a copy has to go by the type of each field.
struct ClassInfoW {
  uint8_t id[16];
  int32_t cardinality;
  char category[32];
  char16_t name[64];
  uint32_t flags;
  char subCategories[128];
  char16_t vendor[64];
  char16_t version[64];
  char16_t sdkVersion[64];
};
// The short record is 16 + 4 + 32 + 64. The second adds 4 + 128 + 3 * 64 to make 440, and four
// wide texts of 64 add another 256 to make 696.
static_assert(sizeof(ClassInfo) == 116 && sizeof(ClassInfo2) == 440 && sizeof(ClassInfoW) == 696);

enum MediaType : int32_t { Audio = 0, Events = 1 };
// Also the index into the adapter's m_arrangements, which has one entry for each direction.
enum BusDirection : int32_t { Input = 0, Output = 1 };
enum BusType : int32_t { MainBus = 0, AuxiliaryBus = 1 };
constexpr uint32_t kDefaultActive = 1;

struct BusInfo {
  int32_t media;
  int32_t direction;
  int32_t channels;
  String128 name;
  int32_t type;
  uint32_t flags;
};

struct RoutingInfo {
  int32_t media;
  int32_t bus;
  int32_t channel;
};

// A bit for each speaker.
using SpeakerArrangement = uint64_t;
constexpr SpeakerArrangement kStereo = 3;
// Bits 0, 1, 2, 4, 5, 8, 9 and 10 are set, eight in all. The number of set bits has to match the
// number of channels on the bus.
constexpr SpeakerArrangement kEightChannels = 0x737;  // left, right, centre, and a surround pair, centre and sides

// Separate bits, to be joined with or: an automatable list has 1 + 8 = 9.
enum ParameterFlags : int32_t { CanAutomate = 1, ReadOnly = 2, IsList = 8, IsHidden = 16, IsBypass = 0x10000 };

struct ParameterInfo {
  uint32_t id;
  String128 title;
  String128 shortTitle;
  String128 units;
  // The number of steps, not of values: 3 means four values, at 0, 1/3, 2/3 and 1. With 0 the
  // parameter is continuous.
  int32_t stepCount;
  double defaultValue;  // normalised
  int32_t unit;
  int32_t flags;
};
// The id and three texts of 256 bytes make 772, and stepCount brings that to 776, a multiple of 8,
// so no gap precedes the double. Then 8 + 4 + 4 more make 792.
static_assert(sizeof(ParameterInfo) == 792 && offsetof(ParameterInfo, defaultValue) == 776);

constexpr int32_t kRootUnit = 0;
// Takes the place of an id where there is nothing to name, such as the parent of the root unit.
constexpr int32_t kNone = -1;

struct UnitInfo {
  int32_t id;
  int32_t parent;
  String128 name;
  int32_t programList;
};

struct ProgramListInfo {
  int32_t id;
  String128 name;
  int32_t programs;
};

enum ProcessMode : int32_t { Realtime = 0, Prefetch = 1, Offline = 2 };

enum SampleSize : int32_t { Floats = 0, Doubles = 1 };

// The double needs an address divisible by 8 on 64-bit systems, so 4 unused bytes follow the three
// integers.
struct ProcessSetup {
  int32_t mode;
  int32_t sampleSize;
  int32_t largestBlock;
  double sampleRate;
};

struct AudioBusBuffers {
  int32_t channels;
  // With two channels, 3 means that both are silent and 2 that only the second is.
  uint64_t silence;  // a bit for each channel
  // Both members are the same pointer to a list of channel pointers. ProcessData::sampleSize tells
  // which one to read; the wrong one would take pairs of floats for doubles or split doubles in
  // two.
  union {
    float** floats;
    double** doubles;
  };
};

// The first three tell what the transport is doing, the others which fields of ProcessContext are
// filled. CycleActive and CycleValid are independent: a host can give the ends of a cycle that is
// switched off.
enum ContextState : uint32_t {
  Playing = 2,
  CycleActive = 4,
  Recording = 8,
  PositionValid = 0x200,
  TempoValid = 0x400,
  BarValid = 0x800,
  CycleValid = 0x1000,
  SignatureValid = 0x2000,
};

// Check the bit in state before reading a field that has one. Fields for which ContextState has no
// bit still hold their places: without systemTime, for example, position and all that follows
// would be read 8 bytes too early.
struct ProcessContext {
  uint32_t state;
  double sampleRate;
  int64_t projectSamples;
  int64_t systemTime;
  int64_t continuousSamples;
  double position;  // in quarter notes, as the others
  double barStart;
  double cycleStart;
  double cycleEnd;
  // In quarter notes a minute: at a steady 120 from the start, two seconds in, position is 4.0.
  double tempo;
  int32_t numerator;
  int32_t denominator;
  struct {
    uint8_t key;
    uint8_t root;
    int16_t mask;
  } chord;
  int32_t smpteOffset;
  struct {
    uint32_t perSecond;
    uint32_t flags;
  } frameRate;
  int32_t samplesToNextClock;
};

// Tells which member of Event's union is filled. NoteOn is 0, so a cleared event already counts as
// a note. PolyPressure has no member in the union and must not be read through another one.
enum EventType : uint16_t { NoteOn = 0, NoteOff = 1, Data = 2, PolyPressure = 3 };

struct NoteOnEvent {
  int16_t channel;
  int16_t pitch;
  float tuning;
  float velocity;
  int32_t length;
  int32_t noteId;
};

// Not laid out like NoteOnEvent: after channel and pitch comes the velocity, where the other has
// its tuning. Reading one as the other gives a wrong velocity without any error.
struct NoteOffEvent {
  int16_t channel;
  int16_t pitch;
  float velocity;
  int32_t noteId;
  float tuning;
};

struct DataEvent {
  uint32_t size;
  uint32_t type;
  // Lies outside the event. Copying an Event copies just this pointer, so whoever needs the bytes
  // later has to copy them too.
  const uint8_t* bytes;
};

struct Event {
  int32_t bus;
  // Counted from the start of the block, not from that of the song.
  int32_t offset;  // in samples
  double position;
  uint16_t flags;
  uint16_t type;
  union {
    NoteOnEvent noteOn;
    NoteOffEvent noteOff;
    DataEvent data;
  };
};
// The fields before the union end at byte 20, but DataEvent's pointer needs a multiple of 8, so
// the union starts at 24. The notes take 20 bytes, rounded up to 24, which makes 48.
static_assert(sizeof(Event) == 48 && offsetof(Event, noteOn) == 24);

// --- Interfaces. None has a virtual destructor: hosts see the functions in this very order.

class FUnknown {
 public:
  // The same identifier as that of COM's IUnknown, whose three functions these are, in the same
  // order.
  static constexpr Id kId{0x00000000, 0x00000000, 0xC0000000, 0x00000046};
  virtual int32_t queryInterface(const Id* id, void** object) = 0;
  virtual uint32_t addRef() = 0;
  virtual uint32_t release() = 0;

 protected:
  // Protected, so that deleting through an interface pointer doesn't compile and release remains
  // the way to let go. A virtual one would add entries to the function table and shift those that
  // hosts call.
  ~FUnknown() = default;
};

// A class that is both component and controller has this base twice. One override serves both, but
// a conversion to IPluginBase or FUnknown has to go through one of the two branches.
class IPluginBase : public FUnknown {
 public:
  static constexpr Id kId{0x22888DDB, 0x156E45AE, 0x8358B348, 0x08190625};
  virtual int32_t initialize(FUnknown* context) = 0;
  virtual int32_t terminate() = 0;

 protected:
  ~IPluginBase() = default;
};

class IPluginFactory : public FUnknown {
 public:
  static constexpr Id kId{0x7A4D811C, 0x52114A1F, 0xAED9D2EE, 0x0B43BF9F};
  virtual int32_t getFactoryInfo(FactoryInfo* info) = 0;
  virtual int32_t countClasses() = 0;
  virtual int32_t getClassInfo(int32_t index, ClassInfo* info) = 0;
  virtual int32_t createInstance(const Id* classId, const Id* interfaceId, void** object) = 0;

 protected:
  ~IPluginFactory() = default;
};

// Extends the older interface at its end: FUnknown has places 0 to 2 in the table, IPluginFactory
// 3 to 6, and getClassInfo2 gets 7. A host that knows only the older interface finds its functions
// where they were.
class IPluginFactory2 : public IPluginFactory {
 public:
  static constexpr Id kId{0x0007B650, 0xF24B4C0B, 0xA464EDB9, 0xF00B2ABB};
  virtual int32_t getClassInfo2(int32_t index, ClassInfo2* info) = 0;

 protected:
  ~IPluginFactory2() = default;
};

class IPluginFactory3 : public IPluginFactory2 {
 public:
  static constexpr Id kId{0x4555A2AB, 0xC1234E57, 0x9B122910, 0x36878931};
  virtual int32_t getClassInfoUnicode(int32_t index, ClassInfoW* info) = 0;
  virtual int32_t setHostContext(FUnknown* context) = 0;

 protected:
  ~IPluginFactory3() = default;
};

class IBStream : public FUnknown {
 public:
  static constexpr Id kId{0xC3BF6EA2, 0x30994752, 0x9B6BF990, 0x1EE33E9B};
  // The last argument receives the number of bytes moved, which can be less than size; a reader
  // has to go by that number and not by the result alone.
  virtual int32_t read(void* data, int32_t size, int32_t* read) = 0;
  virtual int32_t write(void* data, int32_t size, int32_t* written) = 0;
  // The origin is 0 for the start, 1 for the present position and 2 for the end.
  virtual int32_t seek(int64_t offset, int32_t origin, int64_t* position) = 0;
  virtual int32_t tell(int64_t* position) = 0;

 protected:
  ~IBStream() = default;
};

class IComponent : public IPluginBase {
 public:
  static constexpr Id kId{0xE831FF31, 0xF2D54301, 0x928EBBEE, 0x25697802};
  // The host supplies room for 16 bytes.
  virtual int32_t getControllerClassId(uint8_t* id) = 0;
  virtual int32_t setIoMode(int32_t mode) = 0;
  virtual int32_t getBusCount(int32_t media, int32_t direction) = 0;
  virtual int32_t getBusInfo(int32_t media, int32_t direction, int32_t index, BusInfo* info) = 0;
  virtual int32_t getRoutingInfo(RoutingInfo* input, RoutingInfo* output) = 0;
  virtual int32_t activateBus(int32_t media, int32_t direction, int32_t index, bool state) = 0;
  virtual int32_t setActive(bool state) = 0;
  virtual int32_t setState(IBStream* stream) = 0;
  virtual int32_t getState(IBStream* stream) = 0;

 protected:
  ~IComponent() = default;
};

class IParamValueQueue : public FUnknown {
 public:
  static constexpr Id kId{0x01263A18, 0xED074F6F, 0x98C9D356, 0x4686F9BA};
  virtual uint32_t getParameterId() = 0;
  virtual int32_t getPointCount() = 0;
  // The offset is in samples from the start of the block, and the value is normalised, from 0 to
  // 1.
  virtual int32_t getPoint(int32_t index, int32_t* offset, double* value) = 0;
  virtual int32_t addPoint(int32_t offset, double value, int32_t* index) = 0;

 protected:
  ~IParamValueQueue() = default;
};

class IParameterChanges : public FUnknown {
 public:
  static constexpr Id kId{0xA4779663, 0x0BB64A56, 0xB44384A8, 0x466FEB9D};
  virtual int32_t getParameterCount() = 0;
  // There is no result code here, so null is the only sign of failure and has to be checked for.
  virtual IParamValueQueue* getParameterData(int32_t index) = 0;
  // The id goes by address, though it is only read; passing the number itself would make the host
  // read from that address.
  virtual IParamValueQueue* addParameterData(const uint32_t* id, int32_t* index) = 0;

 protected:
  ~IParameterChanges() = default;
};

class IEventList : public FUnknown {
 public:
  static constexpr Id kId{0x3A2C4214, 0x346349FE, 0xB2C4F397, 0xB9695A44};
  virtual int32_t getEventCount() = 0;
  virtual int32_t getEvent(int32_t index, Event* event) = 0;
  virtual int32_t addEvent(Event* event) = 0;

 protected:
  ~IEventList() = default;
};

// The five integers take 20 bytes, and on 64-bit systems 4 unused ones follow before the pointers.
// A host may leave out changes, events and context, so each pointer needs a check for null. A
// block may also have 0 samples, when only parameters are to be passed.
struct ProcessData {
  int32_t mode;
  int32_t sampleSize;
  int32_t samples;
  int32_t inputBuses;
  int32_t outputBuses;
  AudioBusBuffers* inputs;
  AudioBusBuffers* outputs;
  IParameterChanges* inputChanges;
  IParameterChanges* outputChanges;
  IEventList* inputEvents;
  IEventList* outputEvents;
  ProcessContext* context;
};

class IAudioProcessor : public FUnknown {
 public:
  static constexpr Id kId{0x42043F99, 0xB7DA453C, 0xA569E79D, 0x9AAEC33D};
  // One arrangement for each bus, as many as the counts say. After a refusal the host can ask
  // getBusArrangement what the plug-in has instead.
  virtual int32_t setBusArrangements(SpeakerArrangement* inputs, int32_t inputCount, SpeakerArrangement* outputs,
                                     int32_t outputCount) = 0;
  virtual int32_t getBusArrangement(int32_t direction, int32_t index, SpeakerArrangement* arrangement) = 0;
  virtual int32_t canProcessSampleSize(int32_t sampleSize) = 0;
  virtual uint32_t getLatencySamples() = 0;
  // The host calls this while the component is inactive; then come setActive, setProcessing and
  // the blocks. Memory for largestBlock can therefore be taken before the audio thread needs it.
  virtual int32_t setupProcessing(ProcessSetup* setup) = 0;
  virtual int32_t setProcessing(bool state) = 0;
  virtual int32_t process(ProcessData* data) = 0;
  virtual uint32_t getTailSamples() = 0;

 protected:
  ~IAudioProcessor() = default;
};
// A mark and not a length: adding even one sample would wrap to 0, so compare before calculating.
constexpr uint32_t kInfiniteTail = 0xFFFFFFFF;

// Bits that can be reported in one call: new values together with a new latency are 4 + 8 = 12.
enum RestartFlags : int32_t { IoChanged = 2, ParameterValuesChanged = 4, LatencyChanged = 8 };

class IComponentHandler : public FUnknown {
 public:
  static constexpr Id kId{0x93A0BEA3, 0x0BD045DB, 0x8E890B0C, 0xC1E46AC6};
  // An edit is a bracket: beginEdit, any number of performEdit, then endEdit for the same id.
  // Hosts record automation by it, so a missing end leaves the parameter held.
  virtual int32_t beginEdit(uint32_t id) = 0;
  virtual int32_t performEdit(uint32_t id, double value) = 0;
  virtual int32_t endEdit(uint32_t id) = 0;
  virtual int32_t restartComponent(int32_t flags) = 0;

 protected:
  ~IComponentHandler() = default;
};

// Declared early because createView returns one, long before the class itself is defined.
class IPlugView;

class IEditController : public IPluginBase {
 public:
  static constexpr Id kId{0xDCD7BBE3, 0x7742448D, 0xA874AACC, 0x979C759E};
  virtual int32_t setComponentState(IBStream* stream) = 0;
  // The same signature as in IComponent, so one override in a class with both bases answers both
  // and can't tell which was asked.
  virtual int32_t setState(IBStream* stream) = 0;
  virtual int32_t getState(IBStream* stream) = 0;
  virtual int32_t getParameterCount() = 0;
  virtual int32_t getParameterInfo(int32_t index, ParameterInfo* info) = 0;
  virtual int32_t getParamStringByValue(uint32_t id, double value, char16_t* text) = 0;  // a String128
  virtual int32_t getParamValueByString(uint32_t id, char16_t* text, double* value) = 0;
  virtual double normalizedParamToPlain(uint32_t id, double value) = 0;
  virtual double plainParamToNormalized(uint32_t id, double value) = 0;
  virtual double getParamNormalized(uint32_t id) = 0;
  virtual int32_t setParamNormalized(uint32_t id, double value) = 0;
  virtual int32_t setComponentHandler(IComponentHandler* handler) = 0;
  // The caller gets the view's first reference and has to release it. The name is compared as text
  // with kEditorView.
  virtual IPlugView* createView(const char* name) = 0;

 protected:
  ~IEditController() = default;
};

class IEditController2 : public FUnknown {
 public:
  static constexpr Id kId{0x7F4EFE59, 0xF3204967, 0xAC27A3AE, 0xAFB63038};
  virtual int32_t setKnobMode(int32_t mode) = 0;
  // With onlyCheck the host just asks whether there is something to open, and nothing may appear.
  virtual int32_t openHelp(bool onlyCheck) = 0;
  virtual int32_t openAboutBox(bool onlyCheck) = 0;

 protected:
  ~IEditController2() = default;
};

class IUnitInfo : public FUnknown {
 public:
  static constexpr Id kId{0x3D4BD6B5, 0x913A4FD2, 0xA886E768, 0xA5EB92C1};
  virtual int32_t getUnitCount() = 0;
  virtual int32_t getUnitInfo(int32_t index, UnitInfo* info) = 0;
  virtual int32_t getProgramListCount() = 0;
  virtual int32_t getProgramListInfo(int32_t index, ProgramListInfo* info) = 0;
  virtual int32_t getProgramName(int32_t list, int32_t program, char16_t* name) = 0;
  virtual int32_t getProgramInfo(int32_t list, int32_t program, const char* attribute, char16_t* value) = 0;
  virtual int32_t hasProgramPitchNames(int32_t list, int32_t program) = 0;
  virtual int32_t getProgramPitchName(int32_t list, int32_t program, int16_t pitch, char16_t* name) = 0;
  virtual int32_t getSelectedUnit() = 0;
  virtual int32_t selectUnit(int32_t id) = 0;
  virtual int32_t getUnitByBus(int32_t media, int32_t direction, int32_t bus, int32_t channel, int32_t* id) = 0;
  virtual int32_t setUnitProgramData(int32_t listOrUnit, int32_t program, IBStream* data) = 0;

 protected:
  ~IUnitInfo() = default;
};

constexpr const char* kEditorView = "editor";
// Of this type, the parent given to attached is the number of an X11 window in the shape of a
// pointer, and must not be followed.
constexpr const char* kPlatformX11 = "X11EmbedWindowID";

// Edges, not extents: left 10 and right 810 make a width of 800.
struct ViewRect {
  int32_t left, top, right, bottom;
};

class IPlugFrame : public FUnknown {
 public:
  static constexpr Id kId{0x367FAF01, 0xAFA94693, 0x8D4DA2A0, 0xED0882A3};
  // The host may call the view's onSize before this returns, so the caller's state has to be in
  // order beforehand.
  virtual int32_t resizeView(IPlugView* view, ViewRect* rect) = 0;

 protected:
  ~IPlugFrame() = default;
};

class IPlugView : public FUnknown {
 public:
  static constexpr Id kId{0x5BC32507, 0xD06049EA, 0xA6151B52, 0x2B755B29};
  virtual int32_t isPlatformTypeSupported(const char* type) = 0;
  virtual int32_t attached(void* parent, const char* type) = 0;
  virtual int32_t removed() = 0;
  virtual int32_t onWheel(float distance) = 0;
  virtual int32_t onKeyDown(char16_t character, int16_t key, int16_t modifiers) = 0;
  virtual int32_t onKeyUp(char16_t character, int16_t key, int16_t modifiers) = 0;
  virtual int32_t getSize(ViewRect* rect) = 0;
  virtual int32_t onSize(ViewRect* rect) = 0;
  virtual int32_t onFocus(bool hasFocus) = 0;
  virtual int32_t setFrame(IPlugFrame* frame) = 0;
  virtual int32_t canResize() = 0;
  // The answer is written into the same rectangle: the view changes the proposed edges to ones it
  // can take.
  virtual int32_t checkSizeConstraint(ViewRect* rect) = 0;

 protected:
  ~IPlugView() = default;
};

class ITimerHandler : public FUnknown {
 public:
  static constexpr Id kId{0x10BDD94F, 0x41424774, 0x821FAD8F, 0xECA72CA9};
  virtual void onTimer() = 0;

 protected:
  ~ITimerHandler() = default;
};

// The host's loop on Linux, which the frame gives. It holds no reference to a handler.
class IRunLoop : public FUnknown {
 public:
  static constexpr Id kId{0x18C35366, 0x97764F1A, 0x9C5B8385, 0x7A871389};
  // Holds its place even if only timers are used: registerTimer has to stay at place 5 of the
  // table, behind FUnknown's three functions and these two.
  virtual int32_t registerEventHandler(FUnknown* handler, int32_t descriptor) = 0;
  virtual int32_t unregisterEventHandler(FUnknown* handler) = 0;
  // The timer repeats until it is unregistered, which has to happen before the handler is deleted.
  virtual int32_t registerTimer(ITimerHandler* handler, uint64_t milliseconds) = 0;
  virtual int32_t unregisterTimer(ITimerHandler* handler) = 0;

 protected:
  ~IRunLoop() = default;
};

class IMidiMapping : public FUnknown {
 public:
  static constexpr Id kId{0xDF0FF9F7, 0x49B74669, 0xB63AB732, 0x7ADBF5E5};
  // Controllers go beyond MIDI's 0 to 127: 128 is channel pressure and 129 the pitch wheel. The id
  // counts only if the result is Ok.
  virtual int32_t getMidiControllerAssignment(int32_t bus, int16_t channel, int16_t controller, uint32_t* id) = 0;

 protected:
  ~IMidiMapping() = default;
};

class IConnectionPoint : public FUnknown {
 public:
  static constexpr Id kId{0x70A4156F, 0x6E6E4026, 0x989148BF, 0xAA60D8D1};
  virtual int32_t connect(IConnectionPoint* other) = 0;
  virtual int32_t disconnect(IConnectionPoint* other) = 0;
  virtual int32_t notify(FUnknown* message) = 0;

 protected:
  ~IConnectionPoint() = default;
};

}  // namespace vst3
