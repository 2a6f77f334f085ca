export type PrinterStatusTone = 'ready' | 'error' | 'neutral';

/** Neutral for a printer that hasn't been checked. */
export function printerStatusTone(ok?: boolean | null): PrinterStatusTone {
  if (ok == null) return 'neutral';
  return ok ? 'ready' : 'error';
}
