import { asList, asRecord, isFiniteNumber, recordsIn } from '@brivel/core/values';
import { sumOf } from '../money';

// Each list is in the order in which it is shown and sent.

export const CANNABIS_EFFECTS: readonly string[] = [
  'Calm',
  'Clear Mind',
  'Creative',
  'Energetic',
  'Focused',
  'Happy',
  'Inspired',
  'Relaxed',
  'Sleepy',
  'Uplifted',
];

export const CANNABIS_TERPENES: readonly string[] = [
  'Myrcene',
  'Limonene',
  'Beta-Caryophyllene',
  'Alpha-Pinene',
  'Beta-Pinene',
  'Linalool',
  'Humulene',
  'Terpinolene',
  'Ocimene',
  'Bisabolol',
  'Camphene',
  'Geraniol',
  'Nerolidol',
  'Valencene',
];

export const TERPENE_UNITS: readonly string[] = ['%', 'mg', 'mg/g'];

/** A product's effects and terpenes as an editor holds them. A blank `value` is no amount. */
export interface CannabisProductProfile {
  effects: string[];
  terpenes: { name: string; value: string; unit: string }[];
}

/** The same as the service stores it. */
export interface CannabisProductProfilePayload {
  effects: string[];
  terpenes: { name: string; value: number | null; unit: string }[];
}

const AMOUNT = /^\d+(\.\d{1,6})?$/;
const LARGEST_AMOUNT = 999_999_999_999;
/** Percentages are added in whole millionths, so that binary fractions can't lift an exact 100 over the limit. */
const MILLIONTHS = 1_000_000;

function isAmong(vocabulary: readonly string[], value: unknown): value is string {
  return typeof value === 'string' && vocabulary.includes(value);
}

function knownEffects(effects: readonly unknown[]): string[] {
  return CANNABIS_EFFECTS.filter((effect) => effects.includes(effect));
}

/** What a stored profile holds that an editor can show. The rest is dropped. No caller in the app. */
export function cannabisProductProfile(stored: unknown): CannabisProductProfile {
  const profile = asRecord(stored);
  const terpenes: CannabisProductProfile['terpenes'] = [];
  for (const { name, value, unit } of recordsIn(profile.terpenes)) {
    if (!isAmong(CANNABIS_TERPENES, name) || !isAmong(TERPENE_UNITS, unit)) continue;
    if (terpenes.some((kept) => kept.name === name)) continue;
    if (value == null) terpenes.push({ name, value: '', unit });
    else if (isFiniteNumber(value) && value >= 0 && (unit !== '%' || value <= 100)) {
      terpenes.push({ name, value: String(value), unit });
    }
  }
  return { effects: knownEffects(asList(profile.effects)), terpenes };
}

export function cannabisProductProfileError({ effects, terpenes }: CannabisProductProfile): string | null {
  if (knownEffects(effects).length !== effects.length) return 'Choose effects from the available options.';

  const seen = new Set<string>();
  for (const { name, value, unit } of terpenes) {
    if (!CANNABIS_TERPENES.includes(name) || seen.has(name)) return 'Choose each terpene only once.';
    seen.add(name);
    if (!TERPENE_UNITS.includes(unit)) return 'Choose a valid terpene unit.';
    const amount = value.trim();
    if (amount !== '' && (!AMOUNT.test(amount) || Number(amount) > LARGEST_AMOUNT)) {
      return 'Enter a non-negative terpene amount with up to six decimal places, or leave it blank.';
    }
  }

  const total = sumOf(terpenes, ({ value, unit }) => (unit === '%' ? Math.round(Number(value) * MILLIONTHS) : 0));
  return total > 100 * MILLIONTHS ? 'Terpene percentages cannot total more than 100%.' : null;
}

/** Throws what `cannabisProductProfileError` has to say. No caller in the app. */
export function cannabisProductProfilePayload(profile: CannabisProductProfile): CannabisProductProfilePayload {
  const error = cannabisProductProfileError(profile);
  if (error) throw new Error(error);
  return {
    effects: knownEffects(profile.effects),
    terpenes: profile.terpenes.map(({ name, value, unit }) => ({
      name,
      value: value.trim() === '' ? null : Number(value),
      unit,
    })),
  };
}
