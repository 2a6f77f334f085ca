import { settle } from '@brivel/api/testing';
import { parseJson } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';
import { expect, test } from 'vitest';
import { createPrintRenderTrace } from './render-trace';

test.each([
  [
    { kind: 'label_job', rendered: { star: {} } },
    { category: 'label', renderer: 'hosted-web', printerPath: 'star-sdk' },
  ],
  [{ kind: 'label_job' }, { renderer: 'bundled-native-fallback', printerPath: 'label-adapter' }],
  [
    { kind: 'kitchen_ticket', webBuildId: 7 },
    { category: 'receipt', renderer: 'hosted-web', webBuildId: 'not-reported' },
  ],
  [{ kind: 'customer_receipt', webBuildId: 'b'.repeat(300) }, { webBuildId: 'b'.repeat(128) }],
])('the origin of a print (%#)', (request, origin) => {
  expect(createPrintRenderTrace()(request, 'r1')(true)).toMatchObject({ ...origin, phase: 'result', ok: true });
});

test('only the first print of each origin is traced, and the device keeps the last result', async () => {
  const begin = createPrintRenderTrace();
  const print = (webBuildId: string, kind = 'rendered_receipt') => begin({ kind, webBuildId }, 'r1')(false)?.webBuildId;
  expect([print('B1'), print('B1'), print('B2'), print('B3', 'cash_drawer')]).toEqual([
    'B1',
    undefined,
    'B2',
    undefined,
  ]);
  await settle();
  const kept = parseJson(testDevice.stored.get('brivel_first_print_origin_receipt'));
  expect(kept).toMatchObject({ webBuildId: 'B2', phase: 'result', ok: false });
});
