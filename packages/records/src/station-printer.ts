/** A printer that the service keeps for a register. */
export type StationPrinterRecord = {
  id: number;
  /** Empty means any register. */
  stationId?: number | null;
  displayName?: string | null;
  name?: string | null;
  deviceName?: string | null;
  printerType?: string | null;
  brand?: string | null;
  connectionType?: string | null;
  ipAddress?: string | null;
  /** 9100 when 0 or absent. */
  port?: number | null;
  /** "starline" means Star Line; anything else, ESC/POS. */
  rawProtocol?: string | null;
  isDefault?: boolean;
  isKitchenPrinter?: boolean;
  useForBothReceiptAndKitchen?: boolean;
  openCashDrawerWithReceipt?: boolean;
};
