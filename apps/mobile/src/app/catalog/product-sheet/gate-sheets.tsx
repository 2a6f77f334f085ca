/*
 * Puts the sheet flow's state and the gates' state on screen as the modals and the panel that ask
 * for what a cannabis product still lacks. Both components derive their product from the flow
 * through `sheetFacts` and render nothing without it. The gates decide when the modals appear,
 * while the panel waits for one kind of error in the flow. What staff answer goes back through
 * callbacks of the gates, so no state is kept here.
 */
import { rldProductName, withRldCannabisAliases } from '@brivel/cannabis';
import { isRldTypeMappingError, productMenuId } from '@brivel/catalog';
import { useStore } from '@brivel/core';
import type { RefObject } from 'react';
import type { ScrollView } from 'react-native';
import { RldProductSetupModal } from '../cannabis-setup/rld-product-setup-modal';
import { rldTypedItem } from '../product-type/product-type';
import { MobileRldProductTypeConnection } from '../product-type/product-type-connection';
import { CannabisPurchaseCostModal } from '../purchase-cost/cannabis-purchase-cost-modal';
import { ProductStrainTagModal } from '../strain-tag/product-strain-tag-modal';
import type { CannabisGatesFlow } from './cannabis-gates';
import type { ProductSheetFlow } from './product-sheet-flow';
import { lacksPrice, sheetFacts } from './sheet-facts';

interface GateProps {
  readonly flow: ProductSheetFlow;
  readonly gates: CannabisGatesFlow;
}

/** The sheets that stand between a cannabis product and the ticket. */
export function GateSheets({ flow, gates }: GateProps) {
  const state = useStore(flow, (whole) => whole);
  const { strainTagSheetVisible, rldSetupNeeds, editOnly, purchaseCostPrompt } = useStore(gates, (whole) => whole);
  const facts = sheetFacts(state);
  if (!facts) return null;
  const { effectiveRecord: record, sheetProduct, cannabis } = facts;
  // Without a scale context there is no store, and the purchase cost modal then stays away even
  // while its prompt is set.
  const storeId = state.props.scaleContext?.storeId ?? null;
  // Continue and Skip share this call, so both carry on to adding the product. The promise is
  // dropped on purpose; its progress and failure come back through `state.submitting` and
  // `state.error`.
  const addFromPrompt = () => void gates.addFromPurchaseCost();

  return (
    <>
      <ProductStrainTagModal
        visible={strainTagSheetVisible}
        productId={sheetProduct.id}
        productName={rldProductName(withRldCannabisAliases(cannabis), sheetProduct.name ?? '')}
        storeId={storeId}
        menuId={productMenuId(sheetProduct)}
        onClose={gates.closeStrainTag}
        onSaved={gates.onStrainTagSaved}
      />
      {(rldSetupNeeds || editOnly) && (
        <RldProductSetupModal
          key={`setup-${record.id}-${editOnly}`}
          {...(rldSetupNeeds ?? { needsPrice: lacksPrice(record), needsDetails: true, needsTag: true })}
          product={record}
          storeId={storeId}
          editOnly={editOnly}
          externalError={isRldTypeMappingError(state.error) ? state.error : null}
          onClose={gates.closeSetup}
          onSaved={gates.onSetupSaved}
        />
      )}
      {purchaseCostPrompt && storeId ? (
        <CannabisPurchaseCostModal
          key={`cost-${purchaseCostPrompt.product.id}-${storeId}`}
          {...purchaseCostPrompt}
          storeId={storeId}
          submitting={state.submitting}
          error={state.error}
          onClose={gates.closePurchaseCost}
          onContinue={addFromPrompt}
          onSkip={addFromPrompt}
        />
      ) : null}
    </>
  );
}

/** Ends the product sheet's body while the regulator can't place the product's type. */
export function TypeConnection({ flow, gates, body }: GateProps & { readonly body: RefObject<ScrollView | null> }) {
  const state = useStore(flow, (whole) => whole);
  const facts = sheetFacts(state);
  const storeId = state.props.scaleContext?.storeId;
  // The panel depends on `state.error` alone, so it goes as soon as the flow clears or replaces
  // that error. An item is looked up just for a type mapping error; any other error yields null
  // and no panel.
  const item = isRldTypeMappingError(state.error) ? rldTypedItem(facts?.cannabis) : null;
  if (!facts || !item || !storeId) return null;
  // Product and store are bound into `onConnected` while rendering, so a connection that ends late
  // still reports the pair for which it was begun.
  const productId = facts.sheetProduct.id;
  return (
    <MobileRldProductTypeConnection
      key={`${productId}-${storeId}`}
      {...item}
      defaultOpen
      storeId={storeId}
      onConnected={gates.holdTypeConnection(productId, storeId)}
      onEditPackage={gates.editDetails}
      onReveal={(y) => body.current?.scrollTo({ y, animated: true })}
    />
  );
}
