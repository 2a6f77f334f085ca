import type { UnknownRecord } from '@brivel/core/values';

/** One store's way to the regulator. */
export interface RegulatorLink {
  /** Null until the location is classified. */
  license: UnknownRecord | null;
  connection: { readonly organizationId: number; readonly locationId: number; checkedAt: number } | null;
  /** The inventory ids that lack a compliance profile. */
  missingProfiles: number[];
  staged: { readonly snapshotId: number; readonly menuId: number } | null;
  /** Goes up with every change that a cutover must have seen. */
  version: number;
  isCutOver: boolean;
  /** As before the state's cutoff: the gate can be put off. */
  biotrackAllowed: boolean;
  /** Each dispense gets a ticket from the state. Without this the service keeps all sales to itself, as the demo does. */
  givesTickets: boolean;
  /** What the state holds, the voided ones included, and what the order lookup finds. */
  readonly tickets: UnknownRecord[];
}

export interface RegulatorLinks {
  /** Whether a store that nobody has asked about yet is connected and cut over. */
  beginCutOver: boolean;
  of(storeId?: number): RegulatorLink;
}

const LOCATION = { organizationId: 99_000, locationId: 99_001 };

/** The one token that the regulator accepts. Like a real one, it names its location. */
export const TEST_RLD_TOKEN = `test.${Buffer.from(JSON.stringify(LOCATION)).toString('base64url')}.rld0`;

export const newConnection = () => ({ ...LOCATION, checkedAt: Date.now() });

function newLink(isCutOver: boolean): RegulatorLink {
  return {
    license: isCutOver ? {} : null,
    connection: isCutOver ? newConnection() : null,
    missingProfiles: [],
    staged: isCutOver ? { snapshotId: 1, menuId: 1 } : null,
    version: 1,
    isCutOver,
    biotrackAllowed: false,
    givesTickets: false,
    tickets: [],
  };
}

export function createRegulatorLinks(): RegulatorLinks {
  const byStore = new Map<number, RegulatorLink>();
  const links: RegulatorLinks = {
    beginCutOver: false,
    of(storeId = 1) {
      const link = byStore.get(storeId) ?? newLink(links.beginCutOver);
      byStore.set(storeId, link);
      return link;
    },
  };
  return links;
}
