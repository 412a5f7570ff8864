// profileEdgeNumbers.h
//
// The numbers by which the edges of a profile and its corners are known in the names of all that is made of it. At first
// they are those of their places in the profile. When the owner gets another profile, whatever goes on from the old one
// keeps its number, wherever it stands in the new profile, and all the rest gets numbers that were never used.
//
// An edge that was divided lives on in each piece, and one that was joined of two has the numbers of both. The pieces of a
// path have such numbers, too.
//
// They are kept in the owner's extended data, as long as they differ from the places.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"
#include "vxArray.h"

#include <vector>

class BODY;
class ProfileOutlines;
class VxDbObject;

class ProfileEdgeNumbers
{
public:
  enum class Line { Profile, Path };
  explicit ProfileEdgeNumbers(const VxDbObject& owner, Line line = Line::Profile);
  Velt::ErrorStatus write(VxDbObject& owner) const;

  // Both profiles as the kernel has them where the body is made.
  void follow(const BODY* before, const BODY* after);
  void follow(const ProfileOutlines& before, const ProfileOutlines& after);
  // For the edges of that profile, as the naming manager takes them.
  VxArray<UInt32> ids(const BODY* profile) const;
  // For each piece of that path, in the order in which a sweep goes over them.
  VxArray<VxArray<UInt32>> idsAlong(const BODY* path, bool isReversed) const;

private:
  struct Edge
  {
    std::vector<UInt32> own;   // the first one the longest
    UInt32 corner = 0;         // at which it begins, as the profile runs
    bool operator==(const Edge& o) const { return own == o.own && corner == o.corner; }
  };
  using Edges = std::vector<Edge>;
  class Heirs;

  static constexpr UInt32 firstEnd = 1u << 22;

  static Edges byPlace(size_t count);
  const wchar_t* record() const;

  Line m_line;
  Edges m_edges;             // none: all by their places
  UInt32 m_end = firstEnd;   // of the corner at which an open line ends
  UInt32 m_next = 0;         // was never used
};
