/*
 * Asks the native printer module for its diagnostics and holds the last answer, the busy flag and
 * the error for a screen. Starting it runs the first request at once and returns the function that
 * cancels it.
 */
import { createLatest, createStore, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { NativePrinterDiagnostics } from '@brivel/device';
import { getBrivelEscPosPrinter } from '@brivel/printing';

interface DiagnosticsState {
  readonly answer: NativePrinterDiagnostics | null;
  readonly running: boolean;
  readonly error: string | null;
}

const UNAVAILABLE = 'Printer diagnostics are available only in the Android build with BrivelEscPosPrinter.';

export function createDiagnosticsFlow() {
  const store = createStore<DiagnosticsState>({ answer: null, running: false, error: null });
  const runs = createLatest();

  async function run(): Promise<void> {
    // A missing module and a module without this method both end in the same message, before any
    // run begins.
    const diagnose = getBrivelEscPosPrinter()?.getPrinterDiagnostics;
    if (!diagnose) return store.setState({ answer: null, error: UNAVAILABLE });
    const isCurrent = runs.begin();
    store.setState({ running: true, error: null });
    try {
      const answer = await diagnose();
      // An overtaken run leaves the busy flag alone too, since the flag belongs to the newer run
      // by then.
      if (isCurrent()) store.setState({ answer, running: false });
    } catch (failure) {
      if (!isCurrent()) return;
      const error = errorMessage(failure, String(failure));
      // The answer is not touched, so the findings of the last good run stay beside the error.
      store.setState({ error, running: false });
      void tell('Diagnostics failed', error);
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    run,
    start() {
      void run();
      return runs.cancel;
    },
  };
}
