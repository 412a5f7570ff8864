// engineArrays.h
//
// Conversions between the standard containers of the naming engine and the arrays of the host.
#pragma once

#include "vxArray.h"

#include <vector>

template<class T>
std::vector<T> toVector(const VxArray<T>& array)
{
  return std::vector<T>(array.begin(), array.end());
}
template<class T>
std::vector<std::vector<T>> toVector(const VxArray<VxArray<T>>& arrays)
{
  std::vector<std::vector<T>> all;
  for (const VxArray<T>& array : arrays)
    all.push_back(toVector(array));
  return all;
}

template<class T>
void append(VxArray<T>& array, const std::vector<T>& values)
{
  for (const T& value : values)
    array.append(value);
}
