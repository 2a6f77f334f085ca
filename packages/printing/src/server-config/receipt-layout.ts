import { compactReceiptLayoutV1, parseReceiptLayoutV1Json } from '@brivel/receipts';
import { getConfigurationByParameter, replaceConfigurationValue } from './configuration-rows';

export const RECEIPT_LAYOUT_PARAMETER = 'ReceiptLayoutV1';

export async function fetchReceiptLayoutConfig() {
  const row = await getConfigurationByParameter(RECEIPT_LAYOUT_PARAMETER);
  return { row, layout: parseReceiptLayoutV1Json(row?.value) };
}

/** A whole layout or a part of one. Only what differs from the defaults is stored. */
export function saveReceiptLayoutConfig(layout: unknown): Promise<unknown> {
  return replaceConfigurationValue(RECEIPT_LAYOUT_PARAMETER, JSON.stringify(compactReceiptLayoutV1(layout)));
}
