/*
 * Turns option and profile records of the host into those of the kernel. KernelSections collects
 * the sections of a loft along with a list of pointers to them, and stops at the first record that
 * toKernel refuses.
 */
#include "kernelRecords.h"

using Velt::ErrorStatus;

namespace {
constexpr ErrorStatus noSuchRecord = ErrorStatus(150);
}

ErrorStatus toKernel(const VxDbSweepOptions&, VxModeler::SweepParams&) { return noSuchRecord; }
ErrorStatus toKernel(const VxDbLoftOptions&, VxModeler::LoftParams&) { return noSuchRecord; }
ErrorStatus toKernel(const VxDbBlendOptions&, VxModeler::BlendParams&) { return noSuchRecord; }
ErrorStatus toKernel(const VxDbLoftProfileData&, VxModeler::LoftSection&) { return noSuchRecord; }
ErrorStatus toKernel(const VxArray<VxDbSurfaceTrimInfo>&, VxArray<VxModeler::TrimRecord>&) { return noSuchRecord; }

ErrorStatus KernelSections::take(const VxArray<VxDbLoftProfileData*>& profiles)
{
  for (const VxDbLoftProfileData* profile : profiles)
  {
    if (!profile)
      return ErrorStatus(3);
    // The pointer leads into m_sections, so the elements there must not move while the list is in
    // use. It is added before the section is filled: after a refusal the last pointer leads to an
    // incomplete section, and the lists must not be used.
    m_pointers.append(&m_sections.emplace_back());
    if (const ErrorStatus status = toKernel(*profile, m_sections.back()))
      return status;
  }
  return Velt::Ok;
}
