// assocClone.h
//
// The cloning of objects together with what they depend on. Nothing is cloned that way yet, and nothing is in progress.
#pragma once

class VxDbAssocDeepCloning
{
public:
  // While one of these with `true` exists, objects are cloned alone.
  class Disable
  {
  public:
    explicit Disable(bool disable);
    ~Disable();
    Disable(const Disable&) = delete;
    Disable& operator=(const Disable&) = delete;

  private:
    bool m_disable = false;
  };

  static bool isDisabled();
  static bool isInProgress() { return false; }
};
