import { isLocalDemoActive } from '@brivel/core';
import { errorText } from '@brivel/core/values';
import { device, type TcpTarget } from '@brivel/device';
import { sendStarLanRawDataOrTcp } from '../star';
import { logPrint, startPhase, type PrintObserver } from './diagnostics';

const DEFAULT_TIMEOUT_MS = 12_000;
/** A printer confirms nothing. One that drops the connection instead of taking the job does so within this time. */
const CLOSING_WAIT_MS = 150;

/** Sends take turns with every other network print of the app: a printer serves one connection at a time. */
export async function sendTcpBuffer(
  host: string,
  port: number,
  bytes: Uint8Array,
  timeoutMs = DEFAULT_TIMEOUT_MS,
  diagnosticId?: string,
  onDiagnostic?: PrintObserver['onDiagnostic'],
): Promise<void> {
  if (isLocalDemoActive()) return;
  const observer = { diagnosticId, onDiagnostic };
  await sendStarLanRawDataOrTcp(bytes, { host, tcpPort: port, timeoutMs, ...observer }, (data) =>
    sendOverSocket({ host, port, timeoutMs }, data, observer),
  );
}

function sendOverSocket(target: TcpTarget, bytes: Uint8Array, observer: PrintObserver): Promise<void> {
  const { host, port, timeoutMs } = target;
  const { byteLength } = bytes;
  const startedAt = device.clock.now();
  const log = (level: 'info' | 'warn', what: string, details = {}) =>
    logPrint(level, observer.diagnosticId, what, { host, port, elapsedMs: device.clock.now() - startedAt, ...details });

  let endPhase = startPhase(observer, 'tcp-connect', { host, port, byteLength, timeoutMs });
  logPrint('info', observer.diagnosticId, 'tcp-connecting', { host, port, byteLength, timeoutMs });

  return new Promise((resolve, reject) => {
    let finished = false;
    let closingWait: ReturnType<typeof setTimeout> | undefined;
    // Armed before the socket's own time-out of the same length, so that this is the message that people see.
    const deadline = setTimeout(() => finish(new Error(`TCP connect/send timed out after ${timeoutMs}ms`)), timeoutMs);
    const socket = device.tcp.connect(target);

    function finish(error?: Error): void {
      if (finished) return;
      finished = true;
      clearTimeout(deadline);
      clearTimeout(closingWait);
      socket.destroy();
      if (error) {
        endPhase('failure', { host, port, error: error.message });
        log('warn', 'tcp-write-failed', { error: error.message });
        reject(error);
      } else {
        endPhase('success', { host, port, byteLength });
        log('info', 'tcp-write-complete', { byteLength });
        resolve();
      }
    }

    /** These steps run in the socket's callbacks, where nobody would catch what they throw. */
    function step(work: () => void): void {
      try {
        if (!finished) work();
      } catch (error) {
        finish(error instanceof Error ? error : new Error(errorText(error)));
      }
    }

    function write(): void {
      endPhase('success', { host, port });
      log('info', 'tcp-connected');
      endPhase = startPhase(observer, 'tcp-write', { host, port, byteLength });
      socket.write(bytes, (error) => (error ? finish(error) : step(close)));
    }

    function close(): void {
      socket.end();
      closingWait = setTimeout(() => finish(), CLOSING_WAIT_MS);
    }

    socket.on('error', finish);
    socket.on('connect', () => step(write));
  });
}
