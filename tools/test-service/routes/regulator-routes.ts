/*
 * Takes a store through its move to the regulator's production system: declare a license, connect,
 * mend inventory profiles, stage a menu and cut over. Progress is kept in the store's
 * `RegulatorLink`, which the writes change and the reads lay over the demo's answers. Connecting,
 * staging and activating each raise its version, and activation must name the current version and
 * snapshot, so a review made before another such step no longer counts. The writes under the admin
 * path check the user's role first, and most of them then require a connection.
 */
import { asList, asRecord, recordsIn, textOf } from '@brivel/core/values';
import { route } from '@brivel/demo';
import { askDemo, demoAnswerWith, type StaffRequest, type StaffRoute } from '../demo-bridge';
import { newConnection, type RegulatorLink, TEST_RLD_TOKEN } from '../regulator-link';

const STORE = 'cannabis-compliance/stores/{n}';
const ADMIN = 'cannabis-compliance/admin/stores/{n}';
const TOKEN_DAYS = 365;
const DAY_MS = 86_400_000;

/** The demo's connection is to the regulator's test system, which doesn't count as connected. */
const PRODUCTION = { rldEnvironment: 'PRODUCTION', rldMode: 'PRODUCTION' };
const NOT_REPORTING = { effectiveProvider: 'BIOTRACK', rldMode: 'DISABLED' };

const linkOf = ({ business, storeId }: StaffRequest): RegulatorLink => business.regulator.of(storeId);
/**
 * Decides both what the status reports as `canSelfConfigure` and whether the admin writes go
 * through.
 */
const mayConfigure = ({ user }: StaffRequest): boolean => user.role === 'OWNER' || user.role === 'ADMIN';

/**
 * Replaces the method, path and payload, so a handler that serves a write can still read from the
 * demo.
 */
const demoRead = (request: StaffRequest, path: string) =>
  asRecord(askDemo({ ...request, method: 'GET', path: `cannabis-compliance/${path}`, sent: null }));

const inventoryOf = (request: StaffRequest) => recordsIn(demoRead(request, 'inventory').inventory);

function transitionStatus(request: StaffRequest) {
  const { license, connection, staged, version, isCutOver, biotrackAllowed } = linkOf(request);
  const demo = demoRead(request, `stores/${request.storeId}/transition-status`);
  // Later spreads win, so the order matters. The demo's answer is the base, the link's facts
  // replace parts of it, and each missing step then overrides more; a condition that is `false`
  // spreads nothing. Before the cutover, NOT_REPORTING sets `rldMode` back to DISABLED, while
  // `rldEnvironment` stays PRODUCTION. After it, that last group falls away and the demo's own
  // phase and setup status show through.
  return {
    ...demo,
    ...PRODUCTION,
    biotrackAllowed,
    canSelfConfigure: mayConfigure(request),
    transitionVersion: version,
    catalogMenuId: staged?.menuId ?? null,
    licenseProfile: license
      ? { ...asRecord(demo.licenseProfile), ...license }
      : { declaredLicenseTypes: ['UNKNOWN'], capabilities: [], verificationStatus: 'UNKNOWN' },
    rldOrganizationId: connection?.organizationId ?? null,
    rldLocationId: connection?.locationId ?? null,
    maskedToken: connection && `••••${TEST_RLD_TOKEN.slice(-4)}`,
    tokenExpiresAt: connection && connection.checkedAt + TOKEN_DAYS * DAY_MS,
    connectionCheckedAt: connection?.checkedAt ?? null,
    ...(!connection && { inventoryAvailability: null, rldInventoryCount: 0 }),
    ...(!staged && { matchedInventoryCount: 0 }),
    ...(!isCutOver && {
      ...NOT_REPORTING,
      phase: 'CUTOVER_REQUIRED',
      setupStatus: biotrackAllowed ? 'NOT_STARTED' : 'BLOCKED_AFTER_CUTOFF',
      setupAvailable: true,
      promptRequired: true,
      checkoutBlocked: !biotrackAllowed,
      catalogMigrationStatus: staged && 'READY',
      cutoverStatus: null,
    }),
  };
}

function readiness(request: StaffRequest) {
  const { connection, staged, missingProfiles } = linkOf(request);
  const count = connection ? inventoryOf(request).length : 0;
  // Each blocker is judged separately, so the caller sees all that remain. A store that is
  // connected and staged but lacks three profiles is BLOCKED by MISSING_COMPLIANCE_PROFILES alone.
  const blockers = [
    ...(connection ? [] : ['NO_PRODUCTION_CONNECTION']),
    ...(staged ? [] : ['INVENTORY_NOT_MAPPED']),
    ...(missingProfiles.length > 0 ? ['MISSING_COMPLIANCE_PROFILES'] : []),
  ];
  return {
    storeId: request.storeId,
    environment: 'PRODUCTION',
    status: blockers.length === 0 ? 'READY' : 'BLOCKED',
    connectionReady: connection !== null,
    connectionCheckedAt: connection?.checkedAt ?? null,
    blockers,
    mappedInventoryCount: staged ? count : 0,
    productionInventoryCount: count,
    missingComplianceProfiles: missingProfiles.length,
    tokenDaysRemaining: connection ? TOKEN_DAYS : 0,
  };
}

const reconciliation = (request: StaffRequest) => ({ snapshotId: linkOf(request).staged?.snapshotId, ambiguous: 0 });

function connect(request: StaffRequest, link: RegulatorLink) {
  if (request.body.accountManagerToken !== TEST_RLD_TOKEN) throw new Error('RLD does not know this token.');
  // A first connection finds something to mend.
  if (!link.connection) {
    // Up to three inventory records are marked as lacking a profile, and the cutover stays blocked
    // until each is repaired. Connecting again doesn't mark them anew, so finished repairs last.
    link.missingProfiles = inventoryOf(request)
      .slice(0, 3)
      .map(({ inventoryId }) => Number(inventoryId));
  }
  link.connection = newConnection();
  link.version++;
  return transitionStatus(request);
}

function activate(request: StaffRequest, link: RegulatorLink) {
  const { expectedTransitionVersion, expectedSnapshotId } = request.body;
  // If nothing was staged and no snapshot is sent, both sides are `undefined` and pass here, but
  // the readiness check below still refuses.
  if (expectedTransitionVersion !== link.version || expectedSnapshotId !== link.staged?.snapshotId) {
    throw new Error('The store has changed since it was reviewed. Review the menu again.');
  }
  if (readiness(request).status !== 'READY') throw new Error('The store is not ready for its cutover.');
  link.isCutOver = true;
  link.version++;
  return transitionStatus(request);
}

function findTicket(request: StaffRequest) {
  // `storeId` is left out because it picks the store and not the ticket. One matching field among
  // the rest is enough.
  const asked = [...request.query].filter(([name]) => name !== 'storeId');
  const ticket = linkOf(request).tickets.find((fields) => asked.some(([name, text]) => textOf(fields[name]) === text));
  if (!ticket) throw new Error('RLD has no such dispense.');
  return ticket;
}

/**
 * `parts` are the path's captures after the store id, such as the inventory id of a repair.
 */
type Change = (request: StaffRequest, link: RegulatorLink, ...parts: string[]) => unknown;

const adminWrite = (method: string, path: string, change: Change): StaffRoute =>
  route(method, `${ADMIN}/${path}`, (request, _, ...parts) => {
    // The role is checked on each request before the link is looked up or changed.
    if (!mayConfigure(request)) throw new Error('Only an account administrator can change the RLD connection.');
    return change(request, linkOf(request), ...parts);
  });

/**
 * Builds on `adminWrite`, so the role is checked before the connection. The license and the
 * production setup use `adminWrite` directly because they come before a connection exists.
 */
const connectedWrite = (method: string, path: string, change: Change): StaffRoute =>
  adminWrite(method, path, (request, link, ...parts) => {
    if (!link.connection) throw new Error('Connect this store to RLD first.');
    return change(request, link, ...parts);
  });

/** A dispensary's connection to the regulator, from its license to its cutover. */
export const regulatorRoutes: readonly StaffRoute[] = [
  route('GET', `${STORE}/transition-status`, transitionStatus),
  route('GET', `${STORE}/capabilities`, (request) =>
    demoAnswerWith(request, {
      ...PRODUCTION,
      rldProductionWriteEnabled: linkOf(request).isCutOver,
      ...(!linkOf(request).isCutOver && { ...NOT_REPORTING, activeProvider: 'BIOTRACK' }),
    }),
  ),
  route('GET', `${ADMIN}/rld/production/readiness`, readiness),
  route('GET', `${ADMIN}/rld/catalog-reconciliation`, reconciliation),
  route('GET', `${ADMIN}/inventory-compliance-readiness`, (request) => ({
    missingInventoryIds: linkOf(request).missingProfiles,
  })),
  route('GET', 'cannabis-compliance/orders/lookup', findTicket),

  adminWrite('PUT', 'license-profile', ({ body }, link) => {
    if (asList(body.declaredLicenseTypes).length === 0) throw new Error('Declare at least one activity.');
    link.license = body;
    return body;
  }),
  adminWrite('POST', 'rld/production-setup', connect),
  connectedWrite('POST', 'rld/production/connection-check', (_, link) => {
    // The check renews the connection, and with it the token's expiry date, but leaves the version
    // alone, so a menu already reviewed can still be activated.
    link.connection = newConnection();
    return { connected: true, posApiConnectionStatus: 'CONNECTED' };
  }),
  connectedWrite('POST', 'rld/production/inventory-refresh', (request) => ({ count: inventoryOf(request).length })),
  connectedWrite('POST', 'rld/production/delivery-options-refresh', () => ({ drivers: [], vehicles: [] })),
  connectedWrite('PUT', 'rld/compliance-type-mappings', askDemo),
  connectedWrite('POST', 'inventory/{n}/compliance-profile/repair', (request, link, id = '') => {
    // The path gives text while `missingProfiles` holds numbers. Without the conversion the strict
    // comparisons below would match nothing.
    const inventoryId = Number(id);
    if (!inventoryOf(request).some((item) => item.inventoryId === inventoryId))
      throw new Error('RLD has no such record.');
    link.missingProfiles = link.missingProfiles.filter((other) => other !== inventoryId);
    return { inventoryId };
  }),
  connectedWrite('POST', 'rld/catalog-reconciliation/stage', (request, link) => {
    if (request.body.menuId !== 1) throw new Error('The store has no such menu.');
    // The version is raised first and then serves as the snapshot's id. From version 4, staging
    // gives version 5 and snapshot 5, and activation must send both. Staging again gives 6, which
    // outdates the earlier review.
    link.staged = { snapshotId: ++link.version, menuId: 1 };
    return reconciliation(request);
  }),
  connectedWrite('POST', 'rld/production/activate', activate),
];
