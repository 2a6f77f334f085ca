import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, describe, expect, test } from 'vitest';
import {
  clearTcpConfig,
  loadRoledPrinters,
  loadTcpConfig,
  makePrinterId,
  type PrinterEntry,
  saveRoledPrinters,
  saveTcpConfig,
} from '../settings';
import * as help from '.';

const STILL_FINISHING = 'A previous Star printer connection is still finishing. Wait a moment and retry.';

test.each<[help.ReceiptFailure, string]>([
  [{ message: STILL_FINISHING, printDiagnostic: { stage: 'star-open' } }, 'recovering'],
  ['Printer queue at 10.0.0.9 is busy', 'recovering'],
  [{ message: 'StarIO10 could not open 10.0.0.9', printDiagnostic: { stage: 'star-print' } }, ''],
  [{ phase: 'tcp-connect' }, 'unreachable'],
  ['FAIL x\nphase=star-open\n', 'unreachable'],
  ['Copy 1: TCP connect/send timed out after 12000ms', 'unreachable'],
  ['Label: TCP connect/send timed out after 12000ms', ''],
  [{ sdkError: { name: 'StarIO10InUseError' } }, 'inUse'],
  [{ printDiagnostic: { sdkError: { message: 'Device has error.' } } }, 'deviceError'],
])('%j reads as %j', (failure, kind) => {
  const readings = {
    recovering: help.receiptPrinterRecovering(failure),
    unreachable: help.receiptConnectionFailed(failure),
    inUse: help.receiptPrinterInUse(failure),
    deviceError: help.receiptPrinterDeviceError(failure),
  };
  expect(
    Object.entries(readings)
      .flatMap(([name, holds]) => (holds ? name : []))
      .join(),
  ).toBe(kind);
});

test.each([
  ['StarIO10 could not open 192.168.1.43: timed out', 'reach the receipt printer at 192.168.1.43, so', true],
  ['stario10 could not open 192.168.1.43', 'Reconnect your receipt printer, then retry the receipt.', false],
  ['StarIO10InvalidOperationError: Not opened.', 'Reconnect your receipt printer, then retry the receipt.', false],
  ['StarIO10InUseError: StarIO10 could not open 10.0.0.9', 'Receipt printer is busy.', false],
  ['StarIO10UnprintableError: Device has error.', 'Receipt printer needs attention.', false],
])('the advice for %j is itself read as a printer failure, and is never reworded', (failure, words, unreachable) => {
  const advice = help.receiptPrinterRecoveryMessage(failure) ?? '';
  expect(advice).toContain(words);
  expect([help.isReceiptPrinterFailure(advice), help.receiptConnectionFailed(advice)]).toEqual([true, unreachable]);
  expect(help.receiptPrinterRecoveryMessage(advice)).toBe(advice);
});

test('other troubles get no printer advice', () => {
  expect(help.receiptPrinterRecoveryMessage('Order not found')).toBeNull();
  expect(['Receipt printed.', 'Receipt\nWe couldn’t', undefined].some(help.isReceiptPrinterFailure)).toBe(false);
});

test('only an address that a printer on the network can have passes', () => {
  const refused = ['192.168.01.43', '0.1.2.3', '224.0.0.1', '1.2.3', '256.1.1.1', '1.1.1.256', '127.0.0.1', '1.2.3.'];
  expect([' 192.168.1.43 ', '127.0.0.2', ...refused].filter(help.isPrinterIpv4Address)).toEqual([
    ' 192.168.1.43 ',
    '127.0.0.2',
  ]);
});

describe('correcting the saved address', () => {
  beforeEach(async () => {
    resetCoreState();
    await signInForTest();
    await saveTcpConfig('10.0.0.9', 9101);
  });

  test('works twice in a row, keeps the port, and takes the printer along in the list with roles', async () => {
    const entries = ['10.0.0.8', '10.0.0.9'].map((host): PrinterEntry => {
      const transport = { kind: 'tcp', host, port: 9101 } as const;
      return { id: makePrinterId(transport), label: `Network ${host}`, role: 'both', transport, openDrawer: true };
    });
    await saveRoledPrinters(entries);
    const printer = await help.loadReceiptPrinterRecoverySettings();
    await printer?.updateAddress('10.0.0.10');
    await printer?.updateAddress(' 10.0.0.11 ');
    const transport = { kind: 'tcp', host: '10.0.0.11', port: 9101 };
    expect(await loadTcpConfig()).toEqual({ host: '10.0.0.11', port: 9101 });
    const moved = [entries[0], { ...entries[1], id: 'tcp:10.0.0.11:9101', label: 'Network 10.0.0.11', transport }];
    expect(await loadRoledPrinters()).toEqual(moved);
    // The other one may have the address that is free now. Neither is dropped.
    await printer?.updateAddress('10.0.0.8');
    expect(await loadRoledPrinters()).toEqual(moved);
  });

  test.each([
    ['a new sign-in', () => signInForTest({ token: 'next' }), 'The register or session changed.'],
    ['a new port', () => saveTcpConfig('10.0.0.9', 9100), 'The printer settings changed.'],
    ['the printer’s removal', clearTcpConfig, 'The printer settings changed.'],
  ])('is refused after %s', async (_, change, message) => {
    const printer = await help.loadReceiptPrinterRecoverySettings();
    await change();
    await expect(printer?.updateAddress('10.0.0.10')).rejects.toThrow(message);
    expect((await loadTcpConfig())?.host).not.toBe('10.0.0.10');
  });
});
