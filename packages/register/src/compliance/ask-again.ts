import { wasRefused } from '@brivel/api';
import { PatientRefusedError } from '@brivel/regulator';
import type { Run } from '../state/reactor';

const PAUSE_MS = 15_000;

/**
 * For a question without whose answer a dispensary can't sell: staff read no reason for that, and nothing that they do
 * would ask it again. A refusal is an answer.
 */
export function askAgain(run: Run, failure: unknown, ask: () => void): void {
  if (!wasRefused(failure) && !(failure instanceof PatientRefusedError)) run.after(PAUSE_MS, ask);
}
