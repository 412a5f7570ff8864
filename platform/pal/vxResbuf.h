// Result buffers: the values of host variables and the groups of DXF data, alone or as a chain.
//
// A buffer owns its value, text and bytes included, so copies are independent; `next` is only a link. The receiver of a
// chain frees it with vxutRelRb.
#pragma once

#include "veltStatus.h"
#include "vxString.h"

#include <array>
#include <variant>
#include <vector>

struct VxResHandle
{
  UInt64 number = 0;
};
inline bool operator==(VxResHandle a, VxResHandle b)
{
  return a.number == b.number;
}

using VxResPoint = std::array<double, 3>;
using VxResBytes = std::vector<char>;
using VxResValue =
  std::variant<std::monostate, double, Int32, Int16, Int64, VxResPoint, VxString, VxResHandle, VxResBytes>;

// The values of `type` for a buffer without a DXF group code: 5000 plus the index of the value's type in VxResValue.
enum VxResType : short {
  VxResNone = 5000,
  VxResReal,
  VxResInt32,
  VxResInt16,
  VxResInt64,
  VxResPoint3d,
  VxResText,
  VxResHandleType,
  VxResBinary
};

struct resbuf
{
  resbuf* next = nullptr;
  short type = VxResNone;
  VxResValue value;

  resbuf() = default;
  explicit resbuf(VxResValue v) : type(static_cast<short>(VxResNone + v.index())), value(std::move(v)) {}
  resbuf(int groupCode, VxResValue v) : type(static_cast<short>(groupCode)), value(std::move(v)) {}

  // The value when it is a T, else null.
  template<class T>
  const T* get() const
  {
    return std::get_if<T>(&value);
  }
};

void vxutRelRb(resbuf* chain);   // frees a chain of buffers made with new; null is allowed

// Bytes for a writer. The struct does not own them.
struct vds_binary
{
  int length = 0;
  const char* bytes = nullptr;
};
