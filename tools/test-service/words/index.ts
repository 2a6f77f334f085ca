// Other words in which the service may answer. See "Other words" in ../README.md.
import { isRecord, type UnknownRecord } from '@brivel/core/values';
import { createChance } from '../../chance';
import type { Sent } from '../disturbances';
import { catalog } from './catalog';
import { dispensary } from './dispensary';
import { everyReply } from './every-reply';
import type { Choice, Reply } from './form';
import { orderForms } from './orders';
import { startOfDay } from './start-of-day';

/** A seed, or the names of single forms. */
export type Words = number | readonly string[];

/** As they are written in the environment or on a command line: "7", or "no-envelope,refused-422". */
export function wordsFrom(text: string | undefined): Words | null {
  if (!text) return null;
  return /^\d+$/.test(text) ? Number(text) : text.split(',');
}

/** With these a story rightly ends in another way, so they are played by name only. */
const OTHER_STORY = [
  // Nobody clocks in, or is of a type of business, or has a surname, or a store in the profile.
  'feature-nowhere',
  'account-null',
  'account-few',
  'staff-employeeName',
  'profile-few',
  // The closeout's paper can't say what it wasn't told.
  'closeout-few',
  // The products come in another order.
  'category-no-sequence',
  // Such an account can't sell, and such a payment counts as a card's.
  'profile-no-id',
  'payment-no-type',
  // No patient's card can be looked up.
  'active-provider-alone',
  // The reader doesn't say why it turned the card down.
  'counter-card-declined-by-reader',
  'counter-card-declined-offline',
  // Whoever hears this must ask again before the card is known to have paid.
  'counter-card-named-processing',
];

const SHARE = 0.4;

/**
 * The names of the forms to speak in. Each choice is drawn by itself, so that a new form changes no other draw of a
 * seed. Names that begin with `others` belong to somebody else.
 */
export function chosenForms(words: Words, choices: readonly Readonly<Record<string, unknown>>[], others: RegExp) {
  const known = choices.flatMap((choice) => Object.keys(choice));
  if (typeof words !== 'number') {
    const unknown = words.filter((name) => !known.includes(name) && !others.test(name));
    if (unknown.length > 0)
      throw new Error(`No form has the name ${unknown.join(', ')}. There are: ${known.join(', ')}`);
    return known.filter((name) => words.includes(name));
  }
  return choices.flatMap((choice) => {
    const names = Object.keys(choice).filter((name) => !OTHER_STORY.includes(name));
    const chance = createChance(words, ...names);
    return names.length > 0 && chance.fraction() < SHARE ? [chance.pick(names)] : [];
  });
}

// Those of every reply come last: they may take away what the others look for.
const CHOICES: readonly Choice[] = [...startOfDay, ...catalog, ...orderForms, ...dispensary, ...everyReply];
const FORMS = Object.fromEntries(CHOICES.flatMap((choice) => Object.entries(choice)));
const COUNTER_FORMS = /^counter-/;

/** What goes over the line for the service's own reply. */
export function createWording(words: Words | null) {
  const names = words === null ? [] : chosenForms(words, CHOICES, COUNTER_FORMS);

  function say(asked: Pick<Reply, 'call' | 'isRepeated' | 'taxPercent'>, status: number, body: unknown): Sent {
    // A customer display's own calls have no envelope, and keep their words.
    if (names.length === 0 || (status < 400 && !(isRecord(body) && 'data' in body))) {
      return { status, text: JSON.stringify(body) };
    }
    // The service goes on to change what it has answered.
    const { data = null, ...envelope }: UnknownRecord = structuredClone(isRecord(body) ? body : {});
    const reply: Reply = { ...asked, status, data, envelope };
    if (status >= 400) Object.assign(reply, { data: envelope, envelope: null });
    for (const name of names) FORMS[name]?.(reply);
    if (reply.status === 204) return { status: 204 };
    // Without an envelope, a record with such a member would be taken for one.
    const needsEnvelope = reply.status < 400 && (reply.envelope || (isRecord(reply.data) && 'data' in reply.data));
    const whole = needsEnvelope ? { ...reply.envelope, data: reply.data } : reply.data;
    return { status: reply.status, text: reply.text ?? JSON.stringify(whole) };
  }

  return { names, say };
}
