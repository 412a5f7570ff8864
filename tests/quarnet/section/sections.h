// Helpers for sections, and for drawings with sections.
#pragma once

#include "../drawnSolids.h"
#include "dbDxf.h"
#include "dbMemoryFiler.h"
#include "section/dbSection.h"
#include "section/dbSectionManager.h"
#include "section/dbSectionSettings.h"

#include <initializer_list>

inline VxGePoint3dArray verticesOf(const VxDbSection& section)
{
  VxGePoint3dArray points;
  section.getVertices(points);
  return points;
}

// A wrong number of points ends only this function, not the calling test, and keeps the loop from
// reading past the found points.
inline void expectVertices(const VxDbSection& section, std::initializer_list<VxGePoint3d> expected)
{
  const VxGePoint3dArray found = verticesOf(section);
  ASSERT_EQ(found.length(), int(expected.size()));
  int i = 0;
  for (const VxGePoint3d& point : expected)
  {
    EXPECT_LT(found[i].distanceTo(point), 1e-9) << i << ": " << found[i].x << ' ' << found[i].y << ' ' << found[i].z;
    ++i;
  }
}

// A constant at namespace scope is local to each source file, so several files can include this
// header without clashing definitions.
const VxGeVector3d upwards(0, 0, 1);

// Returns a section from (0, 5) to (10, 5) that looks in direction +y.
inline std::unique_ptr<VxDbSection> straightSection()
{
  return std::make_unique<VxDbSection>(pointsOf({{0, 5, 0}, {10, 5, 0}}), upwards);
}

// Without a name, the section gets a numbered one in the drawing, such as "Section (2)" for the
// second.
inline VxDbObjectId postSection(VxDbDatabase& drawing, const wchar_t* name = nullptr)
{
  VxDbSection* const section = straightSection().release();
  section->setName(name ? name : L"");   // an empty one is refused
  return post(drawing, section);
}

inline VxString nameAt(const VxDbObjectId& id)
{
  // The returned string is built before the temporary pointer closes the section.
  return VxDbObjectPointer<VxDbSection>(id)->getName();
}

inline bool isLive(const VxDbObjectId& id)
{
  return VxDbObjectPointer<VxDbSection>(id)->isLiveSectionEnabled();
}
