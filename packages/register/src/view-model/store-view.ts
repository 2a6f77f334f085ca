import type { ActiveCashierSession } from '@brivel/core';
import type { BootstrapSnapshot, PaymentCapability, PosOrderType, PosTable } from '@brivel/records';
import type {
  OrderTypeView,
  PaymentFeeContext,
  PaymentOptionView,
  StoreSessionView,
  TableView,
} from './view-model.types';

export function storeHeaderOf(snapshot: BootstrapSnapshot | null, cashier: ActiveCashierSession): StoreSessionView {
  const store = snapshot?.storeContext;
  return {
    restaurantName: snapshot?.restaurantName || 'Brivel',
    storeName: store?.name || 'No store selected',
    storeAddress: store?.address || 'Store address unavailable',
    cashierName: cashier.cashierName || cashier.profileName || 'Session Needed',
    cashierRole: cashier.cashierRole || cashier.profileRole || 'Auth Required',
    businessType: snapshot?.businessType || 'restaurant',
    currencyCode: store?.currencyCode || 'USD',
  };
}

export function paymentFeeContextOf(snapshot: BootstrapSnapshot | null): PaymentFeeContext {
  const enabled = Boolean(snapshot?.stripeProcessingFeeEnabled);
  const taxRate = snapshot?.storeContext?.taxRate;
  return {
    enabled,
    useConnectedAccounts: enabled,
    restaurantName: snapshot?.restaurantName ?? null,
    businessType: snapshot?.businessType ?? snapshot?.storeContext?.businessType ?? null,
    taxRatePercent: taxRate == null ? null : taxRate * 100,
  };
}

export function tableOf(table: PosTable, isSelected = false): TableView {
  return { ...table, status: isSelected ? 'occupied' : 'open' };
}

export function orderTypeOf({ id, label, active, rawType }: PosOrderType): OrderTypeView {
  return { id, label, active, rawType };
}

export function paymentOptionOf({ active: _active, ...option }: PaymentCapability): PaymentOptionView {
  return option;
}
