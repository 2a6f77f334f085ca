import { rldProductDescription, withRldCannabisAliases } from '@brivel/cannabis';
import { useTranslation } from '@brivel/core';
import { amountAdvice } from '@brivel/sale-rules';
import { Button, Stack, Text, TextField } from '@brivel/ui';
import { CashPriceNotice } from '../cash-price-notice';
import { RecommendationsSection } from './recommendations/recommendations-section';
import { regulatorRows } from './regulator-rows';
import { AddOns } from './sections/add-ons';
import { OptionGroup } from './sections/option-group';
import { PriceTierSection } from './sections/price-tier-section';
import { InventoryDetails, KeyFacts } from './sections/regulator-facts';
import { ReviewedMenuFacts } from './sections/reviewed-menu-facts';
import { CompactProductSection, Section } from './sections/section';
import type { SheetView } from './sheet-view';

interface SheetBodyProps extends SheetView {
  readonly onWeight: (quantity: number) => void;
  readonly onEditCannabis?: () => void;
}

export function SheetBody({ onWeight, onEditCannabis, ...view }: SheetBodyProps) {
  const { t } = useTranslation();
  const { flow, state, facts } = view;
  const { sheetProduct, cannabis } = facts;
  const rows = regulatorRows(cannabis);
  const description = rldProductDescription(withRldCannabisAliases(cannabis), sheetProduct.shortDescription ?? '');

  return (
    <>
      <Stack gap="md">
        <KeyFacts rows={rows} />
        {description ? (
          <CompactProductSection title="Description">
            <Text>{description}</Text>
          </CompactProductSection>
        ) : null}
        <PriceTierSection {...view} onWeight={onWeight} />
        <InventoryDetails rows={rows} />
        {cannabis && onEditCannabis && (
          <Button
            variant="secondary"
            label="Edit cannabis details & strain tag ↗"
            aria-label="Edit cannabis details and strain tag"
            onPress={onEditCannabis}
          />
        )}
        {facts.needsPriceSetup && (
          <Section title="Set product price before adding">
            <TextField
              hideLabel
              large
              label="Product price"
              prefix="$"
              placeholder="0.00"
              inputMode="decimal"
              value={state.priceInput}
              error={amountAdvice(state.priceInput)}
              onChangeText={flow.setPriceInput}
              onSubmit={() => void flow.handleAdd()}
            />
          </Section>
        )}
        <CashPriceNotice disclaimer={sheetProduct.pricing?.disclaimer} />
        <ReviewedMenuFacts product={sheetProduct} />
      </Stack>
      {sheetProduct.productVariantGroups?.map((group) => (
        <OptionGroup
          key={group.id}
          group={group}
          chosen={state.selectedVariants.get(Number(group.id))}
          coupon={state.props.coupon}
          onToggle={flow.toggleVariant}
        />
      ))}
      <AddOns addOns={sheetProduct.productAddOnList} counts={state.addonQuantities} onStep={flow.stepAddOn} />
      <Section title={state.lineNote ? 'Note · Added' : 'Add a note'}>
        <TextField
          hideLabel
          multiline
          label={t('productDetail:notes')}
          placeholder={t('productDetail:notes')}
          value={state.lineNote}
          onChangeText={flow.setLineNote}
        />
      </Section>
      <RecommendationsSection {...view} />
    </>
  );
}
