import { decodeJwtPayload, type RldProductionReadiness } from '@brivel/api';
import { asRecord, errorMessage, numberOr, positiveIdOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { RldTransitionStatus } from '@brivel/records';
import { hasRldProductionConnection, normalizeRldBearerToken } from '@brivel/sale-rules';

export type RldSetupPhase = 'verifying' | 'checking' | 'pending' | 'failed' | 'complete';

/** The service may answer with no content. */
type StatusReply = RldTransitionStatus | null | undefined;

export interface RldSetupOptions {
  readonly storeId: number;
  readonly token: string;
  /** True while the caller's form and sign-in are those that started the run. */
  readonly isCurrent: () => boolean;
  readonly setup: () => Promise<StatusReply>;
  readonly status: (signal: AbortSignal) => Promise<StatusReply>;
  readonly readiness: (signal: AbortSignal) => Promise<RldProductionReadiness>;
  readonly progress: (phase: RldSetupPhase, message?: string) => void;
  readonly connected: (status: RldTransitionStatus) => void | Promise<void>;
  /** Asked about a failed request. True when the caller takes it as completed. */
  readonly rejected?: (error: unknown) => Promise<boolean>;
}

export const RLD_SETUP_PENDING_MESSAGE =
  'RLD setup is taking longer than expected. Check the saved connection status before trying again; the original request may still be running.';
const SESSION_CHANGED =
  'Your workspace session changed. Close this form and check the connection in your current workspace.';
const OTHER_STORE = 'This response belongs to another store. Check the saved connection for your selected store.';
const SAVED_BUT_NOT_SHOWN =
  'Your connection was saved, but the page could not refresh. Close this form and refresh the connection status.';
const RESULT_UNKNOWN = 'The connection result could not be refreshed. Close this form and check the saved connection.';
const VISIBLE_BUT_UNCONFIRMED =
  'A saved RLD connection is visible, but completion of this request is not confirmed. Check again or close this form to review the saved connection.';
const CHECK_FAILED =
  'Connection status could not be checked. Try Check connection status again; setup has not been resubmitted.';

const READ_LIMIT_MS = 10_000;
const PENDING_AFTER_MS = 60_000;

interface Location {
  readonly organizationId: number;
  readonly locationId: number;
}

function identity(token: string): Location | null {
  const payload = asRecord(decodeJwtPayload(normalizeRldBearerToken(token)));
  const organizationId = positiveIdOf(payload.organizationId);
  const locationId = positiveIdOf(payload.locationId);
  return organizationId === null || locationId === null ? null : { organizationId, locationId };
}

async function read<Reply>(ask: (signal: AbortSignal) => Promise<Reply>): Promise<Reply> {
  const request = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeUp = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      reject(new Error('Connection status could not be checked. Please try Check connection status again.'));
      request.abort();
    }, READ_LIMIT_MS);
  });
  try {
    return await Promise.race([ask(request.signal), timeUp]);
  } finally {
    clearTimeout(timer);
  }
}

/**
 * One attempt to connect a store. The request can fail after the connection was saved, so it is sent once and never
 * again, and the run completes only on its reply or on a saved state that can have no other cause.
 */
export class RldSetupRecovery {
  private readonly options: RldSetupOptions;
  private readonly target: Location | null;
  /** The status before the request. */
  private baseline: StatusReply = null;
  private startedAt = 0;
  private finished = false;
  private checking = false;

  constructor(options: RldSetupOptions) {
    this.options = options;
    this.target = identity(options.token);
  }

  current(): boolean {
    return !this.finished && this.options.isCurrent();
  }

  stale(): void {
    if (this.finished || this.options.isCurrent()) return;
    this.finished = true;
    this.options.progress('failed', SESSION_CHANGED);
  }

  async complete(status: StatusReply): Promise<void> {
    const { storeId, progress, connected, isCurrent } = this.options;
    if (!this.current()) return this.stale();
    if (status?.storeId !== storeId) return progress('pending', OTHER_STORE);
    this.finished = true;
    progress('complete');
    try {
      await connected(status);
    } catch {
      if (isCurrent()) progress('complete', SAVED_BUT_NOT_SHOWN);
    }
  }

  async start(): Promise<void> {
    this.options.progress('verifying');
    this.baseline = await this.savedStatus();
    if (!this.current()) return this.stale();

    this.startedAt = device.clock.now();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const overdue = new Promise<void>((resolve) => {
      timer = setTimeout(() => {
        if (this.current()) this.options.progress('pending', RLD_SETUP_PENDING_MESSAGE);
        else this.stale();
        resolve();
      }, PENDING_AFTER_MS);
    });
    // An overdue request goes on, and its reply still counts.
    const answered = this.options.setup().then(
      (status) => this.complete(status),
      (error: unknown) => this.fail(error),
    );
    await Promise.race([answered, overdue]);
    clearTimeout(timer);
    await this.check();
  }

  async check(): Promise<void> {
    if (!this.current() || this.checking) return;
    const { progress } = this.options;
    this.checking = true;
    progress('checking');
    try {
      const [status, readiness] = await Promise.all([read(this.options.status), read(this.options.readiness)]);
      if (!this.current()) this.stale();
      else if (this.isProvenBy(status, readiness)) await this.complete(status);
      else
        progress('pending', hasRldProductionConnection(status) ? VISIBLE_BUT_UNCONFIRMED : RLD_SETUP_PENDING_MESSAGE);
    } catch {
      // A change of session fails the reads too, and without a report the form would stay locked.
      if (this.current()) progress('pending', CHECK_FAILED);
      else this.stale();
    } finally {
      this.checking = false;
    }
  }

  /** Ends the run with whatever is saved for this store. */
  async close(): Promise<RldTransitionStatus | null> {
    if (!this.current()) return null;
    this.options.progress('checking');
    const status = await this.savedStatus();
    if (!this.current()) {
      this.stale();
      return null;
    }
    this.finished = true;
    return status?.storeId === this.options.storeId ? status : null;
  }

  /** A status that can't be read proves nothing, which is all that the callers ask. */
  private savedStatus(): Promise<StatusReply> {
    return read(this.options.status).catch(() => null);
  }

  private async fail(error: unknown): Promise<void> {
    const { rejected, progress } = this.options;
    if (!this.current()) return this.stale();
    try {
      if (rejected && (await rejected(error))) return this.end('complete');
    } catch {
      return this.end('failed', RESULT_UNKNOWN);
    }
    const status = numberOr(asRecord(error).status, 0);
    if (status >= 400 && status < 500) {
      this.finished = true;
      progress('failed', errorMessage(error, 'RLD did not accept this connection request.'));
    } else if (this.current()) progress('pending', RLD_SETUP_PENDING_MESSAGE);
  }

  private end(phase: RldSetupPhase, message?: string): void {
    this.finished = true;
    if (this.options.isCurrent()) this.options.progress(phase, message);
  }

  /** A connection that wasn't there before, for the token's own location, verified since the request. */
  private isProvenBy(status: StatusReply, readiness: RldProductionReadiness): boolean {
    const { baseline, target, startedAt } = this;
    const { storeId } = this.options;
    return (
      baseline?.storeId === storeId &&
      !hasRldProductionConnection(baseline) &&
      target !== null &&
      status?.storeId === storeId &&
      readiness.storeId === storeId &&
      hasRldProductionConnection(status) &&
      status.rldOrganizationId === target.organizationId &&
      status.rldLocationId === target.locationId &&
      readiness.environment === 'PRODUCTION' &&
      readiness.connectionReady &&
      readiness.status === 'READY' &&
      Number(status.connectionCheckedAt) >= startedAt &&
      Number(readiness.connectionCheckedAt) >= startedAt
    );
  }
}
