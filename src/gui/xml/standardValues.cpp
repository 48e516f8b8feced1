/*
 * Makes a value object from the name of its type by searching a constant table. Each row holds the
 * name, a function that creates the object, and the initial value and range for it. A new kind
 * needs only a row, plus a creator of its own when neither template fits.
 */
#include "gui/xml/standardValues.h"

#include "core/text/MLocale.h"
#include "core/threading/MThread.h"
#include "gui/content/MObjectLayout.h"
#include "gui/controls/MControl.h"
#include "values/MValueEnum.h"
#include "values/UnitValues.h"

namespace {

// A creator receives its whole row, so that one function type serves all kinds. Rows that give no
// numbers start at 0 and range from 0 to 100.
struct Kind {
  const char* type;
  std::unique_ptr<MValue> (*create)(const Kind& kind);
  double initial = 0;
  double min = 0;
  double max = 100;
};

// The table keeps every number as a double. The limits are cast to the type of the value's own
// `min`, so "int16" gets 0 and 100 as int16_t; the initial value is passed on as the double it is.
template <class Value>
std::unique_ptr<MValue> Number(const Kind& kind) {
  using T = decltype(Value::min);
  return std::make_unique<Value>(kind.initial, static_cast<T>(kind.min), static_cast<T>(kind.max));
}

// Ignores the numbers of the row, as an enumeration takes none of them.
template <class E>
std::unique_ptr<MValue> Enum(const Kind&) {
  return std::make_unique<MValueEnum<E>>(MValueRef<E>());
}

// Leaves the initial value and the range to the class's default constructor.
std::unique_ptr<MValue> StepDouble(const Kind&) { return std::make_unique<MValueStepDouble>(); }

// The first matching row wins. "frequencylog" holds base-10 logarithms, so its initial 2 stands
// for 100, while "frequency" and "frequencylinear" state theirs directly.
constexpr Kind kKinds[] = {
    {"int", Number<MValueNumber<int32_t>>},
    {"int32", Number<MValueNumber<int32_t>>},
    {"int64", Number<MValueNumber<int64_t>>},
    {"int16", Number<MValueNumber<int16_t>>},
    {"float", Number<MValueNumber<float>>},
    {"double", Number<MValueNumber<double>>},
    {"stepdouble", StepDouble},
    {"percents", Number<MValuePercents>, 0, 0, 1},
    {"signalgeneratorshape", Number<MValueSignalGeneratorShape>, 5, 0, 15},
    {"frequency", Number<MValueFrequency>, 1000, 20, 20000},
    {"frequencylog", Number<MValueFrequencyLog>, 2, 1.3010299956639813, 4.301029995663981},  // 100 Hz, 20 Hz, 20 kHz
    {"frequencylinear", Number<MValueFrequencyLinear>, 1000, 20, 20000},
    {"volume", Number<MValueVolume>, 1, 0, 1},
    {"panorama", Number<MValuePan>, 0, -1, 1},
    {"pitch", Number<MValuePitch>, 1, 0.25, 4},
    {"timems", Number<MValueTimeMS>, 1, 0, 1},
    {"stdicon", Enum<MStdIcon>},
    {"stdbitmap", Enum<MStdBitmap>},
    {"stdcursor", Enum<MStdCursor>},
    {"stdfont", Enum<MStdFont>},
    {"stdcolor", Enum<MStdColor>},
    {"horizontalobjectlayout", Enum<MHorizontalObjectLayout>},
    {"verticalobjectlayout", Enum<MVerticalObjectLayout>},
    {"language", Enum<MLocale::Language>},
    {"country", Enum<MLocale::Country>},
    {"threadpriority", Enum<MThread::Priority>},
    {"controltype", Enum<MControlType>},
    {"captiontype", Enum<MCaptionType>},
    {"modalvalue", Enum<MModalValue>},
    {"checkboxstate", Enum<MCheckBoxState>},
};

}  // namespace

std::unique_ptr<MValue> CreateStandardValue(const MString& type) {
  for (const Kind& kind : kKinds) {
    if (MLocale::CompareNoCase(type, kind.type) == 0) return kind.create(kind);
  }
  return nullptr;
}
