/*
 * Joins the four groups of workforce calls over one `api` with shared defaults. Method names must
 * differ between groups, as a later spread silently replaces an earlier one.
 */
import type { ApiClient } from '../../client';
import { NO_CACHE, operations, serviceCalls } from '../support';
import { workforcePayroll } from './payroll';
import { workforceScheduling } from './scheduling';
import { workforceSettings } from './settings';
import { workforceTimeClock } from './time-clock';

export function createWorkforceDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'workspace', ...NO_CACHE });
  return operations({
    ...workforceSettings(api),
    ...workforceTimeClock(api),
    ...workforcePayroll(api),
    ...workforceScheduling(api),
  });
}
