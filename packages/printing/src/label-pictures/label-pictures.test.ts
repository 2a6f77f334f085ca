import { testDevice } from '@brivel/device/testing';
import { expect, test } from 'vitest';
import { buildZplForPrinter } from '../labels';
import { drawBitmap, graphicField } from '../labels/zpl/bitmap';
import { drawLabel, scanLabel } from '../testing/drawn-label';
import { flower, jobOn, ZEBRA } from '../testing/sample-labels';
import { code128 } from './code128-symbols';
import {
  buildLabelaryRenderUrl,
  labelBlocksOf,
  localDemoLabelPreview,
  renderLabelaryPreviewDataUrl,
  SVG_DATA_PREFIX,
} from './index';

const labelWith = (fields: string) => `^XA\n^PW400\n^LL200\n${fields}^XZ`;
const svgOf = (zpl: string) => decodeURIComponent(localDemoLabelPreview(zpl).slice(SVG_DATA_PREFIX.length));

test.each([
  ['^XA^PW609^LL1218^XZ', '2x1', 'normal', '3x6'],
  ['^xa^pw457^ll812^xz', '2x1', 'normal', '2.25x4'],
  ['^XA^XZ', '2x3', 'normal', '3x2'],
  ['^XA^XZ', '2 x 1', 'normal', '2x1'],
  ['^XA^XZ', '2.5x4', 'barcode', '2.5x4'],
  ['^XA^XZ', 'other', 'restaurant', '2.25x4'],
] as const)('%s on %s as %s is asked for at %s inches', (zpl, size, kind, inches) => {
  expect(buildLabelaryRenderUrl(zpl, size, kind)).toBe(`v1/printers/8dpmm/labels/${inches}/0/`);
});

test('the service gets the ZPL as it is, and its refusals reach the cashier', async () => {
  const render = () => renderLabelaryPreviewDataUrl('^XA^FDa&b^FS^XZ', '2x3', 'normal');
  await expect(render()).rejects.toThrow('Label previews are not set up.');

  testDevice.buildConfig.LABEL_PREVIEW_URL = 'https://previews.test';
  const replies = [
    new Response(Uint8Array.of(1, 2, 255)),
    new Response(' Too large\n', { status: 413 }),
    new Response('', { status: 500 }),
  ];
  const bodies: unknown[] = [];
  testDevice.fetch = async (_, init) => replies[bodies.push(init?.body) - 1] ?? Response.error();
  expect(await render()).toBe('data:image/png;base64,AQL/');
  await expect(render()).rejects.toThrow(/^Too large$/);
  await expect(render()).rejects.toThrow('Label preview service returned 500.');
  expect(bodies[0]).toBe('^XA^FDa&b^FS^XZ');
});

test('a scanner that is not ours reads every symbol', async () => {
  const pairs = (from: number) => Array.from({ length: 25 }, (_, at) => String(from + at).padStart(2, '0')).join('');
  // The last three have the check symbols 100, 101 and 102, which no data has.
  for (const data of [...[0, 25, 50, 75].map((from) => `>;${pairs(from)}`), 'Hi', '>;0049', '>;0149', '>;0050']) {
    const { value, widths } = code128(data);
    const dots = widths.flatMap((modules, at) => Array.from({ length: modules * 2 }, () => at % 2 === 0));
    const bars = graphicField(
      30,
      20,
      drawBitmap(dots.length, 40, (_, column) => dots[column] === true),
    );
    expect(await scanLabel(await drawLabel(`^XA\n^PW800\n^LL80\n${bars}^XZ`))).toEqual([value]);
  }
});

test.each(['2x3', '2.25x4', '2.5x4'])('a compliance label on %s is drawn whole', (size) => {
  const svg = svgOf(buildZplForPrinter(jobOn(size, flower())));
  expect(svg).toContain('222-1222.');
  expect(svg).toContain('data-value="1234567890123456"');
});

test('one sticker of a set is drawn, but neither the set nor a turned label', () => {
  const set = buildZplForPrinter(jobOn('2x1', flower()));
  expect(svgOf(labelBlocksOf(set)[0] ?? '')).toContain('1/3 Blue Dream');
  expect(() => svgOf(set)).toThrow('multiple labels');
  expect(() => svgOf(buildZplForPrinter(jobOn('2x3', flower()), ZEBRA))).toThrow('rotated text');
});

test.each([
  [
    '^FO10,10^GB100,50,3^FS',
    '<rect x="11.5" y="11.5" width="97" height="47" fill="none" stroke="black" stroke-width="3"/>',
  ],
  ['^LH5,5^FO10,10^GB100,2,3^FS', '<rect x="15" y="15" width="100" height="2" fill="black"/>'],
  ['^FO0,0^GFA,2,2,2,6180^FS', '<rect x="1" y="0" width="2" height="1" fill="black"/><rect x="7" y="0" width="2"'],
  ['^FO0,0^FDAAAA^FS', 'textLength="90"'],
  ['^FO0,0^FB200,2,4,R^A0N,20,20^FD\\&Mil 1^FS', 'x="200" y="40" text-anchor="end"'],
  ['^FO0,0^FD<b>&^FS', '>&lt;b&gt;&amp;</text>'],
  ['^FO0,0^BCN,40,N^FD>;1234^FS', 'data-symbols="105,12,34,82,106"'],
  ['^FO0,0^BCN,40^FDa"<^FS', 'data-value="a&quot;&lt;"'],
])('%s draws %s', (fields, drawn) => expect(svgOf(labelWith(fields))).toContain(drawn));

test.each([
  ['^CI28', '^CI'],
  ['^LT10', '^LT10'],
  ['^FO0,0^FO1,1', 'a field without its ^FS terminator'],
  ['^FO0,0^FDa', 'missing stock dimensions or field terminator'],
  ['^FO0^FDa^FS', 'invalid field coordinates'],
  ['^FO0,190^FDa^FS', 'content outside the label bounds'],
  ['^FO0,0^FB60^FDtwo words^FS', 'text beyond its field-block line count'],
  ['^FO390,0^FDa^FS', 'text wider than its field'],
  ['^FO0,0^BCN,40^FD>;12345^FS', 'Code 128 subset C without complete numeric pairs'],
  ['^FO0,0^GFA,2,2,2,61^FS', 'corrupt graphic data'],
  ['^FO0,0^FS', 'an empty label'],
])('%s is refused', (fields, words) => {
  expect(() => svgOf(labelWith(fields))).toThrow(`Local label preview cannot render ${words}.`);
});
