import { expect, test } from 'vitest';
import {
  isMcPrint3Model,
  isPrinterEnabled,
  layoutForPrinter,
  markDrawerKickedSuccess,
  markReceiptPrintedSuccess,
  receiptPaperWidthMmForPrinter,
  resetReceiptDrawerSession,
  resolvePrinterRawProtocol,
  resolvePrinterTransport,
  shouldSkipDrawerKick,
  shouldSkipReceiptPrint,
  StarScannerPayloadDecoder,
  type PrinterRecord,
} from '../index';

test.each<[PrinterRecord, number, number]>([
  [{ paperWidthMode: 'custom', paperWidthChars: 60 }, 56, 80],
  [{ paperWidthMode: 'custom', paperWidthChars: '33.9' }, 33, 58],
  [{ paperWidthMode: 'custom', paperWidthChars: 0, paperWidthMm: 76 }, 48, 76],
  [{ paperWidthMode: '58mm', model: 'TM-T88VI' }, 32, 58],
  [{ paperWidthMm: 65, usbPrinter: { name: 'TM-T88VI' } }, 48, 65],
  [{ name: 'TM-T88 with 58mm roll' }, 32, 58],
  [{ name: 'Model 580' }, 42, 80],
])('%j has %i columns on %i mm', (printer, columns, millimetres) => {
  const layout = { paperWidthChars: 42 };
  expect([layoutForPrinter(printer, layout).paperWidthChars, receiptPaperWidthMmForPrinter(printer, layout)]).toEqual([
    columns,
    millimetres,
  ]);
});

test.each<[PrinterRecord, string]>([
  [{ connectionType: ' IP ', brand: ' Star' }, 'tcp starline'],
  [{ connectionType: 'usb', usbMode: 'raw', usbVendorId: '2655', usbPrinter: { productId: 3 } }, 'usb-raw escpos'],
  [
    { connectionType: 'usb', usbMode: 'raw', usbVendorId: '2655', usbProductId: 0, usbPrinter: { productId: 3 } },
    'win-raw escpos',
  ],
  [{ brand: 'star', rawProtocol: 'escpos' }, 'browser escpos'],
])('%j is reached by %s', (printer, way) => {
  expect(`${resolvePrinterTransport(printer)} ${resolvePrinterRawProtocol(printer)}`).toBe(way);
});

test('the mC-Print3 is told from its relatives', () => {
  const names = ['Star mC-Print3 (BK)', 'MC_PRINT_3', 'MCP30 BK', 'MCP31L-BK', 'MCP31LBNH', 'MCP31CBI'];
  const relatives = ['MCP31', 'MCP30L', 'MCP31CBNH', 'MCP31LBI', 'xMCP30', 'mC-Print31', 'mC-Print2'];
  expect([...names, ...relatives].filter(isMcPrint3Model)).toEqual(names);
});

test('a status outranks the connection in saying whether a printer is wanted', () => {
  const printers = [
    { status: 'disconnected', connected: false },
    {},
    { status: 'inactive' },
    { connected: false },
    null,
  ];
  expect(printers.map(isPrinterEnabled)).toEqual([true, true, false, false, false]);
});

test('receipt and drawer are remembered apart, by the id in any form', () => {
  markReceiptPrintedSuccess(42);
  markDrawerKickedSuccess('-42');
  const answers = () => [
    shouldSkipReceiptPrint('42'),
    shouldSkipDrawerKick(-42),
    shouldSkipReceiptPrint(-42),
    shouldSkipDrawerKick(42),
  ];
  expect(answers()).toEqual([true, true, false, false]);
  resetReceiptDrawerSession();
  expect(answers()).not.toContain(true);
});

test('scans end with their line, a licence waits whole, and a flood is dropped', () => {
  const decoder = new StarScannerPayloadDecoder();
  const push = (text: string) => decoder.push(Buffer.from(text));
  expect([push(']C1AB\0'), push('C\r\n12\r')]).toEqual([[], ['ABC', '12']]);
  expect([push('@\nANSI 6360'), push('\nDCSPEÑA\r'), decoder.flush()]).toEqual([[], [], ['@\nANSI 6360\nDCSPEÑA']]);
  expect([push(`${'1'.repeat(4096)}\n`), decoder.flush()]).toEqual([[], []]);
});
