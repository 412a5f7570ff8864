// Base of tests that need the kernel started by the module. Fails if a test leaves kernel entities behind.
#pragma once

#include "../kernel/client/kernelClient.h"
#include "kernel/kernelRuntime.h"

constexpr double pi = 3.14159265358979323846;

class KernelTest : public testing::Test
{
protected:
  void SetUp() override
  {
    modelerStart();
    m_before = VxModeler::liveEntities();
  }
  void TearDown() override { EXPECT_EQ(VxModeler::liveEntities(), m_before) << "kernel entities that nobody deleted"; }

private:
  size_t m_before = 0;
};

inline double volumeOf(const BODY* body)
{
  return VxModeler::Topo::VxKelBody(body).getVolume(1e-9);
}

template<class T>
VxArray<T> listOf(std::initializer_list<T> values)
{
  VxArray<T> list;
  for (const T& value : values)
    list.append(value);
  return list;
}

inline VxArray<VxGePoint3d> pointsOf(std::initializer_list<VxGePoint3d> points)
{
  return listOf(points);
}
