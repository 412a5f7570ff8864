// profileEdgeNumbers.h
//
// The numbers of a profile's edges and corners in the names of everything that is made from the profile. At first these are their
// places in the profile. When the owner gets another profile, edges and corners that correspond to former ones keep their numbers,
// wherever they are in the new profile, and all others get numbers that were never used.
//
// If an edge was divided, each piece has its number; an edge that was joined from two has the numbers of both. The pieces of a path
// have such numbers, too.
//
// The numbers are kept in the owner's extended data, as long as they differ from the places.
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
  bool areFor(const BODY* profile) const;   // false if there are none, or if they count other edges

  // Adapts the numbers to a new profile. Both profiles must be in the position in which the body is made from them.
  void follow(const BODY* before, const BODY* after);
  void follow(const ProfileOutlines& before, const ProfileOutlines& after);
  // Returns the numbers for the edges of the profile, in the form that the naming manager expects.
  VxArray<UInt32> ids(const BODY* profile) const;
  // Returns the numbers for each piece of the path, in the order in which a sweep passes them.
  VxArray<VxArray<UInt32>> idsAlong(const BODY* path, bool isReversed) const;

private:
  struct Edge
  {
    std::vector<UInt32> own;   // the first one is that of the longest former edge
    UInt32 corner = 0;         // number of the corner at which it begins
    bool operator==(const Edge& o) const { return own == o.own && corner == o.corner; }
  };
  using Edges = std::vector<Edge>;
  class Heirs;

  static constexpr UInt32 kFirstEnd = 1u << 22;

  static Edges byPlace(size_t count);
  const wchar_t* record() const;

  Line m_line;
  Edges m_edges;              // empty: all are numbered by their places
  UInt32 m_end = kFirstEnd;   // number of the corner at which an open line ends
  UInt32 m_next = 0;          // the next number that was never used
};
