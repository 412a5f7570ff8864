// Sample bodies that together contain every kind of curve, surface and boundary of the saved form.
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

// Gives faces, edges and vertices their own colours, numbers and names, and the body the other attributes.
void addAttributes(Body&);

std::string saved(const std::vector<ENTITY*>&);

struct Restored
{
  bool ok = false;
  int version = 0;
  std::vector<BodyPtr> bodies;   // also the owners of loose entities
  std::vector<ENTITY*> entities;
  size_t read = 0;   // bytes that were requested
};

Restored restored(const std::string& stream);

}   // namespace kel::test
