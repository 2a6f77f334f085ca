import { withoutAbsent } from '@brivel/core/values';
import type { LicenseData } from '@brivel/records';
import { readAamvaElements, type AamvaElements } from './aamva-elements';
import { parseAamvaDate } from './license-dates';

const SHORTEST_LICENSE = 30;

const TRUNCATED = new Map([
  ['T', true],
  ['N', false],
]);
const SEXES = new Map<string, LicenseData['sex']>([
  ['1', 'M'],
  ['2', 'F'],
  ['9', 'X'],
  ['M', 'M'],
  ['F', 'F'],
  ['X', 'X'],
]);

export function looksLikeAamva(text: string): boolean {
  if (text.length < SHORTEST_LICENSE) return false;
  return text.includes('ANSI ') || (text.startsWith('@') && /[A-Z]{3}/.test(text)) || /\bD[A-D][A-Z]/.test(text);
}

/** Whether a text that is still arriving may become a licence. No caller in the app. */
export function looksLikeAamvaPrefix(text: string): boolean {
  return /^(?:@|ANSI |DCS|DA[CDQ]|DB[A-D])/.test(text.trimStart());
}

function headerOf(text: string) {
  const [, issuer, aamva, jurisdiction] = /ANSI\s?(\d{6})(\d{2})?(\d{2})?/.exec(text) ?? [];
  return {
    issuerIdentificationNumber: issuer,
    aamvaVersion: aamva ? Number(aamva) : undefined,
    jurisdictionVersion: jurisdiction ? Number(jurisdiction) : undefined,
  };
}

function cleanName(name: string | undefined): string | undefined {
  return name?.trim().replace(/\s+/g, ' ').replace(/,+$/, '').trim() || undefined;
}

/** Some states write "NONE", or "unavl", where a person has no such name. */
const unlessNone = (name: string | undefined) => (/^(?:none|unavl)$/i.test(name ?? '') ? undefined : name);

/**
 * Older licences give both given names in one element, "ANA,MARIA", and the oldest the whole name: "RUIZ,ANA,MARIA,".
 * Several middle names also come with commas.
 */
function namesOf(raw: AamvaElements) {
  const [last, ...others] = raw.DAA?.includes(',') ? raw.DAA.split(',') : [];
  const given = unlessNone(raw.DAC) ?? raw.DCT ?? others.slice(0, 2).join(',');
  const [first, ...rest] = given.includes(',') ? given.split(/[,\s]+/) : [given];
  const middle = raw.DAD?.replaceAll(',', ' ') ?? rest.join(' ');
  return {
    firstName: cleanName(first),
    middleName: unlessNone(cleanName(middle)),
    lastName: cleanName(raw.DCS ?? raw.DAB ?? last),
    nameSuffix: unlessNone(raw.DCU ?? raw.DAE),
  };
}

/** "875011234" is "87501-1234", and "875010000" is "87501". */
function postalCodeOf(value: string | undefined): string | undefined {
  return value?.replace(/^(\d{5})0000$/, '$1').replace(/^(\d{5})(\d{4})$/, '$1-$2');
}

function inchesOf(value = ''): number | undefined {
  const [, digits, unit] = /(\d{2,3})\s*(in|cm)?/i.exec(value) ?? [];
  const height = Number(digits);
  if (!height) return undefined;
  return unit?.toLowerCase() === 'cm' ? Math.round(height / 2.54) : height;
}

/** The licence in a PDF417's text, with or without its header and separators; null when the text is none. */
export function parsePdf417(text: string): LicenseData | null {
  if (!looksLikeAamva(text)) return null;
  const raw = readAamvaElements(text);
  if (Object.keys(raw).length === 0) return null;

  const header = headerOf(text);
  const dateOf = (value?: string) => parseAamvaDate(value, (header.aamvaVersion ?? 0) >= 2 ? 'mdy' : 'ymd');
  const truncated = (value = '') => TRUNCATED.get(value.toUpperCase());
  return withoutAbsent<LicenseData>({
    ...header,
    ...namesOf(raw),
    firstNameTruncated: truncated(raw.DDF),
    middleNameTruncated: truncated(raw.DDG),
    lastNameTruncated: truncated(raw.DDE),
    dateOfBirth: dateOf(raw.DBB),
    sex: SEXES.get(raw.DBC?.toUpperCase() ?? ''),
    street: raw.DAG,
    street2: raw.DAH,
    city: raw.DAI,
    state: raw.DAJ,
    postalCode: postalCodeOf(raw.DAK),
    country: raw.DCG ?? (header.issuerIdentificationNumber?.startsWith('63') ? 'USA' : undefined),
    licenseNumber: raw.DAQ ?? raw.DBJ,
    expirationDate: dateOf(raw.DBA),
    issueDate: dateOf(raw.DBD),
    documentDiscriminator: raw.DCF,
    vehicleClass: raw.DCA,
    restrictions: raw.DCB,
    endorsements: raw.DCD,
    cardRevisionDate: dateOf(raw.DDB),
    heightInches: inchesOf(raw.DAU ?? raw.DAV),
    eyeColor: raw.DAY,
    hairColor: raw.DAZ,
    organDonor: raw.DDK === '1' || raw.DDK?.toUpperCase() === 'Y',
    veteran: raw.DDL === '1',
    raw,
  });
}
