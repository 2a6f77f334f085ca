import { DEFAULT_PRINTER_PORT } from './default-port';
import type { PrinterEntry, PrinterRole } from './printer.types';
import { PRINTER_SETTING_KEYS as KEYS } from './setting-keys';

// Reserved for documentation: no real printer has them.
const RECEIPT_ADDRESS = '192.0.2.10';
const KITCHEN_ADDRESS = '192.0.2.11';
const LABEL_ADDRESS = '192.0.2.12';

const demoPrinter = (role: PrinterRole, label: string, host: string): PrinterEntry => ({
  id: `demo-${role}`,
  label,
  role,
  transport: { kind: 'tcp', host, port: DEFAULT_PRINTER_PORT },
  rawProtocol: 'escpos',
  openDrawer: false,
});

/** The hardware settings with which every local demo starts. */
export function demoHardwareSeed(): Map<string, string> {
  const printers = [
    demoPrinter('receipt', 'Demo Receipt Printer', RECEIPT_ADDRESS),
    demoPrinter('kitchen', 'Demo Kitchen Printer', KITCHEN_ADDRESS),
  ];
  const labelPrinter = {
    id: 2,
    deviceName: 'Demo Zebra Label Printer',
    printerType: 'Label Printer',
    connectionType: 'ip',
    ipAddress: LABEL_ADDRESS,
    port: DEFAULT_PRINTER_PORT,
    brand: 'Zebra',
    connected: true,
    status: 'ACTIVE',
  };
  return new Map([
    [KEYS.ROLED_PRINTERS, JSON.stringify(printers)],
    ['printers', JSON.stringify([labelPrinter])],
    [KEYS.TCP_HOST, RECEIPT_ADDRESS],
    [KEYS.TCP_PORT, String(DEFAULT_PRINTER_PORT)],
    [KEYS.RAW_PROTOCOL, 'escpos'],
    [KEYS.AUTO_PRINT, '0'],
    [KEYS.OPEN_DRAWER_CASH, '0'],
    ['labelSize', '2x3'],
    ['labelTextSize', 'normal'],
  ]);
}
