// Small pictures of curves, for buttons, menus and lists of presets. They are transparent beside the curve, and have
// the colours that the control has at the time.
#pragma once

#include <cstdint>
#include <memory>

class MAlphaMask;
class MBitmap;
class MControl;
class MDrawer;
class MEnvelope;
enum class MColorOp : int32_t;
enum class MEnvelopePointType : int32_t;
enum class MSignalGeneratorMode : int32_t;

// As a line over the whole drawer, but for a margin of one pixel. Without a range of values it runs along the bottom.
void DrawEnvelopeCurve(const MEnvelope& envelope, MDrawer& drawer, MColorOp op);

// An envelope in a faint frame.
std::shared_ptr<MBitmap> MakeEnvelopeIcon(const MEnvelope& envelope, MControl& control);
// How a segment of this type may run, with a dot for its handle.
std::shared_ptr<MBitmap> MakeSegmentIcon(MEnvelopePointType type, MControl& control);
// One of StepShapes, and one of BuiltInShapes.
std::shared_ptr<MBitmap> MakeStepShapeIcon(int32_t type, MControl& control);
std::shared_ptr<MBitmap> MakeBuiltInShapeIcon(int32_t shape, MControl& control);
// A sine, or falling bars.
MAlphaMask MakeModeImage(MSignalGeneratorMode mode, MControl& control);
