// references.h
//
// References by name to all faces, edges and vertices of a body, which are followed while the body is edited. The name of a part
// that has not moved must still lead there. Other names may lead to another place or to none, but never to a part that had a name
// of its own before and still exists.
#pragma once

#include "drawnBody.h"

#include <string>
#include <vector>

// Position and size of a face, edge or vertex, by which it is recognised if it has not moved.
struct PartLocation
{
  int type = 0;
  VxGePoint3d middle;
  double extent = 0;
  size_t edges = 0;          // number of edges at a vertex
  bool isAtBorder = false;   // true for a vertex on the boundary of a surface
};
using PartLocations = std::vector<PartLocation>;

class References
{
public:
  References(Stage& on, const VxDbObjectId& id);

  void follow(const char* what);   // checks where the names lead after the body has changed
  // Checks that the names lead where they did in an earlier state with the same shape, perhaps in another drawing.
  void compare(const char* what, const std::vector<PartLocations>& wanted, const VxDbObjectId& id) const;
  std::vector<PartLocations> places() const;
  // Undoes and redoes the latest change, reads the drawing from a file, or does neither, at random, and compares the places.
  // `before` holds the places before that change.
  void takeBackOrSave(const std::vector<PartLocations>& before) const;

private:
  struct Reference
  {
    UInt32 id;
    PartLocations at, lastSeen;
  };

  Stage& m_on;
  VxDbObjectId m_id;
  PartLocations m_there;
  std::vector<Reference> m_all;
};
