import { asRecord, isFiniteNumber, isRecord, recordsIn, statedNumber, textOf } from '@brivel/core/values';
import type { Id } from '../../paths';

// Times are milliseconds since the epoch. The service sends more than is named here, and that is passed on.

export interface TimeClockBreak {
  /** "ACTIVE" for the running break. */
  readonly status: string;
  readonly startAt: number | null;
  readonly plannedEndAt: number | null;
  readonly reminderStatus: string;
}

export interface TimeClockSession {
  readonly id: number;
  /** "ACTIVE" or "ON_BREAK"; after the clock-out "CLOSED" or "NEEDS_REVIEW". */
  readonly status: string;
  readonly clockOutAt: number | null;
  readonly breaks: readonly TimeClockBreak[];
}

export interface TimeClockStatus {
  /** Null while the employee is not clocked in. */
  readonly activeSession: TimeClockSession | null;
  readonly timezone: string;
}

export interface BreakPolicy {
  readonly defaultDurationMinutes: number | null;
  readonly paidBreaksAllowed: boolean;
  readonly unpaidBreaksAllowed: boolean;
}

export interface WorkforceSettings {
  readonly requireStation: boolean;
}

export interface TimeClockRequest {
  readonly storeId: Id;
  readonly userId: Id;
}

export interface ClockInRequest extends TimeClockRequest {
  readonly source?: string;
  readonly jobCode?: string;
  readonly stationId?: number;
  readonly drawerId?: number;
  readonly attestation?: string;
}

export interface StartBreakRequest extends TimeClockRequest {
  readonly breakType?: 'PAID' | 'UNPAID';
}

/** Null for a reply that is no session: it confirms nothing. */
export function readTimeClockSession(reply: unknown): TimeClockSession | null {
  const session = asRecord(reply);
  const id = statedNumber(session.id);
  if (id === null) return null;
  const breaks = recordsIn(session.breaks).map((entry) => ({
    ...entry,
    status: textOf(entry.status),
    startAt: statedNumber(entry.startAt),
    plannedEndAt: statedNumber(entry.plannedEndAt),
    reminderStatus: textOf(entry.reminderStatus),
  }));
  return { ...session, id, status: textOf(session.status), clockOutAt: statedNumber(session.clockOutAt), breaks };
}

/** An unreadable status must not pass for "clocked out". */
export function readTimeClockStatus(reply: unknown): TimeClockStatus {
  const activeSession = readTimeClockSession(asRecord(reply).activeSession);
  if (!isRecord(reply) || (reply.activeSession != null && !activeSession)) {
    throw new Error('Your workday status could not be read. Please try again.');
  }
  return { ...reply, activeSession, timezone: textOf(reply.timezone) || 'UTC' };
}

export function readBreakPolicy(reply: unknown): BreakPolicy {
  const policy = asRecord(reply);
  return {
    ...policy,
    defaultDurationMinutes: isFiniteNumber(policy.defaultDurationMinutes) ? policy.defaultDurationMinutes : null,
    paidBreaksAllowed: policy.paidBreaksAllowed === true,
    unpaidBreaksAllowed: policy.unpaidBreaksAllowed === true,
  };
}

export function readWorkforceSettings(reply: unknown): WorkforceSettings {
  const settings = asRecord(reply);
  return { ...settings, requireStation: settings.requireStation === true };
}
