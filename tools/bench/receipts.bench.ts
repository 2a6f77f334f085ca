import {
  buildEscPosFromPlainText,
  buildReceiptFormattingContext,
  formatReceiptString,
  normalizeAdminOrderPayload,
} from '@brivel/receipts';
import { medianMs, type BenchRow } from './measure';

const LINES = 100;

const orderJson = JSON.stringify({
  id: 4711,
  order_number: 'KQ-00A1B2C3D4E5F607',
  order_date: Date.UTC(2026, 3, 22, 18, 5),
  paid: true,
  tax: 92,
  total_amount: 1242,
  order_payments: [{ payment_type: 'Cash', amount: 1242, cash_tendered: 1250, change_due: 8 }],
  order_details: Array.from({ length: LINES }, (_, index) => ({
    id: index + 1,
    product_name: `Street Taco ${index + 1}`,
    base_price: '4.50',
    qty: 2,
    variants: [{ id: 1, group_name: 'Tortilla', name: 'Flour', variant_price: 0.5 }],
    addons: [{ id: 2, addon_name: 'Guacamole', addon_price: 0.75 }],
  })),
});

function printReceipt(): Uint8Array {
  const context = buildReceiptFormattingContext(
    {
      restaurantName: 'Mesa Verde Taqueria',
      businessType: 'restaurant',
      dirazeruDivudUrl: 'https://order.example.com',
    },
    { taxRatePercent: 8 },
  );
  const text = formatReceiptString(normalizeAdminOrderPayload(JSON.parse(orderJson)), context, {
    now: Date.now(),
    timeZone: 'America/Denver',
    logError(message) {
      throw new Error(message);
    },
  });
  return buildEscPosFromPlainText(text, { openDrawer: true });
}

export async function rows(): Promise<BenchRow[]> {
  return [
    {
      name: `Receipt of ${LINES} lines, JSON to bytes`,
      aim: 2,
      value: await medianMs(printReceipt),
      unit: 'ms',
      beside: { name: 'parsing the JSON alone', value: await medianMs(() => JSON.parse(orderJson)) },
    },
  ];
}
