// giStyle.h
//
// A visual style as a value: a type and a fixed set of numbered traits. Each trait has a value of a fixed kind, and an
// operation that tells whether this value applies (1) or that of the surrounding style (0). Integer values may be sets
// of flags.
#pragma once

#include "veltStatus.h"

#include <array>

class VxGiVisualStyle
{
public:
  enum class Kind : UInt8 { None, Int, Double, Bool };
  enum Trait {
    kFaceModifiers = 3,
    kFaceOpacity = 4,
    kEdgeModifiers = 14,
    kEdgeOpacity = 16,
  };
  static constexpr int kTraitCount = 25;

  int type() const { return m_type; }
  void setType(int type) { m_type = type; }

  static constexpr Kind kindOf(int trait)
  {
    switch (trait)
    {
    case 3:
    case 7:
    case 8:
    case 14:
    case 17:
    case 23: return Kind::Int;
    case 4:
    case 16: return Kind::Double;
    case 24: return Kind::Bool;
    default: return Kind::None;
    }
  }

  // False, and nothing changes, for a trait of another kind.
  bool setTrait(int n, int value, int operation = 1) { return set(n, Kind::Int, value, operation); }
  bool setTrait(int n, double value, int operation = 1) { return set(n, Kind::Double, value, operation); }
  bool setTrait(int n, bool value, int operation = 1) { return set(n, Kind::Bool, value, operation); }
  bool setTraitFlag(int n, UInt32 flag, bool on)
  {
    if (kindOf(n) != Kind::Int)
      return false;
    const UInt32 word = UInt32(Int32(m_traits[n].value));
    m_traits[n].value = Int32(on ? word | flag : word & ~flag);
    return true;
  }

  bool trait(int n, int& value, int* operation = nullptr) const { return get(n, Kind::Int, value, operation); }
  bool trait(int n, double& value, int* operation = nullptr) const { return get(n, Kind::Double, value, operation); }
  bool trait(int n, bool& value, int* operation = nullptr) const { return get(n, Kind::Bool, value, operation); }

private:
  struct Value
  {
    double value = 0.0;   // holds every 32-bit number exactly
    int operation = 0;
  };

  bool set(int n, Kind kind, double value, int operation)
  {
    if (kindOf(n) != kind)
      return false;
    m_traits[n] = {value, operation};
    return true;
  }
  template<class T>
  bool get(int n, Kind kind, T& value, int* operation) const
  {
    if (kindOf(n) != kind)
      return false;
    value = T(m_traits[n].value);
    if (operation)
      *operation = m_traits[n].operation;
    return true;
  }
  static std::array<Value, kTraitCount> defaults()
  {
    std::array<Value, kTraitCount> traits;
    traits[kFaceOpacity].value = traits[kEdgeOpacity].value = 1.0;
    return traits;
  }

  int m_type = 0;
  std::array<Value, kTraitCount> m_traits = defaults();
};
