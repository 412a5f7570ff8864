// parallelContext.h
//
// The context of a draw on a worker thread. Through the extension on this class the drawable finds the data that it has
// prepared.
#pragma once

#include "giDraw.h"

class VxGiParallelContext : public VxGiContext
{
  VXGI_CLASS(VxGiParallelContext)
public:
  VxGiParallelContext(VxGiContext& plain, VxDbDwgFiler& record) : m_plain(plain), m_record(record) {}

  VxDbDatabase* database() const override { return m_plain.database(); }
  bool supportsRenderBuffers() const override { return m_plain.supportsRenderBuffers(); }
  VxGiGraphicsKernel* graphicsKernel() const override { return m_plain.graphicsKernel(); }
  VxDbDwgFiler& record() { return m_record; }

  static void attachExtension();

private:
  VxGiContext& m_plain;
  VxDbDwgFiler& m_record;
};
