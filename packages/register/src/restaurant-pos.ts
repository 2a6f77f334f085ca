/*
 * Wires a register together from its parts and options. The core is built first, the sale terms
 * read from that core, and the view model and the assembled register then share both, so they
 * answer from the same state. The sale terms join the compliance functions with the payment
 * options.
 */
import { authStore } from '@brivel/core';
import type { SaleTerms } from './actions/action-context.types';
import { assembleRestaurantPos, type RestaurantPos } from './assemble-register';
import { createCannabisCompliance } from './compliance/compliance';
import { createRegisterCore, type RegisterCore, type RegisterParts } from './register-core';
import { paymentOptionsOf } from './sale-terms/payment-options';
import type { RestaurantPosOptions } from './state/register-state';
import { rememberLast } from './state/remember';
import { createRestaurantPosViewModel } from './view-model/view-model';

/** What may be sold and how it may be paid. */
export function createSaleTerms(core: RegisterCore): SaleTerms {
  const compliance = createCannabisCompliance(core);
  const paymentOptions = rememberLast(paymentOptionsOf);

  function getPaymentOptions() {
    // State, station, tenant and reader are read afresh on each call, so a change in one of them
    // shows in the next result.
    const { snapshot, testMode } = core.getState();
    const { selectedStationId } = core.session.getWorkspaceSession().workspaceView;
    const { tenantSlug } = authStore.getState();
    return paymentOptions(snapshot, testMode, tenantSlug, selectedStationId, core.getDebitReaderEnabled());
  }

  return { ...compliance, getPaymentOptions };
}

/** The whole register. It does nothing until it is started. */
export function createRestaurantPos(parts: RegisterParts, options: RestaurantPosOptions = {}): RestaurantPos {
  const core = createRegisterCore(parts, options);
  const terms = createSaleTerms(core);
  return assembleRestaurantPos(core, { terms, readViewModel: createRestaurantPosViewModel(core, terms) });
}
