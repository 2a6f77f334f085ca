/*
 * Builds the helpers that work for one page. Those that answer the page all get the same `send`;
 * the print scope gets none and only hears of the session. A new set is made on each call, so a
 * second shell gets its own instances.
 */
import { createNativeHidScannerSession, createNativeStarScannerSession } from '@brivel/peripherals';
import { createWebShellPrintQueueScope } from '@brivel/printing';
import { createCameraScans } from '../commands/camera-scans';
import { createNetworkScales } from '../commands/network-scales';
import { createTerminalPayments } from '../commands/terminal-payments';
import { createHostedPrints } from '../printing/hosted-prints';
import type { SendReply } from '../protocol/bridge-reply';

/** What one web shell lends to its page. */
export function createLentDevices(send: SendReply) {
  return {
    payments: createTerminalPayments(send),
    camera: createCameraScans(send),
    scales: createNetworkScales(send),
    prints: createHostedPrints(send),
    printScope: createWebShellPrintQueueScope(),
    starScanner: createNativeStarScannerSession({ emitToWeb: send }),
    hidScanner: createNativeHidScannerSession({ emitToWeb: send }),
  };
}

/**
 * Taken from the function, so a helper added above shows up in the dispatcher's types without a
 * second list.
 */
export type LentDevices = ReturnType<typeof createLentDevices>;
