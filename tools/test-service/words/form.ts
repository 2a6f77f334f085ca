import type { UnknownRecord } from '@brivel/core/values';

/** A reply on its way out. */
export interface Reply {
  /** "METHOD path?query". */
  readonly call: string;
  /** The same request was carried out before, under the same idempotency key. */
  readonly isRepeated: boolean;
  /** The sales tax that the business has set. */
  readonly taxPercent: number;
  status: number;
  /** What stands under `data`; the whole body of a refusal. */
  data: unknown;
  /** What stands beside it; null for a reply without an envelope. */
  envelope: UnknownRecord | null;
  /** Sent as it is, in place of JSON. */
  text?: string;
}

export type Form = (reply: Reply) => unknown;

/** Forms of the same thing, of which a service has one at most. */
export type Choice = Readonly<Record<string, Form>>;

function limited(choices: readonly Choice[], meets: (reply: Reply) => boolean): Choice[] {
  return choices.map((choice) =>
    Object.fromEntries(
      Object.entries(choice).map(([name, form]): [string, Form] => [name, (reply) => meets(reply) && form(reply)]),
    ),
  );
}

/** The forms of what successful calls are answered. */
export const answersTo = (calls: RegExp, ...choices: readonly Choice[]): Choice[] =>
  limited(choices, ({ status, call }) => status < 400 && calls.test(call));

export const refusalsOf = (calls: RegExp, ...choices: readonly Choice[]): Choice[] =>
  limited(choices, ({ status, call }) => status >= 400 && calls.test(call));
