import { brivelApi, cashierApi, hasHttpStatus, sharedRequestCoordinator, type StoreRecord } from '@brivel/api';
import { buildBootstrapSnapshot, getCapabilities, listReply, pickSelectedStore } from '@brivel/catalog';
import {
  authStore,
  createChangeSignal,
  isCannabisBusinessType,
  readStores,
  requiresStoreSelection,
} from '@brivel/core';
import { asRecord, isRecord, statedNumber } from '@brivel/core/values';
import type { BootstrapSnapshot, UnreadPart } from '@brivel/records';
import { parseExciseRateFromSetting, parseTaxRateFromSetting, readTaxIncludedPricing } from '@brivel/sale-rules';
import { loadWorkspaceStage as stage, MobileWorkspaceBootstrapError } from './bootstrap-error';
import { loadFirstMenuPage } from './first-menu-page';

type RawReply =
  | 'basicInfo'
  | 'stores'
  | 'selectedStore'
  | 'tables'
  | 'orderTypes'
  | 'paymentGateways'
  | 'taxSetting'
  | 'cannabisSettings'
  | 'stripeProcessingFee'
  | 'categories'
  | 'products';

export interface RestaurantBootstrap {
  readonly snapshot: BootstrapSnapshot;
  readonly storesLoaded: number;
  readonly selectedStoreId: number | null;
  /** Why the snapshot lacks its `unread` part. */
  readonly silence: MobileWorkspaceBootstrapError | null;
  /** As the service sent them. `orderTypes` is the store's whole list, not the cashier's. */
  readonly raw: Readonly<Record<RawReply, unknown>>;
}

const storeLosses = createChangeSignal();

/** Tells that the store which this device is registered for is no longer among those that sell. */
export const subscribeToStoreLoss = storeLosses.subscribe;

const storeFailure = (message: string) => new MobileWorkspaceBootstrapError('store', new Error(message));

/**
 * The store that this device is registered for. Another one never takes its place in silence: it would get sales with
 * the station and the drawer of the first.
 */
function chooseStore(stores: readonly StoreRecord[] | null | undefined): StoreRecord & { readonly id: number } {
  const listed = readStores(stores);
  const { storeId } = authStore.getState();
  if (storeId !== null && requiresStoreSelection(listed, storeId)) {
    storeLosses.notify();
    throw storeFailure('The store of this register is closed. Choose another store.');
  }
  const store = listed.find(({ id }) => id === storeId) ?? pickSelectedStore(listed);
  if (store && store.id !== null) return { ...store, id: store.id };
  throw storeFailure('No stores were returned for this workspace.');
}

const UNREADABLE = 'The reply could not be read.';

/** Without them a dispensary would open as a restaurant, and sell without limits or excise. */
function readAccountSettings() {
  return stage('account-settings', async () => {
    const settings = await cashierApi.accountSettings.getBasicInfo();
    const mayBeEmpty = !isCannabisBusinessType(authStore.getState().businessType);
    if (settings ? !isRecord(settings) : !mayBeEmpty) throw new Error(UNREADABLE);
    return settings;
  });
}

/** Taken for none, they would put tax on top of prices that include it. */
function readCannabisSettings(storeId: number): Promise<unknown> {
  return stage('cannabis tax settings', async () => {
    const settings = await cashierApi.settings.getCannabisSettings(storeId);
    if (settings && !Array.isArray(settings)) throw new Error(UNREADABLE);
    return settings;
  });
}

/** Null for a business without that tax. Any other failure fails the load, or the register would sell untaxed. */
function readTaxSetting(parameter: 'Tax' | 'Excise Tax'): Promise<unknown> {
  return stage('tax-setting', async () => {
    const setting = await brivelApi.settings.fetchConfigurationByParameter(parameter).catch((error: unknown) => {
      if (hasHttpStatus(error, 404)) return null;
      throw error;
    });
    const parse = parameter === 'Tax' ? parseTaxRateFromSetting : parseExciseRateFromSetting;
    parse(setting);
    return setting;
  });
}

/** A reply that is no list fails here. Taken for an empty one, it would leave no order type to choose, or no table. */
const readList = <Entry>(name: string, read: () => Promise<readonly Entry[] | null | undefined>): Promise<Entry[]> =>
  stage(name, async () => listReply(await read(), UNREADABLE));

/** Prices that include their taxes get no excise on top, on the ticket or on the receipt. */
const exciseRateOf = (setting: unknown, taxIncluded?: boolean): number | undefined =>
  taxIncluded || !isRecord(setting) ? undefined : parseExciseRateFromSetting(setting);

function withExcise(snapshot: BootstrapSnapshot, setting: unknown): BootstrapSnapshot {
  const { storeContext } = snapshot;
  const exciseTaxRate = exciseRateOf(setting, storeContext?.taxIncluded);
  if (!storeContext || exciseTaxRate === undefined) return snapshot;
  return { ...snapshot, storeContext: { ...storeContext, exciseTaxRate } };
}

/** What a dispensary's store context says of them, as it would be if the store were opened now. */
export async function readDispensaryTaxes(storeId: number) {
  // The replies that are kept may be from before a correction.
  sharedRequestCoordinator.invalidateCacheForDomain('settings');
  const [tax, excise, settings] = await Promise.all([
    readTaxSetting('Tax'),
    readTaxSetting('Excise Tax'),
    readCannabisSettings(storeId),
  ]);
  const taxIncluded = readTaxIncludedPricing(settings);
  return { taxRate: parseTaxRateFromSetting(tax), taxIncluded, exciseTaxRate: exciseRateOf(excise, taxIncluded) };
}

export interface BootstrapOptions {
  readonly refresh?: boolean;
  /** Better a shelf without its tables or taxes than an empty register, while the service stays silent about them. */
  readonly opensUnread?: boolean;
}

/** The reads that a store may be opened without. A refusal is an answer, and fails the load. */
function createSideReads(opensUnread: boolean) {
  const missing: { part: UnreadPart; silence: MobileWorkspaceBootstrapError }[] = [];
  const readerOf =
    (part: UnreadPart) =>
    async <Reply>(reply: Promise<Reply>): Promise<Reply | null> => {
      try {
        return await reply;
      } catch (error) {
        const isSilence =
          error instanceof MobileWorkspaceBootstrapError &&
          error.status === null &&
          asRecord(error.cause).name !== 'AbortError';
        if (!opensUnread || !isSilence) throw error;
        missing.push({ part, silence: error });
        return null;
      }
    };
  return {
    details: readerOf('details'),
    terms: readerOf('terms'),
    /** The terms first: without them nothing is sold. */
    firstMissing: () => missing.find(({ part }) => part === 'terms') ?? missing[0],
  };
}

async function loadRestaurantBootstrap(options: BootstrapOptions = {}): Promise<RestaurantBootstrap> {
  const { refresh = false, opensUnread = false } = options;
  const { details, terms, firstMissing } = createSideReads(opensUnread);
  const [accountSettings, stores] = await Promise.all([
    terms(readAccountSettings()),
    stage('store', () => cashierApi.stores.getAll()),
  ]);
  const selectedStore = chooseStore(stores);
  const storeId = selectedStore.id;
  const basicInfo = accountSettings ?? { businessType: authStore.getState().businessType };
  const isCannabis = isCannabisBusinessType(basicInfo.businessType);

  const [
    tables,
    cashierOrderTypes,
    taxSetting,
    exciseSetting,
    stripeProcessingFee,
    paymentCapabilities,
    paymentGateways,
    orderTypes,
    cannabisSettings,
  ] = await Promise.all([
    details(readList('table', () => cashierApi.tables.getAll())),
    terms(readList('cashier order-type', () => cashierApi.orderTypes.getByStoreCashier(storeId))),
    terms(readTaxSetting('Tax')),
    isCannabis ? terms(readTaxSetting('Excise Tax')) : null,
    isCannabis ? null : stage('stripe-processing-fee', () => cashierApi.payments.getStripeProcessingFee()),
    terms(stage('payment-capabilities', () => getCapabilities(storeId))),
    details(stage('payment-gateways', () => cashierApi.payments.getByStore(storeId))),
    details(readList('store order-type', () => cashierApi.orderTypes.getByStore(storeId))),
    isCannabis ? terms(readCannabisSettings(storeId)) : [],
  ]);

  const menuId = statedNumber(selectedStore.menuId);
  const { categories, products } = menuId
    ? await loadFirstMenuPage({ storeId, menuId, isCannabis, refresh })
    : { categories: [], products: [] };

  const shared = { basicInfo, selectedStore, tables, taxSetting, categories, products };
  const snapshot = buildBootstrapSnapshot({
    ...shared,
    orderTypes: cashierOrderTypes,
    paymentCapabilities: paymentCapabilities ?? [],
    taxIncluded: readTaxIncludedPricing(cannabisSettings),
    stripeProcessingFeeEnabled: Boolean(stripeProcessingFee),
  });
  const missing = firstMissing();
  return {
    snapshot: { ...withExcise(snapshot, exciseSetting), ...(missing && { unread: missing.part }) },
    silence: missing?.silence ?? null,
    storesLoaded: stores.length,
    selectedStoreId: storeId,
    raw: { ...shared, stores, orderTypes, paymentGateways, cannabisSettings, stripeProcessingFee },
  };
}

/** All that the register needs to open a store. A failure names its stage, and nothing partial is given unasked. */
export const bootstrapRepository = { loadRestaurantBootstrap };
