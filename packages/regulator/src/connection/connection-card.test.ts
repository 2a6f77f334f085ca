import { failure, heldReply, inTurn, scriptAppService, settle, shown, type Script } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { createRldConnection } from './connection-card';
import { canScheduleCutover } from './cutover';
import { createRldOrderLookup } from './order-lookup';
import { repairableRecords } from './profile-repair';

const ADMIN = 'cannabis-compliance/admin/stores/3';
const STATUS = 'GET cannabis-compliance/stores/3/transition-status';
const READINESS = `GET ${ADMIN}/rld/production/readiness`;
const RECONCILIATION = `GET ${ADMIN}/rld/catalog-reconciliation`;
const ACTIVATE = `POST ${ADMIN}/rld/production/activate`;
const repairOf = (id: number) => `POST ${ADMIN}/inventory/${id}/compliance-profile/repair`;
const stockOf = (room: string) => `GET cannabis-compliance/inventory?storeId=3&roomType=${room}`;

const CONNECTED = {
  storeId: 3,
  rldEnvironment: 'PRODUCTION',
  rldOrganizationId: 5,
  rldLocationId: 6,
  maskedToken: '••',
  canSelfConfigure: true,
  transitionVersion: 8,
};

const lacking = (missingInventoryIds: number[]) => ({
  [READINESS]: { status: 'BLOCKED', missingComplianceProfiles: missingInventoryIds.length },
  [`GET ${ADMIN}/inventory-compliance-readiness`]: { missingInventoryIds },
});

async function openCard(script: Script = {}) {
  const service = scriptAppService({
    [STATUS]: CONNECTED,
    [READINESS]: { status: 'READY' },
    [RECONCILIATION]: { snapshotId: 41, ambiguous: 0 },
    [ACTIVATE]: { ...CONNECTED, setupStatus: 'ACTIVE' },
    ...script,
  });
  const onConnected = vi.fn<() => void>();
  const card = await shown(createRldConnection({ storeId: 3, initialStatus: null, onConnected }));
  const bodyOf = (call: string) => service.requests.find(({ method, path }) => `${method} ${path}` === call)?.body;
  return { card, service, bodyOf, onConnected };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test.each([
  [
    ['UNKNOWN', 'VERTICALLY_INTEGRATED'],
    ['RETAIL_DISPENSE', 'PACKAGE_LIFECYCLE', 'MANUFACTURING'],
  ],
  [
    ['LABORATORY', 'COURIER', 'RETAILER'],
    ['RETAIL_DISPENSE', 'COURIER', 'DELIVERY', 'LABORATORY'],
  ],
  [['CONSUMPTION_AREA'], []],
])('the activities %j give %j', async (declaredLicenseTypes, capabilities) => {
  const { card, bodyOf } = await openCard({
    [STATUS]: { licenseProfile: { declaredLicenseTypes, licenseNumber: ' ' } },
  });
  await card.saveLicenseProfile();
  expect(bodyOf(`PUT ${ADMIN}/license-profile`)).toEqual({
    declaredLicenseTypes: declaredLicenseTypes.filter((code) => code !== 'UNKNOWN'),
    capabilities,
    licenseNumber: null,
    jurisdiction: 'NM',
  });
});

test.each<[string, Script]>([
  ['blocked', { [READINESS]: { status: 'BLOCKED' } }],
  ['of unknown readiness', { [READINESS]: failure(400) }],
  ['without a reviewed menu', { [RECONCILIATION]: { ambiguous: 0 } }],
  ['with ambiguous matches', { [RECONCILIATION]: { snapshotId: 41, ambiguous: 3 } }],
])('a store %s is not cut over', async (_, script) => {
  const { card, service } = await openCard(script);
  await card.scheduleCutover();
  expect(canScheduleCutover(card.getState())).toBe(false);
  expect(service.sent()).not.toContain(ACTIVATE);
});

test.each([true, false])('the cutover names what was reviewed (BioTrack allowed: %s)', async (biotrackAllowed) => {
  const { card, bodyOf, onConnected } = await openCard({ [STATUS]: { ...CONNECTED, biotrackAllowed } });
  await card.scheduleCutover();
  expect(bodyOf(ACTIVATE)).toEqual({
    activateNow: !biotrackAllowed,
    expectedTransitionVersion: 8,
    expectedSnapshotId: 41,
  });
  expect(onConnected.mock.calls).toEqual([[{ ...CONNECTED, setupStatus: 'ACTIVE' }]]);
});

test('an empty reply about the affected products is a failure, not a store without any', async () => {
  const { card } = await openCard({ ...lacking([7]), [`GET ${ADMIN}/inventory-compliance-readiness`]: null });
  expect(card.getState().affectedError).toBe('Affected products could not be loaded.');
});

test('an empty status after a review is a failure, and the store stays connected', async () => {
  const { card, service } = await openCard();
  service.script[STATUS] = null;
  card.typeCatalogMenu('4');
  await card.stageCatalog();
  expect(card.getState()).toMatchObject({ status: CONNECTED, actionError: 'NM RLD connection status is unavailable.' });
});

test.each([ACTIVATE, READINESS])('a card that closes during %s writes nothing and tells no host', async (call) => {
  const { card, service, onConnected } = await openCard();
  const held = heldReply();
  service.script[call] = held.reply;
  void card.scheduleCutover();
  await settle();
  card.leave();
  const before = card.getState();
  await held.release({ ...CONNECTED, status: 'READY' });
  expect(card.getState()).toBe(before);
  expect(onConnected).not.toHaveBeenCalled();
});

test('a connection whose readiness is unreadable stays shown, and the host is not told', async () => {
  const { card, onConnected } = await openCard({ [STATUS]: { storeId: 3 }, [READINESS]: failure(400) });
  await card.finishSetup(CONNECTED);
  expect(card.getState()).toMatchObject({
    status: CONNECTED,
    actionError: expect.stringContaining('is connected, but'),
  });
  expect(onConnected).not.toHaveBeenCalled();
});

test('a connection that shows only as the form closes is followed up like an answered one', async () => {
  const { card, onConnected } = await openCard({ [STATUS]: { storeId: 3 } });
  card.openForm();
  card.closeForm(CONNECTED);
  await settle();
  expect(card.getState()).toMatchObject({ formOpen: false, status: CONNECTED, readiness: { status: 'READY' } });
  expect(onConnected.mock.calls).toEqual([[CONNECTED]]);
});

test('a readiness that could not be read can be asked for again', async () => {
  const { card } = await openCard({ [READINESS]: inTurn(failure(400), { status: 'READY' }) });
  expect(card.getState()).toMatchObject({ readiness: null, readinessFailed: true });
  card.loadCutoverChecks();
  await settle();
  expect(card.getState()).toMatchObject({ readiness: { status: 'READY' }, readinessFailed: false });
});

test.each([
  [{}, '7'],
  [{ catalogMenuId: 4 }, '4'],
])("with %j the menu to preserve is %s: the store's own, unless one was chosen", async (status, menu) => {
  const { card } = await openCard({ [STATUS]: { ...CONNECTED, ...status }, 'GET store/3': { menuId: 7 } });
  expect(card.getState().catalogMenuText).toBe(menu);
});

test('each affected record shows once, from the consumption room first, also when no room has it', async () => {
  const { card } = await openCard({
    ...lacking([2, 9, 2]),
    [STATUS]: { ...CONNECTED, licenseProfile: { declaredLicenseTypes: ['CONSUMPTION_AREA'] } },
    [stockOf('retail')]: { inventory: [{ inventoryId: 2, productName: 'Shop' }] },
    [stockOf('consumption')]: { inventory: [{ inventoryId: '2', productName: 'Lounge' }] },
  });
  expect(card.getState().affectedRecords).toMatchObject([
    { inventoryId: 2, productName: 'Lounge' },
    { inventoryId: 9, productName: '' },
  ]);
});

test('all profiles are repaired two at a time, and a failure stays with its record', async () => {
  const second = heldReply();
  const { card, service } = await openCard({
    ...lacking([1, 2, 3, 4, 5]),
    [repairOf(2)]: second.reply,
    [repairOf(3)]: failure(400, 'Set a saved menu price first.'),
    [repairOf(4)]: failure(400, 'No package size.'),
  });
  const progress = new Set<number | undefined>();
  card.subscribe((state) => progress.add(state.repairAllProgress?.completed));
  void card.repairAllMissingProfiles();
  await card.repairMissingProfile(5);
  await settle();
  expect(service.sent().filter((call) => call.endsWith('repair'))).toEqual([repairOf(1), repairOf(2)]);

  Object.assign(service.script, lacking([3, 4]));
  await second.release({});
  expect([...progress]).toEqual([0, 2, 4, 5, undefined]);
  expect(card.getState().repairMessages[4]).toBe('No package size.');
  expect(repairableRecords(card.getState())).toMatchObject([{ inventoryId: 4 }]);
});

test('the validators load once the store is connected, and a saved one reads the readiness again', async () => {
  const MAPPINGS = `${ADMIN}/rld/compliance-type-mappings`;
  const vape = { productType: 'Vape', complianceCategory: null, mappingSource: 'UNMAPPED', affectedInventoryCount: 1 };
  const { card, service } = await openCard({
    [STATUS]: { storeId: 3, canSelfConfigure: true },
    [`GET ${MAPPINGS}`]: { mappings: [vape] },
    [`PUT ${MAPPINGS}`]: ({ body }) => ({ mappings: [body] }),
    ...lacking([1]),
  });
  expect(card.getState().mappings).toEqual([]);
  await card.finishSetup(CONNECTED);
  await settle();
  expect(card.getState().mappings).toEqual([vape]);

  service.script[READINESS] = { status: 'READY' };
  await card.saveComplianceMapping(vape, 'CONCENTRATE');
  expect(card.getState()).toMatchObject({
    mappings: [{ productType: 'Vape', complianceCategory: 'CONCENTRATE' }],
    readiness: { status: 'READY' },
    affectedRecords: [],
  });
});

test('the order lookup refuses a bad ticket id, and keeps the text for another kind', async () => {
  const LOOKUP = 'GET cannabis-compliance/orders/lookup?storeId=3';
  const service = scriptAppService({ [`${LOOKUP}&orderNumber=1.5`]: { retailDispenseTicketId: 7, items: [{}, {}] } });
  const lookup = createRldOrderLookup(3);
  lookup.type(' 1.5 ');
  await lookup.lookupOrder();
  expect([lookup.getState().lookupError, service.sent()]).toEqual(['Enter a valid RLD retail dispense ticket ID.', []]);

  lookup.chooseKind('order');
  await lookup.lookupOrder();
  expect(lookup.getState()).toMatchObject({
    lookupError: null,
    lookupResult: { totalItems: 2, grandTotalAmount: null },
  });

  lookup.chooseKind('internal');
  await lookup.lookupOrder();
  expect(lookup.getState()).toMatchObject({ lookupError: 'The RLD order could not be found.', lookupResult: null });
});
