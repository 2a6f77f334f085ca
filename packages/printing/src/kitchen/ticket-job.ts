import { authStore, tenantSettings } from '@brivel/core';
import { device } from '@brivel/device';
import {
  buildKitchenTicketEscPos,
  DEFAULT_KITCHEN_PRINT_COLOR_CONFIG,
  formatKitchenTicketPlainText,
  layoutForPrinter,
  uint8ToBase64,
  type AdminOrderPayload,
  type PrinterProtocol,
} from '@brivel/receipts';
import { loadStoredReceiptLayout } from '../customer-receipt/service-settings';
import { fetchKitchenPrintColorConfig } from '../server-config/kitchen-colors';
import { orAbsent } from '../server-config/offline-patience';
import type { PrintJobRequest } from '../service/service.types';
import { loadPrinterPaperConfig, loadPrinterRawProtocol } from '../settings/single-printer';

/** The ticket in both protocols, since the kitchen's printers need not all speak the same. */
export async function kitchenTicketJob(
  order: AdminOrderPayload,
  restaurantName: string | null | undefined,
): Promise<PrintJobRequest> {
  const storedLayout = await loadStoredReceiptLayout();
  const [savedProtocol, paper] = await Promise.all([loadPrinterRawProtocol(), loadPrinterPaperConfig()]);
  const colors = (await orAbsent(fetchKitchenPrintColorConfig()))?.config ?? DEFAULT_KITCHEN_PRINT_COLOR_CONFIG;
  const surroundings = {
    now: device.clock.now(),
    timeZone: device.timeZone(),
    modifierRules: tenantSettings(authStore.getState().tenantSlug).kitchenModifierRules,
  };

  const layoutFor = (rawProtocol: PrinterProtocol) => layoutForPrinter({ rawProtocol, ...paper }, storedLayout);
  const bytesFor = (protocol: PrinterProtocol) =>
    uint8ToBase64(buildKitchenTicketEscPos(order, restaurantName, layoutFor(protocol), colors, protocol, surroundings));
  return {
    type: 'kitchen_ticket',
    plainText: formatKitchenTicketPlainText(order, restaurantName, layoutFor(savedProtocol), surroundings),
    protocolBase64Escpos: { escpos: bytesFor('escpos'), starline: bytesFor('starline') },
  };
}
