import type { AndroidUpdateNoticeState } from '@brivel/api';
import type { PrinterHelpFlow, PrinterHelpState } from './printer-help-flow';

/** What the notice and every part of the sheet are drawn from. */
export interface HelpView {
  readonly flow: PrinterHelpFlow;
  readonly state: PrinterHelpState;
  readonly orderId: number | string | undefined;
  readonly update: AndroidUpdateNoticeState | null;
  readonly onRetry: (() => void) | undefined;
}

export const UPDATE_AVAILABLE = 'A Brivel update is available. Update for the latest fixes.';
