import { useStore } from '@brivel/core';
import type { CartLineItem } from '@brivel/records';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { useMemo } from 'react';
import { ProductDetailModal, type ProductDetailModalProps } from '../../catalog';
import { useRegisterFields } from '../sale-register';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import { useCashierSession } from '../use-cashier-session';
import { BundleComplianceStep } from './bundle-compliance-step';
import type { BundleSetupStep } from './bundle-setup-flow';

const NO_LINES: readonly CartLineItem[] = [];

/** The one product sheet: for a tapped product, for a line, and for each product of a deal that needs setup. */
export function ProductSheets({ sale }: OfSale) {
  const step = useStore(sale.bundleSetup, (state) => state.step);
  const offerStep = useStore(sale.register, (view) => view.productDetailModal.emailOfferStep);
  const isCannabis = useStore(sale.register, (view) => isCannabisBusiness(view.session.businessType));
  // Each step starts afresh, also when it is about the same product as the one before.
  if (step && isCannabis)
    return <BundleComplianceStep key={`bundle-compliance-${step.index}`} sale={sale} step={step} />;
  if (step) return <BundleStepSheet key={`bundle-step-${step.index}`} sale={sale} step={step} />;
  return <RegularSheet key={offerStep ? `email-special-${offerStep.index}` : 'regular-product'} sale={sale} />;
}

function useSharedInputs({ register, bundleSetup }: OfSale['sale']) {
  const {
    operatingStoreId: storeId,
    operatingMenuId,
    productDetailModal: sheet,
    cannabisSaleMode: saleMode,
  } = useRegisterFields(register, 'operatingStoreId', 'operatingMenuId', 'productDetailModal', 'cannabisSaleMode');
  const stationId = useCashierSession((session) => session.stationId);
  const setupError = useStore(bundleSetup, (state) => state.error);
  const offerError = useStore(register, (view) => (view.productDetailModal.marketingOfferPending ? view.error : null));
  return {
    recommendationMenuId: operatingMenuId,
    saleMode,
    editingLineId: sheet.editingLineId,
    editingLine: sheet.editingLine,
    scaleContext: useMemo(() => ({ storeId, stationId }), [storeId, stationId]),
    externalError: setupError ?? offerError,
  } satisfies Partial<ProductDetailModalProps>;
}

function RegularSheet({ sale }: OfSale) {
  const { register } = sale;
  const sheet = useStore(register, (view) => view.productDetailModal);
  // A closed sheet has no use for the cart, and need not be drawn at every change of it.
  const cart = useStore(register, ({ productDetailModal: { visible, stagedCart }, ticketCart }) =>
    visible ? (stagedCart ?? ticketCart) : NO_LINES,
  );
  return (
    <ProductDetailModal
      {...useSharedInputs(sale)}
      visible={sheet.visible}
      product={sheet.product}
      loading={sheet.loading}
      initialCart={cart}
      fixedQuantity={sheet.emailOfferFixedQuantity}
      offerNotice={sheet.offerNotice}
      offerStep={sheet.emailOfferStep}
      personalOffer={sheet.personalOffer}
      recommendationsEnabled={!sheet.marketingOfferPending}
      onAddToCart={register.actions.onProductDetailConfirmCart}
      onClose={register.actions.onCloseProductDetail}
    />
  );
}

function BundleStepSheet({ sale, step }: OfSale & { readonly step: BundleSetupStep }) {
  return (
    <ProductDetailModal
      {...useSharedInputs(sale)}
      visible
      product={step.product}
      loading={step.product === null}
      initialCart={NO_LINES}
      fixedQuantity={step.pick.quantity}
      requirePriceSetup
      bundleStep={{ index: step.index + 1, total: step.total }}
      recommendationsEnabled={false}
      onAddToCart={sale.bundleSetup.completeStep}
      onClose={() => sale.bundleSetup.closeStep(step.index)}
    />
  );
}
