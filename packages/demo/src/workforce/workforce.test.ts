/*
 * Drives the demo's workforce backend through request strings such as "POST time-clock/clock-in"
 * and checks the answers, the refusals and the labour figures drawn from them. `ask` sends a
 * request to the handler with the restaurant's shared state; the other helpers are short forms
 * around it. Time stands still unless `pass` moves it, so expected timestamps are written as sums
 * from `MONDAY`. Data and clock are set back before each test, so a test builds its own sessions,
 * rates and schedules, in order, and hands on the ids it gets.
 */
import { asList, asRecord, parseJson } from '@brivel/core/values';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { getLocalDemoState, resetLocalDemoData } from '../commerce';
import { LOCAL_DEMO_PIN, LOCAL_DEMO_STAFF_PIN } from '../workspace';
import { getLocalDemoLaborSummary, handleLocalDemoWorkforce } from '.';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
/**
 * `Date.UTC` counts months from zero, so 5 is June. The date must stay equal to the "2026-06-01"
 * that the schedule tests send as text.
 */
const MONDAY = Date.UTC(2026, 5, 1);
/**
 * `toThrow` with a string looks for a part of the message, so this full sentence also tells a
 * stale save apart from "Availability changed."
 */
const CHANGED = 'This demo record changed. Refresh and try again.';

/** The answer as the router would send it. */
function ask(request: string, body: unknown = {}): unknown {
  // The request must hold exactly one space: whatever follows a second one is dropped by the
  // destructuring.
  const [method = '', path] = request.split(' ');
  // The JSON round trip drops undefined fields, which the checks for an absent `activeSession` or
  // `lockedAt` need. It also detaches the answer from the state, so a kept answer can't change
  // with later requests.
  return parseJson(JSON.stringify(handleLocalDemoWorkforce(`workforce/${path}`, method, body, state())));
}
const state = () => getLocalDemoState('restaurant');
const record = (request: string, body?: unknown) => asRecord(ask(request, body));
const idOf = (request: string, body?: unknown) => Number(record(request, body).id);
const pass = (milliseconds: number) => vi.advanceTimersByTime(milliseconds);
/**
 * Calls the labour summary directly, since it is a function beside the handler and not a request.
 * Net sales default to zero, the case in which a percentage has nothing to divide by.
 */
const summary = (from: number, to: number, netSales = 0) => getLocalDemoLaborSummary(state(), 1, from, to, netSales);

/**
 * The default start of 1 lies long before `MONDAY`, so the rate is in force throughout a test.
 * Zero would not do: it is refused as an effective time.
 */
const hourly = (hourlyRate: number, effectiveFrom = 1) => ({ payType: 'HOURLY', hourlyRate, effectiveFrom });
/**
 * 365 a year comes to 1 a day, so an expected salary amount equals the number of days it covers.
 */
const salary = { payType: 'SALARY', annualSalary: 365, salaryFrequency: 'WEEKLY', effectiveFrom: 1 };

/** Eight hours, with a break of thirty minutes after the fourth. */
function workDay(userId: number, breakType: string) {
  // These steps move the clock by 4 + 0.5 + 3.5 hours and leave it there. A second call therefore
  // starts where the first ended: two in a row cover hours 0 to 8 and 8 to 16.
  ask('POST time-clock/clock-in', { userId });
  pass(4 * HOUR);
  ask('POST time-clock/breaks/start', { userId, breakType });
  pass(30 * MINUTE);
  ask('POST time-clock/breaks/end', { userId });
  pass(3.5 * HOUR);
  ask('POST time-clock/clock-out', { userId });
}

beforeEach(() => {
  // Installing the timers anew puts the clock back to `MONDAY`, however far the test before had
  // moved it.
  vi.useFakeTimers({ now: MONDAY });
  resetLocalDemoData();
});

// A row holds the request, its body and a part of the expected message. The values sit just past a
// limit where there is one: 241 minutes against 240, 100.01 percent, a rate of -1.
test.each<[string, object, string]>([
  ['GET feature?storeId=2', {}, 'Choose a demo store.'],
  ['POST payroll/batches', { storeIds: [] }, 'Choose a demo store.'],
  ['GET time-clock/status?userId=9', {}, 'Employee not found.'],
  ['GET employees/9/anything', {}, 'Employee not found.'],
  ['PUT feature', { enabled: 'true' }, 'Choose on or off.'],
  ['PUT labor-target', { targetPercent: 0, expectedModifiedAt: 5 }, CHANGED],
  ['PUT labor-target', { targetPercent: 12.345 }, 'at most two decimals.'],
  ['PUT labor-target', { targetPercent: '1e1' }, 'at most two decimals.'],
  ['PUT labor-target', { targetPercent: 100.01 }, 'at most two decimals.'],
  ['PUT break-policy', { defaultDurationMinutes: 30.5 }, 'Break length must be 10–240 minutes.'],
  ['PUT break-policy', { defaultDurationMinutes: 241 }, 'Break length must be 10–240 minutes.'],
  ['POST employees/2/compensation', hourly(15, 0), 'Choose a valid effective time.'],
  ['POST employees/2/compensation', hourly(-1), 'Choose a valid hourly rate.'],
  ['POST employees/2/compensation', { ...salary, salaryFrequency: 'DAILY' }, 'annual salary and payroll frequency.'],
  ['POST time-clock/identify-pin', { pin: ` ${LOCAL_DEMO_PIN}` }, 'Use the PIN shown in the demo guide.'],
  ['POST time-clock/breaks/start', {}, 'Clock in first.'],
  ['POST time-clock/sessions/5/close', {}, 'Session not found.'],
  ['POST payroll/locks/5/reopen', {}, 'Lock not found.'],
  ['GET payroll/batches/5/export.csv', {}, 'Batch not found.'],
  ['POST shifts', { scheduleId: 5 }, 'Create a schedule first.'],
  ['DELETE shifts/5', {}, 'Shift not found.'],
  ['POST availability', { rows: [] }, 'Availability changed. Refresh and try again.'],
  ['POST corrections/5/approve', {}, 'Request not found.'],
])('%s with %j is refused and takes no id', (request, body, message) => {
  // The number is read before the request, so the comparison shows that validation comes before an
  // id is taken. A handler that took one first would fail here even though it threw.
  const { nextId } = state();
  expect(() => ask(request, body)).toThrow(message);
  expect(state().nextId).toBe(nextId);
});

// Undefined means "not mine", while an error is a final refusal. Employee 2 with an unknown path
// gives undefined, but employee 9 is refused above whatever follows, so the employee is looked up
// before the rest of the path.
test('leaves other paths to the next backend', () => {
  expect(handleLocalDemoWorkforce('menu?storeId=2', 'GET', {}, state())).toBeUndefined();
  expect(ask('GET timesheets/export.pdf')).toBeUndefined();
  expect(ask('GET employees/2/unknown')).toBeUndefined();
});

// A row names the path, the field that carries its version, and a change to save. The two kinds of
// version, `modifiedAt` and `revision`, have to behave alike.
test.each([
  ['settings', 'modifiedAt', { payPeriodDays: 7 }],
  ['break-policy', 'modifiedAt', { defaultDurationMinutes: 10 }],
  ['payroll/policy', 'revision', { workweekStartsOn: 0 }],
  ['employees/2/access', 'revision', { permissions: [] }],
  ['employees/2/preferences', 'modifiedAt', { smsEnabled: true }],
])('%s refuses a stale save, also within one millisecond', (path, version, changes) => {
  // The first save names no version and is accepted. Its answer is then sent back as a body twice:
  // the first time it is current, the second time it is stale.
  const first = record(`PUT ${path}`, changes);
  ask(`PUT ${path}`, first);
  expect(() => ask(`PUT ${path}`, first)).toThrow(CHANGED);
  // The clock has not moved, yet the version is `MONDAY + 1`. A version taken from the clock alone
  // would be equal for both saves, and the stale one would pass.
  expect(ask(`GET ${path}`)).toMatchObject({ ...changes, [version]: MONDAY + 1 });
});

test('a request key replays the first answer as it was, for that path and until a reset', () => {
  const session = ask('POST time-clock/clock-in', { requestKey: 'a' });
  // The same key on another path is a new request: it really clocks out instead of replaying the
  // clock-in.
  expect(ask('POST time-clock/clock-out', { requestKey: 'a' })).toMatchObject({ status: 'CLOSED' });
  expect(ask('POST time-clock/clock-in', { requestKey: 'a' })).toEqual(session);
  // The replayed clock-in still shows the session as it was when opened, but opens nothing: there
  // is no live session and just the one closed row.
  expect(ask('GET attendance/live')).toMatchObject({ liveSessions: [], history: [{ status: 'CLOSED' }] });

  resetLocalDemoData();
  expect(() => ask('POST time-clock/clock-out', { requestKey: 'a' })).toThrow('Clock in first.');
});

describe('the time clock', () => {
  test('takes a cashier through a shift, which switching the feature off does not cut short', () => {
    const { id: userId } = record('POST time-clock/identify-pin', { pin: LOCAL_DEMO_STAFF_PIN });
    // The cashier has not clocked in yet, so the field is missing altogether and not null.
    expect(ask('GET time-clock/status?userId=2')).not.toHaveProperty('activeSession');
    const id = idOf('POST time-clock/clock-in', { userId });
    ask('PUT feature', { enabled: false });
    ask('PUT break-policy', { defaultDurationMinutes: 20, paidBreaksAllowed: false });

    // Clocking in twice gives the open session again. That holds with the feature off too, because
    // only a new session needs it on.
    expect(idOf('POST time-clock/clock-in', { userId })).toBe(id);
    expect(() => ask('POST time-clock/breaks/start', { userId, breakType: 'PAID' })).toThrow('is disabled.');
    pass(HOUR);
    // Only the exact word "PAID" asks for a paid break, so this lower-case one is taken as unpaid
    // and is not refused. The second start below adds no break, as the list with a single entry
    // shows.
    ask('POST time-clock/breaks/start', { userId, breakType: 'paid' });
    ask('POST time-clock/breaks/start', { userId });
    pass(5 * MINUTE);
    // 65 minutes have passed, but the 5 on an unpaid break don't count, which leaves 60. The break
    // began at minute 60 and the policy set above gives it 20, hence a planned end at minute 80.
    expect(ask('GET time-clock/status?userId=2')).toMatchObject({
      weekWorkedMinutes: 60,
      activeSession: { status: 'ON_BREAK', breaks: [{ breakType: 'UNPAID', plannedEndAt: MONDAY + 80 * MINUTE }] },
    });

    // Clocking out during a break ends both at the same moment; nobody has to end the break first.
    const ended = { status: 'CLOSED', clockOutAt: Date.now(), breaks: [{ status: 'CLOSED', endAt: Date.now() }] };
    expect(ask('POST time-clock/clock-out', { userId })).toMatchObject(ended);
    expect(() => ask('POST time-clock/clock-in', { userId })).toThrow('Employee Management is off.');
    // `toEqual` allows no further fields, so the summary must not carry hours or costs while the
    // feature is off.
    expect(summary(0, Date.now())).toEqual({ laborCostVisible: false });
  });

  test('approves only the times that the manager saw', () => {
    const path = `time-clock/sessions/${idOf('POST time-clock/clock-in')}`;
    // The manager sets a clock-out an hour ahead of the standing clock. The approval that follows
    // names only the clock-in and is refused, because both times must match the session.
    ask(`POST ${path}/close`, { clockOutAt: MONDAY + HOUR });
    const seen = { expectedClockInAt: MONDAY };
    expect(() => ask(`POST ${path}/approve`, seen)).toThrow(CHANGED);
    expect(record(`POST ${path}/approve`, { ...seen, expectedClockOutAt: MONDAY + HOUR }).needsReview).toBe(false);
  });
});

describe('pay', () => {
  test('counts paid breaks only, at the rate in force when the row starts', () => {
    // The first rate has no predecessor to name. Once it exists, a further one must name its id,
    // or it is refused as stale.
    const expectedPreviousId = idOf('POST employees/2/compensation', hourly(15));
    const raise = hourly(20, MONDAY + HOUR);
    expect(() => ask('POST employees/2/compensation', raise)).toThrow(CHANGED);
    ask('POST employees/2/compensation', { ...raise, expectedPreviousId });
    // The cashier works hours 0 to 8 and the owner hours 8 to 16. The owner gets no rate in this
    // test, which is what the partial estimate and the empty gross amount below rest on.
    workDay(2, 'UNPAID');
    workDay(1, 'PAID');

    // 480 minutes less the unpaid 30 make 450, or 7.5 hours at 15 = 112.5. The raise after the
    // first hour does not split the row, since the rate is picked once, at its start.
    expect(ask('GET timesheets')).toMatchObject([
      { workedMinutes: 450, unpaidBreakMinutes: 30, estimatedLaborCost: 112.5, rangeClipped: false },
      { workedMinutes: 480, paidBreakMinutes: 30, payType: 'HOURLY' },
    ]);
    // Clipping starts the row at hour 4.25, after the raise. The 225 minutes to hour 8 lose the 15
    // that remain of the break, and 210 minutes at 20 an hour make 70.
    expect(ask(`GET timesheets?employeeId=2&from=${MONDAY + 4.25 * HOUR}&to=${MONDAY + 9 * HOUR}`)).toMatchObject([
      { workedMinutes: 210, unpaidBreakMinutes: 15, estimatedLaborCost: 70, rangeClipped: true },
    ]);
    expect(ask('GET timesheets/export.csv')).toBe(
      'Employee,Worked minutes,Unpaid minutes\nDemo Cashier,450,30\nDemo Owner,480,0',
    );
    // Hours count both people, (450 + 480) / 60 = 15.5, but the cost holds only the cashier's
    // 112.5, which is 25 percent of sales of 450. The owner's session is reported as missing a
    // rate.
    expect(summary(MONDAY, MONDAY + DAY, 450)).toMatchObject({
      laborHours: 15.5,
      laborCost: 112.5,
      laborCostPct: 25,
      laborMissingRateSessions: 1,
      laborEstimatePartial: true,
    });
    // A missing rate leaves the gross column empty, which is not the same as zero pay.
    expect(ask(`GET payroll/batches/${idOf('POST payroll/batches', { from: 0, to: Date.now() })}/export.csv`)).toBe(
      'Employee,Worked minutes,Gross estimate\nDemo Cashier,450,112.5\nDemo Owner,480,',
    );
  });

  test('owes a salary without any work, until the next compensation ends it', () => {
    const expectedPreviousId = idOf('POST employees/1/compensation', salary);
    ask('POST employees/1/compensation', { ...hourly(15, MONDAY + 10 * DAY), expectedPreviousId });
    const month = `GET payroll/salary-earnings?from=${MONDAY}&to=${MONDAY + 30 * DAY}`;
    // The range spans 30 days, but the hourly rate takes over after 10, so 10 days at 1 a day are
    // owed. Nobody has clocked in.
    expect(ask(month)).toMatchObject([{ periodDays: 10, salaryAmount: 10 }]);
    expect(ask(`${month}&userId=2`)).toEqual([]);
    // One day costs 1. With no sales the percentage is 0 and not infinite, and the result after
    // labour goes below zero.
    expect(summary(MONDAY, MONDAY + DAY)).toMatchObject({ laborCost: 1, laborCostPct: 0, salesAfterLabor: -1 });
  });

  test('locks closed hours once, for the employee named, until reopened', () => {
    const range = { from: MONDAY, to: MONDAY + DAY, employeeId: 2 };
    // Tests whether the field is there, not its value. Rows come with the owner's session first,
    // so the pair reads owner, cashier.
    const locked = () => asList(ask('GET timesheets')).map((row) => 'lockedAt' in asRecord(row));
    workDay(1, 'PAID');
    ask('POST time-clock/clock-in', { userId: 2 });
    pass(HOUR);
    // The cashier is still clocked in, and both the lock and the payroll batch refuse to work on
    // hours that may still grow.
    expect(() => ask('POST timesheets/export/lock', range)).toThrow('Close open sessions first.');
    expect(() => ask('POST payroll/batches', range)).toThrow('Close and review sessions before generating payroll.');

    ask('POST time-clock/clock-out', { userId: 2 });
    // The lock will take the next free id, so it is read before the request that uses it.
    const lockId = state().nextId;
    ask('POST timesheets/export/lock', range);
    // Repeating the lock adds none. The list at the end shows it: two locks, the reopened one and
    // its successor, where a duplicate would have made three.
    ask('POST timesheets/export/lock', range);
    expect(locked()).toEqual([false, true]);
    ask(`POST payroll/locks/${lockId}/reopen`);
    expect(locked()).toEqual([false, false]);
    ask('POST timesheets/export/lock', range);
    expect(ask('GET payroll/locks')).toHaveLength(2);
  });
});

describe('schedules', () => {
  const week = { periodType: 'WEEK', periodStartLocalDate: '2026-06-01' };
  // Nine to five in UTC, the given number of days after `MONDAY`; `times(7)` is the same shift a
  // week later.
  const times = (days: number) => ({ startAt: MONDAY + days * DAY + 9 * HOUR, endAt: MONDAY + days * DAY + 17 * HOUR });
  let scheduleId: number;
  let shiftId: number;

  beforeEach(() => {
    // This runs after the outer `beforeEach`, so the schedule lands in fresh data. The shift needs
    // the schedule's id and must come second.
    scheduleId = idOf('POST schedules', week);
    shiftId = idOf('POST shifts', { scheduleId, userId: 2, ...times(0) });
  });

  test('exist once for a period and reach the employee when published', () => {
    expect(idOf('POST schedules', week)).toBe(scheduleId);
    // An end equal to the start is refused as well, so a shift can't be empty.
    expect(() => ask('POST shifts', { scheduleId, startAt: 5, endAt: 5 })).toThrow('Shift end must follow its start.');
    // The shift exists but its schedule is still a draft, so the employee's status does not show
    // it until the publish below.
    expect(ask('GET time-clock/status?userId=2')).toMatchObject({ todaysShifts: [] });
    ask(`POST schedules/${scheduleId}/publish`);
    const shifts = [{ id: shiftId }];
    expect(ask('GET time-clock/status?userId=2')).toMatchObject({ todaysShifts: shifts, upcomingShifts: shifts });
  });

  test('copy days with their status and weeks as drafts, and never to an unreadable date', () => {
    // Publishing first gives the shifts a status other than draft. Without it, the copied day and
    // the copied week could not be told apart.
    ask(`POST schedules/${scheduleId}/publish`);
    const source = ask('POST days/copy', { scheduleId, sourceDate: '2026-06-01', targetDate: '2026-06-02' });
    expect(source).toMatchObject({ shifts: [times(0), { ...times(1), status: 'PUBLISHED' }] });

    expect(() => ask(`POST schedules/${scheduleId}/copy`, { periodStartLocalDate: 'soon' })).toThrow('valid date');
    const copy = record(`POST schedules/${scheduleId}/copy`, { periodStartLocalDate: '2026-06-08' });
    expect(copy.shifts).toMatchObject([{ ...times(7), status: 'DRAFT', scheduleId: copy.id }, times(8)]);
    // Exactly two schedules remain, so the refused copy to "soon" left none behind, and the source
    // is unchanged by being copied.
    expect(ask('GET schedules')).toEqual([source, copy]);
  });

  test('keep a template apart from later edits of its shifts', () => {
    const templateId = idOf('POST templates/from-schedule', { scheduleId, name: 'Summer' });
    // The shift is moved, copied to the owner at its new time, then deleted. Applying the template
    // adds the cashier's shift at its first time beside the owner's, so the template holds its own
    // copy and replaces nothing.
    ask(`PUT shifts/${shiftId}`, times(3));
    ask(`POST shifts/${shiftId}/copy`, { userId: 1 });
    ask(`DELETE shifts/${shiftId}`);
    expect(record(`POST templates/${templateId}/apply`, { scheduleId }).shifts).toMatchObject([
      { userId: 1, ...times(3) },
      { userId: 2, ...times(0) },
    ]);
  });
});

test('availability is replaced only from its current rows, and the last review of time off holds', () => {
  // Empty `expectedRows` match an employee without rows. After the first save there is one row, so
  // sending the same update again is refused.
  const update = { expectedRows: [], rows: [{ dayOfWeek: 1 }] };
  expect(ask('POST availability?employeeId=2', update)).toEqual(update.rows);
  expect(() => ask('POST availability?employeeId=2', update)).toThrow('Availability changed.');
  // Without an employee id the answer does not include the cashier's rows.
  expect(ask('GET availability')).toEqual([]);

  const id = idOf('POST time-off', { userId: 2 });
  // A request already rejected can still be approved; the later decision replaces the status and
  // brings its notes.
  ask(`POST time-off/${id}/reject`);
  ask(`POST time-off/${id}/approve`, { reviewerNotes: 'Enjoy' });
  expect(ask('GET time-off?employeeId=2')).toMatchObject([{ status: 'APPROVED', reviewerNotes: 'Enjoy' }]);
  expect(ask('GET time-off?employeeId=1')).toEqual([]);
});
