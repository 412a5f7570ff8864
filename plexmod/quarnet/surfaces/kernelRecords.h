// kernelRecords.h
//
// Converts options, profiles and trims of the module into plain records for the kernel, which does not know the classes
// of the module.
#pragma once

#include "kelTypes.h"

#include <deque>

class VxDbBlendOptions;
class VxDbImpSweepOptions;
class VxDbLoftProfileData;
class VxDbSurfaceTrimInfo;
struct VxDbImpLoftOptions;

void toKernel(const VxDbImpSweepOptions& record, VxModeler::SweepParams& params);
void toKernel(const VxDbImpLoftOptions& record, VxModeler::LoftParams& params);
void toKernel(const VxDbBlendOptions& options, VxModeler::BlendParams& params);
// The section refers to the kernel entity that the profile holds. InvalidInput if it has none.
Velt::ErrorStatus toKernel(const VxDbLoftProfileData& profile, VxModeler::LoftSection& section);
// The records refer to the tool bodies, which the trims still own. InvalidInput if a trim has no tool body.
Velt::ErrorStatus toKernel(const VxArray<VxDbSurfaceTrimInfo>& trims, VxArray<VxModeler::TrimRecord>& records);

// The records of sections or guides, which must exist as long as the kernel reads them.
class KernelSections
{
public:
  Velt::ErrorStatus take(const VxArray<VxDbLoftProfileData*>& profiles);
  const VxArray<VxModeler::LoftSection*>& pointers() const { return m_pointers; }

private:
  std::deque<VxModeler::LoftSection> m_sections;
  VxArray<VxModeler::LoftSection*> m_pointers;
};
