import { cashierApi, sessionRepository } from '@brivel/api';
import { scriptAppService, settle, type Script } from '@brivel/api/testing';
import { catalogSyncService } from '@brivel/catalog';
import { actingCashierId, authStore, currentRegisterScope, unlockNativeRegister } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { resetOfflineState } from '@brivel/offline/testing';
import type { RestaurantPosTicket } from '@brivel/records';
import { clearMobileDailyRldMemory, clearMobileRldCatalog } from '@brivel/regulator';
import { onTestFinished } from 'vitest';
import { createActionContext } from '../actions/action-context';
import type { SaleTerms } from '../actions/action-context.types';
import { assembleRestaurantPos } from '../assemble-register';
import { createRegisterCore, type RegisterParts } from '../register-core';
import { createSaleTerms } from '../restaurant-pos';
import type { RestaurantPosOptions } from '../state/register-state';
import { createRestaurantPosViewModel } from '../view-model/view-model';
import { smallStore } from './small-store';

export interface RegisterSetup {
  readonly options?: RestaurantPosOptions;
  readonly parts?: Partial<RegisterParts>;
  /** In place of the register's own. */
  readonly terms?: Partial<SaleTerms>;
}

export interface StoreSetup {
  readonly businessType?: string;
  /** Laid over `smallStore`. An entry without a query answers every query. */
  readonly script?: Script;
}

/** As the employee's PIN does. Call it again after a change of cashier. */
export function unlockRegister(): void {
  unlockNativeRegister(currentRegisterScope(), actingCashierId());
}

/** Signs Jo in at the small store and its register. The answer's `script` may be changed at any time. */
export async function prepareStore({ businessType = 'restaurant', script = {} }: StoreSetup = {}) {
  resetCoreState();
  await resetOfflineState();
  clearMobileRldCatalog();
  clearMobileDailyRldMemory();
  const service = scriptAppService(
    new Proxy(
      { ...smallStore(businessType), ...script },
      { get: (entries, key: string) => (key in entries ? entries[key] : entries[key.replace(/\?.*/, '')]) },
    ),
  );
  await signInForTest({ businessType });
  await sessionRepository.setActingCashier({ id: 12, employeeName: 'Jo Owner', role: 'OWNER' });
  return service;
}

/** A register over whatever is signed in and stored; a second one plays a restart. It closes with the test. */
export async function startRegister({ options, parts, terms }: RegisterSetup = {}) {
  const core = createRegisterCore(
    {
      loginWithTypedPassword: (email, typed, tenant) => cashierApi.auth.loginWithPassword(email, typed.trim(), tenant),
      signOutBlocker: async () => null,
      changeAccount: (token, { workspace }) => authStore.setAuth(token, workspace),
      ...parts,
    },
    options,
  );
  const saleTerms = { ...createSaleTerms(core), ...terms };
  const register = assembleRestaurantPos(core, {
    terms: saleTerms,
    readViewModel: createRestaurantPosViewModel(core, saleTerms),
  });
  const close = register.start();
  onTestFinished(() => {
    close();
    catalogSyncService.stopAutoSync();
  });
  await settle();

  return {
    register,
    core,
    close,
    actions: register.actions,
    context: createActionContext(core, saleTerms),
    state: core.getState,
    ticket: () => core.getState().ticket,
    session: () => core.session.getWorkspaceSession().workspaceView,
  };
}

/** The small store's register, loaded and unlocked, with these fields on its ticket. */
export async function openRegister(
  setup: StoreSetup & RegisterSetup & { readonly ticket?: Partial<RestaurantPosTicket> } = {},
) {
  const service = await prepareStore(setup);
  const opened = await startRegister(setup);
  unlockRegister();
  if (setup.ticket) opened.core.stampTicket(setup.ticket);
  await settle();
  return { ...opened, service };
}
