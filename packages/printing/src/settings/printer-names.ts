import type { PrinterTransport } from './printer.types';

export function makePrinterId(transport: PrinterTransport): string {
  switch (transport.kind) {
    case 'usb':
      return `usb:${transport.vendorId}:${transport.productId}`;
    case 'bluetooth':
      return `bt:${transport.address}`;
    case 'tcp':
      return `tcp:${transport.host}:${transport.port}`;
    case 'builtIn':
      return `builtin:${transport.provider}`;
    case 'airprint':
      return 'airprint';
  }
}

export function defaultLabelForTransport(transport: PrinterTransport): string {
  switch (transport.kind) {
    case 'usb':
      return transport.deviceName?.trim() || `USB printer ${transport.vendorId}:${transport.productId}`;
    case 'bluetooth':
      return transport.name?.trim() || `Bluetooth ${transport.address}`;
    case 'tcp':
      return `Network ${transport.host}`;
    default:
      return describeTransport(transport);
  }
}

export function describeTransport(transport: PrinterTransport): string {
  switch (transport.kind) {
    case 'usb':
      return `USB ${transport.vendorId}:${transport.productId}`;
    case 'bluetooth':
      return `Bluetooth ${transport.address}`;
    case 'tcp':
      return `TCP ${transport.host}:${transport.port}`;
    case 'builtIn':
      return 'Built-in thermal printer';
    case 'airprint':
      return 'AirPrint';
  }
}

export function roleLabel(role: string): string {
  if (role === 'both') return 'Receipt + Kitchen';
  return role === 'kitchen' ? 'Kitchen' : 'Receipt';
}
