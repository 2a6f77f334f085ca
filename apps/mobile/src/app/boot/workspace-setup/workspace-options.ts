import { staffName, staffRole, type DrawerRecord, type StationRecord, type UserRecord } from '@brivel/api';
import type { WorkspaceChoice } from '@brivel/core';
import { workspaceSetupTexts } from './workspace-setup-texts';

export type WorkspaceOption = WorkspaceChoice;
export type WorkspacePart = 'cashier' | 'station' | 'drawer';

const titleOf = (part: WorkspacePart): string => workspaceSetupTexts.titles[part];

export function cashierOption(cashier: UserRecord): WorkspaceOption {
  const label = staffName(cashier) ?? `${titleOf('cashier')} ${cashier.id}`;
  return { id: cashier.id, label, meta: staffRole(cashier) ?? '' };
}

export function stationOption({ id, stationName, stationCode, drawerName }: StationRecord): WorkspaceOption {
  const meta = drawerName ? `${titleOf('drawer')}: ${drawerName}` : (stationCode ?? '');
  return { id, label: stationName || `${titleOf('station')} ${id}`, meta };
}

export function drawerOption({ id, name, status }: DrawerRecord): WorkspaceOption {
  return { id, label: name || `${titleOf('drawer')} ${id}`, meta: status ?? '' };
}

export const isLocked = (drawer: DrawerRecord): boolean => drawer.status === 'LOCKED';

/** What is left of "Register 2" and of "Cash Drawer 2" is the same. */
function distinguishingName(name: string | null | undefined): string {
  return (name ?? '')
    .toLowerCase()
    .replace(/\b(cash|drawer|station|register|terminal|pos)\b/g, '')
    .replace(/[^a-z0-9]/g, '');
}

/** For a station without an assigned drawer: the first usable drawer that is named after it. */
export function findMatchingDrawer(station: StationRecord, drawers: readonly DrawerRecord[]): DrawerRecord | undefined {
  const name = distinguishingName(station.stationName);
  if (!name) return undefined;
  return drawers.find((drawer) => !isLocked(drawer) && distinguishingName(drawer.name) === name);
}
