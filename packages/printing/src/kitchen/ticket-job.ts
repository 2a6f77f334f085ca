import { authStore, tenantSettings } from '@brivel/core';
import { device } from '@brivel/device';
import {
  buildKitchenTicketEscPos,
  formatKitchenTicketPlainText,
  layoutForPrinter,
  uint8ToBase64,
  type AdminOrderPayload,
  type PrinterProtocol,
} from '@brivel/receipts';
import { fetchKitchenPrintColorConfig } from '../server-config/kitchen-colors';
import { fetchReceiptLayoutConfig } from '../server-config/receipt-layout';
import type { PrintJobRequest } from '../service/service.types';
import { loadPrinterPaperConfig, loadPrinterRawProtocol } from '../settings/single-printer';

/** The ticket in both protocols, since the kitchen's printers need not all speak the same. */
export async function kitchenTicketJob(
  order: AdminOrderPayload,
  restaurantName: string | null | undefined,
): Promise<PrintJobRequest> {
  const [{ layout }, { config: colors }, savedProtocol, paper] = await Promise.all([
    fetchReceiptLayoutConfig(),
    fetchKitchenPrintColorConfig(),
    loadPrinterRawProtocol(),
    loadPrinterPaperConfig(),
  ]);
  const surroundings = {
    now: device.clock.now(),
    timeZone: device.timeZone(),
    modifierRules: tenantSettings(authStore.getState().tenantSlug).kitchenModifierRules,
  };

  const layoutFor = (rawProtocol: PrinterProtocol) => layoutForPrinter({ rawProtocol, ...paper }, layout);
  const bytesFor = (protocol: PrinterProtocol) =>
    uint8ToBase64(buildKitchenTicketEscPos(order, restaurantName, layoutFor(protocol), colors, protocol, surroundings));
  return {
    type: 'kitchen_ticket',
    plainText: formatKitchenTicketPlainText(order, restaurantName, layoutFor(savedProtocol), surroundings),
    protocolBase64Escpos: { escpos: bytesFor('escpos'), starline: bytesFor('starline') },
  };
}
