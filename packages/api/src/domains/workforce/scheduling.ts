/*
 * Builds the calls for schedules, templates, shifts, availability and time off on the shared
 * `api`, and returns its promises untouched. Reads for a store go through `workforceQuery`, so for
 * an optional filter null and undefined are two different requests. Most writes pass the caller's
 * body straight on; a few put it together here from separate arguments. No method passes options
 * of its own.
 */
import { type Id, type Moment, path } from '../../paths';
import type { RequestBody, ServiceCalls } from '../support';
import { workforceQuery } from './query';

export function workforceScheduling(api: ServiceCalls) {
  return {
    // `listSchedules(1, null)` asks for `workforce/schedules?storeId=1&from=null`: the null is
    // spelled out, and the absent `to` is dropped.
    listSchedules: (storeId: Id, from?: Moment | null, to?: Moment | null) =>
      api.get(workforceQuery('workforce/schedules', { storeId, from, to })),
    createSchedule: (body: RequestBody) => api.post('workforce/schedules', body),
    getSchedule: (scheduleId: Id) => api.get(path`workforce/schedules/${scheduleId}`),
    copySchedule: (scheduleId: Id, body: RequestBody) => api.post(path`workforce/schedules/${scheduleId}/copy`, body),
    // Publishing needs nothing but the id, yet an empty object is sent as the body.
    publishSchedule: (scheduleId: Id) => api.post(path`workforce/schedules/${scheduleId}/publish`, {}),
    templates: (storeId: Id) => api.get(workforceQuery('workforce/templates', { storeId })),
    createTemplate: (body: RequestBody) => api.post('workforce/templates/from-schedule', body),
    applyTemplate: (templateId: Id, body: RequestBody) => api.post(path`workforce/templates/${templateId}/apply`, body),

    // Shifts
    shifts: (storeId: Id, from: Moment, to: Moment) =>
      api.get(workforceQuery('workforce/shifts', { storeId, from, to })),
    createShift: (body: RequestBody) => api.post('workforce/shifts', body),
    updateShift: (shiftId: Id, body: RequestBody) => api.put(path`workforce/shifts/${shiftId}`, body),
    deleteShift: (shiftId: Id) => api.delete(path`workforce/shifts/${shiftId}`),
    // Null and undefined both become an empty object, so the body is an object either way.
    copyShift: (shiftId: Id, body?: RequestBody | null) => api.post(path`workforce/shifts/${shiftId}/copy`, body ?? {}),
    copyDay: (body: RequestBody) => api.post('workforce/days/copy', body),
    // To check without an exclusion, leave `excludeShiftId` undefined, since null would be sent as
    // the text "null".
    checkShift: (storeId: Id, employeeId: Id, from: Moment, to: Moment, excludeShiftId?: Id | null) =>
      api.get(workforceQuery('workforce/shift-check', { storeId, employeeId, from, to, excludeShiftId })),
    shiftSuggestions: (storeId: Id, employeeId?: Id | null, role?: string | null) =>
      api.get(workforceQuery('workforce/shift-suggestions', { storeId, employeeId, role })),

    // Who can work when
    availability: (storeId: Id, employeeId?: Id | null) =>
      api.get(workforceQuery('workforce/availability', { storeId, employeeId })),
    saveAvailability: (storeId: Id, employeeId: Id, body: RequestBody) =>
      api.put(workforceQuery('workforce/availability', { storeId, employeeId }), body),
    // Shares its address with `saveAvailability` and is told apart by the method: this POST
    // carries both lists in one object, the PUT carries the caller's body as given.
    updateAvailability: (
      storeId: Id,
      employeeId: Id,
      expectedRows: readonly RequestBody[],
      rows: readonly RequestBody[],
    ) => api.post(workforceQuery('workforce/availability', { storeId, employeeId }), { expectedRows, rows }),
    // The store goes in the body here, not in the query as in the availability calls above.
    updateEmployeeScheduling: (storeId: Id, employeeId: Id, schedulable: boolean) =>
      api.put(path`workforce/employees/${employeeId}/scheduling`, { storeId, schedulable }),
    timeOff: (storeId: Id, employeeId?: Id | null) =>
      api.get(workforceQuery('workforce/time-off', { storeId, employeeId })),
    createTimeOff: (body: RequestBody) => api.post('workforce/time-off', body),
    // The notes are optional and passed on as given; `rejectTimeOff` differs only in the last part
    // of the address.
    approveTimeOff: (requestId: Id, reviewerNotes?: string | null) =>
      api.post(path`workforce/time-off/${requestId}/approve`, { reviewerNotes }),
    rejectTimeOff: (requestId: Id, reviewerNotes?: string | null) =>
      api.post(path`workforce/time-off/${requestId}/reject`, { reviewerNotes }),
  };
}
