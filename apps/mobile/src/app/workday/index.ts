export { NativePosBreakIndicator } from './breaks/break-indicator';
export { NativeRegisterWorkdayGate } from './lock-card/workday-gate-view';
export { useRegisterCovered } from './register-access';
export { ManageCashiersScreen } from './roster/manage-cashiers-screen';
export { ShiftEndButton } from './shift-end/shift-end-button';
export { useEmployeeManagementFeature } from './time-clock/use-employee-management-feature';
