import type { LicenseData } from '@brivel/records';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { licenseText } from '../testing';
import { COMPACT_CODES } from './aamva-elements';
import { isoDateToUtcMs, parseAamvaDate } from './license-dates';
import { parsePdf417 } from './parse-license';

/** Words made largely of what could be taken for a code or for the start of a subfile. */
const word = fc
  .array(fc.oneof(fc.constantFrom(...COMPACT_CODES, 'ID', 'DL', 'ANSI'), fc.stringMatching(/^[A-Z'-]$/)), {
    minLength: 1,
  })
  .map((pieces) => pieces.join(''));
const plainWord = fc.stringMatching(/^[ABCDEILS]{1,8}$/);
const day = fc.date({ min: new Date('1900-01-01'), max: new Date('2100-12-31'), noInvalidDate: true });

const people = (name: fc.Arbitrary<string>) =>
  fc.record({
    licenseNumber: fc.stringMatching(/^T\d{7}$/),
    firstName: name,
    middleName: name,
    lastName: name,
    street: fc.tuple(fc.nat(9999), name, name).map((words) => words.join(' ')),
    city: name,
    dateOfBirth: day.map((date) => date.toISOString().slice(0, 10)),
  });

function textOf(
  person: Required<
    Pick<LicenseData, 'licenseNumber' | 'firstName' | 'middleName' | 'lastName' | 'street' | 'city' | 'dateOfBirth'>
  >,
) {
  return licenseText({
    DAQ: person.licenseNumber,
    DCS: person.lastName,
    DAC: person.firstName,
    DAD: person.middleName,
    DAG: person.street,
    DAI: person.city,
    DBB: person.dateOfBirth.replace(/(.+)-(.+)-(.+)/, '$2$3$1'),
  });
}

test('with one element a line, any name and street is read as it stands', () => {
  const separators = fc.constantFrom('\n', '\r\n', '\u001d', '\u001e');
  fc.assert(
    fc.property(people(word), separators, (person, separator) => {
      expect(parsePdf417(textOf(person).replaceAll('\n', separator))).toMatchObject(person);
    }),
    { numRuns: 1000 },
  );
});

test('run together, a licence reads the same unless its values spell a code', () => {
  const codesIn = (text: string) => text.match(new RegExp(`(?=${COMPACT_CODES.join('|')})`, 'g'))?.length;
  fc.assert(
    fc.property(people(plainWord), (person) => {
      const separated = textOf(person);
      const joined = separated.replace(/\p{Cc}/gu, '');
      fc.pre(codesIn(joined) === 11);
      expect(parsePdf417(joined)).toMatchObject(person);
      expect(parsePdf417(joined)).toEqual(parsePdf417(separated));
    }),
    { numRuns: 500 },
  );
});

test.each([
  ['DAVIS', 'LINDA', 'DAVID', '12 DAKOTA RD', 'DAYTON'],
  ['MADDEN', 'CANDACE', 'CAROL', '7 MIDDLE RD', 'DAVIS'],
  ['MIRANDA', 'RICHARD', 'DAWN', '1 HOLLIDAY ST', 'DAVENPORT'],
  ['SOLEDAD', 'TRINIDAD', 'EDWARD', '3 DAISY LN', 'TRINIDAD'],
])('run together, %s, %s %s is read whole', (DCS, DAC, DAD, DAG, DAI) => {
  const person = { lastName: DCS, firstName: DAC, middleName: DAD, street: DAG, city: DAI };
  const names = { DCS, DAC, DAD, DAG, DAI };
  const marked = { ...names, DDE: 'N', DDF: 'N', DDG: 'N', DCU: '3RD', DCA: 'D', DAU: '069 IN', DAY: 'BRO' };
  const filledUp = Object.fromEntries(Object.entries(marked).map(([code, value]) => [code, `${value}  `]));
  for (const elements of [names, marked, filledUp]) {
    expect(parsePdf417(licenseText(elements).replace(/\p{Cc}/gu, ''))).toMatchObject(person);
  }
});

test.each<[string, Record<string, string>]>([
  ['DACEDWARDDDFUDADRALPHDDEUDDGU', { DAC: 'EDWARD', DAD: 'RALPH', DDE: 'U' }],
  ['DCUDDABDCSSTODDARDDACGODDARD', { DDA: 'B', DCS: 'STODDARD', DAC: 'GODDARD' }],
  ['DBC1DAYNONEDAU180 cm', { DBC: '1', DAY: 'NONE' }],
  ['DBC2DAYBNDAU064 in', { DBC: '2', DAY: 'BN' }],
  ['DCADDDENDDFNDDGNDCSMADDENDACCANDY', { DCA: 'D', DDE: 'N', DCS: 'MADDEN', DAC: 'CANDY' }],
])('run together as some states write it, %s is read', (elements, raw) => {
  const license = parsePdf417(`@ANSI 636009100001DL00310278DLDAQT0001234DBB01151990${elements}DAJNM`);
  expect(license?.raw).toMatchObject({ DAQ: 'T0001234', ...raw, DAJ: 'NM' });
});

test.each<[Record<string, string>, Partial<LicenseData>]>([
  [{}, { lastName: 'MIDDLETON', middleName: 'DAVID', street: '12 HIDDEN HILLS RD', postalCode: '87571', sex: 'F' }],
  [
    {},
    { issuerIdentificationNumber: '636009', aamvaVersion: 10, jurisdictionVersion: 0, country: 'USA', veteran: false },
  ],
  [
    { DAC: '', DAD: '', DCT: 'ANA, MARIA  LUZ' },
    { firstName: 'ANA', middleName: 'MARIA LUZ' },
  ],
  [
    { DCS: '', DAB: 'DE  LA O ,', DDE: 't', DDF: 'N' },
    { lastName: 'DE LA O', lastNameTruncated: true, firstNameTruncated: false },
  ],
  [
    { DAK: '875711234', DAU: '175 cm', DDK: 'y', DBC: ' x' },
    { postalCode: '87571-1234', heightInches: 69, organDonor: true, sex: 'X' },
  ],
  [{ DAD: 'MARIA,LUZ' }, { middleName: 'MARIA LUZ' }],
  [
    { DCS: '', DAC: '', DAD: '', DAA: 'RUIZ,ANA,MARIA,' },
    { firstName: 'ANA', middleName: 'MARIA', lastName: 'RUIZ' },
  ],
  [
    { DAV: '069 IN', DCG: 'CAN', DDL: '1' },
    { heightInches: 69, country: 'CAN', veteran: true },
  ],
])('the elements %j', (elements, license) => expect(parsePdf417(licenseText(elements))).toMatchObject(license));

test("without a header, what can't be read is absent, and a code's first value counts", () => {
  expect(parsePdf417('DCS \nDCSRIDDLE\nDCSOTHER\nDACANA,\nDADNONE\nDCUunavl\nDBB02302000\nDBC0\nZNAX')).toStrictEqual({
    firstName: 'ANA',
    lastName: 'RIDDLE',
    organDonor: false,
    veteran: false,
    raw: { DCS: 'RIDDLE', DAC: 'ANA,', DAD: 'NONE', DCU: 'unavl', DBB: '02302000', DBC: '0', ZNA: 'X' },
  });
  expect(parsePdf417('DCSKIDDER\nDAG1200 NORTH MIDDLE ROAD')).toMatchObject({ lastName: 'KIDDER' });
});

test.each(['', '@\nDAQ123\nDCSRUIZ', 'https://shop.test/a/long/enough/link', '@\nANSI 636009100001DL00310278 12'])(
  '%j is no licence',
  (text) => expect(parsePdf417(text)).toBeNull(),
);

test('dates are read in either order, and only where the day exists', () => {
  const texts = ['02292000', '20000229', ' 02/29/2000', '2000-02-29', '02292001', '0229/2000', '1899-12-31'];
  const none = [undefined, undefined, undefined];
  expect(texts.map((text) => parseAamvaDate(text))).toEqual([...Array(4).fill('2000-02-29'), ...none]);
  expect(isoDateToUtcMs('2000-02-29')).toBe(Date.UTC(2000, 1, 29, 12));
});
