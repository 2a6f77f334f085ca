import { useStore } from '@brivel/core';
import { memo } from 'react';
import { CannabisReceiptLicensePrompt } from '../../regulator';
import { BundleSheets } from '../bundles/bundle-sheets';
import { GramLimitSheet } from '../cannabis-prompts/gram-limit-sheet';
import { CustomLineSheet } from '../cart/custom-line-edit-modal';
import { CustomerSheets } from '../customer/customer-sheets';
import { DiscountSheets } from '../discounts/discount-sheets';
import { EmailOfferSheets } from '../email-offers/email-offer-sheets';
import { LabelSheets } from '../labels/label-sheets';
import { OrderSetupSheet } from '../order-setup/order-setup-sheet';
import { showsPaymentSheet } from '../payment/payment-flow';
import { PaymentSheets } from '../payment/payment-sheets';
import { ProductSheets } from '../product-setup/product-sheets';
import { isLoading, useRegisterFields } from '../sale-register';
import { Scanners } from '../scans/scanners';
import type { OfSale } from './sale-screen-flow';
import { SavingOverlay } from './saving-overlay';

/** Every sheet of the sale screen. Each selects its own inputs; of two that open together, the later is on top. */
export const SaleSheets = memo(function SaleSheets({ sale }: OfSale) {
  const { session, operatingStoreId } = useRegisterFields(sale.register, 'session', 'operatingStoreId');
  return (
    <>
      <OrderSetupSheet sale={sale} />
      <Scanners sale={sale} />
      <CustomerSheets sale={sale} />
      <ProductSheets sale={sale} />
      <BundleSheets sale={sale} />
      <CustomLineSheet sale={sale} />
      <EmailOfferSheets sale={sale} />
      <PaymentSheets sale={sale} onPrintLabels={sale.labels.openLines} />
      <LabelSheets sale={sale} />
      <DiscountSheets sale={sale} />
      <GramLimitSheet sale={sale} />
      <CannabisReceiptLicensePrompt businessType={session.businessType} storeId={operatingStoreId} />
      <Wait sale={sale} />
    </>
  );
});

const WAITS = {
  reordering: { title: 'Preparing reorder…', text: 'Checking current prices and availability' },
  organizing: {
    title: 'Organizing RLD products…',
    text: 'Creating product-type categories and refreshing the catalog.',
  },
  calculating: { title: 'Calculating total…', text: 'Checking the order total and sale requirements before payment.' },
  reading: { title: 'Loading…', text: 'Hang tight, this only takes a moment.' },
  saving: { title: 'Saving your order…', text: 'Hang tight, this only takes a moment.' },
};

function Wait({ sale }: OfSale) {
  const businessType = useStore(sale.register, (view) => view.session.businessType);
  const isWaiting = useStore(sale.register, isLoading);
  const isReading = useStore(sale.register, (view) => view.reading !== null);
  const isPaying = useStore(sale.register, showsPaymentSheet);
  const preflightRunning = useStore(sale.payment, (state) => state.preflightRunning);
  const reordering = useStore(sale.reorder, (state) => state.preparing);
  const organizing = useStore(sale.categoryPrompt, (state) => state.organizing);
  // A payment under way is never covered.
  const isBusy = (preflightRunning || isWaiting) && !isPaying;
  function words() {
    if (reordering) return WAITS.reordering;
    if (organizing) return WAITS.organizing;
    if (preflightRunning) return WAITS.calculating;
    return isReading ? WAITS.reading : WAITS.saving;
  }
  return <SavingOverlay visible={reordering || organizing || isBusy} businessType={businessType} {...words()} />;
}
