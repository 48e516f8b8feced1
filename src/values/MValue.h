// A bounded value that people edit: a number, a choice, a frequency. Knobs, sliders, selectors and menus all work on
// this interface.
//
// A value limits itself, steps, maps to and from the position 0..1 in which controls work, and turns into text and
// back. It tells nobody that it changed: what may change it answers whether it did, and the owner raises its own event.
// It holds no lock either; its owner serialises access.
#pragma once

#include <cstdint>

#include "values/MStorable.h"

class MValue;

// Replaces a value's own texts, in both directions. With an empty input it answers the text to show; any other input
// was typed by the user: it stores what that means, and its answer does not matter. The value's userData is its
// context.
using MValueTextCallback = MString (*)(MValue& value, const MString& input);

class MValue : public MStorable {
 public:
  MValueTextCallback textCallback = nullptr;

  // Takes the name from the attribute "id", and what else the kind of value has from its own attributes.
  virtual void LoadDefinition(MXMLItem& definition);

  // --- Texts

  virtual MString GetText() const;
  virtual MString FormatText() const = 0;  // never through the callback
  // The text that the value would show at this position.
  virtual MString GetContentFrom01(double position) const = 0;

  // Takes what the user typed, and answers whether the value changed (with a callback: true). Getting its own text back
  // leaves the value as it is, although the text may be rounded.
  virtual bool SetText(const MString& text);
  virtual bool ParseText(const MString& text) = 0;  // never through the callback

  // --- Changes. All but Clamp answer whether the value changed.

  virtual void Clamp() = 0;
  virtual bool Step(int32_t steps) = 0;
  // Each level doubles the step, up to the value's largest.
  virtual bool StepAccelerated(int32_t steps, int32_t level) = 0;
  virtual double Get01() const = 0;
  virtual bool Set01(double position) = 0;

  // The value as a number, which is a choice's index. Setting it limits nothing.
  virtual double GetNumber() const { return GetIndex(); }
  virtual void SetNumber(double number) { SetIndex(static_cast<int32_t>(number)); }

  // --- Values with a few choices

  virtual int32_t GetCount() const { return 0; }  // 0: continuous
  virtual MString GetItemContent(int32_t index) const;
  virtual int32_t GetMenuColumnCount() const { return 0; }  // 0: the menu decides
  virtual int32_t GetIndex() const;
  virtual bool SetIndex(int32_t index);

 protected:
  // A Step that moves by thousandths of the position.
  bool StepPosition(int32_t steps);

 private:
  double PositionOf(int32_t index) const;
};
