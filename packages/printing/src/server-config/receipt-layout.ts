import {
  compactReceiptLayoutV1,
  layoutForPrinter,
  parseReceiptLayoutV1Json,
  type ReceiptLayoutV1,
} from '@brivel/receipts';
import { loadPrinterPaperConfig } from '../settings/single-printer';
import { getConfigurationByParameter, replaceConfigurationValue } from './configuration-rows';

export const RECEIPT_LAYOUT_PARAMETER = 'ReceiptLayoutV1';

export async function fetchReceiptLayoutConfig() {
  const row = await getConfigurationByParameter(RECEIPT_LAYOUT_PARAMETER);
  return { row, layout: parseReceiptLayoutV1Json(row?.value) };
}

/** The store's layout, as wide as this device's paper. */
export async function loadPrintedLayout(): Promise<ReceiptLayoutV1> {
  const [{ layout }, paper] = await Promise.all([fetchReceiptLayoutConfig(), loadPrinterPaperConfig()]);
  return layoutForPrinter(paper, layout);
}

/** A whole layout or a part of one. Only what differs from the defaults is stored. */
export function saveReceiptLayoutConfig(layout: unknown): Promise<unknown> {
  return replaceConfigurationValue(RECEIPT_LAYOUT_PARAMETER, JSON.stringify(compactReceiptLayoutV1(layout)));
}
