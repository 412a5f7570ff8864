/*
 * Gives each operand face a running index, the blank's first and then each tool's, and finds the
 * operand face behind each result face. Faces of the blank are recognised by address, faces of the
 * tools by their names. The constructor has to record both before the booleans change the bodies;
 * follow then makes the multimap that the two queries work on.
 */
#include "faceOrigins.h"

#include "kelFaceOrder.h"
#include "kelTopo.h"
#include "namingKel.h"

#include <algorithm>

using VxModeler::Topo::VxKelBody;
using VxModeler::Topo::VxKelFace;

FaceOrigins::Names FaceOrigins::namesOf(const FACE* face)
{
  Names names;
  PersSubentNaming::KELInterface::getExplicitIdsFromEntity(face, names);
  return names;
}

FaceOrigins::FaceOrigins(const BODY* blank, const BODY* changed, const std::vector<const BODY*>& tools)
{
  add(blank);
  for (const VxKelFace& face : VxKelBody(changed).getFaces())
    m_ofBlank.emplace(face.entity(), m_ofBlank.size());
  m_areToolNamesUnique = true;   // faces of the blank may share names, as they are found by their addresses
  std::for_each(tools.begin(), tools.end(), [this](const BODY* tool) { add(tool); });
}

void FaceOrigins::add(const BODY* body)
{
  m_bodies.emplace_back();
  for (const VxKelFace& face : VxKelBody(body).getFaces())
  {
    m_bodies.back().push_back(face.entity());
    m_names.push_back(namesOf(face.entity()));
    m_areToolNamesUnique = m_byNames.emplace(m_names.back(), m_names.size() - 1).second && m_areToolNamesUnique;
  }
}

std::optional<FaceOrigins::Faces> FaceOrigins::follow(const BODY* result) const
{
  Faces faces;
  if (!m_areToolNamesUnique || !result)
    return std::nullopt;
  for (const VxKelFace& face : VxKelBody(result).getFaces())
  {
    const Names names = namesOf(face.entity());
    const auto own = m_ofBlank.find(face.entity());
    const auto named = m_byNames.find(names);
    const bool isOwn = own != m_ofBlank.end();
    // A face of the blank must still have its old names. Any other must carry names recorded for a
    // tool; unknown names, or the blank's names at a new address, mean a merged or divided face.
    if (isOwn ? m_names[own->second] != names : named == m_byNames.end() || named->second < m_ofBlank.size())
      return std::nullopt;
    faces.emplace(isOwn ? own->second : named->second, face.entity());
  }
  return faces;
}

bool FaceOrigins::isToolDivided(const Faces& faces, size_t tool) const
{
  size_t place = 0;
  // Body 0 is the blank, so the faces of a tool start after tool + 1 bodies. With 6 blank faces
  // and tools of 3 and 4, tool 1 has the indices 9 to 12.
  for (size_t body = 0; body <= tool; ++body)
    place += m_bodies[body].size();
  const auto end = faces.lower_bound(place + m_bodies[tool + 1].size());
  return std::adjacent_find(faces.lower_bound(place), end,
                            [](const auto& one, const auto& next) { return one.first == next.first; }) != end;
}

bool FaceOrigins::mayHideSteps(const Faces& faces) const
{
  // The multimap is sorted, so its first key tells whether any face of the blank is left.
  if (faces.empty() || faces.begin()->first >= m_bodies[0].size())
    return true;
  std::vector<std::vector<FACE*>> left(m_bodies.size());
  size_t place = 0;
  for (size_t body = 0; body < m_bodies.size(); ++body)
    for (FACE* const face : m_bodies[body])
      if (faces.count(place++) > 0)
        left[body].push_back(face);
  return VxModeler::Query::areFlush(left);
}
