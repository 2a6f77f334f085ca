export type { EmployeeManagementFeature } from './settings';
export { type IdentifiedUser, SHARED_PIN_RECOVERY_POLICY, type SharedPinChangeRequest } from './time-clock';
export { createWorkforceDomain } from './workforce';
export type {
  BreakPolicy,
  ClockInRequest,
  TimeClockBreak,
  TimeClockSession,
  TimeClockStatus,
  WorkforceSettings,
} from './time-clock-records';
