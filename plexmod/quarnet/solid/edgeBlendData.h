// edgeBlendData.h
//
// Edges of a kernel body that a command is about to fillet or chamfer, with their sizes. The command collects the edges, shows
// previews while the user changes the sizes, and finally computes the blend on the body. Neither the body nor the callback is
// owned.
#pragma once

#include "dbColor.h"
#include "dbTypes.h"
#include "giDrawable.h"
#include "kelEdit.h"
#include "quarnetApi.h"

#include <functional>
#include <memory>

class IVxDbAssocPersSubentManagerReevaluateCallback;
class VxDbSurface;

namespace VxDbKel {

using ES = Velt::ErrorStatus;
class BlendAnnotations;

class QUARNET_API VxGeEdgeBlendData
{
public:
  virtual ~VxGeEdgeBlendData() = default;
  // Returns the body of the first edge, or null if there are no edges. The body is stored at the first call, and is returned from
  // then on.
  virtual BODY* body() = 0;
  // Blends all edges or none.
  virtual ES compute() = 0;
  // Returns the body with the blend; it is valid until the next call. Null if the blend cannot be made.
  virtual const BODY* preview() = 0;

  // The first value is that of the body, the second that of the new faces if it differs.
  ES setColors(const VxCmColor& first, const VxCmColor& second);
  ES setMaterials(const VxDbObjectId& first, const VxDbObjectId& second);
  // The callback is called before each blend, and after each successful one.
  ES setPersSubentManagerReevaluateCallback(IVxDbAssocPersSubentManagerReevaluateCallback* callback);
  bool isModified() const { return m_modified; }

protected:
  ES blend(const std::function<ES(BlendAnnotations*)>& operation);

  bool m_modified = false;
  VxCmColor m_firstColor, m_secondColor;
  VxDbObjectId m_firstMaterial, m_secondMaterial;
  IVxDbAssocPersSubentManagerReevaluateCallback* m_callback = nullptr;
  BODY* m_body = nullptr;
};

class QUARNET_API VxGeFilletData : public VxGeEdgeBlendData
{
public:
  ES addEdge(EDGE* edge);
  ES addRadius(double radius);   // one for all edges, or one for each
  ES setRadii(const VxArray<double>& radii);
  ES updateRadius(double radius);             // replaces all radii
  ES addSetbacks(double start, double end);   // none, or one pair for each edge
  // InvalidInput unless there are as many of both.
  ES setSetbacks(const VxArray<double>& starts, const VxArray<double>& ends);

  BODY* body() override;
  ES compute() override;
  const BODY* preview() override;

private:
  VxModeler::VxApp::FilletEdges& operation();

  std::unique_ptr<VxModeler::VxApp::FilletEdges> m_operation;
  VxArray<EDGE*> m_edges;
  VxArray<double> m_radii, m_startSetbacks, m_endSetbacks;
};

class QUARNET_API VxGeChamferData : public VxGeEdgeBlendData
{
public:
  ES addEdge(EDGE* edge, FACE* baseFace, double baseDist, double otherDist);
  ES reset();
  ES updateBaseDistance(double distance);
  ES updateOtherDistance(double distance);

  BODY* body() override;
  ES compute() override;
  const BODY* preview() override;

private:
  VxModeler::VxApp::ChamferEdges& operation();

  std::unique_ptr<VxModeler::VxApp::ChamferEdges> m_operation;
  VxArray<VxGeChamferParam> m_params;   // edges with the same face and distances share one
};

// Draws a preview as a surface. It keeps a copy of the body.
class QUARNET_API VxDbFilletPreview : public VxGiDrawable
{
public:
  VxDbFilletPreview();
  ~VxDbFilletPreview() override;
  void setBody(const BODY* body);

protected:
  UInt32 subSetAttributes(VxGiDrawableTraits* traits) override;
  bool subWorldDraw(VxGiWorldDraw* draw) override;

private:
  std::unique_ptr<VxDbSurface> m_surface;
};

}   // namespace VxDbKel
