// faceOrigins.h
//
// Traces the faces of a boolean result back to the operands, to find out whether the result shows in which order booleans were
// carried out. Usually it has the faces of the operands in their order and with their names. Only if a face was divided, or two
// were merged, do names and order depend on which boolean came first.
#pragma once

#include "namingCore.h"

#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

class FACE;

class FaceOrigins
{
public:
  // Must be constructed before the booleans. `blank` is their first operand, and `changed` the body that becomes the result: the
  // blank itself or a copy, whose faces keep their addresses.
  FaceOrigins(const BODY* blank, const BODY* changed, const std::vector<const BODY*>& tools);

  // Returns the faces of the result by the index of the operands' face from which each comes. Nothing if a face of the blank was
  // divided, or two faces were merged.
  using Faces = std::multimap<size_t, FACE*>;
  std::optional<Faces> follow(const BODY* result) const;
  bool isToolDivided(const Faces& faces, size_t tool) const;   // true if any of its faces was
  // True if single booleans might have had another result: because nothing was left after one of them, or because faces on the same
  // surface were one face until a later boolean separated them.
  bool mayHideSteps(const Faces& faces) const;

private:
  using Names = PersSubentNaming::ExplicitIds;
  static Names namesOf(const FACE* face);
  void add(const BODY* body);

  std::vector<std::vector<FACE*>> m_bodies;   // the faces of each, the blank first
  std::vector<Names> m_names;                 // of all these faces, in the same order
  std::unordered_map<const FACE*, size_t> m_ofBlank;
  std::map<Names, size_t> m_byNames;
  bool m_areToolNamesUnique = true;   // each face of a tool has names that no other has
};
