// assocPersSubent.h
//
// Faces and edges of entities by names that survive a rebuild. So far what a blend of edges tells whoever names its faces.
#pragma once

namespace VxDbKel {
class BlendAnnotations;
}

// Called around a blend. Implementations are not deleted through it: no virtual destructor.
class IVxDbAssocPersSubentManagerReevaluateCallback
{
public:
  virtual void preReevaluateBlend(VxDbKel::BlendAnnotations* annotations) = 0;   // the edges are still there
  virtual void reevaluateBlend(VxDbKel::BlendAnnotations* annotations) = 0;      // it has worked

protected:
  ~IVxDbAssocPersSubentManagerReevaluateCallback() = default;
};
