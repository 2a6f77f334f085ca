import { createLatest } from '@brivel/core';
import type { Stop } from '@brivel/device';

type CloseConnection = () => unknown;

export interface ScannerSupervisorOptions {
  /** Gives the way to close the connection, or null when there is nothing to connect, which is not tried again. */
  readonly connect: (reportCommunicationError: (message: string) => void) => Promise<CloseConnection | null>;
  readonly onError?: (error: unknown) => void;
  readonly initialRetryMs?: number;
  readonly maxRetryMs?: number;
}

const MOST_DOUBLINGS = 5;

async function closeQuietly(close: CloseConnection | null): Promise<void> {
  try {
    await close?.();
  } catch {
    // A connection that can't be closed is as good as gone.
  }
}

/** Keeps one scanner connection alive, waiting longer after each failure, until it is stopped. */
export function startScannerReconnectSupervisor({
  connect,
  onError,
  initialRetryMs = 2000,
  maxRetryMs = 30_000,
}: ScannerSupervisorOptions): Stop {
  const attempts = createLatest();
  let isStopped = false;
  let failures = 0;
  let retry: ReturnType<typeof setTimeout> | null = null;
  let close: CloseConnection | null = null;
  let running = attempt();

  function closeCurrent(): Promise<void> {
    const closing = close;
    close = null;
    return closeQuietly(closing);
  }

  async function tryAgain(): Promise<void> {
    retry = null;
    const overtaken = running;
    await overtaken;
    // Two retries may have waited for one slow attempt.
    if (!isStopped && running === overtaken) running = attempt();
  }

  function fail(error: unknown): void {
    onError?.(error);
    if (isStopped || retry !== null) return;
    const delay = Math.min(maxRetryMs, initialRetryMs * 2 ** Math.min(failures++, MOST_DOUBLINGS));
    retry = setTimeout(() => void tryAgain(), delay);
  }

  async function attempt(): Promise<void> {
    const isNewest = attempts.begin();
    await closeCurrent();
    if (isStopped) return;
    try {
      const opened = await connect((message) => {
        if (isNewest()) fail(new Error(message));
      });
      if (!isNewest()) return await closeQuietly(opened);
      close = opened;
      if (retry === null) failures = 0;
    } catch (error) {
      if (isNewest()) fail(error);
    }
  }

  return () => {
    isStopped = true;
    attempts.cancel();
    if (retry !== null) clearTimeout(retry);
    void closeCurrent();
  };
}
