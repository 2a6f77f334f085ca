import { useStore } from '@brivel/core';
import { memo } from 'react';
import { CannabisReceiptLicensePrompt } from '../../regulator';
import { BundleSheets } from '../bundles/bundle-sheets';
import { CustomLineSheet } from '../cart/custom-line-edit-modal';
import { DiscountSheets } from '../discounts/discount-sheets';
import { EmailOfferSheets } from '../email-offers/email-offer-sheets';
import { OrderSetupSheet } from '../order-setup/order-setup-sheet';
import { holdsPayment, showsTenderSheet } from '../payment/payment-flow';
import { PaymentSheets } from '../payment/payment-sheets';
import { ProductSheets } from '../product-setup/product-sheets';
import { useRegisterFields } from '../sale-register';
import type { OfSale } from './sale-screen-flow';
import { SavingOverlay } from './saving-overlay';

/** Every sheet of the sale screen. Each selects its own inputs; of two that open together, the later is on top. */
export const SaleSheets = memo(function SaleSheets({ sale }: OfSale) {
  const { session, operatingStoreId } = useRegisterFields(sale.register, 'session', 'operatingStoreId');
  return (
    <>
      <OrderSetupSheet sale={sale} />
      <ProductSheets sale={sale} />
      <BundleSheets sale={sale} />
      <CustomLineSheet sale={sale} />
      <EmailOfferSheets sale={sale} />
      <PaymentSheets sale={sale} />
      <DiscountSheets sale={sale} />
      <CannabisReceiptLicensePrompt businessType={session.businessType} storeId={operatingStoreId} />
      <Wait sale={sale} />
    </>
  );
});

const WAITS = {
  calculating: { title: 'Calculating total…', text: 'Checking the order total and sale requirements before payment.' },
  saving: { title: 'Saving your order…', text: 'Hang tight, this only takes a moment.' },
};

function Wait({ sale }: OfSale) {
  const businessType = useStore(sale.register, (view) => view.session.businessType);
  const isLoading = useStore(sale.register, (view) => view.status === 'loading');
  const hasPayment = useStore(sale.register, holdsPayment);
  const payment = useStore(sale.payment, (state) => state);
  // A payment under way is never covered.
  const isBusy = (payment.preflightRunning || isLoading) && !hasPayment && !showsTenderSheet(payment);
  const words = WAITS[payment.preflightRunning ? 'calculating' : 'saving'];
  return <SavingOverlay visible={isBusy} businessType={businessType} {...words} />;
}
