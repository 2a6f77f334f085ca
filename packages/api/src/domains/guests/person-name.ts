import { isRecord } from '@brivel/core/values';

const SEGMENT_START = /(^|['’-])([\p{L}\p{N}])/gu;
const LETTER_AFTER_MC = /((?:^|['’-])Mc)(\p{L})/gu;

/** A name as the service stores it: single blanks and capitalised words, "smith-MCKAY" as "Smith-McKay". */
export function formatPersonName(name: string): string {
  return name.trim().split(/\s+/).map(formatWord).join(' ');
}

/** The record with `firstName` and `lastName` formatted; the very same value when there is nothing to change. */
export function normalizePersonNameFields<Value>(record: Value): Value {
  if (!isRecord(record)) return record;
  const firstName = formatIfText(record.firstName);
  const lastName = formatIfText(record.lastName);
  if (Object.is(firstName, record.firstName) && Object.is(lastName, record.lastName)) return record;
  return { ...record, firstName, lastName };
}

function formatIfText(value: unknown): unknown {
  return typeof value === 'string' ? formatPersonName(value) : value;
}

// Not the locale's case rules: a name must come out the same on a device set to Turkish.
function formatWord(word: string): string {
  return word.toLowerCase().replace(SEGMENT_START, capitalise).replace(LETTER_AFTER_MC, capitalise);
}

function capitalise(_match: string, lead: string, character: string): string {
  return lead + character.toUpperCase();
}
