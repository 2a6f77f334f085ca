import type { NativeThemePreference } from '@brivel/core';
import type { UnknownRecord } from '@brivel/core/values';
import type { NativeStarScannerConfig, RestaurantCheckpoint, WebSessionUpdate } from '@brivel/records';

export const HOST_PROTOCOL_VERSION = 1;

export const NATIVE_PRINT_KINDS = [
  'cash_drawer',
  'customer_receipt',
  'receipt_profile',
  'plain_text_receipt',
  'rendered_receipt',
  'kitchen_ticket',
  'label_profile',
  'label_job',
  'label_zpl',
  'plain_text_label',
  'restaurant_cart_line_label',
  'printer_tcp_probe',
] as const;

export type NativePrintKind = (typeof NATIVE_PRINT_KINDS)[number];

type UsbIds = { vendorId: number; productId: number };
type ScaleAddress = { host: string; port: number };
type BiometricUser = { userId: number; storeId?: number | null };
type SessionTexts = 'loginIdentity' | 'businessType' | 'profileName' | 'profileRole';

/** The members that the parser has tested. Every other member of a payload is the page's bare word. */
interface CheckedPayloads {
  WEB_STARTUP_READY: { startupId: string };
  WEB_SESSION_UPDATED: Omit<WebSessionUpdate, SessionTexts>;
  THEME_CHANGED: { theme: NativeThemePreference };
  RESTAURANT_DRAFT_CHECKPOINT: RestaurantCheckpoint;
  RESTAURANT_DRAFT_REMOVED: { tenant: string; storeId: number; deviceId: string; id: string };
  NATIVE_DRAFT_CLAIM_ACK: { draftId: string; ok: boolean };
  SYNC_NATIVE_STAR_SCANNER_CONFIG: NativeStarScannerConfig;
  SYNC_NATIVE_PRINTER_CONFIG: { usb: UsbIds | null };
  REQUEST_USB_PERMISSION: UsbIds;
  START_TERMINAL_PAYMENT: {
    mode: 'card_present' | 'tap_to_pay';
    storeId: number;
    orderId: number;
    amountCents: number;
  };
  START_NATIVE_PRINT: { kind: NativePrintKind };
  START_NATIVE_SCAN: { mode?: 'camera' | 'hid' | 'manual' | null };
  START_NATIVE_SCALE_TEST: ScaleAddress;
  START_NATIVE_SCALE_SESSION: ScaleAddress & { sessionId: string };
  STOP_NATIVE_SCALE_SESSION: { sessionId: string };
  START_BIOMETRIC_ENROLL: BiometricUser;
  START_BIOMETRIC_AUTH: BiometricUser;
  EXPORT_DOCUMENT: { format: 'print' | 'csv'; filename: string; content: string };
}

export type TypeWithPayload = keyof CheckedPayloads;
export type TypeWithoutPayload =
  | 'NATIVE_READY'
  | 'HOST_ACTIVITY_REQUEST'
  | 'OPEN_NATIVE_OFFLINE_REGISTER'
  | 'WEB_SESSION_CLEARED';
export type BridgeRequestType = TypeWithPayload | TypeWithoutPayload;

/** The requests that are always answered, and so must say under which id. */
export const TYPES_WITH_ID = [
  'HOST_ACTIVITY_REQUEST',
  'REQUEST_USB_PERMISSION',
  'START_TERMINAL_PAYMENT',
  'START_NATIVE_PRINT',
  'START_NATIVE_SCAN',
  'START_NATIVE_SCALE_TEST',
  'START_NATIVE_SCALE_SESSION',
  'STOP_NATIVE_SCALE_SESSION',
  'START_BIOMETRIC_ENROLL',
  'START_BIOMETRIC_AUTH',
  'EXPORT_DOCUMENT',
] as const satisfies readonly BridgeRequestType[];

export type PayloadOf<Type extends TypeWithPayload> = Readonly<CheckedPayloads[Type] & UnknownRecord>;

export type RequestOf<Type extends BridgeRequestType> = Type extends unknown
  ? { readonly type: Type } & (Type extends TypeWithPayload ? { readonly payload: PayloadOf<Type> } : unknown) &
      (Type extends (typeof TYPES_WITH_ID)[number]
        ? { readonly requestId: string }
        : { readonly requestId?: string | null })
  : never;

/** What the page asks of the device. */
export type BridgeRequest = RequestOf<BridgeRequestType>;

const SAFE_WITHOUT_STORAGE = new Set<string>([
  'NATIVE_READY',
  'THEME_CHANGED',
  'WEB_SESSION_UPDATED',
  'WEB_SESSION_CLEARED',
  'RESTAURANT_DRAFT_CHECKPOINT',
  'RESTAURANT_DRAFT_REMOVED',
  'STOP_NATIVE_SCALE_SESSION',
  'REQUEST_USB_PERMISSION',
] satisfies BridgeRequestType[]);

export const nativeCommandNeedsPreparedStorage = (type: string): boolean => !SAFE_WITHOUT_STORAGE.has(type);
