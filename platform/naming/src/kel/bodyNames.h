// bodyNames.h
//
// One state of a body as names see it: who carries what, and who lies around whom. It describes an entity so that it can
// be found again in another state, and finds it there. Made for one call, never kept.
//
//   around    an edge: the face of each of its coedges; a vertex: its faces and free edges
//   context   what lies further out, only to tell entities with the same identity apart. A face: the faces across its
//             edges, and its borders; an edge: what meets at its ends; a vertex: what meets at the far ends of its edges
//   corners   sides made of a profile bear the names of its corners, too: what two of them have between them belongs to the
//             corner that they share, and is gone with it. Where they share two, the edge there says which one is its own
#pragma once

#include "namingKel.h"

#include <cmath>
#include <map>
#include <optional>
#include <unordered_map>

namespace PersSubentNaming {

class BodyNames
{
public:
  explicit BodyNames(const BODY*);

  // False for an entity that neither has names nor lies between named ones.
  bool describe(const ENTITY*, PersSubentRecord&) const;
  // Adds what tells it from others of which the record only knows how many there are.
  void tellApart(const ENTITY*, PersSubentRecord&) const;
  // Of a record that counts it among equals in body order: counts them along a line that lasts, where there is one.
  void countAlongLine(const ENTITY*, PersSubentRecord&) const;
  // In body order. Corners elsewhere tell whether the body was mirrored since. A symmetric one has none that do.
  std::vector<ENTITY*> find(const PersSubentRecord&, bool isKnownToBeMirrored = false) const;

  // One pair of neighbours that follow each other around this entity alone, of all with its identity. It does so however
  // often the body is made anew, or mirrored when that is known. Empty when there is none.
  ExplicitIds markOf(const ENTITY*, const PersSubentRecord&, bool isMirrored) const;

private:
  struct Part
  {
    ENTITY* entity;
    SubentKind kind;
    bool free;   // known by its own names
    ExplicitIds names;
    std::vector<int> around;
    std::vector<int> surrounded;   // whom this part lies around
    std::vector<int> next;         // whose surroundings are the context
    ExplicitIds corners;           // that an edge, or one at a vertex, says are its own
  };

  void add(ENTITY*, SubentKind, bool free);
  int numberOf(const ENTITY*) const;   // -1: not of this body
  void linkEdge(int edge);

  static bool isOwnOf(const PersSubentRecord&, const ExplicitId&);
  std::vector<int> carriersOf(const ExplicitId&) const;
  std::vector<int> contextOf(int part) const;
  enum class Names { allOfAStep, some };   // that count together
  std::vector<int> candidatesFor(const PersSubentRecord&, Names wanted = Names::allOfAStep) const;
  std::vector<int> namesakesOf(const PersSubentRecord&, Names wanted) const;
  std::vector<int> partsBetween(const std::vector<ExplicitIds>& neighbours, SubentKind, Names wanted) const;
  std::vector<int> fewestBeside(const std::vector<ExplicitIds>& neighbours) const;
  ExplicitIds cornersOf(const Part&) const;
  std::vector<int> edgesOfSameCorner(const PersSubentRecord&) const;
  void keepThoseWithMost(std::vector<int>& candidates, const std::vector<ExplicitIds>& neighbours) const;
  bool liesBetween(const Part&, const std::vector<ExplicitIds>& neighbours) const;
  std::vector<int> closest(const std::vector<int>& candidates, const PersSubentRecord&) const;

  // bodyNamesApart.cpp
  std::set<ExplicitId> namesBeside(int part) const;   // of its context, and the corners there
  std::vector<std::set<ExplicitId>> namesBeyond(const std::vector<int>& parts) const;   // their contexts, for each part
  enum class Sure { clearly, likely };
  bool isOneOf(const PersSubentRecord&, int part, Sure) const;   // the others it was told from
  std::vector<int> withoutOthers(std::vector<int> parts, const PersSubentRecord&, bool isKnownToBeMirrored) const;
  void keepLikely(std::vector<int>& parts, const PersSubentRecord&) const;
  void keepNear(std::vector<int>& parts, const ExplicitIds& further) const;

  // bodyNamesCounted.cpp
  struct Group   // that counts as one, and where it lies on a line
  {
    std::vector<int> parts;
    double low = HUGE_VAL, high = -HUGE_VAL;
  };
  struct Place   // by the parameters of a face
  {
    double u = 0, v = 0;
  };
  const ENTITY* faceBeside(int part, const PersSubentRecord&, size_t side) const;
  const std::vector<Place>& placesOn(const ENTITY* face, int part) const;
  void measure(Group&, const PersSubentRecord&, uint32_t line) const;
  std::vector<Group> groupsAlong(uint32_t line, const std::vector<int>& tied, const PersSubentRecord&) const;
  void keepRanked(std::vector<int>& parts, std::vector<int> tied, const PersSubentRecord&) const;
  std::vector<std::vector<int>> runsOf(const std::vector<int>& edges) const;   // those that meet, in body order

  // Turns are followed ahead or, in a mirror, back.
  enum class Way { ahead, back };
  int across(const ENTITY* coedge) const;
  std::vector<std::pair<int, int>> turnsAt(int part, Way) const;
  bool hasTurn(int part, const ExplicitIds& turn, Way) const;
  bool hasSomeTurn(int part, const std::vector<ExplicitIds>& turns, Way) const;
  std::vector<ExplicitIds> ownTurns(int part, const std::vector<int>& tied, Way) const;   // that none of the others has
  std::vector<ExplicitIds> witnesses() const;   // corners that tell whether the body is mirrored
  ExplicitIds cornerAt(int vertex) const;
  int handOf(const ExplicitIds& corner) const;
  std::optional<Way> wayOf(const std::vector<ExplicitIds>& turns) const;   // nothing: it cannot be told

  std::vector<Part> m_parts;   // faces, edges, vertices
  std::unordered_map<const ENTITY*, int> m_numbers;
  std::vector<std::pair<ExplicitId, int>> m_carriers;   // sorted
  // Those that were asked for, by face and part.
  mutable std::map<std::pair<const ENTITY*, int>, std::vector<Place>> m_places;
};

}   // namespace PersSubentNaming
