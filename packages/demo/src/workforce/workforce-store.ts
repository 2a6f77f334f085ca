/*
 * Holds the back office of each demo store in memory and fills a new one with default policies and
 * two employees. `getStore` creates the store on first use and afterwards returns the same object,
 * which the route handlers change directly. Employees are the exception: their list is replaced as
 * a whole. Records refer to staff by id, and names are looked up when needed.
 */
import type { UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { type LocalDemoState, sideTable } from '../commerce/state';
import { DEMO_CASHIER, ownerProfile } from '../workspace/account';
import type {
  Employee,
  IdentifiedRecord,
  PayRecord,
  PayrollBatch,
  PayrollLock,
  Schedule,
  ScheduleTemplate,
  TimeClockSession,
} from './records';

/**
 * Also the user who acts when a request names none, and the author recorded on payroll batches and
 * e-mail schedules.
 */
export const OWNER_ID = 1;
export const DEMO_STORE_ID = 1;

/** One store's back office. Lists keep the order of creation. */
export interface LocalDemoWorkforceStore {
  readonly storeId: number;
  readonly feature: UnknownRecord;
  readonly target: UnknownRecord;
  readonly settings: UnknownRecord;
  readonly breakPolicy: UnknownRecord;
  readonly payPolicy: UnknownRecord;
  /**
   * Not `readonly`, because `setLocalDemoEmployees` puts a new array in its place. Read it from
   * the store each time instead of holding on to it.
   */
  employees: readonly Employee[];
  readonly sessions: TimeClockSession[];
  readonly compensation: PayRecord[];
  readonly rates: PayRecord[];
  /** These three go by employee id. */
  readonly preferences: Map<number, UnknownRecord>;
  readonly access: Map<number, UnknownRecord>;
  readonly availability: Map<number, unknown>;
  /**
   * Replaced with whatever the caller sends, so its shape is only known until the first write.
   */
  operatingHours: unknown;
  readonly schedules: Schedule[];
  readonly templates: ScheduleTemplate[];
  readonly timeOff: IdentifiedRecord[];
  readonly corrections: IdentifiedRecord[];
  readonly locks: PayrollLock[];
  readonly batches: PayrollBatch[];
  readonly emailSchedules: IdentifiedRecord[];
  /** Answers as JSON text, so that later changes can't reach them. */
  readonly replay: Map<string, string>;
}

function demoEmployees({ businessType }: LocalDemoState, storeId: number): Employee[] {
  const employee = (id: number, role: Employee['role'], name: Pick<Employee, 'firstName' | 'lastName'>): Employee => ({
    id,
    role,
    firstName: name.firstName,
    lastName: name.lastName,
    email: `${role.toLowerCase()}@demo.brivel.test`,
    active: true,
    missingEmail: false,
    storeId,
  });
  // The owner's name depends on the business type and is read once, when the store is created.
  return [
    employee(OWNER_ID, 'OWNER', ownerProfile(businessType, device.clock.now())),
    employee(DEMO_CASHIER.id, 'CASHIER', DEMO_CASHIER),
  ];
}

function newStore(state: LocalDemoState, storeId: number): LocalDemoWorkforceStore {
  // The versions start as null, so a first write passes `prior` with null or no version, and
  // `stamp` then gives a number. `payPeriodAnchor` is the creation day in UTC, which can already
  // be tomorrow in the store's own time zone. The overtime limits are in minutes: 2400 is 40 hours
  // a week and 480 is 8 hours a day.
  return {
    storeId,
    feature: { enabled: true, modifiedAt: null, canManage: true },
    target: { targetPercent: 25, modifiedAt: null, canManage: true },
    settings: {
      timezone: 'America/Denver',
      payPeriodAnchor: new Date(device.clock.now()).toISOString().slice(0, 10),
      payPeriodDays: 14,
      requireStation: false,
      requireAttestation: false,
      overtimeWeeklyMinutes: 2400,
      emailEnabled: false,
      pushEnabled: false,
      smsEnabled: false,
      modifiedAt: null,
    },
    breakPolicy: {
      paidBreaksAllowed: true,
      unpaidBreaksAllowed: true,
      defaultDurationMinutes: 30,
      emailReminderEnabled: false,
      modifiedAt: null,
    },
    payPolicy: {
      workweekStartsOn: 1,
      weeklyOvertimeMinutes: 2400,
      dailyOvertimeMinutes: 480,
      dailyDoubletimeMinutes: 720,
      overtimeMultiplier: 1.5,
      doubletimeMultiplier: 2,
      exceptionAlertsEnabled: true,
      missingPunchAfterMinutes: 720,
      clockOutAfterMinutes: 960,
      approachingOvertimeMinutes: 2280,
      longSessionMinutes: 720,
      revision: null,
    },
    employees: demoEmployees(state, storeId),
    sessions: [],
    compensation: [],
    rates: [],
    preferences: new Map(),
    access: new Map(),
    availability: new Map(),
    operatingHours: Array.from({ length: 7 }, (_, dayOfWeek) => ({
      dayOfWeek,
      openLocalTime: '09:00',
      closeLocalTime: '21:00',
      closed: false,
    })),
    schedules: [],
    templates: [],
    timeOff: [],
    corrections: [],
    locks: [],
    batches: [],
    emailSchedules: [],
    replay: new Map(),
  };
}

const storesOf = sideTable(() => new Map<number, LocalDemoWorkforceStore>());

/** Created on first use; it goes when the demo's data is reset. */
export function getStore(state: LocalDemoState, storeId: number): LocalDemoWorkforceStore {
  // Stores are kept per demo state and then by store id, so two states never share records.
  const stores = storesOf(state);
  const store = stores.get(storeId) ?? newStore(state, storeId);
  // For a store that already exists this puts the same object back and changes nothing.
  stores.set(storeId, store);
  return store;
}

/**
 * The live list, not a copy: it shows later clock-ins, and callers must not change the sessions in
 * it.
 */
export const localDemoTimeClockSessions = (state: LocalDemoState): readonly TimeClockSession[] =>
  getStore(state, DEMO_STORE_ID).sessions;

/** For a server that keeps a staff of its own in front of the demo. What was set for an employee stays. */
export function setLocalDemoEmployees(
  state: LocalDemoState,
  staff: readonly Pick<Employee, 'id' | 'role' | 'firstName' | 'lastName' | 'email'>[],
): void {
  const store = getStore(state, DEMO_STORE_ID);
  // The old entry is spread first and the new data over it, so a field the staff list doesn't
  // carry, such as `hiddenFromScheduling`, survives for the same id. The old array stays readable
  // until the new one is complete. Anyone missing from `staff` leaves the list, but their sessions
  // and the settings stored under their id remain.
  store.employees = staff.map((member) => ({
    ...store.employees.find(({ id }) => id === member.id),
    ...member,
    active: true,
    missingEmail: !member.email,
    storeId: DEMO_STORE_ID,
  }));
}

export function displayName(store: LocalDemoWorkforceStore, userId: number): string {
  const employee = store.employees.find(({ id }) => id === userId);
  // A missing first or last name leaves no stray space. An id that is no longer on the staff list,
  // say 7, reads "Employee 7", so old sessions still have a label.
  return [employee?.firstName, employee?.lastName].filter(Boolean).join(' ') || `Employee ${userId}`;
}
