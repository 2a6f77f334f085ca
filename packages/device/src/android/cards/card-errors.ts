import type { CardAnswer, CardError } from '../../cards/cards.types';
import { isRecord } from '../../unknown';

/** As a plain record with all its facts. An `Error` loses its message when it is copied or stored. */
export function toCardError(failure: unknown): CardError {
  const facts = isRecord(failure) ? failure : { message: failure };
  const text = (value: unknown, fallback: string) => (typeof value === 'string' && value ? value : fallback);
  return { ...facts, code: text(facts.code, 'Failed'), message: text(facts.message, 'The card operation failed.') };
}

export const toCardAnswer = ({ error }: { readonly error?: unknown }): CardAnswer =>
  error ? { error: toCardError(error) } : {};

/** The libraries answer most of their errors, and throw the rest. */
export const asAnswer = <Answer>(call: () => Promise<Answer>): Promise<Answer | { error: CardError }> =>
  call().catch((failure: unknown) => ({ error: toCardError(failure) }));
