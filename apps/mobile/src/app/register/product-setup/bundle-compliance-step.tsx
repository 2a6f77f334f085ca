import { buildCartLineFromDetail } from '@brivel/catalog';
import { useStore } from '@brivel/core';
import type { ProductDetail } from '@brivel/records';
import { automaticBundleCannabisSetupNeeds } from '@brivel/register';
import { BusyOverlay } from '@brivel/ui';
import { RldProductSetupModal } from '../../catalog';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import type { BundleSetupStep } from './bundle-setup-flow';

/** In a dispensary a deal's product is completed in the setup sheet, and has nothing to choose. */
export function BundleComplianceStep({
  sale: { register, bundleSetup },
  step,
}: OfSale & { readonly step: BundleSetupStep }) {
  const storeId = useStore(register, (view) => view.operatingStoreId);
  const error = useStore(bundleSetup, (state) => state.error);
  const { product, index, total, pick } = step;
  if (!product) return <BusyOverlay visible title="Loading…" />;

  const lineOf = (saved: ProductDetail) =>
    buildCartLineFromDetail({
      product: saved,
      quantity: pick.quantity,
      selectedVariants: new Map(),
      addonQuantities: new Map(),
      lineNote: '',
    });
  return (
    <RldProductSetupModal
      {...automaticBundleCannabisSetupNeeds(product, step.hasStrainTag)}
      needsPrice={!(Number(product.basePrice) > 0)}
      product={product}
      storeId={storeId}
      externalError={error}
      bundleStep={{ index: index + 1, total }}
      onClose={() => bundleSetup.closeStep(index)}
      onSaved={(saved) => bundleSetup.completeStep([lineOf(saved)])}
    />
  );
}
