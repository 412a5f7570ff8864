// Bodies that between them have every kind of curve, surface and boundary that the save form holds.
#pragma once

#include "../kernelTest.h"

#include <string>
#include <vector>

namespace kel::test {

struct Sample
{
  std::string name;
  TopoDS_Shape shape;
};

std::vector<Sample> samples();

// Faces, edges and vertices get colours, numbers and names of their own, the body and a few more the other attributes.
void dress(Body&);

std::string saved(const std::vector<ENTITY*>&);

struct Restored
{
  bool ok = false;
  int version = 0;
  std::vector<BodyPtr> bodies;   // also behind loose pieces
  std::vector<ENTITY*> entities;
  size_t read = 0;   // bytes asked for
};

Restored restored(const std::string& stream);

}   // namespace kel::test
