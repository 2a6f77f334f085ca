/*
 * Answers the workforce requests about employees: their access, preferences, pay and scheduling.
 * Paths below an employee go through `employeeRoute`, which finds the employee first, so the
 * answers can rely on one existing. Access and preferences are single records kept by employee id,
 * while compensation and rates are lists shared by all employees and filtered by user. Adding
 * compensation is the strictest path: it checks the expected predecessor and the new pay before it
 * changes anything in the store.
 */
import { textOf, type UnknownRecord } from '@brivel/core/values';
import { append, route } from '../routes';
import { latestCompensation } from './labor';
import type { Employee, PayRecord } from './records';
import { requireById, type WorkforceRequest, type WorkforceRoute } from './request';
import { prior, reviseIfCurrent } from './versions';
import { type LocalDemoWorkforceStore, OWNER_ID } from './workforce-store';

const SALARY_FREQUENCIES = ['WEEKLY', 'BIWEEKLY', 'SEMIMONTHLY', 'MONTHLY', 'FOUR_WEEKLY'];

/**
 * Builds a new object each time, so that employees' records do not share one permissions list.
 */
const fullAccess = (): UnknownRecord => ({
  permissions: [
    'READ_ATTENDANCE',
    'VIEW_WAGES',
    'EDIT_RATES',
    'REVIEW',
    'EXPORT',
    'LOCK_PAYROLL',
    'MANAGE_SCHEDULE',
    'MANAGE_SETTINGS',
    'MANAGE_PERMISSIONS',
    'CLOCK_OTHERS',
  ],
  canReopen: true,
  canManagePayrollEmail: true,
  canManageBreakPolicy: true,
  revision: null,
});

const noNotifications = (): UnknownRecord => ({
  emailEnabled: false,
  pushEnabled: false,
  smsEnabled: false,
  modifiedAt: null,
});

export const requireEmployee = (store: LocalDemoWorkforceStore, id: number): Employee =>
  requireById(store.employees, id, 'Employee not found.');

/**
 * The employee is looked up before `answer` runs, so an unknown id never reaches it. The route
 * takes any method, which leaves it to the answer to tell a read from a write.
 */
const employeeRoute = (
  word: string,
  answer: (request: WorkforceRequest, employee: Employee) => unknown,
): WorkforceRoute =>
  route('ANY', `employees/{n}/${word}`, (request) => answer(request, requireEmployee(request.store, request.id)));

/** A record that every employee has, stored only once it has been changed. */
const personalRecord = (
  name: 'access' | 'preferences',
  version: 'revision' | 'modifiedAt',
  fresh: () => UnknownRecord,
) =>
  employeeRoute(name, ({ store, method, body, id }) => {
    const record = store[name].get(id) ?? fresh();
    // `version` names the field that guards against stale writes: `revision` for access,
    // `modifiedAt` for preferences. The revision is worked out before the store is touched, so an
    // error there leaves nothing stored.
    if (method === 'PUT') store[name].set(id, reviseIfCurrent(record, version, body));
    return record;
  });

/**
 * The array is new but the records in it are the store's own, which `addCompensation` relies on to
 * end the previous one.
 */
const recordsOf = (records: readonly PayRecord[], employeeId: number) =>
  records.filter(({ userId }) => userId === employeeId);

/**
 * The id, user and creator come after the body, so a request cannot set them itself.
 */
const newPayRecord = ({ body, id, newId }: WorkforceRequest): PayRecord => ({
  ...body,
  id: newId(),
  userId: id,
  createdBy: OWNER_ID,
});

/**
 * Numeric text such as "12.5" passes. A missing value becomes NaN and fails, and so does infinity.
 */
const isAtLeast = (value: unknown, least: number) => Number.isFinite(Number(value)) && Number(value) >= least;

function assertValidCompensation(pay: UnknownRecord): void {
  if (!isAtLeast(pay.effectiveFrom, 1)) throw new Error('Choose a valid effective time.');
  // A salary needs an amount and a known frequency. Any other type has to be 'HOURLY' with a rate,
  // so an unknown type gets the hourly message.
  if (pay.payType === 'SALARY') {
    if (!isAtLeast(pay.annualSalary, 0) || !SALARY_FREQUENCIES.includes(textOf(pay.salaryFrequency))) {
      throw new Error('Choose a valid annual salary and payroll frequency.');
    }
  } else if (pay.payType !== 'HOURLY' || !isAtLeast(pay.hourlyRate, 0)) {
    throw new Error('Choose a valid hourly rate.');
  }
}

function addCompensation(request: WorkforceRequest): PayRecord {
  const { store, body, id } = request;
  const latest = latestCompensation(recordsOf(store.compensation, id));
  // Compares the latest record with the one the sender expected. This and the validation come
  // before any change, so a refused request leaves the earlier pay as it was.
  prior(latest?.id, body.expectedPreviousId);
  assertValidCompensation(body);

  const effectiveFrom = Number(body.effectiveFrom);
  if (latest && effectiveFrom > Number(latest.effectiveFrom)) {
    // Ends the previous pay where the new one begins, but never extends it. With a new start of
    // 200, an open record now ends at 200, and one that ended at 150 keeps 150. A new record that
    // starts no later than the latest leaves it alone.
    latest.effectiveUntil = Math.min(Number(latest.effectiveUntil ?? effectiveFrom), effectiveFrom);
  }
  return append(store.compensation, newPayRecord(request));
}

export const employeeRoutes: readonly WorkforceRoute[] = [
  route('ANY', 'employees', ({ store }) => store.employees),
  route('ANY', 'access', fullAccess),
  employeeRoute('jobs', () => ['DEFAULT']),
  personalRecord('access', 'revision', fullAccess),
  personalRecord('preferences', 'modifiedAt', noNotifications),
  employeeRoute('compensation', (request) =>
    request.method === 'POST' ? addCompensation(request) : recordsOf(request.store.compensation, request.id),
  ),
  employeeRoute('rates', (request) => {
    const { rates } = request.store;
    // The employee comes from the path, so a rate is stored under that id whatever `userId` the
    // body holds.
    return request.method === 'POST' ? append(rates, newPayRecord(request)) : recordsOf(rates, request.id);
  }),
  employeeRoute('scheduling', ({ body }, employee) =>
    Object.assign(employee, { hiddenFromScheduling: !body.schedulable }),
  ),
  // An unknown employee is refused whatever is asked about them.
  employeeRoute('{text}', () => undefined),
];
