import { createLatest } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { createListeners, type Stop } from '@brivel/device';
import { createScaleLineFramer } from './line-framer';
import type { ScaleParseResult, ScaleWeight } from './scale-lines';
import { SCALE_CLOSED, type ScaleConnection, type ScaleTransport } from './scale-transport';

export type ScaleStatus = 'idle' | 'connecting' | 'connected' | 'disconnected';

export interface ScaleStatusEvent {
  readonly status: ScaleStatus;
  /** Why the connection was lost; only with "disconnected". */
  readonly message?: string;
}

export interface ScaleTestResult {
  readonly ok: boolean;
  readonly raw: string | null;
  readonly parsedGrams: number | null;
  readonly stable: boolean | null;
  readonly message: string;
}

export interface NetworkScaleDriver {
  /** Completes once the scale is being polled. Only the configured driver reads `model`. */
  connect(host: string, port: number, model?: string): Promise<void>;
  disconnect(): Promise<void>;
  onWeight(listener: (weight: ScaleWeight) => void): Stop;
  onStatus(listener: (event: ScaleStatusEvent) => void): Stop;
  zero(): Promise<void>;
  tare(): Promise<void>;
  /** Judges the next line that the scale sends, and leaves the connection as it is. */
  test(): Promise<ScaleTestResult>;
}

/** All that one model does differently. Commands are without their carriage return. */
export interface ScaleDialect {
  /** Why the model can't be on this port, or null. */
  portRefusal(port: number): string | null;
  readonly openingCommands: readonly string[];
  readonly weightCommand: string;
  parse(line: string): ScaleParseResult;
}

export const SCALE_NOT_CONNECTED = 'Scale is not connected.';
export const SCALE_OVERTAKEN = 'Scale connection changed during setup.';
const POLL_MS = 300;
const TEST_TIMEOUT_MS = 4000;

function failedTest(message: string, raw: string | null = null): ScaleTestResult {
  return { ok: false, raw, parsedGrams: null, stable: null, message };
}

function testResultOf(answer: ScaleParseResult): ScaleTestResult {
  if (!answer.ok) return failedTest(`Scale response: ${answer.code}`, answer.raw);
  const { raw, grams, stable } = answer.weight;
  return { ok: true, raw, parsedGrams: grams, stable, message: 'Scale responded.' };
}

// A connection that is given up is gone, whether or not it closes cleanly.
const closeQuietly = (connection: ScaleConnection | null) => connection?.close().catch(() => {});

/** One connection to one scale, which is asked for its weight for as long as it lasts. */
export function createPollingScaleDriver(dialect: ScaleDialect, transport: ScaleTransport): NetworkScaleDriver {
  const weights = createListeners<ScaleWeight>();
  const statuses = createListeners<ScaleStatusEvent>();
  const answers = createListeners<ScaleParseResult>();
  const framer = createScaleLineFramer();
  /** Every connect, disconnect and drop begins a new one. What an earlier one's socket or timer reports is ignored. */
  const generation = createLatest();
  let connection: ScaleConnection | null = null;
  let pollTimer: ReturnType<typeof setInterval> | undefined;

  async function letGo(): Promise<void> {
    const held = connection;
    generation.cancel();
    clearInterval(pollTimer);
    connection = null;
    framer.reset();
    await closeQuietly(held);
  }

  /** Answers whether nothing else was asked of the driver meanwhile. */
  async function becomeIdle(): Promise<() => boolean> {
    const closed = letGo();
    const isCurrent = generation.hold();
    await closed;
    if (isCurrent()) statuses.emit({ status: 'idle' });
    return isCurrent;
  }

  async function send(command: string): Promise<void> {
    if (!connection) throw new Error(SCALE_NOT_CONNECTED);
    await connection.write(`${command}\r`);
  }

  async function open(host: string, port: number, isCurrent: () => boolean): Promise<void> {
    function drop(message: string): void {
      if (!isCurrent()) return;
      void letGo();
      statuses.emit({ status: 'disconnected', message });
    }

    function linesOf(text: string): string[] {
      try {
        return framer.push(text);
      } catch (error) {
        drop(errorMessage(error, SCALE_CLOSED));
        return [];
      }
    }

    function onData(text: string): void {
      if (!isCurrent() || !connection) return;
      for (const answer of linesOf(text).map(dialect.parse)) {
        // A listener may have disconnected on the line before.
        if (!isCurrent()) return;
        answers.emit(answer);
        if (answer.ok) weights.emit(answer.weight);
      }
    }

    try {
      const opened = await transport.connect(host, port, {
        onData,
        onError: (error) => drop(error.message),
        onClose: () => drop(SCALE_CLOSED),
      });
      if (!isCurrent()) {
        await closeQuietly(opened);
        throw new Error(SCALE_OVERTAKEN);
      }
      connection = opened;
      statuses.emit({ status: 'connected' });
      for (const command of dialect.openingCommands) if (isCurrent()) await send(command);
      if (!isCurrent()) throw new Error(SCALE_OVERTAKEN);
      pollTimer = setInterval(() => void send(dialect.weightCommand).catch((error) => drop(String(error))), POLL_MS);
    } catch (error) {
      drop(errorMessage(error, String(error)));
      throw error;
    }
  }

  async function connect(host: string, port: number): Promise<void> {
    const isCurrent = await becomeIdle();
    if (!isCurrent()) throw new Error(SCALE_OVERTAKEN);
    const refusal = host.trim() ? dialect.portRefusal(port) : 'Scale host is required.';
    if (refusal) throw new Error(refusal);
    statuses.emit({ status: 'connecting' });
    await open(host.trim(), port, isCurrent);
  }

  async function test(): Promise<ScaleTestResult> {
    if (!connection) return failedTest(SCALE_NOT_CONNECTED);
    return new Promise((resolve) => {
      const stopListening = answers.subscribe((answer) => settle(testResultOf(answer)));
      const timer = setTimeout(() => settle(failedTest('Timed out waiting for a scale response.')), TEST_TIMEOUT_MS);
      function settle(result: ScaleTestResult): void {
        stopListening();
        clearTimeout(timer);
        resolve(result);
      }
      send(dialect.weightCommand).catch((error) => settle(failedTest(String(error))));
    });
  }

  return {
    connect,
    async disconnect() {
      await becomeIdle();
    },
    onWeight: weights.subscribe,
    onStatus: statuses.subscribe,
    zero: () => send('Z'),
    tare: () => send('T'),
    test,
  };
}
