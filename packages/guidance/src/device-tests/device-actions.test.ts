import { Endpoint } from '@brivel/api';
import { scriptAppService } from '@brivel/api/testing';
import { scopedOfflineStorageKey } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { listenForTest } from '@brivel/device/testing/peers';
import { AND_FX_1200IN_MODEL } from '@brivel/peripherals';
import { printService } from '@brivel/printing';
import { createServer } from 'node:net';
import { beforeEach, expect, test, vi } from 'vitest';
import { bundledGuidanceCatalog } from '../built-in/catalog';
import { runMobileGuidanceDeviceAction } from './device-actions';

const DESK = { storeId: 3, stationId: 4 };
const run = (id: string, args?: object, locale?: string, desk: object = DESK) =>
  runMobileGuidanceDeviceAction(
    bundledGuidanceCatalog.actions.find((action) => action.id === id)!,
    desk,
    args,
    locale,
  );
const saved = (id: number, fields: object = {}) => ({ id, ipAddress: `10.0.0.${id}`, ...fields });

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test.each([
  ['the only receipt printer', [saved(1, { isKitchenPrinter: true }), saved(2)], undefined, 2],
  ['the default', [saved(1), saved(2, { isDefault: true })], undefined, 2],
  ['the one asked for', [saved(1), saved(2, { isDefault: true })], 1, 1],
  ['none of two', [saved(1), saved(2)], undefined, null],
  ['none for an id given as text', [saved(1)], '1', null],
  ['none of another register', [saved(1, { stationId: 9 })], undefined, null],
])('a test print goes to %s', async (_, printers, printerId, chosen) => {
  scriptAppService({ [`GET ${Endpoint.PRINTER_BY_STATION(4)}`]: printers });
  const print = vi.spyOn(printService, 'print').mockResolvedValue({ success: false, message: 'No paper.' });
  const { outcome } = await run('test_print', { printerId });
  expect(outcome).toBe(chosen ? 'FAILED' : 'MANUAL');
  expect(print.mock.calls.map(([job]) => job.targets?.[0]?.transport)).toEqual(
    chosen ? [{ kind: 'tcp', host: `10.0.0.${chosen}`, port: 9100 }] : [],
  );
});

test('the drawer is opened only through a printer that has one', async () => {
  const withDrawer = saved(2, { openCashDrawerWithReceipt: true, rawProtocol: 'starline' });
  scriptAppService({ [`GET ${Endpoint.PRINTER_BY_STATION(4)}`]: [saved(1, { isDefault: true }), withDrawer] });
  const pulse = vi.spyOn(printService, 'openCashDrawer').mockResolvedValue({ success: true, message: '' });
  expect(await run('open_cash_drawer', {}, 'es')).toEqual({
    outcome: 'SUCCESS',
    message: 'Comprueba si el cajón se abrió.',
  });
  expect(pulse.mock.calls).toEqual([[undefined, { host: '10.0.0.2', port: 9100, rawProtocol: 'starline' }]]);
});

test.each([
  ['ST,+00003.50  g', 'SUCCESS'],
  ['US,+00003.50  g', 'FAILED'],
])('a scale that answers "%s" is a %s, and is let go', async (line, outcome) => {
  const closed = vi.fn();
  const port = await listenForTest(
    createServer((socket) =>
      socket
        .on('data', () => socket.write(`${line}\r\n`))
        .on('error', () => {})
        .on('close', closed),
    ),
  );
  scriptAppService({
    'GET scale/station/4': { configured: true, host: '127.0.0.1', port, model: AND_FX_1200IN_MODEL },
  });
  expect(await run('test_scale')).toMatchObject({ outcome });
  await vi.waitFor(() => expect(closed).toHaveBeenCalled());
});

test('a scale that is not set up fails the run in the language of the operator', async () => {
  scriptAppService({ 'GET scale/station/4': { configured: false } });
  await expect(run('test_scale', {}, 'es')).rejects.toThrow('Configura primero la báscula de esta caja.');
});

test.each([
  ['[]', 'UNSUPPORTED', 'operations 0, orders 0, card reconciliation 0'],
  ['[{"status":"failed"},{"status":"synced"}]', 'FAILED', 'operations 1,'],
  ['[{"status":"done"}]', 'UNSUPPORTED', 'could not be read'],
  ['{', 'UNSUPPORTED', 'could not be read'],
])('an outbox of %s, counted without a register', async (text, outcome, words) => {
  await device.storage.setItem(scopedOfflineStorageKey('sync_queue'), text);
  expect(await run('inspect_sync_queue', {}, 'en', { storeId: 3 })).toEqual({
    outcome,
    message: expect.stringContaining(words),
  });
});
