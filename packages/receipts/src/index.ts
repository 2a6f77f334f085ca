// Orders as receipts, kitchen tickets and reports: text, HTML, printer bytes.

export type {
  AdminOrderAddon,
  AdminOrderCannabisProduct,
  AdminOrderCashier,
  AdminOrderCheckoutRow,
  AdminOrderCustomer,
  AdminOrderLine,
  AdminOrderPayload,
  AdminOrderPayment,
  AdminOrderRestaurantService,
  AdminOrderType,
  AdminOrderVariant,
} from './order/admin-order';
export { receiptCheckoutDetailLines, type CheckoutDetailLine } from './order/checkout-details';
export {
  isDeliveryReceiptOrder,
  normalizedDeliveryReceiptBreakdown,
  parseDeliveryReceiptView,
  withDeliveryReceiptBreakdown,
  type DeliveryReceiptBreakdown,
  type DeliveryReceiptView,
} from './order/delivery-breakdown';
export { adminOrderToReceiptPayload, normalizeAdminOrderPayload } from './order/normalize-order';
export { receiptOrderReference } from './order/order-facts';
export {
  exampleCannabisOrderForPreview,
  exampleCannabisOrderForTestPrint,
  exampleRestaurantOrderForPreview,
  exampleRestaurantOrderForTestPrint,
  exampleRetailOrderForTestPrint,
  getTestPrintSampleOrder,
} from './order/sample-orders';

export type { PrintMoment } from './text/dates';
export { alignPlainLine, marginLines, repeatSeparatorChar, wrapTextToWidth } from './text/plain-text';

export {
  compactReceiptLayoutV1,
  DEFAULT_RECEIPT_LAYOUT_V1,
  mergeReceiptLayoutV1,
  parseReceiptLayoutV1Json,
} from './layout/merge-layout';
export {
  MAX_RECEIPT_COLUMNS,
  MIN_RECEIPT_COLUMNS,
  type PartialReceiptLayout,
  type ReceiptBlock,
  type ReceiptFontScale,
  type ReceiptLayoutV1,
} from './layout/receipt-layout';
export {
  applyLoyaltyPointsTemplate,
  applyThankYouTemplate,
  DEFAULT_CUSTOMER_RECEIPT_TEXT_COPY_V1,
  DEFAULT_KITCHEN_TICKET_TEXT_COPY_V1,
  mergeReceiptTextCopy,
  type ReceiptTextCopy,
} from './layout/text-copy';

export {
  calculateCannabisCartTotalPrice,
  calculateCartTotalPrice,
  calculateLineDiscountAmountForGross,
  calculateProductLineGrossTotal,
  calculateProductLineNetTotal,
  calculateProductUnitWithModifiers,
  orderDetailsForFulfillmentDisplay,
  splitAllocatedLineSubtotal,
} from './money/line-totals';
export { calculateExciseTaxAmountRaw, calculateTax, getExciseTaxAmount, getTaxAmount } from './money/tax-from-rates';

export {
  buildReceiptFormattingContext,
  type PaymentOptionQuote,
  type ProcessorFeeRecord,
  type ReceiptContextOptions,
  type ReceiptFormattingContext,
  type ReceiptStore,
} from './customer/context';
export { formatReceiptString, type ReceiptSurroundings } from './customer/receipt-text';
export {
  canPrintRefundReceipt,
  formatRefundReceiptPlainText,
  refundReceiptStatusLabel,
  type RefundReceiptInput,
} from './customer/refund-receipt';
export {
  CANNABIS_RETAIL_LICENSE_REQUIRED_MESSAGE,
  CANNABIS_RETAIL_LICENSE_SETTING,
  cannabisReceiptNeedsRetailLicense,
  cannabisRetailLicenseFromSettings,
  cannabisRetailLicenseSettingValue,
} from './customer/retail-license';
export {
  formatAmountSplitReceipt,
  type AmountSplitReceiptInput,
  type SplitReceiptPayment,
} from './customer/split-receipt';
export * as templateRender from './customer/template-render';

export {
  friesReplacedSideGroupIds,
  kitchenDescriptionForSideSubstitution,
  kitchenModifiersForSideSubstitution,
  selectedFriesSubstitution,
} from './kitchen/side-substitution';
export { summarizeTacoPackageModifiers } from './kitchen/taco-package';
export { buildKitchenTicketEscPos, printLargeText } from './kitchen/ticket-bytes';
export { formatKitchenTicketHtml } from './kitchen/ticket-html';
export {
  formatKitchenTicketPlainText,
  kitchenTicketItems,
  orderDetailsForKitchenDisplay,
  type KitchenSurroundings,
} from './kitchen/ticket-lines';
export { DEFAULT_KITCHEN_PRINT_COLOR_CONFIG } from './kitchen/ticket-style';
export {
  buildKitchenTwoColorCapabilityTestEscPos,
  formatKitchenTwoColorCapabilityTestHtml,
  formatKitchenTwoColorCapabilityTestPlainText,
} from './kitchen/two-color-trial';

export {
  cashOnlyPaymentMethods,
  isCardReportingText,
  isNonCashReportingText,
  reportPaymentMethods,
} from './reports/cash-only';
export { EMPLOYEE_CLOSEOUT_RECEIPT_STYLE_PARAMETER, type CloseoutReport } from './reports/closeout-report';
export { formatCloseoutReportHtml, formatCloseoutReportPlainText, type CloseoutOptions } from './reports/closeout-text';

export { uint8ToBase64 } from './bytes/base64';
export {
  appendDrawerPulse,
  buildDrawerKickEscPos,
  CASH_DRAWER_PULSE,
  CASH_DRAWER_PULSE_STARLINE,
  drawerPulseBytes,
} from './bytes/cash-drawer';
export type { PrinterProtocol } from './bytes/commands';
export { buildEscPosQrCodeSegment, buildQrCodeLine, parseQrCodeLine, QR_CODE_LINE_PREFIX } from './bytes/qr-code';
export { buildEscPosFromPlainText, type EscPosTextOptions } from './bytes/receipt-bytes';

export {
  clampReceiptColumns,
  inferPrinterPaperWidthChars,
  layoutForPrinter,
  printersOwnWidthChars,
  RECEIPT_COLUMNS_58MM,
  RECEIPT_COLUMNS_80MM,
  receiptPaperWidthMmForPrinter,
  resolvePrinterPaperWidthChars,
} from './printer/paper-width';
export {
  markDrawerKickedSuccess,
  markReceiptPrintedSuccess,
  resetReceiptDrawerSession,
  shouldSkipDrawerKick,
  shouldSkipReceiptPrint,
  wasReceiptPrinted,
} from './printer/print-guards';
export {
  getUsbEndpointAddress,
  getUsbInterfaceNumber,
  getUsbProductId,
  getUsbVendorId,
  hasRawUsbIds,
  isMcPrint3Model,
  isPrinterEnabled,
  resolvePrinterRawProtocol,
  resolvePrinterTransport,
  type PrinterRecord,
} from './printer/printer-record';
export { decodeStarScannerPayload, MAX_SCAN_CHARACTERS, StarScannerPayloadDecoder } from './printer/scanner-payload';
