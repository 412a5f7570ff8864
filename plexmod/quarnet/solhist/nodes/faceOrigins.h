// faceOrigins.h
//
// Whether it can be told in what order booleans were worked out. Their result lists the faces in the order of those before,
// with the names of these; only where a face is divided, or two become one, names and order tell what came first.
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
  // `changed` is the blank itself, or the copy of it that becomes the result: faces keep their addresses.
  FaceOrigins(const BODY* blank, const BODY* changed, const std::vector<const BODY*>& tools);

  // The faces of the result by the places of those before. Nothing when a face of the blank was divided, or two have become
  // one.
  using Faces = std::multimap<size_t, FACE*>;
  std::optional<Faces> follow(const BODY* result) const;
  bool isToolDivided(const Faces& faces, size_t tool) const;   // some face of it
  // Whether nothing may have been left in between, or what lies on one surface may have been one face until something else
  // came between.
  bool mayHideSteps(const Faces& faces) const;

private:
  using Names = PersSubentNaming::ExplicitIds;
  static Names namesOf(const FACE* face);
  void add(const BODY* body);

  std::vector<std::vector<FACE*>> m_bodies;   // their faces, the blank's first
  std::vector<Names> m_names;                 // by place
  std::unordered_map<const FACE*, size_t> m_ofBlank;
  std::map<Names, size_t> m_byNames;
  bool m_isClear = true;   // each face of a tool has names that no other has
};
