export {
  loadConfiguredReceiptSettings,
  receiptSettingsForNativeTarget,
  type ConfiguredReceiptSettings,
  type ReceiptSettingsOverrides,
} from './receipt-settings';
export type * from './run.types';
