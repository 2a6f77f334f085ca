import { authStore, tenantSettings } from '@brivel/core';
import { device } from '@brivel/device';
import {
  buildKitchenTicketEscPos,
  formatKitchenTicketPlainText,
  printersOwnWidthChars,
  uint8ToBase64,
  type AdminOrderPayload,
  type PrinterProtocol,
} from '@brivel/receipts';
import { fetchKitchenPrintColorConfig } from '../server-config/kitchen-colors';
import { loadPrintedLayout } from '../server-config/receipt-layout';
import { loadPrinterPaperConfig } from '../settings/single-printer';
import type { PrintJobRequest } from '../service/service.types';

/** The ticket in both protocols, since the kitchen's printers need not all speak the same. */
export async function kitchenTicketJob(
  order: AdminOrderPayload,
  restaurantName: string | null | undefined,
): Promise<PrintJobRequest> {
  const [layout, { config: colors }, paper] = await Promise.all([
    loadPrintedLayout(),
    fetchKitchenPrintColorConfig(),
    loadPrinterPaperConfig(),
  ]);
  const surroundings = {
    now: device.clock.now(),
    timeZone: device.timeZone(),
    modifierRules: tenantSettings(authStore.getState().tenantSlug).kitchenModifierRules,
    printerWidthChars: printersOwnWidthChars(paper),
  };

  const bytesFor = (protocol: PrinterProtocol) =>
    uint8ToBase64(buildKitchenTicketEscPos(order, restaurantName, layout, colors, protocol, surroundings));
  return {
    type: 'kitchen_ticket',
    plainText: formatKitchenTicketPlainText(order, restaurantName, layout, surroundings),
    protocolBase64Escpos: { escpos: bytesFor('escpos'), starline: bytesFor('starline') },
  };
}
