// Which template this station prints with, also without a connection, and how a manager changes that.

export * from './activation';
export { canManageNativePrintTemplates, nativePrintManagementRole, verifiedNativeCashierRole } from './management-role';
export * from './offline-restore';
export {
  assertCapturedPrinter,
  getNativeLabelTemplateProfile,
  getNativeReceiptTemplateProfile,
} from './printer-profiles';
export * from './resolution';
export {
  disableNativePrintTemplateRuntime,
  enableNativePrintTemplateRuntime,
  usesNativePrintTemplates,
} from './runtime-switch';
export * from './station-templates';
