import { cashierApi, readConfigurationRow } from '@brivel/api';
import { connectivityStore } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import { parseReceiptLayoutV1Json, type ReceiptLayoutV1 } from '@brivel/receipts';

const YES = ['1', 'true', 'yes', 'on', 'enabled'];
const NO = ['0', 'false', 'no', 'off', 'disabled'];

/** Enough for a reply that the client has kept. One that it hasn't fails only after seven seconds of retries. */
const OFFLINE_PATIENCE_MS = 150;

/** A customer is waiting for the paper, so a setting that can't be read is left out rather than holding it back. */
export function orAbsent<Value>(read: Promise<Value>): Promise<Value | undefined> {
  const answer = read.catch(() => undefined);
  if (connectivityStore.isConnected()) return answer;
  return Promise.race([answer, new Promise<undefined>((resolve) => setTimeout(resolve, OFFLINE_PATIENCE_MS))]);
}

export function readConfigBoolean(value: unknown, fallback: boolean): boolean {
  const word = trimmedText(value).toLowerCase();
  return YES.includes(word) || (fallback && !NO.includes(word));
}

/** Empty for a parameter that was never stored, absent when it can't be read. */
export function loadParameterText(name: string): Promise<string | undefined> {
  return orAbsent(cashierApi.configuration.getByParameter(name).then((row) => readConfigurationRow(row)?.value ?? ''));
}

export async function loadStoredReceiptLayout(): Promise<ReceiptLayoutV1 | undefined> {
  const text = await loadParameterText('ReceiptLayoutV1');
  return text === undefined ? undefined : parseReceiptLayoutV1Json(text);
}
