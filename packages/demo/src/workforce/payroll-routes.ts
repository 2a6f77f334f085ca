/*
 * Serves the demo's timesheet, payroll lock, salary, batch and e-mail schedule paths from one
 * store. Timesheet reads take their range from the query, while locking and batch generation take
 * it from the body; both end in `rowsFor`. Generating a batch stores the rows as its entries, and
 * the batch export prints those entries instead of asking for the rows again. Locks, batches and
 * e-mail schedules stay in the store's lists, and no handler here removes one.
 */
import { sumOf } from '@brivel/sale-rules';
import { append, emptyList, route } from '../routes';
import { rowsFor, salariesIn } from './labor';
import type { LocalDemoLaborRow, PayrollBatch } from './records';
import { requireById, type WorkforceRequest, type WorkforceRoute } from './request';
import { prior } from './versions';
import { displayName, OWNER_ID } from './workforce-store';

/**
 * The backend fills a missing `from` with 0 and a missing `to` with the current time, so a query
 * without a range covers everything up to now.
 */
const queriedRows = ({ store, from, to, employeeId }: WorkforceRequest) => rowsFor(store, from, to, employeeId);

/**
 * `Number(null)` is 0, which would filter for an employee 0. The loose comparison catches both
 * null and a missing field and passes `undefined`, meaning no filter.
 */
const rowsOfBody = ({ store, body }: WorkforceRequest) =>
  rowsFor(store, Number(body.from), Number(body.to), body.employeeId == null ? undefined : Number(body.employeeId));

/** Nothing is quoted: the only texts are the two demo employees' names. */
function csv(
  header: string,
  lastField: 'unpaidBreakMinutes' | 'estimatedLaborCost',
  rows: readonly LocalDemoLaborRow[],
) {
  // Only `estimatedLaborCost` can be missing, and then the line ends in an empty field, as in
  // "Name,480,". A cost of 0 is still printed, since `??` replaces only null and undefined.
  const lines = rows.map((row) => [row.employeeName, row.workedMinutes, row[lastField] ?? ''].join(','));
  return [header, ...lines].join('\n');
}

/**
 * Refuses while a session in the range is open, because its minutes are not final. Locking the
 * same range twice leaves one lock and gives the same answer.
 */
function lockTimesheets(request: WorkforceRequest) {
  const { store, body, now, newId } = request;
  if (rowsOfBody(request).some((row) => row.openSession)) throw new Error('Close open sessions first.');
  // Two locks count as the same only if range and employee are strictly equal. A range that merely
  // overlaps gets its own lock, and a reopened lock no longer counts, so its range can be locked
  // again.
  const alreadyLocked = store.locks.some(
    (lock) => !lock.reopenedAt && lock.from === body.from && lock.to === body.to && lock.employeeId === body.employeeId,
  );
  if (!alreadyLocked) store.locks.push({ ...body, id: newId(), lockedAt: now });
  return {};
}

/**
 * The lock stays in the list, marked with the time; that mark is what `lockTimesheets` looks for.
 * Reopening it again overwrites the time.
 */
function reopenLock({ store, id, now }: WorkforceRequest) {
  requireById(store.locks, id, 'Lock not found.').reopenedAt = now;
  return {};
}

function salaryEarnings({ store, query, userId, employeeId, from, to }: WorkforceRequest) {
  // The request's `userId` falls back to the owner, so its value can't show whether the caller
  // named anyone; only the query can. With `userId=2` the result is employee 2, with neither
  // filter it is everybody. Using `userId` directly would narrow an unfiltered call to the owner.
  const wanted = query.has('userId') ? userId : employeeId;
  return salariesIn(store, from, to)
    .filter(({ record }) => wanted === undefined || record.userId === wanted)
    .map(({ record, days, amount }) => ({
      compensationId: record.id,
      userId: record.userId,
      employeeName: displayName(store, record.userId),
      storeId: store.storeId,
      from,
      to,
      annualSalary: record.annualSalary,
      salaryFrequency: record.salaryFrequency,
      periodAnchor: record.salaryPeriodAnchor,
      periodDays: days,
      coveredDays: days,
      salaryAmount: amount,
      gross: amount,
    }));
}

/**
 * The check runs before anything is stored, so a refused call leaves no batch and uses up no
 * version number.
 */
function generateBatch(request: WorkforceRequest): PayrollBatch {
  const { store, body, now, newId } = request;
  const entries = rowsOfBody(request);
  if (entries.some((row) => row.openSession || row.needsReview)) {
    throw new Error('Close and review sessions before generating payroll.');
  }
  // The fields after `...body` win over what the caller sent. With two batches stored, the next
  // gets version 3. A row without a cost adds 0 to the gross but keeps its minutes: rows of 480
  // minutes at 80 and 60 minutes with no cost give 540 minutes and a gross of 80.
  return append(store.batches, {
    ...body,
    id: newId(),
    version: store.batches.length + 1,
    generatedAt: now,
    generatedBy: OWNER_ID,
    entries,
    rowCount: entries.length,
    workedMinutes: sumOf(entries, (row) => row.workedMinutes),
    grossEstimate: sumOf(entries, (row) => row.estimatedLaborCost ?? 0),
    status: 'DEMO_ONLY',
  });
}

const namedBatch = ({ store, id }: WorkforceRequest) => requireById(store.batches, id, 'Batch not found.');

/**
 * Revision 1 is what the first call of `updateEmailSchedule` has to send back.
 */
const addEmailSchedule = ({ store, body, newId }: WorkforceRequest) =>
  append(store.emailSchedules, {
    ...body,
    id: newId(),
    storeId: store.storeId,
    timezone: store.settings.timezone,
    revision: 1,
    createdBy: OWNER_ID,
  });

function updateEmailSchedule({ store, id, body }: WorkforceRequest) {
  const schedule = requireById(store.emailSchedules, id, 'Schedule not found.');
  // Must run before the body is laid over the schedule, since the body brings its own `revision`
  // and the two would then be equal.
  prior(schedule.revision, body.revision);
  // The new revision comes last so that it replaces the one in the body. From revision 1, a write
  // that sends 1 leaves 2, and a second write that still sends 1 is refused.
  return Object.assign(schedule, body, { revision: Number(schedule.revision) + 1 });
}

/** Timesheets and what is paid for them. No e-mail is sent and no money moves. */
export const payrollRoutes: readonly WorkforceRoute[] = [
  route('ANY', 'timesheets', queriedRows),
  route('ANY', 'timesheets/export[.]csv', (request) =>
    csv('Employee,Worked minutes,Unpaid minutes', 'unpaidBreakMinutes', queriedRows(request)),
  ),
  route('ANY', 'timesheets/export/email', () => ({
    status: 'DEMO_ONLY',
    message: 'Demo export prepared locally. No email was sent.',
  })),
  route('ANY', 'timesheets/export/lock', lockTimesheets),
  route('ANY', 'payroll/locks', ({ store }) => store.locks),
  route('ANY', 'payroll/locks/{n}/reopen', reopenLock),
  route('ANY', 'payroll/salary-earnings', salaryEarnings),
  route('ANY', 'payroll/stores', ({ store }) => [{ id: store.storeId, name: 'Demo Store' }]),
  route('POST', 'payroll/batches', generateBatch),
  route('ANY', 'payroll/batches', ({ store }) => store.batches),
  route('ANY', 'payroll/batches/{n}/export[.]csv', (request) =>
    csv('Employee,Worked minutes,Gross estimate', 'estimatedLaborCost', namedBatch(request).entries),
  ),
  route('ANY', 'payroll/batches/{n}/transfer', (request) =>
    Object.assign(namedBatch(request), { transferReference: request.body.reference, transferredAt: request.now }),
  ),
  route('POST', 'payroll/email-schedules', addEmailSchedule),
  route('ANY', 'payroll/email-schedules', ({ store }) => store.emailSchedules),
  route('ANY', 'payroll/email-schedules/{n}/runs', emptyList),
  route('ANY', 'payroll/email-schedules/{n}', updateEmailSchedule),
  route('ANY', 'notifications', emptyList),
];
