// A store's own settings: the way to them, and the rules of the screens that show them.
export { AI_UNLOCK_COPY as SETTINGS_AI_UNLOCK_COPY, aiStatusLabel, providerByValue } from './ai-provider';
export { buildDeliveryManifestText, type DeliveryManifest } from './delivery-manifest';
export * from './email-senders';
export { parseIdList, stringifyIdList } from './id-list';
export type { UploadFile } from './media-upload';
export type { MenuBoardContent } from './menu-board-api';
export * from './menu-board-layout';
export {
  DEFAULT_MENUBOARD_DISCLAIMER,
  MAX_MENU_BOARD_PAGES,
  menuBoardPageCount,
  menuBoardPages,
  type MenuBoardSettings,
  settingsFallback,
} from './menu-board-settings';
export {
  buildRejectedItems,
  CDS_REJECTION_PRESETS,
  cdsNextStatus,
  defaultNotifyMessage,
  driverLabel,
  effectiveRejectionReason,
  filterOrdersByPipe,
  formatElapsedTimer,
  isDeliveryOrder,
  isDeliveryOrderTypeLabel,
  needsDeliveryManifestStep,
  normalizeRouteName,
  type PipelineDriver,
  type PipelineOrder,
  resolveDeliveryAddress,
  resolveNotifyMobileNumber,
} from './order-pipeline';
export { normalizePairingCode, PAIRING_CODE_LENGTH, relativeSeen, stationName } from './paired-devices';
export {
  aiProviderApi,
  customerDisplayApi,
  emailSenderApi,
  menuBoardSettingsApi,
  settingsParityRepository,
} from './settings-repository';
export { normalizeWebsiteUrl, resolveBusinessWebsite } from './website';
