// The operations on a run of parameters, numbered from 0, whose values are normalised to 0..1. The plug-in offers them
// to its host for all parameters; each automation adapter offers them for its own.
#pragma once

#include <cstdint>

#include "core/text/MString.h"

template <class Base>
class MAudioPluginAutomation : public Base {
 public:
  using Base::Base;

  virtual int32_t GetParameterCount() = 0;
  // Lets the effect take over the values that were set with `noNotify`.
  virtual void Actualise() = 0;
  virtual void SetParameter(int32_t index, double value, bool noNotify) = 0;
  virtual void SetParameterIfChanged(int32_t index, double value, bool noNotify) = 0;
  virtual double GetParameter(int32_t index) = 0;
  virtual MString GetParameterName(int32_t index) = 0;
  virtual MString GetParameterID(int32_t index) = 0;
  virtual MString GetParameterPath(int32_t index) = 0;
  virtual MString GetParameterValueName(int32_t index) = 0;
  virtual MString GetParameterValueNameFrom01(int32_t index, double value) = 0;
  virtual double ParseParameterValueName(int32_t index, const MString& text) = 0;
  virtual MString GetParameterUnitsName(int32_t index) = 0;
  virtual bool IsParameterInterpolated(int32_t index) = 0;
  // While on, SetParameter moves what the effect hears and GetParameter keeps answering the target.
  virtual void SetParameterInterpolating(int32_t index, bool on) = 0;
  virtual int32_t GetParameterType(int32_t index) = 0;
  virtual double GetParameterDefaultValue(int32_t index) = 0;
};
