import { clearLocalDemoSession, startLocalDemoSession } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import * as settings from '.';
import type { PrinterEntry } from '.';

beforeEach(resetCoreState);

const store = (entries: Record<string, string>) =>
  Object.entries(entries).forEach(([key, text]) => testDevice.stored.set(`brivel_${key}`, text));

const entry = (id: string, fields: Partial<PrinterEntry> = {}): PrinterEntry => ({
  id,
  label: id,
  role: 'both',
  transport: { kind: 'tcp', host: '10.0.0.9', port: 9100 },
  rawProtocol: 'escpos',
  openDrawer: true,
  ...fields,
});
const idsOf = (entries: readonly PrinterEntry[]) => entries.map(({ id }) => id);

test.each<[Record<string, string>, () => Promise<unknown>, unknown]>([
  [{ printer_tcp_host: ' pos ', printer_tcp_port: '0' }, settings.loadTcpConfig, { host: 'pos', port: 0 }],
  [{ printer_tcp_host: 'pos', printer_tcp_port: 'x1' }, settings.loadTcpConfig, { host: 'pos', port: 9100 }],
  [{ printer_tcp_host: '  ', printer_tcp_port: '9100' }, settings.loadTcpConfig, null],
  [{ printer_usb_vendor: '12' }, settings.loadPrinterUsbConfig, null],
  [
    { printer_usb_vendor: '12ab', printer_usb_product: '0' },
    settings.loadPrinterUsbConfig,
    { vendorId: 12, productId: 0 },
  ],
  [{ auto_print_receipt_after_sale: 'true' }, settings.loadAutoPrintEnabled, true],
  [{ printer_hosted_scanner_enabled: 'true' }, settings.loadPrinterHostedScannerEnabled, false],
  [{ printer_raw_protocol: 'STARLINE' }, settings.loadPrinterRawProtocol, 'escpos'],
  [{ printer_receipt_network_model: 'Star MCP31LB' }, settings.loadReceiptNetworkModel, 'mC-Print3'],
  [{ printer_receipt_network_model: 'sp742' }, settings.loadReceiptNetworkModel, 'generic'],
  [
    { printer_paper_width_mode: 'a4', printer_paper_width_chars: '48 wide', printer_paper_width_mm: 'none' },
    settings.loadPrinterPaperConfig,
    { paperWidthMode: 'auto', paperWidthChars: 48 },
  ],
  [{ printers_roled: '{"id":"a"}' }, settings.loadRoledPrinters, []],
  [{ printers_roled: '[{' }, settings.loadRoledPrinters, []],
])('stored %j reads as meant', async (entries, load, expected) => {
  store(entries);
  expect(await load()).toStrictEqual(expected);
});

test('a width that is not saved stays, and a cleared printer leaves nothing behind', async () => {
  await settings.savePrinterPaperConfig({ paperWidthMode: 'custom', paperWidthChars: 48 });
  await settings.savePrinterPaperConfig({ paperWidthMode: '58mm' });
  await settings.saveTcpConfig('pos', 9101);
  await settings.savePrinterUsbConfig({ vendorId: 1, productId: 2 });
  await settings.saveBuiltInPrinterProvider('woyou');
  await Promise.all([
    settings.clearTcpConfig(),
    settings.clearPrinterUsbConfig(),
    settings.saveBuiltInPrinterProvider(null),
  ]);
  expect(Object.fromEntries(testDevice.stored)).toEqual({
    brivel_printer_paper_width_mode: '58mm',
    brivel_printer_paper_width_chars: '48',
  });
});

test('broken printers are dropped from the list, and listeners hear only of a save that succeeded', async () => {
  const broken = [
    { ...entry('role'), role: 'bar' },
    { ...entry('port'), transport: { kind: 'tcp', host: 'pos', port: '9100' } },
    { ...entry('address'), transport: { kind: 'bluetooth', address: '' } },
    { ...entry('provider'), transport: { kind: 'builtIn', provider: 'other' } },
    null,
  ];
  store({ printers_roled: JSON.stringify([...broken, entry('')]) });
  expect(await settings.loadRoledPrinters()).toEqual([entry('')]);

  const listener = vi.fn();
  const stop = settings.subscribePrinterSettingsChanged(listener);
  vi.spyOn(device.storage, 'setItem').mockRejectedValueOnce(new Error('Disk full'));
  await expect(settings.saveRoledPrinters([entry('a')])).rejects.toThrow('Disk full');
  expect(listener).not.toHaveBeenCalled();
  await settings.saveRoledPrinters([
    entry('a'),
    entry('b', { transport: { kind: 'usb', vendorId: NaN, productId: 1 } }),
  ]);
  stop();
  expect(listener).toHaveBeenCalledOnce();
  expect(testDevice.stored.get('brivel_printers_roled')).toBe(JSON.stringify([entry('a')]));
});

test("a demo neither sees nor changes the shop's printers, and the next demo starts afresh", async () => {
  await settings.saveTcpConfig('10.0.0.9', 9100);
  startLocalDemoSession('restaurant');
  expect(idsOf(await settings.loadRoledPrinters())).toEqual(['demo-receipt', 'demo-kitchen']);
  await settings.saveTcpConfig('changed', 1);
  expect((await settings.loadTcpConfig())?.host).toBe('changed');
  startLocalDemoSession('restaurant');
  expect((await settings.loadTcpConfig())?.host).toBe('192.0.2.10');
  clearLocalDemoSession();
  expect((await settings.loadTcpConfig())?.host).toBe('10.0.0.9');
});

test('jobs and drawer pulses go only to the printers whose role and kind allow them', () => {
  const entries = [
    entry('air', { transport: { kind: 'airprint' } }),
    entry('kitchen', { role: 'kitchen' }),
    entry('front', { role: 'receipt', openDrawer: false }),
    entry('both'),
  ];
  expect(idsOf(settings.selectPrintersForJob(entries, 'kitchen_ticket'))).toEqual(['kitchen', 'both']);
  expect(idsOf(settings.selectPrintersForJob(entries, 'report'))).toEqual(['air', 'front', 'both']);
  expect(idsOf(settings.selectDrawerPrinters(entries))).toEqual(['both']);
  expect(settings.upsertPrinter(entries, entry('kitchen'))).toEqual([
    entries[0],
    entry('kitchen'),
    ...entries.slice(2),
  ]);
});

test('of the single printers the first keeps receipts and drawer when they get roles', () => {
  const entries = settings.legacyConfigToEntries({
    builtInProvider: 'woyou',
    usb: null,
    bluetoothAddress: null,
    tcp: { host: 'pos', port: 9100 },
    iosAirPrint: true,
    rawProtocol: 'starline',
    openDrawer: true,
  });
  expect(entries.map(({ id, label, role, openDrawer }) => [id, label, role, openDrawer])).toEqual([
    ['builtin:woyou', 'Built-in thermal printer', 'both', true],
    ['tcp:pos:9100', 'Network pos', 'kitchen', false],
    ['airprint', 'AirPrint', 'receipt', false],
  ]);
});
