import { isNativeTheme } from '@brivel/core';
import { hasText, isFiniteNumber, isPositiveId, isRecord, parseJson, type UnknownRecord } from '@brivel/core/values';
import {
  NATIVE_PRINT_KINDS,
  TYPES_WITH_ID,
  type BridgeRequest,
  type TypeWithoutPayload,
  type TypeWithPayload,
} from './bridge-request';
import { isAbsentOrShortString } from './texts';

const MAX_REQUEST_CHARACTERS = 2 ** 23;
/** Thousands of ids are remembered, and each may otherwise be as long as a request. */
const MAX_ID_CHARACTERS = 1024;

const isOneOf = (value: unknown, choices: readonly unknown[]) => choices.includes(value);
const isOptionalId = (value: unknown) => value == null || isPositiveId(value);
const isPort = (value: unknown) => isPositiveId(value) && value <= 65_535;
const hasUsbIds = ({ vendorId, productId }: UnknownRecord) => isPort(vendorId) && isPort(productId);
const hasAddress = ({ host, port }: UnknownRecord) => hasText(host) && isPort(port);
const namesUser = ({ userId, storeId }: UnknownRecord) => isPositiveId(userId) && isOptionalId(storeId);
const namesDraft = ({ tenant, storeId, deviceId, id }: UnknownRecord) =>
  [tenant, deviceId, id].every(hasText) && isPositiveId(storeId);

const WITHOUT_PAYLOAD: readonly TypeWithoutPayload[] = [
  'NATIVE_READY',
  'HOST_ACTIVITY_REQUEST',
  'OPEN_NATIVE_OFFLINE_REGISTER',
  'WEB_SESSION_CLEARED',
];

const RULES: Record<TypeWithPayload, (payload: UnknownRecord) => boolean> = {
  WEB_STARTUP_READY: ({ startupId }) => hasText(startupId) && startupId.length <= 128,
  WEB_SESSION_UPDATED: ({ tenantSlug, token, profileId, selectedStoreId, actingCashierId, stationId, drawerId }) =>
    [tenantSlug, token].every(hasText) &&
    [profileId, selectedStoreId, actingCashierId, stationId, drawerId].every(isOptionalId),
  THEME_CHANGED: ({ theme }) => isNativeTheme(theme),
  RESTAURANT_DRAFT_CHECKPOINT: (payload) =>
    payload.version === 1 &&
    namesDraft(payload) &&
    isFiniteNumber(payload.updatedAt) &&
    typeof payload.paymentPending === 'boolean' &&
    isRecord(payload.draft),
  RESTAURANT_DRAFT_REMOVED: namesDraft,
  NATIVE_DRAFT_CLAIM_ACK: ({ draftId, ok }) => hasText(draftId) && typeof ok === 'boolean',
  SYNC_NATIVE_STAR_SCANNER_CONFIG: ({ enabled, host, port }) =>
    (enabled === false || (enabled === true && hasText(host))) && (port == null || isPort(port)),
  SYNC_NATIVE_PRINTER_CONFIG: ({ usb }) =>
    usb === null || (isRecord(usb) && hasUsbIds(usb) && isAbsentOrShortString(usb.deviceName, 200)),
  REQUEST_USB_PERMISSION: hasUsbIds,
  START_TERMINAL_PAYMENT: ({ mode, storeId, orderId, amountCents }) =>
    isOneOf(mode, ['card_present', 'tap_to_pay']) && [storeId, orderId, amountCents].every(isPositiveId),
  START_NATIVE_PRINT: ({ kind }) => isOneOf(kind, NATIVE_PRINT_KINDS),
  START_NATIVE_SCAN: ({ mode }) => mode == null || isOneOf(mode, ['camera', 'hid', 'manual']),
  START_NATIVE_SCALE_TEST: hasAddress,
  START_NATIVE_SCALE_SESSION: (payload) => hasText(payload.sessionId) && hasAddress(payload),
  STOP_NATIVE_SCALE_SESSION: ({ sessionId }) => hasText(sessionId),
  START_BIOMETRIC_ENROLL: namesUser,
  START_BIOMETRIC_AUTH: namesUser,
  EXPORT_DOCUMENT: ({ format, filename, content }) =>
    isOneOf(format, ['print', 'csv']) && hasText(filename) && typeof content === 'string',
};

// In a map, so that a type such as "constructor" finds no rule.
const RULE_BY_TYPE = new Map<unknown, (payload: UnknownRecord) => boolean>(Object.entries(RULES));

function isBridgeRequest(value: unknown): value is BridgeRequest {
  if (!isRecord(value)) return false;
  const { type, requestId, payload } = value;
  const isIdSound =
    requestId == null ? !isOneOf(type, TYPES_WITH_ID) : hasText(requestId) && requestId.length <= MAX_ID_CHARACTERS;
  if (!isIdSound) return false;
  return isOneOf(type, WITHOUT_PAYLOAD) || (isRecord(payload) && RULE_BY_TYPE.get(type)?.(payload) === true);
}

/** Null for anything but a sound request. */
export function parseBridgeRequest(text: string): BridgeRequest | null {
  if (text.length > MAX_REQUEST_CHARACTERS) return null;
  const value = parseJson(text);
  return isBridgeRequest(value) ? value : null;
}
