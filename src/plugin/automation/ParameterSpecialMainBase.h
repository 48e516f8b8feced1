// The base of adapters that publish the values inside a larger object, such as an envelope:
//
//   auto* adapter = plugin.AddAutomationAdapter(std::make_unique<ParameterADSR>(plugin, adsr, "Envelope"));
//   adapter->idPrefix = "LFO 1";
//
// A value is set under the plug-in's processing lock, so the audio thread never meets a half-changed object. The object
// outlives its adapter.
#pragma once

#include "plugin/automation/AutomationAdapter.h"

class ParameterSpecialMainBase : public AutomationAdapter {
 public:
  void SetParameter(int32_t index, double value, bool noNotify) override;
  double GetParameter(int32_t index) override;
  MString GetParameterName(int32_t index) override;
  MString GetParameterValueName(int32_t index) override;
  MString GetParameterValueNameFrom01(int32_t index, double value) override;
  double ParseParameterValueName(int32_t index, const MString& text) override;
  bool IsParameterInterpolated(int32_t) override { return true; }
  void Randomize(double amount) override;

 protected:
  // How values are spread over 0..1, and written.
  struct Scale {
    double low, high;
    MString (*format)(double value);
    double (*parse)(const MString& text);
    bool isFourthPower = false;

    double ToNormalized(double value) const;
    double FromNormalized(double x) const;
  };
  static const Scale kFraction;  // 0 to 1, in percents
  static const Scale kBipolar;   // -1 to 1

  // The part, if any, stands behind the object's name in the path of its parameters.
  ParameterSpecialMainBase(MAudioPlugin& plugin, int32_t count, const MString& objectName, const char* part = "");

  // The object may have fewer values at times. What follows is only asked for those it has.
  virtual bool HasValue(int32_t index) const { return IsInRange(index); }
  virtual const Scale& GetScale(int32_t index) const = 0;
  virtual double GetValue(int32_t index) const = 0;
  virtual void SetValue(int32_t index, double value) = 0;
  // For every index below the count.
  virtual MString GetValueName(int32_t index) const = 0;
  // Under the lock. False when nothing changed.
  virtual bool RandomizeObject(double /*amount*/) { return false; }

  bool IsInRange(int32_t index) const { return static_cast<uint32_t>(index) < static_cast<uint32_t>(parameterCount); }
};
