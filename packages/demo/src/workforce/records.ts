/*
 * Shapes of what the workforce store keeps and of the labor figures worked out from it. Sessions
 * hold their breaks and schedules hold their shifts, while the other records point to each other
 * by numeric id. Fields without `readonly` are those that handlers change in place after creation.
 */
import type { UnknownRecord } from '@brivel/core/values';

// Most records keep every field that the caller sent, unchecked, beside the ones named here.

export interface Employee {
  readonly id: number;
  readonly role: string;
  readonly firstName: string;
  readonly lastName: string;
  readonly email: string;
  readonly active: boolean;
  readonly missingEmail: boolean;
  readonly storeId: number;
  hiddenFromScheduling?: boolean;
}

/**
 * While the break runs, `status` is ACTIVE and `endAt` is missing; ending it sets both together.
 * `plannedEndAt` is fixed at the start and does not end the break by itself.
 */
export interface Break {
  readonly id: number;
  readonly sessionId: number;
  readonly startAt: number;
  readonly plannedEndAt: number;
  readonly breakType: 'PAID' | 'UNPAID';
  readonly reminderStatus: 'EMAIL_DISABLED';
  status: 'ACTIVE' | 'CLOSED';
  endAt?: number;
}

/**
 * The clock handlers set `status`, but whether a session is open depends on `clockOutAt`. The two
 * have to change together.
 */
export interface TimeClockSession extends UnknownRecord {
  readonly id: number;
  readonly storeId: number;
  readonly userId: number;
  readonly clockInAt: number;
  readonly source: string;
  readonly breaks: Break[];
  status: 'ACTIVE' | 'ON_BREAK' | 'CLOSED';
  /** The session is open while it has none. */
  clockOutAt?: number;
  /**
   * Payroll generation refuses rows that carry this flag. Approving the session sets it to false.
   */
  needsReview?: boolean;
}

export interface IdentifiedRecord extends UnknownRecord {
  readonly id: number;
}

/** A compensation or a wage rate. */
export interface PayRecord extends IdentifiedRecord {
  readonly userId: number;
}

/**
 * `shifts` can be reassigned because removing a shift replaces the array. Each shift has a status
 * of its own beside the schedule's.
 */
export interface Schedule extends IdentifiedRecord {
  status: 'DRAFT' | 'PUBLISHED';
  shifts: IdentifiedRecord[];
}

/**
 * Holds copies of a schedule's shifts, so later changes to that schedule don't show here.
 */
export interface ScheduleTemplate extends IdentifiedRecord {
  readonly shifts: readonly IdentifiedRecord[];
}

/**
 * In force while `reopenedAt` is missing; a reopened lock stays in the list.
 */
export interface PayrollLock extends IdentifiedRecord {
  readonly lockedAt: number;
  reopenedAt?: number;
}

export interface PayrollBatch extends IdentifiedRecord {
  readonly entries: readonly LocalDemoLaborRow[];
}

/** The part of one session that lies within a range. Minutes are not rounded. */
export interface LocalDemoLaborRow {
  readonly sessionId: number;
  readonly userId: number;
  readonly storeId: number;
  readonly employeeName: string;
  readonly clockInAt: number;
  readonly clockOutAt?: number;
  readonly workedMinutes: number;
  readonly unpaidBreakMinutes: number;
  readonly paidBreakMinutes: number;
  readonly status: TimeClockSession['status'];
  readonly openSession: boolean;
  readonly rangeClipped: boolean;
  readonly needsReview?: boolean;
  readonly payType: 'HOURLY' | 'SALARY';
  readonly hourlyRate?: number;
  /**
   * Missing when there is no estimate, which is not the same as 0: the CSV leaves the field empty,
   * while a batch total adds nothing for it.
   */
  readonly estimatedLaborCost?: number;
  readonly lockedAt?: number;
}

/**
 * Test `laborCostVisible` first: the figures exist only in the branch where it is true, so a
 * caller without them can't mistake hidden costs for zero.
 */
export type LocalDemoLaborSummary =
  | { readonly laborCostVisible: false }
  | {
      readonly laborCostVisible: true;
      readonly laborHours: number;
      readonly laborCost: number;
      readonly laborCostPct: number;
      readonly salesPerLaborHour: number;
      readonly salesAfterLabor: number;
      readonly laborMissingRateSessions: number;
      readonly laborOpenSessions: number;
      readonly laborLegacyBaseSessions: number;
      readonly laborEstimatePartial: boolean;
    };
