// No caller in the app.
const LAUNCH_LABELS = new Map([
  ['ready', 'Ready'],
  ['needs_attention', 'Needs attention'],
  ['test_failed', 'Test failed'],
  ['optional', 'Optional'],
  ['configured', 'Configured — test needed'],
]);

/**
 * 'needs_setup' is in neither map: it gets its label from the fallback below, as does a status
 * that the map does not know.
 */
const CHECKLIST_LABELS = new Map([
  ['ready', 'Ready'],
  ['needs_test', 'Test needed'],
  ['optional', 'Optional'],
]);

export const storeLaunchStatusLabel = (status: string): string => LAUNCH_LABELS.get(status) ?? 'Needs setup';
export const setupChecklistStatusLabel = (status: string): string => CHECKLIST_LABELS.get(status) ?? 'Needs setup';
