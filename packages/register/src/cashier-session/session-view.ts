/*
 * Flattens the session's state into the view that a screen reads. Cashiers, stations and drawers
 * become options of id, label and meta, with a label made from the id where a name is missing.
 * `sessionView` puts these together with the selections and takes the store id and the fallback
 * profile texts from its caller. Nothing here changes the state.
 */
import { staffName, staffRole, type DrawerRecord, type StationRecord, type UserRecord } from '@brivel/api';
import type { SessionOption, WorkspaceSessionView } from './session.types';
import { isHandheld, isPersonalDeviceEligible, selectedStation, type SessionState } from './session-state';

function cashierOption(cashier: UserRecord): SessionOption {
  return { id: cashier.id, label: staffName(cashier) ?? `Cashier ${cashier.id}`, meta: staffRole(cashier) ?? '' };
}

export function formatStationLabel(station: StationRecord): SessionOption {
  const { id, stationName, kitchenPrinter, drawerName, stationCode } = station;
  // `||` rather than `??`, so that an empty label also falls through to the host.
  const printer = kitchenPrinter?.label || kitchenPrinter?.host;
  const handheld = printer ? `Mobile handheld - Kitchen: ${printer}` : 'Mobile handheld';
  // A fixed station without a drawer name shows its station code. Both texts are built, but only
  // the one for the station's type is used.
  const fixed = drawerName ? `Drawer: ${drawerName}` : (stationCode ?? '');
  return { id, label: stationName || `Station ${id}`, meta: isHandheld(station) ? handheld : fixed };
}

export function drawerOption({ id, name, status }: DrawerRecord): SessionOption {
  return { id, label: name || `Drawer ${id}`, meta: status ?? '' };
}

/**
 * Builds new arrays and objects on each call, so two views of the same state are never identical
 * by reference.
 */
export function sessionView(
  state: SessionState,
  storeId: number | null,
  sessionProfileName: string | null,
  sessionProfileRole: string | null,
): WorkspaceSessionView {
  // The session's `biometricAvailable` replaces the one inside the login flow, so one view can't
  // hold two answers. The profile's name is trimmed because either half may be missing; when both
  // are, the empty result falls through to the name passed in.
  const { profile, workspaceLoginFlow, biometricAvailable, tokenConfigured } = state;
  return {
    status: state.status,
    tenantValue: state.tenantValue,
    tokenValue: state.tokenValue,
    tokenConfigured,
    workspaceLoginFlow: workspaceLoginFlow && !tokenConfigured ? { ...workspaceLoginFlow, biometricAvailable } : null,
    profileName: `${profile?.firstName ?? ''} ${profile?.lastName ?? ''}`.trim() || sessionProfileName || '',
    profileRole: profile?.role || sessionProfileRole || '',
    storeId,
    selectedCashierId: state.selectedCashierId,
    selectedStationId: state.selectedStationId,
    selectedDrawerId: state.selectedDrawerId,
    selectedStationType: isHandheld(selectedStation(state)) ? 'MOBILE' : 'FIXED',
    cashiers: state.cashiers.map(cashierOption),
    stations: state.stations.map(formatStationLabel),
    drawers: state.drawers.map(drawerOption),
    isMobileDevice: true,
    personalDeviceEligible: isPersonalDeviceEligible(state),
    isPersonalDevice: state.isPersonalDevice,
    personalDeviceReaders: state.storeReaders.map(({ deviceCode, stationName }) => ({
      deviceCode,
      label: stationName ? `${stationName} (${deviceCode})` : deviceCode,
    })),
    selectedReaderDeviceCode: state.selectedReaderDeviceCode,
    biometricAvailable,
    message: state.message,
    error: state.error,
  };
}
