import { authStore } from '@brivel/core';
import type { SaleTerms } from './actions/action-context.types';
import type { RestaurantPosCannabisActions } from './actions/actions.types';
import { assembleRestaurantPos, type RestaurantPos } from './assemble-register';
import { createCannabisCompliance } from './compliance/compliance';
import { createRegisterCore, type RegisterCore, type RegisterParts } from './register-core';
import { paymentOptionsOf } from './sale-terms/payment-options';
import type { RestaurantPosOptions } from './state/register-state';
import { rememberLast } from './state/remember';
import { createRestaurantPosViewModel } from './view-model/view-model';

/** What may be sold and how it may be paid, with the one handler that has a say in it. */
export function createSaleTerms(core: RegisterCore): { terms: SaleTerms; actions: RestaurantPosCannabisActions } {
  const { actions, ...compliance } = createCannabisCompliance(core);
  const paymentOptions = rememberLast(paymentOptionsOf);

  function getPaymentOptions() {
    const { snapshot, testMode } = core.getState();
    const { selectedStationId } = core.session.getWorkspaceSession().workspaceView;
    const { tenantSlug } = authStore.getState();
    return paymentOptions(snapshot, testMode, tenantSlug, selectedStationId, core.getDebitReaderEnabled());
  }

  return { terms: { ...compliance, getPaymentOptions }, actions };
}

/** The whole register. It does nothing until it is started. */
export function createRestaurantPos(parts: RegisterParts, options: RestaurantPosOptions = {}): RestaurantPos {
  const core = createRegisterCore(parts, options);
  const { terms, actions } = createSaleTerms(core);
  return assembleRestaurantPos(core, { terms, actions, readViewModel: createRestaurantPosViewModel(core, terms) });
}
