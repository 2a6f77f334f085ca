/*
 * Finds out whether employee management is switched on for a store, and carries the calls for
 * access, preferences and store rules. The switch is asked for at the feature address first; a
 * not-found there leads to the configuration parameter, and a second not-found means off. Any
 * other failure reaches the caller, so an outage does not pass for a switch that is off. Replies
 * for settings and the break policy go through the readers of `time-clock-records`, which replace
 * unusable values.
 */
import { Endpoint, type Id, type Moment, path } from '../../paths';
import { ASKED_OFTEN, mutation, type RequestBody, type ServiceCalls, whenNotFound } from '../support';
import { workforceQuery } from './query';
import { readBreakPolicy, readWorkforceSettings } from './time-clock-records';

export interface EmployeeManagementFeature {
  readonly enabled: boolean;
  readonly modifiedAt: Moment | null;
  /** Whether the signed-in user may change the switch. */
  readonly canManage: boolean;
}

/**
 * `value` is unknown because the parameter may hold a boolean, a number or text; `isSwitchedOn`
 * sorts that out.
 */
interface FeatureParameter {
  readonly value?: unknown;
  readonly modifiedDate?: Moment | null;
}

/**
 * Text is trimmed and compared without regard to case, so " TRUE " is on. The number 1 and the
 * exact text "1" are on too, while 2, "yes" and a missing value are off.
 */
function isSwitchedOn(value: unknown): boolean {
  if (value === true || value === 1 || value === '1') return true;
  return typeof value === 'string' && value.trim().toLowerCase() === 'true';
}

/** Whether a store manages its staff's time at all, who may do what, and the store's rules. */
export function workforceSettings(api: ServiceCalls) {
  /** An older service keeps the switch as a configuration parameter; one that has neither has it off. */
  async function featureFromConfiguration(): Promise<EmployeeManagementFeature> {
    const address = Endpoint.CONFIGURATION_BY_PARAMETER('employeeManagementEnabled');
    const read = api.get<FeatureParameter | null>(address, ASKED_OFTEN);
    const parameter = await whenNotFound(read, () => null);
    // The parameter says nothing about the user's rights, so `canManage` is false on this path
    // even when the switch is on.
    return { enabled: isSwitchedOn(parameter?.value), modifiedAt: parameter?.modifiedDate ?? null, canManage: false };
  }

  return {
    // Both reads use `ASKED_OFTEN`; two calls at the same moment then send one request per
    // address, as the workforce test shows.
    employeeManagementFeature: (storeId: Id): Promise<EmployeeManagementFeature> =>
      whenNotFound(
        api.get<EmployeeManagementFeature>(workforceQuery('workforce/feature', { storeId }), ASKED_OFTEN),
        featureFromConfiguration,
      ),
    saveEmployeeManagementFeature: (storeId: Id, body: RequestBody) =>
      api.put(workforceQuery('workforce/feature', { storeId }), body, mutation('saveEmployeeManagementFeature')),

    access: (storeId: Id) => api.get(workforceQuery('workforce/access', { storeId })),
    fetchEmployees: (storeId: Id) => api.get(Endpoint.WORKFORCE_EMPLOYEES(storeId)),
    employeeAccess: (storeId: Id, employeeId: Id) =>
      api.get(workforceQuery(path`workforce/employees/${employeeId}/access`, { storeId })),
    saveEmployeeAccess: (storeId: Id, employeeId: Id, body: RequestBody) =>
      api.put(workforceQuery(path`workforce/employees/${employeeId}/access`, { storeId }), body),
    employeePreferences: (storeId: Id, employeeId: Id) =>
      api.get(workforceQuery(path`workforce/employees/${employeeId}/preferences`, { storeId })),
    saveEmployeePreferences: (storeId: Id, employeeId: Id, body: RequestBody) =>
      api.put(workforceQuery(path`workforce/employees/${employeeId}/preferences`, { storeId }), body),
    deliveryResults: (storeId: Id) => api.get(workforceQuery('workforce/notifications', { storeId })),

    // The reader makes `requireStation` true only for an exact `true`, so a missing or odd value
    // means no station is required.
    getSettings: (storeId: Id) =>
      api.get(workforceQuery('workforce/settings', { storeId })).then(readWorkforceSettings),
    saveSettings: (storeId: Id, body: RequestBody) => api.put(workforceQuery('workforce/settings', { storeId }), body),
    // A duration that is no finite number becomes null, and each kind of break is allowed only by
    // an exact `true`.
    breakPolicy: (storeId: Id) => api.get(workforceQuery('workforce/break-policy', { storeId })).then(readBreakPolicy),
    saveBreakPolicy: (storeId: Id, body: RequestBody) =>
      api.put(workforceQuery('workforce/break-policy', { storeId }), body),
    operatingHours: (storeId: Id) => api.get(workforceQuery('workforce/operating-hours', { storeId })),
    saveOperatingHours: (storeId: Id, body: RequestBody) =>
      api.put(workforceQuery('workforce/operating-hours', { storeId }), body),
    laborTarget: (storeId: Id) => api.get(path`workforce/labor-target?storeId=${storeId}`),
    // A null `targetPercent` is put in the body like any number, not left out.
    saveLaborTarget: (storeId: Id, targetPercent: number | null, expectedModifiedAt?: Moment | null) =>
      api.put(
        path`workforce/labor-target?storeId=${storeId}`,
        { targetPercent, expectedModifiedAt },
        mutation('saveLaborTarget'),
      ),
  };
}
