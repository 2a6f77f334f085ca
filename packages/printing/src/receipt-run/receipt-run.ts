import { currentRegisterScope } from '@brivel/core';
import { errorText, withoutAbsent } from '@brivel/core/values';
import { buildEscPosFromPlainText, uint8ToBase64 } from '@brivel/receipts';
import type { PrintQueue } from '../queue/print-queue';
import type { PrintJobPayload } from '../queue/queue.types';
import { receiptPrinterRecoveryMessage } from '../receipt-help/failure-copy';
import { StarLanPrintError } from '../star/star-errors';
import { transportEscPosReceipt } from '../transports/receipt-transport';
import { createReceiptPrintRetryTarget } from '../transports/retry-target';
import { selectReceiptTransport } from '../transports/transport-choice';
import type { ReceiptTransportConfig, ReceiptTransportKind } from '../transports/transport.types';
import {
  loadConfiguredReceiptSettings,
  receiptPrinterId,
  transportConfig,
  type ConfiguredReceiptSettings,
} from './receipt-settings';
import { copyRenderedPayload, renderedExtras } from './rendered-payload';
import { describeRunError, readStarStatus, startRunJournal, type RunJournal } from './run-journal';
import { createRunReports, failureMessage, type PersistPrinterFailure } from './run-reports';
import type { ReceiptPrintRun, ReceiptPrintRunResult, ReceiptQueueEntry, RunReceiptPrint } from './run.types';

export interface ReceiptRunParts {
  readonly queue: Pick<PrintQueue, 'enqueueAndRun'>;
  readonly persistFailure: PersistPrinterFailure;
}

/** A run whose printer has been chosen. */
interface RoutedRun {
  readonly run: ReceiptPrintRun;
  readonly journal: RunJournal;
  readonly settings: ConfiguredReceiptSettings;
  readonly config: ReceiptTransportConfig;
}

const PRINTED = 'Receipt printed.';

function phaseForSelection(kind: ReceiptTransportKind): string {
  if (kind === 'star-io10-lan') return 'star-open';
  return kind === 'raw-tcp-9100' ? 'tcp-connect' : kind;
}

async function choosePrinter(run: ReceiptPrintRun, journal: RunJournal): Promise<RoutedRun> {
  journal.enter('load-settings');
  const savedSettings = await loadConfiguredReceiptSettings();
  const settings = { ...savedSettings, ...withoutAbsent(run.settingsOverrides ?? {}) };
  journal.facts.savedSettings = savedSettings;
  journal.facts.effectiveSettings = settings;
  journal.localLog('load-settings', 'success', { savedSettings, effectiveSettings: settings });

  journal.enter('choose-transport');
  const printers = transportConfig(settings);
  const selection = selectReceiptTransport(settings.rawProtocol, printers);
  journal.facts.selection = selection;
  journal.localLog('choose-transport', 'success', { selection });
  if (selection.kind === 'skipped') throw new Error(selection.reason);

  return { run, journal, settings, config: { ...printers, ...renderedExtras(run, settings.rawProtocol) } };
}

async function send({ run, journal, settings, config }: RoutedRun): Promise<void> {
  const { facts, diagnosticId, onDiagnostic } = journal;
  try {
    run.assertCurrentScope?.();
    const { printed, star } = await transportEscPosReceipt(
      run.plainText,
      { ...run.escOptions, protocol: settings.rawProtocol },
      { ...config, printerName: run.printerName ?? 'Brivel Receipt', diagnosticId, onDiagnostic },
    );
    if (!printed) throw new Error('The selected printer transport did not complete its print operation.');
    facts.printed = true;
    facts.starStatus = readStarStatus(star?.status) ?? facts.starStatus;
    facts.cleanupErrors = star?.cleanupErrors ?? [];
  } catch (error) {
    if (!(error instanceof StarLanPrintError) && !journal.hasFailedPhase()) {
      facts.phase = phaseForSelection(facts.selection.kind);
      journal.localLog(facts.phase, 'failure', { error: errorText(error) });
    }
    throw error;
  }
}

/** What a later retry sends. It never holds the drawer's pulse. */
function storedPayload({ run, settings, config }: RoutedRun): PrintJobPayload {
  const { plainText, renderedPayload } = run;
  const options = { ...run.escOptions, protocol: settings.rawProtocol, openDrawer: false };
  const base64 = uint8ToBase64(renderedPayload?.bytes ?? buildEscPosFromPlainText(plainText, options));
  const retryTarget = createReceiptPrintRetryTarget(config, options, base64, plainText);
  return withoutAbsent<PrintJobPayload>({
    kind: 'escpos',
    base64,
    plainText,
    template: renderedPayload?.provenance,
    retryTargets: retryTarget ? [retryTarget] : undefined,
  });
}

/** Every receipt goes through this: one receipt to one printer, with a log and, when it fails, a stored report. */
export function createReceiptRun({ queue, persistFailure }: ReceiptRunParts): RunReceiptPrint {
  const reports = createRunReports(persistFailure);

  async function sendThroughQueue(routed: RoutedRun, entry: ReceiptQueueEntry): Promise<string | undefined> {
    const { run, journal, settings } = routed;
    journal.enter('queue');
    // The queue passes on only an error's message, and the report needs all of it.
    let sendError: unknown;
    const { success, message, queuedJobId } = await queue.enqueueAndRun(
      {
        ...entry,
        printerId: receiptPrinterId(journal.facts.selection.kind, settings),
        printerName: entry.printerName ?? run.printerName ?? 'Receipt printer',
        payloadKind: 'escpos',
        payload: storedPayload(routed),
      },
      async () => {
        await send(routed).catch((error: unknown) => {
          sendError = error;
          throw error;
        });
        return { success: true, message: PRINTED };
      },
    );
    if (!success) throw sendError ?? new Error(message);
    journal.localLog('queue', 'success', { queuedJobId });
    return queuedJobId;
  }

  async function succeeded(journal: RunJournal, queuedJobId?: string): Promise<ReceiptPrintRunResult> {
    const isClean = journal.facts.cleanupErrors.length === 0;
    const printLog = journal.snapshot(null, isClean ? undefined : 'star-close');
    if (!isClean) await reports.reportCleanup(printLog, journal);
    const message = isClean ? PRINTED : 'Receipt printed; printer cleanup reported a warning.';
    return withoutAbsent({ success: true, message, transport: printLog.transportChosen, queuedJobId, printLog });
  }

  async function failed(journal: RunJournal, thrown: unknown, scope: string): Promise<ReceiptPrintRunResult> {
    if (thrown instanceof StarLanPrintError) journal.takeStarFailure(thrown);
    const error = describeRunError(thrown);
    const printLog = journal.snapshot(error);
    // It would go to the business that has signed in meanwhile.
    const isSameOwner = currentRegisterScope() === scope;
    const failureReportId = isSameOwner ? await reports.reportFailure(printLog) : null;
    const cause = [error.sdkError?.name, error.message].filter(Boolean).join(': ');
    return {
      success: false,
      message: receiptPrinterRecoveryMessage(cause) ?? failureMessage(printLog),
      transport: printLog.transportChosen,
      printLog,
      failureReportQueued: failureReportId !== null,
      failureReportId,
    };
  }

  return async (given) => {
    const run = { ...given, renderedPayload: given.renderedPayload && copyRenderedPayload(given.renderedPayload) };
    const journal = startRunJournal(run);
    const scope = currentRegisterScope();
    let queuedJobId: string | undefined;
    try {
      const routed = await choosePrinter(run, journal);
      run.assertCurrentScope?.();
      if (run.queue) queuedJobId = await sendThroughQueue(routed, run.queue);
      else await send(routed);
    } catch (error) {
      return failed(journal, error, scope);
    }
    return succeeded(journal, queuedJobId);
  };
}
