import { useStore } from '@brivel/core';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { Button } from '@brivel/ui';
import { showsPaymentSheet } from '../payment/payment-flow';
import { isLoading, useRegisterFields } from '../sale-register';
import type { OfSale, SetupPlace } from '../sale-screen/sale-screen-flow';
import { TicketContextPanel } from '../ticket-context/ticket-context-panel';
import { OrderTypeSelector } from './order-type-selector';
import { ServiceModeTabs } from './service-mode-tabs';
import { TableSelector } from './table-selector';

interface OfSetup extends OfSale {
  readonly startsAt: SetupPlace;
}

/** The half of the order setup that is about the open ticket. */
export function TicketSetup({ sale, startsAt }: OfSetup) {
  const { actions } = sale.register;
  const view = useRegisterFields(
    sale.register,
    'serviceMode',
    'tables',
    'selectedTableId',
    'unread',
    'orderTypes',
    'selectedOrderTypeId',
  );
  return (
    <>
      <Button
        variant="secondary"
        icon="scan"
        label="Scan coupon or product"
        aria-label="Scan a coupon or product"
        onPress={sale.scans.openCamera}
      />
      <ServiceModeTabs value={view.serviceMode} onChange={actions.onServiceModeChange} />
      <TableSelector {...view} onSelect={actions.onTableSelect} />
      <OrderTypeSelector {...view} onSelect={actions.onOrderTypeSelect} />
      <OrderDetails sale={sale} startsAt={startsAt} />
    </>
  );
}

function OrderDetails({ sale, startsAt }: OfSetup) {
  const { register } = sale;
  const { actions } = register;
  const { cashOnDelivery, anonymousGuestEnabled, ...view } = useRegisterFields(
    register,
    'operatingStoreId',
    'checkoutFields',
    'guestSearchQuery',
    'selectedGuest',
    'guestResults',
    'anonymousGuest',
    'anonymousGuestEnabled',
    'cashOnDelivery',
  );
  const isRegisterBusy = useStore(register, (now) => isLoading(now) || showsPaymentSheet(now));
  const needsGuest = useStore(register, (now) => isCannabisBusiness(now.session.businessType));
  const hasContext = useStore(register, (now) => now.posPolicy?.features.customerProfileEnhancements === true);
  const isCharging = useStore(sale.payment, (state) => state.preflightRunning);
  return (
    <TicketContextPanel
      {...view}
      startsAt={startsAt}
      needsGuest={needsGuest}
      deliveryPaymentMode={cashOnDelivery ? 'CASH_ON_DELIVERY' : 'PREPAID'}
      disabled={isRegisterBusy || isCharging}
      onAddressBusyChange={sale.setAddressBusy}
      onCheckoutFieldChange={actions.onCheckoutFieldChange}
      onGuestSearchChange={actions.onGuestSearchChange}
      onGuestSearch={actions.onGuestSearch}
      onGuestSelect={actions.onGuestSelect}
      onGuestClear={actions.onGuestClear}
      onGuestPhoneAttach={actions.onGuestPhoneAttach}
      onOpenOrderHistory={sale.customer.openHistory}
      onOpenCustomerHistory={hasContext ? sale.customer.openContext : undefined}
      onGuestAnonymous={anonymousGuestEnabled ? actions.onGuestAnonymous : undefined}
    />
  );
}
