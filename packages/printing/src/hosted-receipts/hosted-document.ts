/*
 * Decides whether an unknown value may be treated as a hosted receipt, checking one member after
 * another and throwing the same message whichever fails. `profile` and `provenance` need only be
 * records here, and `starDocument` isn't looked at: `prepareHostedDocument` compares or validates
 * those afterwards, so passing this check alone doesn't make a document fit to print.
 */
import { asRecord, isRecord } from '@brivel/core/values';
import type { PrinterProtocol } from '@brivel/receipts';
import type { StarLabelDocument } from '../labels/star-label-document';
import type { PrinterProfile, PrintTemplateProvenance } from '../templates/template.types';
import { isPrinterBase64 } from './strict-base64';

/** A receipt that the hosted register rendered for this device's printer. */
export interface HostedReceiptDocument {
  readonly version: 1;
  readonly protocol: PrinterProtocol;
  readonly targetKey: string;
  /** Exactly as the device gave it. */
  readonly profile: PrinterProfile;
  readonly plainText: string;
  readonly base64: string;
  /** Only when it was rendered through a protected template. */
  readonly provenance?: PrintTemplateProvenance | null;
  readonly starDocument?: StarLabelDocument | null;
  readonly fontScale?: 'large' | 'xlarge';
}

const isText = (value: unknown, longest: number): value is string =>
  typeof value === 'string' && value.length > 0 && value.length <= longest;

export function validateHostedCustomerReceipt(document: unknown): asserts document is HostedReceiptDocument {
  const { version, protocol, targetKey, profile, plainText, base64, provenance, fontScale } = asRecord(document);
  // Null and absent count alike for the optional members. Text of mere blanks, such as ' \n',
  // passes `isText` with its length of 2 and is stopped by `trim()`.
  const isSound =
    version === 1 &&
    (protocol === 'escpos' || protocol === 'starline') &&
    isText(targetKey, 2048) &&
    isRecord(profile) &&
    isText(plainText, 1_048_576) &&
    plainText.trim() !== '' &&
    isPrinterBase64(base64) &&
    (provenance == null || isRecord(provenance)) &&
    (fontScale == null || fontScale === 'large' || fontScale === 'xlarge');
  if (!isSound) throw new Error('Invalid hosted receipt document. No receipt was sent.');
}
