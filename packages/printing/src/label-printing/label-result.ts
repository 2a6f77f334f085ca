import { normalizePrintError } from '../queue/print-error';

export interface LabelPrintResult {
  readonly ok: boolean;
  /** A sentence for the person at the register, when it is not `ok`. */
  readonly error?: string;
}

export const PRINTED: LabelPrintResult = { ok: true };

export const refused = (error: string): LabelPrintResult => ({ ok: false, error });
export const failedWith = (error: unknown): LabelPrintResult => refused(normalizePrintError(error).message);
export const outcomeOf = (send: Promise<unknown>): Promise<LabelPrintResult> => send.then(() => PRINTED, failedWith);
