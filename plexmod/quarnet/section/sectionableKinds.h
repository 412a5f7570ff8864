// sectionableKinds.h
//
// What sections cut: everything with a body, meshes, and references to blocks. Told by the class that an id knows, so
// nothing is read from the drawing's file for it.
#pragma once

class VxRxClass;

class SectionableKinds
{
public:
  SectionableKinds();
  // Of references only the plain ones: what derives from them, such as a table, is an annotation.
  bool has(const VxRxClass* kind) const;

private:
  const VxRxClass* m_kinds[5];
};
