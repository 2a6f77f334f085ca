import { createHostedOnlyScreen } from '../common';

/** Routes of the main navigator that have no tab and are opened by name. */
export const HOSTED_MAIN_SCREENS = {
  EmployeeManagement: createHostedOnlyScreen('/time-clock', 'Employee management'),
  TimeClock: createHostedOnlyScreen('/time-clock', 'Time clock'),
  Schedule: createHostedOnlyScreen('/schedule', 'Schedule'),
  Tips: createHostedOnlyScreen('/tips', 'Tips'),
  Consumption: createHostedOnlyScreen('/consumption', 'Consumption area'),
  OnlineOrders: createHostedOnlyScreen('/online-orders', 'Online orders'),
  GapOrders: createHostedOnlyScreen('/gap-orders', 'Gap orders'),
  CannabisOperations: createHostedOnlyScreen('/cannabis-operations', 'Cannabis operations'),
  CDS: createHostedOnlyScreen('/cds', 'Customer display'),
};
