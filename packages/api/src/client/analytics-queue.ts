import { abortReason, whenAborted } from './cancellation';

const MAX_ACTIVE_READS = 2;

export function isAnalyticsPath(path: string): boolean {
  return /^\/?(app\/v2\/)?dashboard\/analytics\//.test(path);
}

/** Analytics reports are heavy for the service, so only a few load at once and the others wait in line. */
export class AnalyticsReadQueue {
  private active = 0;
  private readonly pending = new Set<() => void>();

  run<Value>(task: () => Promise<Value>, signal?: AbortSignal): Promise<Value> {
    if (signal?.aborted) return Promise.reject(abortReason(signal));
    if (this.active < MAX_ACTIVE_READS) return this.start(task, signal);

    return new Promise((resolve, reject) => {
      const takeTurn = () => {
        stopListening?.();
        resolve(this.start(task, signal));
      };
      this.pending.add(takeTurn);
      const stopListening =
        signal &&
        whenAborted(signal, () => {
          this.pending.delete(takeTurn);
          reject(abortReason(signal));
        });
    });
  }

  private async start<Value>(task: () => Promise<Value>, signal: AbortSignal | undefined): Promise<Value> {
    this.active += 1;
    try {
      // A screen that mounts and leaves in one step then costs no request.
      await Promise.resolve();
      if (signal?.aborted) throw abortReason(signal);
      return await task();
    } finally {
      this.active -= 1;
      this.startNext();
    }
  }

  private startNext(): void {
    const [takeTurn] = this.pending;
    if (!takeTurn) return;
    this.pending.delete(takeTurn);
    takeTurn();
  }
}
