import { createStore } from '@brivel/core';
import type { PrinterProbeTarget } from '@brivel/printing';
import { probeCurrentPrinter } from './connection-check';
import { createDeviceChoice } from './device-choice';
import { createLabelActions } from './label-actions';
import { INITIAL_PRINTERS_STATE, type PrintersState, type PrinterTarget } from './printers-state';
import { retryQueue, settleReviewedJobs } from './queue-retry';
import { createReceiptActions } from './receipt-actions';
import { createRoledPrinterEdits } from './roled-printer-edits';
import { createSettingsLoad } from './settings-load';

/** This device's printers. No handler rejects, and leaving the page cancels none. */
export function createPrintersFlow() {
  const store = createStore(INITIAL_PRINTERS_STATE);
  const { watchUsb, ...deviceChoice } = createDeviceChoice(store);
  const roledPrinterEdits = createRoledPrinterEdits(store);
  return {
    getState: store.getState,
    subscribe: store.subscribe,
    start: watchUsb,
    load: createSettingsLoad(store),
    handleRetryQueue: () => retryQueue(store),
    markJobsChecked: () => settleReviewedJobs(store),
    probeCurrentPrinter: (target: PrinterTarget, transport?: PrinterProbeTarget) =>
      probeCurrentPrinter(store, target, transport),
    ...deviceChoice,
    ...roledPrinterEdits,
    ...createReceiptActions(store, roledPrinterEdits),
    ...createLabelActions(store),
  };
}

export type PrintersFlow = ReturnType<typeof createPrintersFlow>;

export interface PrintersSectionProps {
  readonly flow: PrintersFlow;
  readonly state: PrintersState;
}
