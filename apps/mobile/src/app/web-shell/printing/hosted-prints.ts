import { authStore, NATIVE_PRINT_BUILD_INFO } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import {
  beginPrintRenderingTrace,
  clearPrinterUsbConfig,
  describeNativePrintFailure,
  savePrinterUsbConfig,
} from '@brivel/printing';
import { webSessionMirrored } from '../../session';
import { hostBridgeError, type BridgeReply, type SendReply } from '../protocol/bridge-reply';
import type { PayloadOf, RequestOf } from '../protocol/bridge-request';
import { runNativePrint } from './run-print';

const FAILED = 'Native print failed.';

/** The page's prints and its printer settings. A print waits for the settings and the sign-in that came before it. */
export function createHostedPrints(send: SendReply, run = runNativePrint) {
  let configured: Promise<void> = Promise.resolve();
  let forgetWaiting: Stop = () => {};
  function inTurn(work: () => Promise<void>): void {
    configured = configured
      .then(work)
      .catch((error: unknown) => device.log.warn('The web register’s USB printer could not be stored.', error));
  }
  let pendingCount = 0;

  async function replyTo({ requestId, payload }: RequestOf<'START_NATIVE_PRINT'>): Promise<BridgeReply> {
    const stage = `runNativePrint.${payload.kind}`;
    const finishTrace = beginPrintRenderingTrace(payload, requestId);
    const failure = (message: string, diagnostic: object, report?: object) =>
      hostBridgeError(requestId, 'NATIVE_PRINT_ERROR', message, null, null, {
        ...report,
        printDiagnostic: { ...diagnostic, diagnosticId: requestId, ...NATIVE_PRINT_BUILD_INFO },
      });

    try {
      await Promise.all([configured, webSessionMirrored()]);
      const outcome = await run(payload, requestId);
      const { ok, message, connectionAttempted, labelRenderTarget, receiptRenderTarget } = outcome;
      const renderOrigin = finishTrace(ok);
      // A probe that finds no printer has done its job.
      if (ok || payload.kind === 'printer_tcp_probe') {
        const result = { ok, message, connectionAttempted, renderOrigin, labelRenderTarget, receiptRenderTarget };
        return { type: 'NATIVE_PRINT_RESULT', requestId, payload: result };
      }
      const { failureReportQueued, failureReportId } = outcome;
      const diagnostic = outcome.printDiagnostic ?? describeNativePrintFailure(message || FAILED, stage);
      return failure(message || FAILED, diagnostic, { failureReportQueued, failureReportId });
    } catch (error) {
      finishTrace(false);
      return failure(errorMessage(error, FAILED), describeNativePrintFailure(error, stage));
    }
  }

  return {
    pendingCount: (): number => pendingCount,

    /** For the business that is signed in, or signs in next: the page may name its printer before its session. */
    configure({ usb }: PayloadOf<'SYNC_NATIVE_PRINTER_CONFIG'>): void {
      const save = () => (usb ? savePrinterUsbConfig(usb) : clearPrinterUsbConfig());
      inTurn(async () => {
        await webSessionMirrored();
        forgetWaiting();
        if (authStore.getState().tenantSlug) return save();
        forgetWaiting = authStore.subscribe(({ tenantSlug }) => {
          if (!tenantSlug) return;
          forgetWaiting();
          inTurn(save);
        });
      });
    },

    async print(request: RequestOf<'START_NATIVE_PRINT'>): Promise<void> {
      pendingCount++;
      try {
        send(await replyTo(request));
      } finally {
        pendingCount--;
      }
    },
  };
}
