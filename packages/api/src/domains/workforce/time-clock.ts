/*
 * Identifies staff by PIN, replaces shared PINs, moves the time clock, and reads, exports and
 * corrects timesheets. Employees' clock changes are sent with `staffMutation`, and their replies
 * pass through `readTimeClockSession`, which gives null for a reply without a usable id. `status`
 * is stricter: `readTimeClockStatus` throws on an unreadable reply, because null there already
 * means not clocked in. `changeSharedPin` checks the manager's proof before it sends anything.
 */
import { isPositiveId } from '@brivel/core/values';
import { Endpoint, type Id, type Moment, path } from '../../paths';
import {
  explainNotFound,
  mutation,
  NO_RETRIES,
  type RequestBody,
  type ServiceCalls,
  staffMutation,
  withoutReply,
} from '../support';
import type { UserRecord } from '../workspace/workspace.types';
import {
  type ClockInRequest,
  readTimeClockSession,
  readTimeClockStatus,
  type StartBreakRequest,
  type TimeClockRequest,
} from './time-clock-records';

/** Marks a user who must replace a shared PIN while a manager vouches for them. */
export const SHARED_PIN_RECOVERY_POLICY = 'MANAGER_VERIFICATION_REQUIRED_V2';

/**
 * The reply is given this type without a check, and each mark may be missing or null, so compare
 * with care: absent is not the same as false.
 */
export interface IdentifiedUser extends UserRecord {
  readonly requiresPinChange?: boolean | null;
  readonly pinChangeAuthorizationRequired?: boolean | null;
  readonly sharedPinRecoveryPolicy?: string | null;
}

/** The manager vouches with exactly one of `managerPin` and `managerPassword`. */
export interface SharedPinChangeRequest {
  readonly storeId: number;
  readonly userId: number;
  readonly oldPin: string;
  readonly pin: string;
  readonly confirmPin: string;
  /**
   * Has to be a positive id; with 0 the request is refused whatever the proof.
   */
  readonly managerUserId: number;
  readonly managerPin?: string;
  readonly managerPassword?: string;
}

/**
 * Looks at the manager's proof only, not at the old or new PIN. A false result keeps
 * `changeSharedPin` from sending the request.
 */
function isVouchedFor({ managerUserId, managerPin, managerPassword }: SharedPinChangeRequest): boolean {
  if (!isPositiveId(managerUserId)) return false;
  // Without a manager PIN, null or undefined, a password that is not empty has to stand in for it.
  if (managerPin == null) return typeof managerPassword === 'string' && managerPassword !== '';
  // Next to a PIN even an empty password counts as a second proof and is refused. The PIN must be
  // text of exactly six digits: "123456" passes and "12345" does not. The `typeof` test matters
  // because the pattern alone would turn the number 123456 into text and accept it.
  return managerPassword == null && typeof managerPin === 'string' && /^\d{6}$/.test(managerPin);
}

/**
 * Clocking in and out, and the timesheets that come of it. No change of the clock is repeated once its employee has
 * stopped waiting: it would clock them out, or put them on a break, in the middle of a sale.
 */
export function workforceTimeClock(api: ServiceCalls) {
  return {
    // A null or undefined `userId` is left out of the body, unlike in a query, where
    // `workforceQuery` spells null out.
    identifyPin: (storeId: Id, pin: string, userId?: Id | null) =>
      api.post<IdentifiedUser>(
        'workforce/time-clock/identify-pin',
        { storeId, pin, ...(userId != null && { userId }) },
        staffMutation('identifyWorkforcePin'),
      ),
    // Being `async`, it reports a refused proof as a rejection, not as a throw at the call. The
    // reply is awaited but dropped.
    async changeSharedPin(request: SharedPinChangeRequest): Promise<void> {
      if (!isVouchedFor(request))
        throw new Error('Independent manager verification is required to change a shared PIN.');
      // `NO_RETRIES` is spread last so that its settings win over those from `staffMutation`.
      const options = { ...staffMutation('changeSharedPin'), ...NO_RETRIES };
      // A 404 still rejects with its status, but carries the message below in place of its own.
      await explainNotFound(
        api.post('workforce/time-clock/change-shared-pin-authorized', request, options),
        'Secure PIN recovery is still updating. Try again in a moment before changing your PIN.',
      );
    },

    status: (storeId: Id, userId: Id) =>
      api.get(Endpoint.WORKFORCE_TIME_CLOCK_STATUS(storeId, userId)).then(readTimeClockStatus),
    // A call that resolves is not yet a confirmed clock-in: callers have to handle null. The same
    // holds for `clockOut` and both break calls.
    clockIn: (body: ClockInRequest) =>
      api.post(Endpoint.WORKFORCE_CLOCK_IN, body, staffMutation('workforceClockIn')).then(readTimeClockSession),
    clockOut: (body: TimeClockRequest) =>
      api.post(Endpoint.WORKFORCE_CLOCK_OUT, body, staffMutation('workforceClockOut')).then(readTimeClockSession),
    startBreak: (body: StartBreakRequest) =>
      api.post(Endpoint.WORKFORCE_BREAK_START, body, staffMutation('workforceBreak')).then(readTimeClockSession),
    endBreak: (body: TimeClockRequest) =>
      api.post(Endpoint.WORKFORCE_BREAK_END, body, staffMutation('workforceBreak')).then(readTimeClockSession),
    approveSession: (sessionId: Id, body: RequestBody) =>
      api.post(path`workforce/time-clock/sessions/${sessionId}/approve`, body),
    closeSession: (sessionId: Id, body: RequestBody) =>
      api.post(path`workforce/time-clock/sessions/${sessionId}/close`, body),
    // The one read here that a caller can cancel.
    attendance: (storeId: Id, from: Moment, to: Moment, employeeId?: Id | null, signal?: AbortSignal) =>
      api.get(Endpoint.WORKFORCE_ATTENDANCE(storeId, from, to, employeeId), { signal }),

    // Timesheets and their corrections
    timesheets: (storeId: Id, from: Moment, to: Moment, employeeId?: Id | null) =>
      api.get(Endpoint.WORKFORCE_TIMESHEETS(storeId, from, to, employeeId)),
    exportCsv: (storeId: Id, from: Moment, to: Moment, employeeId?: Id | null) =>
      api.get<string>(Endpoint.WORKFORCE_TIMESHEETS_CSV(storeId, from, to, employeeId)),
    // Fetched as a blob because a PDF is binary and would be damaged if read as text.
    exportPdf: (storeId: Id, from: Moment, to: Moment, employeeId?: Id | null) =>
      api.getBlob(Endpoint.WORKFORCE_TIMESHEETS_PDF(storeId, from, to, employeeId)),
    emailExport: (body: RequestBody) =>
      withoutReply(api.post(Endpoint.WORKFORCE_TIMESHEETS_EMAIL, body, mutation('workforceExport'))),
    lockTimesheets: (body: RequestBody) => api.post('workforce/timesheets/export/lock', body),
    corrections: (storeId: Id, employeeId?: Id | null) => api.get(Endpoint.WORKFORCE_CORRECTIONS(storeId, employeeId)),
    createCorrection: (body: RequestBody) =>
      api.post(Endpoint.WORKFORCE_CORRECTION_CREATE, body, mutation('workforceCorrection')),
    // Approving and rejecting share the body and the mutation name; only the address tells them
    // apart.
    approveCorrection: (correctionId: Id, reviewerNotes?: string | null) =>
      api.post(Endpoint.WORKFORCE_CORRECTION_APPROVE(correctionId), { reviewerNotes }, mutation('workforceCorrection')),
    rejectCorrection: (correctionId: Id, reviewerNotes?: string | null) =>
      api.post(Endpoint.WORKFORCE_CORRECTION_REJECT(correctionId), { reviewerNotes }, mutation('workforceCorrection')),
  };
}
