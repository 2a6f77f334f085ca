/*
 * Builds the payroll calls on the shared `api`: locks and pay policy, an employee's pay, schedules
 * for e-mailing, and batches. Each method returns the promise of `api` as it is, so replies are
 * neither checked nor reshaped here. Ids inside an address go through `path`, while a store id
 * travels in the query, also when the call has a body. No method passes options, so the defaults
 * that `api` was made with apply.
 */
import { type Id, type Moment, path } from '../../paths';
import type { RequestBody, ServiceCalls } from '../support';
import { workforceQuery } from './query';

export function workforcePayroll(api: ServiceCalls) {
  return {
    payrollStores: () => api.get('workforce/payroll/stores'),
    payrollLocks: (storeId: Id) => api.get(workforceQuery('workforce/payroll/locks', { storeId })),
    // A lock is addressed by its own id alone, with no store in the query.
    reopenPayroll: (lockId: Id, body: RequestBody) => api.post(path`workforce/payroll/locks/${lockId}/reopen`, body),
    payPolicy: (storeId: Id) => api.get(workforceQuery('workforce/payroll/policy', { storeId })),
    savePayPolicy: (storeId: Id, body: RequestBody) =>
      api.put(workforceQuery('workforce/payroll/policy', { storeId }), body),
    // Leave `userId` undefined to drop it from the query; a null is sent as `userId=null`.
    salaryEarnings: (storeId: Id, from: Moment, to: Moment, userId?: Id | null) =>
      api.get(workforceQuery('workforce/payroll/salary-earnings', { storeId, from, to, userId })),

    // One employee's pay
    compensationHistory: (storeId: Id, employeeId: Id) =>
      api.get(workforceQuery(path`workforce/employees/${employeeId}/compensation`, { storeId })),
    saveCompensation: (storeId: Id, employeeId: Id, body: RequestBody) =>
      api.post(workforceQuery(path`workforce/employees/${employeeId}/compensation`, { storeId }), body),
    wageRates: (storeId: Id, employeeId: Id) =>
      api.get(workforceQuery(path`workforce/employees/${employeeId}/rates`, { storeId })),
    // Posts to the address that `wageRates` reads, so the two must change together.
    addWageRate: (storeId: Id, employeeId: Id, body: RequestBody) =>
      api.post(workforceQuery(path`workforce/employees/${employeeId}/rates`, { storeId }), body),
    jobs: (storeId: Id, employeeId: Id) =>
      api.get(workforceQuery(path`workforce/employees/${employeeId}/jobs`, { storeId })),

    // Payroll by e-mail
    payrollEmailSchedules: (storeId: Id) => api.get(workforceQuery('workforce/payroll/email-schedules', { storeId })),
    createPayrollEmailSchedule: (storeId: Id, body: RequestBody) =>
      api.post(workforceQuery('workforce/payroll/email-schedules', { storeId }), body),
    updatePayrollEmailSchedule: (storeId: Id, scheduleId: Id, body: RequestBody) =>
      api.put(workforceQuery(path`workforce/payroll/email-schedules/${scheduleId}`, { storeId }), body),
    payrollEmailRuns: (storeId: Id, scheduleId: Id) =>
      api.get(workforceQuery(path`workforce/payroll/email-schedules/${scheduleId}/runs`, { storeId })),

    // Batches
    payrollBatches: (storeId: Id) => api.get(workforceQuery('workforce/payroll/batches', { storeId })),
    createPayrollBatch: (body: RequestBody) => api.post('workforce/payroll/batches', body),
    // The type argument only states that the reply is text; nothing here parses the CSV or
    // verifies it.
    payrollBatchCsv: (batchId: Id) => api.get<string>(path`workforce/payroll/batches/${batchId}/export.csv`),
    recordPayrollTransfer: (batchId: Id, body: RequestBody) =>
      api.post(path`workforce/payroll/batches/${batchId}/transfer`, body),
  };
}
