/*
 * Runs the time clock: staff clock in, take breaks and clock out, and a session can also be closed
 * or approved by its id. The clock handlers find the user's open session first and change it in
 * place. One user has one open session and one open break at most, which holds because clocking in
 * or starting a break again returns what is already running. Closing sets `clockOutAt`, after
 * which these handlers no longer find the session.
 */
import { numberOr, textOf, withoutAbsent } from '@brivel/core/values';
import { sumOf } from '@brivel/sale-rules';
import { DAY_MS, MINUTE_MS } from '../commerce/state';
import { append, route } from '../routes';
import { isLocalDemoPin } from '../workspace';
import { isOpen, rowsFor } from './labor';
import type { Break, TimeClockSession } from './records';
import { requireById, type WorkforceRequest, type WorkforceRoute } from './request';
import { prior } from './versions';
import { OWNER_ID } from './workforce-store';

const openSession = ({ store, userId }: WorkforceRequest) =>
  store.sessions.find((session) => session.userId === userId && isOpen(session));

/**
 * Clocking out and both break handlers start here, so none of them can touch a session that is
 * already closed.
 */
function requireOpenSession(request: WorkforceRequest): TimeClockSession {
  const session = openSession(request);
  if (!session) throw new Error('Clock in first.');
  return session;
}

const namedSession = ({ store, id }: WorkforceRequest) => requireById(store.sessions, id, 'Session not found.');

/**
 * Returns four chosen fields instead of the whole employee record, so the e-mail address is left
 * out.
 */
function identifyPin({ store, body }: WorkforceRequest) {
  const employee = store.employees.find(({ id }) => isLocalDemoPin(id, textOf(body.pin)));
  if (!employee) throw new Error('Use the PIN shown in the demo guide.');
  const { id, firstName, lastName, role } = employee;
  return { id, firstName, lastName, role };
}

function timeClockStatus(request: WorkforceRequest) {
  const { store, userId, now } = request;
  // Drafts stay hidden here until their shift is marked PUBLISHED.
  const published = store.schedules
    .flatMap(({ shifts }) => shifts)
    .filter((shift) => shift.userId === userId && shift.status === 'PUBLISHED');

  // `todaysShifts` means not yet over and starting within the next 24 hours, not the calendar day.
  // A shift that starts in three hours is therefore in both lists, and one already running only in
  // the first. The week's minutes likewise cover the last 7 × 24 hours and don't follow
  // `workweekStartsOn`.
  return withoutAbsent({
    storeId: store.storeId,
    userId,
    activeSession: openSession(request),
    todaysShifts: published.filter(({ startAt, endAt }) => Number(startAt) <= now + DAY_MS && Number(endAt) >= now),
    upcomingShifts: published.filter(({ startAt }) => Number(startAt) > now),
    weekWorkedMinutes: sumOf(rowsFor(store, now - 7 * DAY_MS, now, userId), (row) => row.workedMinutes),
    canManage: true,
    authenticatedUserId: OWNER_ID,
    timezone: store.settings.timezone,
    workweekStartsOn: store.payPolicy.workweekStartsOn,
  });
}

function clockIn(request: WorkforceRequest): TimeClockSession {
  const { store, body, userId, now, newId } = request;
  // Looked up before the feature check, so someone already clocked in still gets the running
  // session after the feature is turned off, and a repeated tap doesn't open a second one.
  const running = openSession(request);
  if (running) return running;
  if (!store.feature.enabled) throw new Error('Employee Management is off.');

  // The body comes first, so a caller can add fields but can't choose the id, user, start time or
  // status.
  return append<TimeClockSession>(store.sessions, {
    ...body,
    id: newId(),
    storeId: store.storeId,
    userId,
    clockInAt: now,
    status: 'ACTIVE',
    source: textOf(body.source ?? 'POS_MOBILE'),
    breaks: [],
  });
}

/** A session has one open break at most. */
function endOpenBreak({ breaks }: TimeClockSession, now: number): void {
  // Does nothing when no break is running, which lets `clockOut` call it without checking.
  const running = breaks.find(({ endAt }) => endAt === undefined);
  if (running) Object.assign<Break, Partial<Break>>(running, { endAt: now, status: 'CLOSED' });
}

/**
 * Sets the two fields that must agree on a closed session. It doesn't look at breaks; `clockOut`
 * ends a running one beforehand.
 */
function close(session: TimeClockSession, clockOutAt: number): TimeClockSession {
  session.clockOutAt = clockOutAt;
  session.status = 'CLOSED';
  return session;
}

function clockOut(request: WorkforceRequest): TimeClockSession {
  const session = requireOpenSession(request);
  // The break and the session get the same `now`, so the break can't outlast the session.
  endOpenBreak(session, request.now);
  return close(session, request.now);
}

function startBreak(request: WorkforceRequest): TimeClockSession {
  const { store, body, now, newId } = request;
  const session = requireOpenSession(request);
  // This keeps a session to one open break: a second call adds nothing and doesn't restart the
  // first break's time.
  if (session.status === 'ON_BREAK') return session;

  const { paidBreaksAllowed, unpaidBreaksAllowed, defaultDurationMinutes } = store.breakPolicy;
  // Anything other than exactly PAID is treated as unpaid and is checked against the unpaid
  // setting.
  const paid = body.breakType === 'PAID';
  if (!(paid ? paidBreaksAllowed : unpaidBreaksAllowed)) throw new Error('This break type is disabled.');

  // With the default of 30 minutes, `plannedEndAt` is half an hour after `now`. A later policy
  // change doesn't move it.
  session.breaks.push({
    id: newId(),
    sessionId: session.id,
    startAt: now,
    plannedEndAt: now + Number(defaultDurationMinutes) * MINUTE_MS,
    breakType: paid ? 'PAID' : 'UNPAID',
    status: 'ACTIVE',
    reminderStatus: 'EMAIL_DISABLED',
  });
  session.status = 'ON_BREAK';
  return session;
}

/**
 * Without a running break the session just stays ACTIVE, so a repeated call does no harm.
 */
function endBreak(request: WorkforceRequest): TimeClockSession {
  const session = requireOpenSession(request);
  endOpenBreak(session, request.now);
  session.status = 'ACTIVE';
  return session;
}

/**
 * Both times must still be what the reviewer saw, so hours that changed in the meantime aren't
 * approved unseen. For a session still open, a null or missing clock-out matches.
 */
function approveSession(request: WorkforceRequest): TimeClockSession {
  const session = namedSession(request);
  prior(session.clockInAt, request.body.expectedClockInAt);
  prior(session.clockOutAt, request.body.expectedClockOutAt);
  session.needsReview = false;
  return session;
}

export const timeClockRoutes: readonly WorkforceRoute[] = [
  route('ANY', 'time-clock/identify-pin', identifyPin),
  route('ANY', 'time-clock/status', timeClockStatus),
  route('ANY', 'time-clock/clock-in', clockIn),
  route('ANY', 'time-clock/clock-out', clockOut),
  route('ANY', 'time-clock/breaks/start', startBreak),
  route('ANY', 'time-clock/breaks/end', endBreak),
  route('ANY', 'time-clock/sessions/{n}/close', (request) =>
    close(namedSession(request), numberOr(request.body.clockOutAt ?? request.now, request.now)),
  ),
  route('ANY', 'time-clock/sessions/{n}/approve', approveSession),
  route('ANY', 'attendance/live', ({ store }) => ({
    liveSessions: store.sessions.filter(isOpen),
    history: store.sessions.filter((session) => !isOpen(session)),
    warnings: [],
    lateShifts: [],
  })),
];
