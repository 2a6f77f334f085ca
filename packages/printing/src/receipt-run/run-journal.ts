import { isRecord, withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';
import { errorSnapshot, StarLanPrintError } from '../star/star-errors';
import type { StarCleanupError } from '../star/star.types';
import type { PrintDiagnosticEvent } from '../transports/diagnostics';
import { NOTHING_IGNORED } from '../transports/transport-choice';
import type { ReceiptTransportSelection } from '../transports/transport.types';
import type { ConfiguredReceiptSettings } from './receipt-settings';
import type {
  ReceiptPrintError,
  ReceiptPrintLog,
  ReceiptPrintPhase,
  ReceiptPrintRun,
  ReceiptStarStatus,
} from './run.types';

const KEPT_LINES = 40;

type PhaseState = ReceiptPrintPhase['state'];

/** What a run has found out so far. */
interface RunFacts {
  phase: string;
  printed: boolean;
  savedSettings: ConfiguredReceiptSettings | null;
  effectiveSettings: ConfiguredReceiptSettings | null;
  selection: ReceiptTransportSelection;
  starStatus: ReceiptStarStatus | null;
  cleanupErrors: readonly StarCleanupError[];
}

const isoText = (time: number) => new Date(time).toISOString();
const flag = (value: unknown) => (typeof value === 'boolean' ? value : undefined);

export function readStarStatus(status: unknown): ReceiptStarStatus | null {
  if (!isRecord(status)) return null;
  return { coverOpen: flag(status.coverOpen), paperEmpty: flag(status.paperEmpty), hasError: flag(status.hasError) };
}

export function describeRunError(error: unknown): ReceiptPrintError {
  const snapshot = errorSnapshot(error);
  return withoutAbsent({
    ...snapshot,
    message: snapshot.message || 'Unknown printer error',
    sdkError: error instanceof StarLanPrintError ? error.sdkError : undefined,
  });
}

/** The account of one run, from which support can tell what happened without the device at hand. */
export function startRunJournal(run: ReceiptPrintRun) {
  const startedAt = device.clock.now();
  const diagnosticId = run.diagnosticId || `receipt_${startedAt}_${Math.random().toString(36).slice(2, 9)}`;
  const phases: ReceiptPrintPhase[] = [];
  const phaseStarts = new Map<string, number>();
  const lines: string[] = [];
  const facts: RunFacts = {
    phase: 'load-settings',
    printed: false,
    savedSettings: null,
    effectiveSettings: null,
    selection: { kind: 'skipped', reason: 'Transport has not been selected.', ...NOTHING_IGNORED },
    starStatus: null,
    cleanupErrors: [],
  };

  function record(phase: string, state: PhaseState, time: number, details?: object, measuredMs?: number): string {
    if (state === 'start') phaseStarts.set(phase, time);
    const durationMs = measuredMs ?? Math.max(0, time - (phaseStarts.get(phase) ?? time));
    phases.push(withoutAbsent({ phase, state, timestamp: isoText(time), durationMs, details }));
    const line = `[BrivelPrint][${diagnosticId}] ${phase} ${state}${details ? ` ${JSON.stringify(details)}` : ''}`;
    if (lines.push(line) > KEPT_LINES) lines.shift();
    return line;
  }

  function localLog(phase: string, state: PhaseState, details?: object): void {
    const line = record(phase, state, device.clock.now(), details);
    device.log[state === 'failure' ? 'warn' : 'info'](line);
  }

  function snapshot(error: ReceiptPrintError | null, phase = facts.phase): ReceiptPrintLog {
    const { savedSettings: saved, effectiveSettings, selection } = facts;
    const finishedAt = device.clock.now();
    const isStar = selection.kind === 'star-io10-lan';
    return withoutAbsent<ReceiptPrintLog>({
      attemptId: diagnosticId,
      source: run.source,
      phase,
      success: error === null,
      printed: facts.printed,
      startedAt: isoText(startedAt),
      finishedAt: isoText(finishedAt),
      durationMs: finishedAt - startedAt,
      error,
      transportChosen: selection.kind,
      transportReason: selection.reason,
      savedSettings: saved,
      effectiveSettings,
      usbPresent: saved?.usbVendor != null && saved.usbProduct !== null,
      bluetoothPresent: Boolean(saved?.bluetoothAddress),
      usbIgnored: selection.usbIgnored,
      btIgnored: selection.bluetoothIgnored,
      builtInIgnored: selection.builtInIgnored,
      orderId: run.orderId ?? null,
      forceReprint: run.forceReprint === true,
      openDrawer: run.openDrawer === true,
      isTestPrint: run.isTestPrint,
      starIdentifier: isStar ? (effectiveSettings?.tcpHost ?? null) : null,
      interfaceType: isStar ? 'Lan' : null,
      starStatus: facts.starStatus,
      template: run.renderedPayload?.provenance,
      phases: [...phases],
      lastLocalLogLines: [...lines],
    });
  }

  return {
    diagnosticId,
    facts,
    localLog,
    snapshot,
    enter(phase: string): void {
      facts.phase = phase;
      localLog(phase, 'start');
    },
    /** The transports write their own lines to the device's log. */
    onDiagnostic: ({ phase, state, timestamp, durationMs, details }: PrintDiagnosticEvent): void => {
      facts.phase = phase;
      facts.starStatus = readStarStatus(details.status) ?? facts.starStatus;
      record(phase, state, timestamp, details, durationMs);
    },
    hasFailedPhase: (): boolean => phases.some(({ state }) => state === 'failure'),
    /** A Star failure knows best where it happened. */
    takeStarFailure({ phase, status }: StarLanPrintError): void {
      facts.phase = phase;
      facts.starStatus = readStarStatus(status) ?? facts.starStatus;
    },
  };
}

export type RunJournal = ReturnType<typeof startRunJournal>;
