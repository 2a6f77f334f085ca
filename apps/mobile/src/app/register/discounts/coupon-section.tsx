/*
 * Shows the coupon part of the discount sheet: the applied coupon, a way to enter or scan a code,
 * and the store's list. Typed text belongs to the caller's coupon group, while scanning and the
 * list live in the flow's stores. Whether typed, scanned or picked, a code goes through the flow's
 * coupons object, which decides between applying it, opening a product or looking up an email
 * special.
 */
import { useStore } from '@brivel/core';
import type { BarcodeFormat } from '@brivel/peripherals';
import { BarcodeScannerView } from '@brivel/peripherals/views';
import { Button, ListRow, ListSection, Notice, plainMoney, Spinner, Stack, Text, TextField } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';
import type { DiscountSheetFlow } from './discount-sheet-flow';
import type { CouponGroup } from './discount-sheet.types';

interface CouponSectionProps {
  readonly flow: DiscountSheetFlow;
  readonly coupon: CouponGroup;
}

const COUPON_FORMATS: readonly BarcodeFormat[] = ['qr', 'code-128', 'code-39', 'ean-13', 'ean-8', 'upc-a', 'upc-e'];

/**
 * Expects the positive amount taken off and puts the minus sign in front itself.
 */
const off = (amount: number) => `−${plainMoney(amount)}`;

export function CouponSection({ flow, coupon }: CouponSectionProps) {
  const scanning = useStore(flow, (state) => state.scanning);
  // Removal needs both an applied coupon and a caller that offers onRemove; otherwise the button
  // stays away.
  const { applied, onRemove } = coupon;
  return (
    <>
      {applied && <Notice kind="success" message={`${applied.code} · ${off(applied.amount)}`} />}
      <Stack gap="sm">
        {scanning ? (
          <Scanner flow={flow} />
        ) : (
          <>
            <TextField
              label="Coupon code"
              placeholder="Enter coupon code"
              autoCapitalize="characters"
              autoCorrect={false}
              returnKeyType="done"
              value={coupon.code}
              onChangeText={coupon.onCodeChange}
              onSubmit={() => flow.coupons.submitCouponCode(coupon.code, 'typed')}
            />
            <Button variant="secondary" icon="scan" label="Scan QR code or barcode" onPress={flow.startScan} />
          </>
        )}
        {!coupon.latestOrderId && (
          <Text variant="caption" tone="muted">
            Applying a coupon saves this ticket automatically.
          </Text>
        )}
      </Stack>
      <Stack gap="sm">
        <Text variant="subheading">Available coupons</Text>
        <AvailableCoupons flow={flow} coupon={coupon} />
      </Stack>
      {applied && onRemove && (
        <Button variant="danger" label="Remove coupon" disabled={coupon.busy} onPress={onRemove} />
      )}
    </>
  );
}

function Scanner({ flow }: Pick<CouponSectionProps, 'flow'>) {
  return (
    <>
      <Text variant="label">Scan coupon QR code or barcode</Text>
      <View style={styles.camera}>
        <BarcodeScannerView
          formats={COUPON_FORMATS}
          onError={flow.setError}
          onScan={({ barcode }) => {
            // Scanning ends first, so the text field returns whatever becomes of the code. The
            // source 'scanned' matters: a short email offer code is accepted only from people
            // typing it.
            flow.stopScan();
            flow.coupons.submitCouponCode(barcode, 'scanned');
          }}
        />
      </View>
      <Button variant="secondary" label="Cancel scan" onPress={flow.stopScan} />
    </>
  );
}

/**
 * A row with an unmet requirement can still be pressed, because picking it fills in the code and
 * may open the product sheet. Only a busy coupon disables the rows.
 */
function AvailableCoupons({ flow: { coupons }, coupon }: CouponSectionProps) {
  const { entries, loading, loadError } = useStore(coupons, (state) => state);
  if (loading) return <Spinner />;
  // The order of these checks counts. A failed load leaves earlier entries in the store, so the
  // error must come before the list, and the spinner before both, or the first load would claim
  // there are no coupons.
  if (loadError) return <Notice kind="warning" message={loadError} />;
  if (entries.length === 0) return <Text tone="muted">No coupons configured for this checkout channel.</Text>;
  // The index is part of the key because two coupons may share one code.
  return (
    <ListSection>
      {entries.map((entry, index) => (
        <ListRow
          key={`${index} ${entry.code}`}
          icon="coupon"
          label={entry.code}
          description={[entry.description, entry.requirement].filter(Boolean).join('\n')}
          value={off(entry.amount)}
          aria-label={`${entry.code}, ${entry.description}, ${entry.requirement ?? 'apply coupon'}`}
          disabled={coupon.busy}
          onPress={() => coupons.pick(entry)}
        />
      ))}
    </ListSection>
  );
}

/**
 * Hiding the overflow clips the camera picture to the rounded corners.
 */
const styles = StyleSheet.create({ camera: { height: 240, borderRadius: 14, overflow: 'hidden' } });
