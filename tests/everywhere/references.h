// references.h
//
// References by name to everything that a body consists of, followed while the body is edited. What has stayed in its place
// must be found there. What has not may be anywhere or nowhere, but never where something else was and is still.
#pragma once

#include "drawnBody.h"

#include <string>
#include <vector>

// Where something lies, by which it is known again when it has not moved.
struct Where
{
  int type = 0;
  VxGePoint3d middle;
  double extent = 0;
  size_t edges = 0;          // at a corner,
  bool isAtBorder = false;   // perhaps of a surface

};
using Wheres = std::vector<Where>;

class References
{
public:
  References(Stage& on, const VxDbObjectId& id);

  void follow(const char* what);   // after the body has changed
  // In a state in which they were before, perhaps in another drawing.
  void compare(const char* what, const std::vector<Wheres>& wanted, const VxDbObjectId& id) const;
  std::vector<Wheres> places() const;
  // Of the latest change, which began there: undone and redone, or read from a file. One of them, or neither.
  void takeBackOrSave(const std::vector<Wheres>& before) const;

private:
  struct Reference
  {
    UInt32 id;
    Wheres at, lastSeen;
  };

  Stage& m_on;
  VxDbObjectId m_id;
  Wheres m_there;
  std::vector<Reference> m_all;
};
