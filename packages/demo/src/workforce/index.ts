export { getLocalDemoLaborSummary } from './labor';
export type { LocalDemoLaborRow, LocalDemoLaborSummary } from './records';
export { handleLocalDemoWorkforce } from './workforce-backend';
export { localDemoTimeClockSessions, setLocalDemoEmployees } from './workforce-store';
