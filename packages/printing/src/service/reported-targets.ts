/*
 * Describes printers for a failure report as plain objects: the transport kind plus the fields
 * that locate the printer.
 */
import type { PrinterEntry, PrinterTransport, SinglePrinterConfig } from '../settings/printer.types';
import { configuredTransports } from './single-printer-id';

/**
 * AirPrint has no address to give. There is no default case, so under strict null checks a new
 * transport kind fails to compile until it is handled here.
 */
function addressOf(transport: PrinterTransport): object {
  switch (transport.kind) {
    case 'tcp':
      return { host: transport.host, port: transport.port };
    case 'usb':
      return { vendorId: transport.vendorId, productId: transport.productId };
    case 'bluetooth':
      return { address: transport.address };
    case 'builtIn':
      return { provider: transport.provider };
    case 'airprint':
      return {};
  }
}

/** The printers as a failure report lists them: those that the request named, else the single printer's. */
export function reportedTargets(named: readonly PrinterEntry[] | undefined, single: SinglePrinterConfig): object[] {
  // An empty list counts like a missing one, since such a job goes to the single printer.
  if (!named?.length) return configuredTransports(single).map((each) => ({ transport: each.kind, ...addressOf(each) }));
  return named.map(({ label, role, transport, rawProtocol }) => ({
    label,
    role,
    transport: transport.kind,
    rawProtocol,
    ...addressOf(transport),
  }));
}
