import { startAndroidUpdateChecks } from '@brivel/api';
import { useEffect } from 'react';

/** Keeps the update notice current while it is mounted. It draws nothing: screens show the notice where it fits. */
export function AndroidUpdateNotice() {
  useEffect(() => startAndroidUpdateChecks(), []);
  return null;
}
