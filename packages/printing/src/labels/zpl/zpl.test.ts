import { describe, expect, test } from 'vitest';
import { textsIn } from '../../testing/sample-labels';
import { ELK_TARN_LOGO, ELM_COVE_LOGO_B_HEX, ELM_COVE_LOGO_HEX } from '../cannabis/brandings';
import { materializeUniversalSymbol, renderUniversalSymbol, UNIVERSAL_SYMBOL_HEX } from '../cannabis/symbol-drawing';
import { universalSymbolSize } from '../cannabis/universal-symbol';
import { graphicField, quarterTurned } from './bitmap';
import { dt2xCode128Barcode } from './code128';
import { repeatZpl } from './fields';
import { createFittedLabelLayout } from './fitted-layout';
import { scaleZplForDpi } from './resolution';
import { scaledFont } from './text-size';
import { wrapCorbelleLabelText, wrapLabelText } from './word-wrap';

const SMALL = { width: 406, length: 203, sections: [], barcode: '' };
const section = (text: string, font = 20, minimum = 10, shrinkFirst = false) => ({ text, font, minimum, shrinkFirst });

describe('the fitted layout', () => {
  test('to the dot, with printer commands in a text made harmless', () => {
    expect(createFittedLabelLayout({ ...SMALL, sections: [section('a^XZ~JR\n b')], barcode: '1234' })).toBe(
      '^XA\n^PW406\n^LL203\n^LH0,0\n^LS0\n^LT0\n^MMT\n^FR0\n' +
        '^FO20,20^FB366,1,0,L,0^A0N,20,20^FDa XZ JR b^FS' +
        '^FO146,51^BY2,2,32^BCN,32,N,N,N^FD>;1234^FS^FO20,87^FB366,1,0,C,0^A0N,12,12^FD1234^FS^XZ',
    );
  });

  // At font 20 a letter counts 15 dots and a blank 8.
  test.each([
    ['aa bb', 76, ['aa bb']],
    ['aa bb', 75, ['aa', 'bb']],
    ['aaaaa', 30, ['aa', 'aa', 'a']],
    [' \n ', 30, []],
  ])('%j in %d dots', (text, width, lines) => expect(wrapLabelText(text, 20, width)).toEqual(lines));

  test.each([
    [86, [20, 20]],
    [81, [20, 15]],
    [80, [19, 14]],
    [66, [10, 10]],
  ])('the warnings give way first: a length of %d gives the fonts %j', (length, fonts) => {
    const sections = [section('name'), section('warning', 20, 10, true)];
    const zpl = createFittedLabelLayout({ ...SMALL, length, sections });
    expect(Array.from(zpl.matchAll(/A0N,(\d+)/g), ([, font]) => Number(font))).toEqual(fonts);
  });

  test.each([
    [{ barcode: 'A^B', width: 40 }, 'Barcode contains printer control characters.'],
    [{ width: 40 }, 'The reserved label area leaves no room for label content.'],
    [{ barcode: 'A'.repeat(29) }, 'The barcode is too long for this label size. Choose larger label stock.'],
    [{ barcode: '2'.repeat(56) }, 'The barcode is too long for this label size. Choose larger label stock.'],
    [{ sections: [section('word '.repeat(200))] }, 'The complete label content does not fit this label size.'],
  ])('refuses %#', (input, message) => expect(() => createFittedLabelLayout({ ...SMALL, ...input })).toThrow(message));

  test.each([
    ['ABCDEFGHJK', '^FO9,28^BY2'],
    ['ABCDEFGHJKL', '^FO76,28^BY1'],
    ['A'.repeat(26), '^FO0,28^BY1'],
  ])('the bars of %s beside the symbol never start left of the label', (barcode, start) => {
    const exclusion = { x: 295, y: 0, width: 97, height: 97 };
    expect(createFittedLabelLayout({ ...SMALL, barcode, exclusion })).toContain(start);
  });

  test('a line beside the symbol is narrowed but wrapped as the others', () => {
    const exclusion = { x: 200, y: 41, width: 49, height: 49 };
    const zpl = createFittedLabelLayout({ ...SMALL, sections: [section('a'.repeat(48))], exclusion });
    expect(zpl.match(/FB\d+/g)).toEqual(['FB366', 'FB174']);
    expect(textsIn(zpl)).toEqual(['a'.repeat(24), 'a'.repeat(24)]);
  });
});

test('the small pieces', () => {
  expect([0.86, 1.22, 1.42, 1.62].map((scale) => scaledFont(25, scale, 0, 99))).toEqual([22, 31, 36, 41]);
  expect(wrapCorbelleLabelText('aa b aaaaa', 20, 45)).toEqual(['aa b', 'aaaa', 'a']);
  expect([297, 296].map((width) => /BY\d/.exec(dt2xCode128Barcode('12345678', 0, 0, 34, width))?.[0])).toEqual([
    'BY3',
    'BY2',
  ]);
  expect([2.7, 0, Number.NaN].map((copies) => repeatZpl('z', copies))).toEqual(['z\nz\n', 'z\n', 'z\n']);
});

test.each([
  [
    '^PW406\n^LL203\n^LT0^FO20,20^FB366,2,-1,L,0^A0N,24,24^FD20,20^FS',
    '^PW609\n^LL305\n^LT0^FO30,30^FB549,2,0,L,0^A0N,36,36^FD20,20^FS',
  ],
  ['^FO1,1^GB10,20,0^FS^FXUSYMBOL:2,2,49,0^FS', '^FO2,2^GB15,30,1^FS^FXUSYMBOL:2,2,49,0^FS'],
  ['^FO0,0^BQN,2,3^FDx^FS', '^FO0,0^BQN,2,5^FDx^FS'],
  ['^FO100,50^BY1,2,48^BCN,48,N,N,N^FD123^FS', '^FO133,75^BY2,2,72^BCN,72,N,N,N^FD123^FS'],
  ['^FO50,100^BY1,2,48^BCB,48,N,N,N^FD123^FS', '^FO75,133^BY2,2,72^BCB,72,N,N,N^FD123^FS'],
  ['^FO0,0^GFA,2,2,1,8001^FS', '^FO0,0^GFA,6,6,2,C000C0000010^FS'],
])('at 300 dpi: %j', (zpl, scaled) => expect(scaleZplForDpi(zpl, 300)).toBe(scaled));

describe('the pictures', () => {
  test('the symbol is drawn from its master at the size of the printer', () => {
    expect([0, 100, 203, 406, 432, 457, 508].map(universalSymbolSize)).toEqual([40, 40, 49, 97, 104, 110, 112]);
    expect(renderUniversalSymbol(168)).toBe(UNIVERSAL_SYMBOL_HEX);
    expect(materializeUniversalSymbol('^FXUSYMBOL:1,2,97,0^FS')).toMatch(
      /^\^FO1,2\^GFA,1209,1209,13,[\dA-F]{2418}\^FS$/,
    );
    expect(materializeUniversalSymbol('^FXUSYMBOL:1,2,104,1^FS')).toContain('^GFA,1352,1352,13,');
    expect(materializeUniversalSymbol('^FXUSYMBOL:12,700,97,0^FS', 1.5)).toContain('^FO18,1050^GFA,2660,2660,19,');
    expect(materializeUniversalSymbol('^FXUSYMBOL:1,2,97,2^FS')).toBe('^FXUSYMBOL:1,2,97,2^FS');
  });

  test('a turn is counter-clockwise, and no logo looks the same after one', () => {
    expect(quarterTurned({ width: 3, height: 2, hex: '2000' })).toEqual({ width: 2, height: 3, hex: '800000' });
    expect(quarterTurned(ELK_TARN_LOGO).hex).not.toBe(ELK_TARN_LOGO.hex);
    expect(ELM_COVE_LOGO_B_HEX).not.toBe(ELM_COVE_LOGO_HEX);
    expect(scaleZplForDpi(graphicField(0, 0, ELK_TARN_LOGO), 300)).toContain('^GFA,2244,2244,17,');
  });
});
