/*
 * Holds the shape of the cashier session's state, its starting value and the small answers derived
 * from it. Selections are kept as ids beside the lists they point into, so the selected station is
 * looked up on each call and can't drift from the list. Whether the phone may become a personal
 * device builds on that lookup. The store hints come from outside this state and are passed in.
 */
import type { DrawerRecord, StationRecord, StoreReader, UserRecord } from '@brivel/api';
import type { Store } from '@brivel/core';
import type { WorkspaceLoginFlow, WorkspaceSessionStatus } from './session.types';

export interface SessionState {
  readonly hydrated: boolean;
  readonly status: WorkspaceSessionStatus;
  readonly tokenConfigured: boolean;
  readonly profile: UserRecord | null;
  readonly cashiers: readonly UserRecord[];
  readonly stations: readonly StationRecord[];
  readonly drawers: readonly DrawerRecord[];
  readonly selectedCashierId: number | null;
  readonly selectedStationId: number | null;
  readonly selectedDrawerId: number | null;

  readonly isPersonalDevice: boolean;
  readonly storeReaders: readonly StoreReader[];
  readonly selectedReaderDeviceCode: string | null;
  readonly biometricAvailable: boolean;

  readonly workspaceLoginFlow: WorkspaceLoginFlow | null;
  readonly tenantValue: string;
  readonly tokenValue: string;

  /** The session and its sign-in share both lines: the latest write shows. */
  readonly message: string | null;
  readonly error: string | null;
}

export type SessionStore = Store<SessionState>;

/** What the loaded store says; both null before one is loaded. */
export interface StoreHints {
  readonly businessTypeHint: string | null;
  readonly storeIdHint: number | null;
}

/**
 * Lists and selections are emptied together, since a selected id means nothing without its list.
 * `satisfies` checks the names and types against the state, yet leaves out the remaining fields,
 * so this can be spread over a state without touching them.
 */
export const NO_CONTEXT = {
  cashiers: [],
  stations: [],
  drawers: [],
  selectedCashierId: null,
  selectedStationId: null,
  selectedDrawerId: null,
} satisfies Partial<SessionState>;

export const INITIAL_SESSION: SessionState = {
  ...NO_CONTEXT,
  hydrated: false,
  status: 'hydrating',
  tokenConfigured: false,
  profile: null,
  isPersonalDevice: false,
  storeReaders: [],
  selectedReaderDeviceCode: null,
  biometricAvailable: false,
  workspaceLoginFlow: null,
  tenantValue: '',
  tokenValue: '',
  message: null,
  error: null,
};

export const SESSION_FAILED = 'Session bootstrap failed.';

/**
 * No station gives false, so callers treat a missing selection like a fixed station.
 */
export const isHandheld = (station: StationRecord | undefined): boolean => station?.stationType === 'MOBILE';
export const isLocked = (drawer: DrawerRecord): boolean => drawer.status === 'LOCKED';

/**
 * Undefined both when nothing is selected and when the selected id is no longer in the list.
 */
export function selectedStation({ stations, selectedStationId }: SessionState): StationRecord | undefined {
  return stations.find(({ id }) => id === selectedStationId);
}

/**
 * Registering needs an employee and a station, hence both selections. A phone that is already
 * registered isn't offered it again.
 */
export function isPersonalDeviceEligible(state: SessionState): boolean {
  return !state.isPersonalDevice && state.selectedCashierId !== null && isHandheld(selectedStation(state));
}

/**
 * The loaded store wins over the profile: hint 3 with profile store 12 gives 3, and a null hint
 * gives 12. `??` lets a store id of 0 stand.
 */
export function sessionStoreId({ profile }: SessionState, { storeIdHint }: StoreHints): number | null {
  return storeIdHint ?? profile?.storeId ?? null;
}
