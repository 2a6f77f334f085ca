// However often a sale's print is triggered, its receipt prints and its drawer opens once while the app runs.

type OrderId = number | string;

const printedReceipts = new Set<string>();
const openedDrawers = new Set<string>();

export function wasReceiptPrinted(orderId: OrderId): boolean {
  return printedReceipts.has(String(orderId));
}

export const shouldSkipReceiptPrint = wasReceiptPrinted;

export function markReceiptPrintedSuccess(orderId: OrderId): void {
  printedReceipts.add(String(orderId));
}

export function shouldSkipDrawerKick(orderId: OrderId): boolean {
  return openedDrawers.has(String(orderId));
}

export function markDrawerKickedSuccess(orderId: OrderId): void {
  openedDrawers.add(String(orderId));
}

export function resetReceiptDrawerSession(): void {
  printedReceipts.clear();
  openedDrawers.clear();
}
