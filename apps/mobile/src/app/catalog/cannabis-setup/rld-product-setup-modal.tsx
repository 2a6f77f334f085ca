/*
 * Shows the sheet that collects what a cannabis product still needs before it is sold, or corrects
 * its details in edit mode. The needs flags choose the cards, while the typed values live in a
 * setup flow that the cards read and change. Layout effects keep that flow in step with the store,
 * product type and tags. Saving hands the current props to the flow, and setupToSave decides
 * whether the save button is enabled. The flow's shown state switches between this sheet and the
 * manufacturer manager.
 */
import { isRldCannabisRecord } from '@brivel/cannabis';
import {
  isRldTypeMappingError,
  productCannabisRecord,
  productManufacturer,
  productMenuId,
  rldProductSetupMetadata,
} from '@brivel/catalog';
import type { ProductDetail } from '@brivel/records';
import { amountAdvice } from '@brivel/sale-rules';
import {
  Button,
  Card,
  FORM_SCROLLING,
  Grid,
  IconButton,
  Notice,
  Row,
  Sheet,
  space,
  Stack,
  Text,
  TextField,
  useLayout,
} from '@brivel/ui';
import { useLayoutEffect, useRef } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { AdminPinGatePrompt, useRunningFlow } from '../../common';
import { Eyebrow } from '../eyebrow';
import { ManufacturerManager } from '../manufacturers/manufacturer-manager';
import { rldSetupProductType, rldTypedItem } from '../product-type/product-type';
import { MobileRldProductTypeConnection } from '../product-type/product-type-connection';
import { MobileRldProductTypeSetup } from '../product-type/product-type-setup';
import { SummaryBox } from '../summary-box';
import { useManufacturers } from '../use-manufacturers';
import { LabDataCard, ManufacturerCard, PackageCard, StrainTagCard } from './setup-fields';
import { createSetupFlow, missingFromSetup, setupToSave } from './setup-flow';
import type { RldProductSetupModalProps as Props } from './setup-props';

/**
 * A bundle step wins over the kind of record: index 2 of total 3 gives "BUNDLE ITEM 2 OF 3 ·
 * CANNABIS DETAILS".
 */
function headingOf({ bundleStep, product }: Props): string {
  if (bundleStep) return `BUNDLE ITEM ${bundleStep.index} OF ${bundleStep.total} · CANNABIS DETAILS`;
  return isRldCannabisRecord(productCannabisRecord(product)) ? 'NEW MEXICO COMPLIANCE' : 'CANNABIS PRODUCT DETAILS';
}

/**
 * Completes a cannabis product before its sale, or corrects it later. It is open for as long as it is mounted, and
 * each product and mode needs a key of its own.
 */
export function RldProductSetupModal(props: Props) {
  const { product, storeId, needsPrice, needsDetails, needsTag, editOnly, onClose } = props;
  const { id: productId, controlledTags } = product;
  const model = productCannabisRecord(product);
  const menuId = productMenuId(product);
  const productType = rldSetupProductType(model);
  const { isWide, gutter } = useLayout();
  const body = useRef<ScrollView>(null);
  // The factory sees the props of the render that runs it. That is why save, missingFromSetup and
  // setupToSave are each handed the current props below.
  const [flow, state] = useRunningFlow(() => createSetupFlow(props));
  // Only the manufacturer card uses this list, and it shows only when details are needed;
  // otherwise null is passed in place of a menu.
  const { manufacturers, replaceProducts } = useManufacturers(needsDetails ? menuId : null);
  // Whatever follow returns serves as the effect's cleanup, before the store or product type
  // changes and on unmount.
  useLayoutEffect(() => flow.purchaseLimit.follow(storeId, productType), [flow, storeId, productType]);
  // The dependency is the raw controlledTags, and the empty default is made inside the effect. A
  // default made during render would be a new array each time and would restart the effect on
  // every render.
  useLayoutEffect(
    () => (needsTag ? flow.followTags(productId, controlledTags ?? []) : undefined),
    [flow, needsTag, productId, controlledTags],
  );

  // The manager may rename the manufacturer of this very product. The draft then takes the new
  // name, since it would otherwise keep the old one and could write it back on save. Products
  // other than this one only refresh the list.
  function takeRenamed(products: ProductDetail[]) {
    replaceProducts(products);
    const own = products.find(({ id }) => id === productId);
    if (own) flow.changeDraft({ manufacturer: productManufacturer(own) });
  }

  // While a save runs, closing, cancelling and the inputs here are locked, so the form cannot
  // change or vanish under it.
  const { saving } = state;
  // Used by the save button and by the done key of the price field. The key does not go through
  // the button's disabled state.
  const save = () => void flow.save(props);
  // When present, its card takes the place of the package inputs, even if details are needed.
  const labData = rldProductSetupMetadata(model);
  // Set only while the current error is a type mapping error. Connecting the type clears that
  // error, which also removes the connection card.
  const unmappedItem = isRldTypeMappingError(state.error) ? rldTypedItem(model) : null;
  // An id of 0 counts as missing, just like null. Without a place the footer explains what to do
  // and manufacturers cannot be managed.
  const hasPlace = Boolean(storeId && menuId);
  // Details fill both columns, with the package on the left and the manufacturer on the right. So
  // needsDetails alone gives two columns on a wide screen, while needsTag alone gives one column
  // at full width.
  const hasFirstColumn = needsTag || needsDetails;
  const hasSecondColumn = needsDetails || needsPrice;
  // Nothing is listed while tags load, because a tag could be reported as missing before it is
  // known whether the product has one.
  const missing = state.tagsLoading ? [] : missingFromSetup(state, props);
  const saveLabel = editOnly ? 'Save details' : 'Save setup & add';

  // The sheet is hidden through visible and stays mounted while the manager is open. Its own
  // scrolling is off, so the inner ScrollView scrolls instead; negative margins stretch that to
  // the sheet's edges and equal side padding moves the content back in. A gutter of 16 gives
  // margins of -16 and padding of 16.
  return (
    <>
      <Sheet
        visible={state.shown === 'form'}
        width="full"
        scroll={false}
        eyebrow={<Eyebrow tone="primary">{headingOf(props)}</Eyebrow>}
        title={editOnly ? 'Edit cannabis details' : 'Finish product setup'}
        subtitle={
          editOnly
            ? 'Update the details used at checkout and on labels.'
            : 'Complete the required details before adding this product.'
        }
        onClose={saving ? undefined : onClose}
        closeLabel={null}
        actions={
          <IconButton icon="close" tone="muted" label="Close cannabis details" disabled={saving} onPress={onClose} />
        }
        footer={
          <>
            <Notice kind="error" message={state.error || props.externalError} />
            {!hasPlace && (
              <Notice kind="error" message="Reopen the product from a loaded store and menu to save setup." />
            )}
            {missing.length > 0 && (
              <Text variant="caption" tone="muted">
                {`Still needed: ${missing.join(', ')}.`}
              </Text>
            )}
            <Row align="stretch">
              <Button large variant="secondary" label="Cancel" disabled={saving} onPress={onClose} />
              <Button
                large
                label={saving ? 'Saving...' : saveLabel}
                disabled={!setupToSave(state, props)}
                onPress={save}
                style={styles.fill}
              />
            </Row>
          </>
        }
      >
        <ScrollView
          {...FORM_SCROLLING}
          ref={body}
          nestedScrollEnabled
          automaticallyAdjustKeyboardInsets
          style={[styles.fill, { marginHorizontal: -gutter, marginBottom: -gutter }]}
          contentContainerStyle={[styles.body, { paddingHorizontal: gutter }]}
        >
          <Grid columns={isWide ? 2 : 1} gap="lg">
            <SummaryBox heading={`PRODUCT #${productId}`}>{state.name}</SummaryBox>
            <TextField label="Product name" editable={!saving} value={state.name} onChangeText={flow.setName} />
          </Grid>
          <Grid columns={isWide && hasFirstColumn && hasSecondColumn ? 2 : 1} gap="lg">
            {hasFirstColumn && (
              <Stack>
                {needsTag && <StrainTagCard flow={flow} state={state} />}
                {labData ? <LabDataCard {...labData} /> : needsDetails && <PackageCard flow={flow} state={state} />}
              </Stack>
            )}
            {hasSecondColumn && (
              <Stack>
                {needsDetails && (
                  <ManufacturerCard flow={flow} state={state} manufacturers={manufacturers} canManage={hasPlace} />
                )}
                {needsPrice && (
                  <Card>
                    <TextField
                      large
                      label={product.soldByWeight ? `Price per ${product.saleUnit || 'g'}` : 'Price'}
                      aria-label="Product price"
                      prefix="$"
                      placeholder="0.00"
                      inputMode="decimal"
                      returnKeyType="done"
                      editable={!saving}
                      value={state.priceText}
                      error={amountAdvice(state.priceText)}
                      onChangeText={flow.setPriceText}
                      onSubmit={save}
                    />
                  </Card>
                )}
              </Stack>
            )}
          </Grid>
          {productType ? (
            <MobileRldProductTypeSetup
              {...state.purchaseLimit}
              productType={productType}
              disabled={saving}
              onChange={flow.chooseCategory}
              onRetry={flow.purchaseLimit.onRetry}
            />
          ) : null}
          {unmappedItem && storeId ? (
            <MobileRldProductTypeConnection
              {...unmappedItem}
              defaultOpen
              storeId={storeId}
              onConnected={flow.clearError}
              onReveal={(y) => body.current?.scrollTo({ y, animated: true })}
            />
          ) : null}
        </ScrollView>
      </Sheet>
      <AdminPinGatePrompt gate={flow.pinGate} />
      {state.shown === 'manufacturers' && storeId && menuId ? (
        <ManufacturerManager
          storeId={storeId}
          menuId={menuId}
          onClose={flow.closeManufacturers}
          onSaved={takeRenamed}
        />
      ) : null}
    </>
  );
}

/**
 * fill does two jobs: it lets the scroll area take the sheet's remaining height, and the save
 * button the rest of its row.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  body: { gap: space.lg, paddingTop: space.xs, paddingBottom: space.lg },
});
