/*
 * Turns the regulator's connection status, readiness figures and errors into what a settings
 * screen can show or act on. One test of the status decides whether the store is connected, and
 * the card's titles and labels follow from it. The token helpers share one clean-up, so a check
 * for readiness sees the token as it would be normalized. The rest recognizes known messages by
 * their text, which makes the exact wording part of the logic.
 */
import { asRecord, isFiniteNumber } from '@brivel/core/values';
import type { RldTransitionStatus } from '@brivel/records';
import { RLD_PRODUCTION_CONNECTION_COPY as COPY } from './connection-copy';
import { NM_RLD_SETUP_NOTICE } from './regulator-transition';

type Status = RldTransitionStatus | null | undefined;

export interface RldProductionConnectionViewState {
  connected: boolean;
  /**
   * The one text that a running check changes; the title, description and button labels keep
   * following the status.
   */
  statusLabel: string;
  canSelfConfigure: boolean;
  actionTitle: string;
  actionDescription: string;
  actionLabel: string;
  submitLabel: string;
}

/**
 * Each part is needed: the production environment, both ids and a masked token. The ids are
 * compared with null because 0 is a valid id here, which a truth test would reject.
 */
export function hasRldProductionConnection(status: Status): boolean {
  return (
    status?.rldEnvironment === 'PRODUCTION' &&
    status.rldOrganizationId != null &&
    status.rldLocationId != null &&
    Boolean(status.maskedToken)
  );
}

export function rldProductionConnectionViewState(status: Status, checking = false): RldProductionConnectionViewState {
  const connected = hasRldProductionConnection(status);
  // Worked out apart from the check in progress, so that "Checking" can cover either label without
  // hiding whether a connection exists.
  const knownStatus = connected ? COPY.connected : COPY.actionNeeded;
  return {
    connected,
    statusLabel: checking ? COPY.checking : knownStatus,
    canSelfConfigure: status?.canSelfConfigure ?? false,
    actionTitle: connected ? COPY.securedTitle : COPY.actionTitle,
    actionDescription: connected ? COPY.securedDescription : NM_RLD_SETUP_NOTICE,
    actionLabel: connected ? COPY.replaceConnection : COPY.connect,
    submitLabel: connected ? COPY.verifyAndReplace : COPY.connectAndVerify,
  };
}

/** People paste the whole header value, "Bearer" and all. */
export function normalizeRldBearerToken(text: string): string {
  return text.trim().replace(/^Bearer\s+/i, '');
}

/**
 * Tests the normalized text, so a field holding nothing but blanks isn't ready.
 */
export function isRldProductionSetupReady({ bearerToken }: { bearerToken: string }): boolean {
  return normalizeRldBearerToken(bearerToken) !== '';
}

export function formatRldReadinessBlocker(code: string): string {
  switch (code) {
    // The singular and the plural code lead to the same advice.
    case 'MISSING_COMPLIANCE_PROFILE':
    case 'MISSING_COMPLIANCE_PROFILES':
      return 'Review and preserve the existing menu to build the missing product compliance profiles.';
    case 'INVENTORY_NOT_MAPPED':
      return 'Check RLD inventory, then review the existing menu to match its products.';
    case 'UNMAPPED_PRODUCTION_INVENTORY':
      return 'Some RLD inventory records still need a unique product match.';
    case 'AMBIGUOUS_CATALOG_MATCHES':
      return 'Fix duplicate product barcodes in Catalog, then review the menu again.';
    default:
      // Codes without a text of their own stay readable: TOKEN_EXPIRING_SOON becomes "TOKEN
      // EXPIRING SOON".
      return code.replace(/_/g, ' ');
  }
}

export function formatRldReadinessSummary(readiness: {
  mappedInventoryCount: number;
  productionInventoryCount: number;
  missingComplianceProfiles: number;
  tokenDaysRemaining: number | null;
}): string {
  return [
    `${readiness.mappedInventoryCount}/${readiness.productionInventoryCount} inventory records mapped`,
    `${readiness.missingComplianceProfiles} missing compliance profiles`,
    `token valid for ${readiness.tokenDaysRemaining} days.`,
  ].join('; ');
}

const REGULATOR_TIME_ZONE = 'America/Denver';

/** A time in the regulator's own zone, wherever the device stands. */
export function formatRldTimestamp(value: number | null | undefined): string {
  // Anything but a finite number becomes an invalid date, so the one check below covers null, NaN
  // and numbers too large for a Date. Without it the formatter would throw a RangeError on such a
  // date.
  const date = new Date(isFiniteNumber(value) ? value : Number.NaN);
  if (Number.isNaN(date.getTime())) return 'Not available';

  const timeZone = REGULATOR_TIME_ZONE;
  try {
    return `${new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short', timeZone }).format(date)} MT`;
  } catch {
    // Not every Android formatter knows the two styles.
    return `${date.toLocaleString(undefined, { timeZone })} MT`;
  }
}

/**
 * Compared as whole texts, capitals and full stops included. If the wording changes at its source,
 * the entry here must change with it.
 */
const PRICE_NEEDED_MESSAGES = [
  'Set a fixed base price on the menu product before repairing its RLD compliance profile',
  'Set a saved catalog price first.',
  'Set a saved menu price first.',
];

/** The profile lacks only a price, which the register asks for when the product is first sold. */
export function isRldProfilePriceDeferred(message: string | null | undefined): boolean {
  // A missing message matches none of the entries, so it isn't taken for a deferred price.
  return PRICE_NEEDED_MESSAGES.includes(message ?? '');
}

/**
 * Matches the sentence with any run of blanks between its words, or the code with or without its
 * prefix. The code must be bounded by the text's ends, a quote, an underscore or a colon:
 * "APPLICATION_CUTOVER_MODE" inside JSON matches by its quotes, while PRECUTOVER_MODEL fails on
 * both sides.
 */
const CUTOVER_MODE = /application\s+is\s+in\s+cutover\s+mode|(^|["_:])(application_)?cutover_mode($|["_:])/i;

/**
 * JSON.stringify throws on a body that refers to itself, and gives undefined for a missing one.
 * The caller skips undefined in both cases.
 */
function jsonText(value: unknown): string | undefined {
  try {
    return JSON.stringify(value);
  } catch {
    // A body that can't be written out leaves the error's other texts to decide.
    return undefined;
  }
}

/** No caller in the app. */
export function isRldApplicationCutoverModeError(error: unknown): boolean {
  const { code, message, responseBody, responseJson } = asRecord(error);
  // The error itself comes first because it may be a bare text, with no fields to read.
  const texts = [error, code, message, responseBody, jsonText(responseJson)];
  // Each text by itself: joined by blanks, a bare code would no longer end where its text ends.
  return texts.some((text) => typeof text === 'string' && CUTOVER_MODE.test(text));
}
