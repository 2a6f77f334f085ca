// Readers for the members of a print request. Of the large records only the outline is tested here: the print flows
// test what they rely on, and a record that trips them fails that one print.
import { asRecord, isRecord, numberOr, stringOrAbsent, withoutAbsent } from '@brivel/core/values';
import {
  DEFAULT_PRINTER_PORT,
  type HostedReceiptDocument,
  type LabelCartLine,
  type LabelJob,
  type NativePrinterTarget,
  type RenderedLabel,
} from '@brivel/printing';

export function positiveInt(value: unknown, fallback: number): number {
  const number = numberOr(value, 0);
  return number > 0 ? Math.floor(number) : fallback;
}

export const protocolOf = (value: unknown) => (value === 'starline' ? 'starline' : 'escpos');

function statedAddress(printer: unknown): { readonly host: string; readonly port: number } {
  const { host, port } = asRecord(printer);
  return { host: stringOrAbsent(host)?.trim() ?? '', port: positiveInt(port, DEFAULT_PRINTER_PORT) };
}

/** For a socket, which would take an empty host for this device. */
export function addressOf(printer: unknown) {
  const address = statedAddress(printer);
  if (!address.host) throw new Error('The print request names no printer address.');
  return address;
}

/** Null leaves the choice to the device's own settings. Of an empty host the print flows say what to set up. */
export function printerTargetOf(target: unknown): NativePrinterTarget | null {
  if (!isRecord(target)) return null;
  const names = withoutAbsent({ model: stringOrAbsent(target.model), label: stringOrAbsent(target.label) });
  return { ...statedAddress(target), rawProtocol: protocolOf(target.rawProtocol), ...names };
}

export const isLabelJob = (job: unknown): job is LabelJob => isRecord(asRecord(job).content);
export const isCartLine = (line: unknown): line is LabelCartLine => typeof asRecord(line).name === 'string';
export const isRenderedLabel = (label: unknown): label is RenderedLabel => isRecord(label);
export const isReceiptDocument = (document: unknown): document is HostedReceiptDocument => isRecord(document);

export function required<Member>(value: unknown, isSound: (value: unknown) => value is Member, name: string): Member {
  if (!isSound(value)) throw new Error(`The print request has no usable ${name}.`);
  return value;
}

export function optional<Member>(value: unknown, isSound: (value: unknown) => value is Member, name: string) {
  return value == null ? null : required(value, isSound, name);
}
