/*
 * Keeps schedules, their shifts and reusable templates, and answers the paths that create,
 * publish, copy and remove them. Shifts live inside their schedule, so a shift named only by its
 * id is found by searching all schedules. Copies get new ids, and handlers look up all they need
 * before they change a list, so a refused request leaves nothing half done. Publishing marks the
 * schedule and its shifts, and the time clock reads the mark on the shift.
 */
import { textOf } from '@brivel/core/values';
import { DAY_MS } from '../commerce/state';
import { append, emptyList, route } from '../routes';
import type { IdentifiedRecord, Schedule } from './records';
import { requireById, type WorkforceRequest, type WorkforceRoute } from './request';

const requireSchedule = ({ store }: WorkforceRequest, id: unknown, refusal = 'Schedule not found.') =>
  requireById(store.schedules, id, refusal);

/** A copy to a day that can't be read would leave shifts without times. */
function midnightUtc(date: unknown): number {
  // Both ends of a copy are read as UTC midnight, so their difference is a whole number of 24-hour
  // days.
  const instant = Date.parse(`${textOf(date)}T00:00:00Z`);
  if (Number.isNaN(instant)) throw new Error('Choose a valid date.');
  return instant;
}

/**
 * Moves both ends by the same offset, which keeps the length. `Number` matters because a shift
 * keeps its fields as sent, and adding to text would join the digits instead.
 */
const movedBy = (offset: number, shift: IdentifiedRecord) => ({
  ...shift,
  startAt: Number(shift.startAt) + offset,
  endAt: Number(shift.endAt) + offset,
});

/**
 * Asking again for the same period returns the stored schedule unchanged, published or not, and
 * ignores the rest of the body.
 */
function findOrCreateSchedule({ store, body, newId }: WorkforceRequest): Schedule {
  const existing = store.schedules.find(
    ({ periodType, periodStartLocalDate }) =>
      periodType === body.periodType && periodStartLocalDate === body.periodStartLocalDate,
  );
  if (existing) return existing;

  // Fields after `...body` replace what was sent. A period type other than MONTH becomes WEEK, and
  // the shifts start empty even if the body names some.
  return append<Schedule>(store.schedules, {
    ...body,
    periodType: body.periodType === 'MONTH' ? 'MONTH' : 'WEEK',
    periodStartLocalDate: textOf(body.periodStartLocalDate),
    id: newId(),
    storeId: store.storeId,
    timezone: store.settings.timezone,
    status: 'DRAFT',
    version: 1,
    shifts: [],
    warnings: [],
  });
}

function publishSchedule(request: WorkforceRequest) {
  const schedule = requireSchedule(request, request.id);
  schedule.status = 'PUBLISHED';
  // The time clock filters by the status of each shift, so marking only the schedule would show
  // staff nothing. A shift added later is a draft until the next publish.
  for (const shift of schedule.shifts) shift.status = 'PUBLISHED';
  return { schedule, emailsQueued: 0, notificationsQueued: 0, warnings: [], deliveryResults: [] };
}

function copySchedule(request: WorkforceRequest): Schedule {
  const { store, body, newId } = request;
  const source = requireSchedule(request, request.id);
  // A copy from one Monday to the next gives an offset of seven days, so a shift on Wednesday
  // lands on the following Wednesday.
  const offset = midnightUtc(body.periodStartLocalDate) - midnightUtc(source.periodStartLocalDate);

  // Taken before the shifts are built, since each of them stores the id of the new schedule.
  const id = newId();
  const draft = { scheduleId: id, status: 'DRAFT' };
  const shifts = source.shifts.map((shift) => ({ ...movedBy(offset, shift), ...draft, id: newId() }));
  // Later parts win: the source gives the defaults, the body overrides them, and the id, store,
  // draft status and moved shifts are fixed.
  return append<Schedule>(store.schedules, { ...source, ...body, id, storeId: store.storeId, status: 'DRAFT', shifts });
}

function copyDay(request: WorkforceRequest): Schedule {
  const { body, newId } = request;
  const schedule = requireSchedule(request, body.scheduleId);
  const dayStart = midnightUtc(body.sourceDate);
  const offset = midnightUtc(body.targetDate) - dayStart;

  // A shift belongs to the day on which it starts, in UTC. One from 22:00 to 02:00 is copied with
  // its first day, and one that starts exactly at the next midnight is not.
  const day = schedule.shifts.filter(
    ({ startAt }) => Number(startAt) >= dayStart && Number(startAt) < dayStart + DAY_MS,
  );
  // `day` is a separate array, so adding to the schedule doesn't lengthen the list being copied,
  // even when source and target are the same date.
  schedule.shifts.push(...day.map((shift) => ({ ...movedBy(offset, shift), id: newId() })));
  return schedule;
}

function createTemplate(request: WorkforceRequest) {
  const { store, body, newId } = request;
  const { periodType, shifts } = requireSchedule(request, body.scheduleId);
  // Each shift is copied because the shift route edits shifts in place; shared objects would carry
  // those edits into the template.
  return append(store.templates, {
    id: newId(),
    storeId: store.storeId,
    name: body.name,
    periodType,
    shifts: shifts.map((shift) => ({ ...shift })),
  });
}

/**
 * Adds the template's shifts to those already there, so applying it twice adds them twice. Their
 * times are not moved. Both lookups come before the first push.
 */
function applyTemplate(request: WorkforceRequest): Schedule {
  const { store, body, id, newId } = request;
  const refusal = 'Template or schedule not found.';
  const template = requireById(store.templates, id, refusal);
  const schedule = requireSchedule(request, body.scheduleId, refusal);
  for (const shift of template.shifts) {
    schedule.shifts.push({ ...shift, id: newId(), scheduleId: schedule.id, status: 'DRAFT' });
  }
  return schedule;
}

/**
 * Picks shifts that overlap the range, not only those inside it. With a range from 17:00 to 20:00,
 * a shift from 9:00 to 17:00 is left out and one from 16:00 to 18:00 is kept.
 */
const shiftsInRange = ({ store, from, to }: WorkforceRequest) =>
  store.schedules
    .flatMap(({ shifts }) => shifts)
    .filter(({ startAt, endAt }) => Number(startAt) < to && Number(endAt) > from);

function addShift(request: WorkforceRequest) {
  const { body, newId } = request;
  const schedule = requireSchedule(request, body.scheduleId, 'Create a schedule first.');
  // Equal times are refused too, so a shift can't have zero length.
  if (Number(body.endAt) <= Number(body.startAt)) throw new Error('Shift end must follow its start.');
  return append(schedule.shifts, { ...body, id: newId(), status: 'DRAFT' });
}

/**
 * Returns the schedule along with the shift, because removing needs the list that holds it and
 * copying needs a default target.
 */
function namedShift({ store, id }: WorkforceRequest): { schedule: Schedule; shift: IdentifiedRecord } {
  for (const schedule of store.schedules) {
    const shift = schedule.shifts.find((candidate) => candidate.id === id);
    if (shift) return { schedule, shift };
  }
  throw new Error('Shift not found.');
}

function removeShift(request: WorkforceRequest) {
  const { schedule, shift } = namedShift(request);
  schedule.shifts = schedule.shifts.filter((candidate) => candidate !== shift);
  return {};
}

function copyShift(request: WorkforceRequest) {
  const { body, newId } = request;
  const { schedule, shift } = namedShift(request);
  // Without a target the copy stays in the shift's own schedule.
  const target = requireSchedule(request, Number(body.targetScheduleId ?? schedule.id), 'Target schedule not found.');
  // The body overrides the copied fields, so new times can be sent along; the id and the schedule
  // id come last and can't be overridden.
  return append(target.shifts, { ...shift, ...body, id: newId(), scheduleId: target.id });
}

export const scheduleRoutes: readonly WorkforceRoute[] = [
  route('POST', 'schedules', findOrCreateSchedule),
  route('ANY', 'schedules', ({ store }) => store.schedules),
  route('ANY', 'schedules/{n}', (request) => requireSchedule(request, request.id)),
  route('ANY', 'schedules/{n}/publish', publishSchedule),
  route('ANY', 'schedules/{n}/copy', copySchedule),
  route('POST', 'shifts', addShift),
  route('ANY', 'shifts', shiftsInRange),
  route('DELETE', 'shifts/{n}', removeShift),
  route('ANY', 'shifts/{n}', (request) => Object.assign(namedShift(request).shift, request.body)),
  route('DELETE', 'shifts/{n}/copy', removeShift),
  route('ANY', 'shifts/{n}/copy', copyShift),
  route('ANY', 'days/copy', copyDay),
  route('ANY', 'templates', ({ store }) => store.templates),
  route('ANY', 'templates/from-schedule', createTemplate),
  route('ANY', 'templates/{n}/apply', applyTemplate),
  route('ANY', 'shift-check', emptyList),
  route('ANY', 'shift-suggestions', () => [
    { startLocalTime: '09:00', endLocalTime: '17:00', role: 'Primary job', reason: 'Demo operating hours' },
  ]),
];
