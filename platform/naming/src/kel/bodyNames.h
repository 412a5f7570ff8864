// bodyNames.h
//
// The names in one state of a body: which entity has which names, and which entities lie around it. Describes an entity so
// that it can be found again in another state of the body, and finds it there. Made for one call, never kept.
//
//   around    of an edge: the face of each of its coedges; of a vertex: its faces and free edges
//   context   entities further out, only used to tell those with the same identity apart. Of a face: the faces across its
//             edges, and its free borders; of an edge: what meets at its ends; of a vertex: what meets at the far ends of its
//             edges
//   corners   Sides swept from a profile also have the names of the profile's corners. The edge between two sides belongs to
//             the corner that they share, and disappears with it. If they share two corners, the edge itself has the name of
//             its own one.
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

  // Describes the entity. False if neither it nor what lies around it has names.
  bool describe(const ENTITY*, PersSubentRecord&) const;
  // Adds to the record what distinguishes the entity from others with a similar identity.
  void addDifferences(const ENTITY*, PersSubentRecord&) const;
  // If only the order in the body distinguishes the entity from others, this orders them along a parameter line of an adjacent face
  // instead, provided that one separates them. That order remains when the model changes.
  void countAlongLine(const ENTITY*, PersSubentRecord&) const;
  // Returns the entities that match the record, in body order. The vertices in `neighbourOrder` show whether the body was mirrored
  // since. A symmetric body has none; then `isKnownToBeMirrored` decides.
  std::vector<ENTITY*> find(const PersSubentRecord&, bool isKnownToBeMirrored = false) const;

  // Returns the names of two neighbours that follow each other around this entity, but around no other one with the same identity.
  // The same pair results after every rebuild; for a mirrored body `isMirrored` must be set. Empty if there is none.
  ExplicitIds uniqueNeighbourPair(const ENTITY*, const PersSubentRecord&, bool isMirrored) const;

private:
  struct Part
  {
    ENTITY* entity;
    SubentKind kind;
    bool free;   // identified by its own names
    ExplicitIds names;
    std::vector<int> around;
    std::vector<int> neighbourOf;   // parts that have this one in their `around`
    std::vector<int> contextVia;    // parts whose `around` makes up the context of this one
    ExplicitIds corners;            // names of profile corners on the edge itself, or on edges at the vertex
  };

  void add(ENTITY*, SubentKind, bool free);
  int numberOf(const ENTITY*) const;   // index in m_parts; -1 if not of this body
  void linkEdge(int edge);

  static bool isOwnOf(const PersSubentRecord&, const ExplicitId&);
  std::vector<int> carriersOf(const ExplicitId&) const;
  std::vector<int> contextOf(int part) const;
  enum class Names { allOfAStep, some };   // names that a candidate must have: all that one step gave, or any
  std::vector<int> candidatesFor(const PersSubentRecord&, Names wanted = Names::allOfAStep) const;
  std::vector<int> namesakesOf(const PersSubentRecord&, Names wanted) const;
  std::vector<int> partsBetween(const std::vector<ExplicitIds>& neighbours, SubentKind, Names wanted) const;
  std::vector<int> fewestBeside(const std::vector<ExplicitIds>& neighbours) const;
  ExplicitIds cornersOf(const Part&) const;
  std::vector<int> edgesOfSameCorner(const PersSubentRecord&) const;
  void keepThoseWithMost(std::vector<int>& candidates, const std::vector<ExplicitIds>& neighbours) const;
  bool liesBetween(const Part&, const std::vector<ExplicitIds>& neighbours) const;
  std::vector<int> closest(const std::vector<int>& candidates, const PersSubentRecord&) const;

  // bodyNamesDifferences.cpp
  std::set<ExplicitId> namesBeside(int part) const;   // in its context, and those of corners there
  // For each part the names in the contexts of the faces around it.
  std::vector<std::set<ExplicitId>> namesBeyond(const std::vector<int>& parts) const;
  enum class Certainty { clearly, likely };
  // True if the part matches one of the other entities in `record.differences`.
  bool resemblesOther(const PersSubentRecord&, int part, Certainty) const;
  std::vector<int> withoutClearOthers(std::vector<int> parts, const PersSubentRecord&, bool isKnownToBeMirrored) const;
  void removeLikelyOthers(std::vector<int>& parts, const PersSubentRecord&) const;
  void keepNear(std::vector<int>& parts, const ExplicitIds& further) const;

  // bodyNamesRanks.cpp
  struct Group   // parts that count as one, and their extent along a parameter line
  {
    std::vector<int> parts;
    double low = HUGE_VAL, high = -HUGE_VAL;
  };
  struct FaceParameters
  {
    double u = 0, v = 0;
  };
  const ENTITY* faceBeside(int part, const PersSubentRecord&, size_t side) const;
  const std::vector<FaceParameters>& parametersOn(const ENTITY* face, int part) const;
  void measure(Group&, const PersSubentRecord&, uint32_t line) const;
  std::vector<Group> groupsAlong(uint32_t line, const std::vector<int>& tied, const PersSubentRecord&) const;
  void keepRanked(std::vector<int>& parts, std::vector<int> tied, const PersSubentRecord&) const;
  std::vector<std::vector<int>> runsOf(const std::vector<int>& edges) const;   // chains of edges that meet

  // The order of neighbours around a part, in pairs that follow each other. In a mirrored body they do so in the other direction:
  // backward.
  enum class Direction { forward, backward };
  int across(const ENTITY* coedge) const;
  std::vector<std::pair<int, int>> neighbourPairsAt(int part, Direction) const;
  bool hasNeighbourPair(int part, const ExplicitIds& pair, Direction) const;
  bool hasAnyNeighbourPair(int part, const std::vector<ExplicitIds>& pairs, Direction) const;
  // Returns the pairs that no other tied part has.
  std::vector<ExplicitIds> ownNeighbourPairs(int part, const std::vector<int>& tied, Direction) const;
  std::vector<ExplicitIds> mirrorWitnesses() const;   // vertices that can show whether the body is mirrored
  ExplicitIds cornerAt(int vertex) const;
  int handednessOf(const ExplicitIds& corner) const;
  // Backward if the body was mirrored since; nothing if that cannot be told.
  std::optional<Direction> directionOf(const std::vector<ExplicitIds>& pairs) const;

  std::vector<Part> m_parts;   // faces, edges, vertices
  std::unordered_map<const ENTITY*, int> m_numbers;
  std::vector<std::pair<ExplicitId, int>> m_carriers;   // names with the part that has them, sorted
  // Results of parametersOn, by face and part.
  mutable std::map<std::pair<const ENTITY*, int>, std::vector<FaceParameters>> m_parameters;
};

}   // namespace PersSubentNaming
