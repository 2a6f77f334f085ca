import type { RegisterCore } from '../register-core';
import type { RestaurantPosActionContext, SaleTerms } from './action-context.types';

export function createActionContext(core: RegisterCore, terms: SaleTerms): RestaurantPosActionContext {
  return {
    ...core.writes,
    ...core.services,
    validateCannabisCartChange: terms.validateCannabisCartChange,
    onCannabisRoomTypeChange: terms.onCannabisRoomTypeChange,
    get products() {
      return core.getState().products;
    },
    get guestResults() {
      return core.getState().guestResults;
    },
    get cashConfirmation() {
      return core.getState().cashConfirmation;
    },
    get terminalPayment() {
      return core.getState().terminalPayment;
    },
    get networkOnline() {
      return core.isNetworkOnline();
    },
    get workspaceSession() {
      return core.session.getWorkspaceSession();
    },
    get paymentOptions() {
      return terms.getPaymentOptions();
    },
    get anonymousGuestEnabled() {
      return terms.isAnonymousGuestEnabled();
    },
    get cannabisCompliance() {
      return terms.getCannabisCompliance();
    },
  };
}
