import { cashierApi, readConfigurationRow } from '@brivel/api';
import { trimmedText } from '@brivel/core/values';
import { parseReceiptLayoutV1Json, type ReceiptLayoutV1 } from '@brivel/receipts';
import { orAbsent } from '../server-config/offline-patience';

const YES = ['1', 'true', 'yes', 'on', 'enabled'];
const NO = ['0', 'false', 'no', 'off', 'disabled'];

export function readConfigBoolean(value: unknown, fallback: boolean): boolean {
  const word = trimmedText(value).toLowerCase();
  return YES.includes(word) || (fallback && !NO.includes(word));
}

/** Empty for a parameter that was never stored, absent when it can't be read: the receipt then goes without it. */
export function loadParameterText(name: string): Promise<string | undefined> {
  return orAbsent(cashierApi.configuration.getByParameter(name).then((row) => readConfigurationRow(row)?.value ?? ''));
}

export async function loadStoredReceiptLayout(): Promise<ReceiptLayoutV1 | undefined> {
  const text = await loadParameterText('ReceiptLayoutV1');
  return text === undefined ? undefined : parseReceiptLayoutV1Json(text);
}
