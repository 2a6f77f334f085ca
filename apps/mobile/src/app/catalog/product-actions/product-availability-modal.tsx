/*
 * Lets the user choose how long a product is to be unavailable and reports the product id with the
 * chosen preset. The parent carries out the change and also decides when the sheet goes away,
 * since neither Apply nor "Available now" calls `onClose`. A null product renders nothing.
 */
import { canMakeProductAvailable, type AvailabilityPreset } from '@brivel/sale-rules';
import { Button, ChoiceGroup, Notice, Row, Sheet, type Choice } from '@brivel/ui';
import { useState } from 'react';
import type { ProductBrowserItem } from '../browser/browser-props';

interface ProductAvailabilityModalProps {
  readonly product: ProductBrowserItem | null;
  /**
   * Gets the preset selected at the time of the press, which is FOUR_HOURS if nobody has touched
   * the choice.
   */
  readonly onApply: (productId: number, preset: AvailabilityPreset) => void;
  readonly onMakeAvailable: (productId: number) => void;
  readonly onClose: () => void;
}

/**
 * The values are plain keys; no end time is worked out here, so that falls to the receiver of
 * `onApply`.
 */
const PRESETS: readonly Choice<AvailabilityPreset>[] = [
  { value: 'FOUR_HOURS', label: 'Next 4 hours', icon: 'clock' },
  { value: 'ALL_DAY', label: 'Until end of day', icon: 'moon' },
  { value: 'REST_OF_WEEK', label: 'Until end of week', icon: 'calendar' },
  { value: 'INDEFINITE', label: 'Indefinitely', icon: 'ban' },
];

export function ProductAvailabilityModal(props: ProductAvailabilityModalProps) {
  const { product, onApply, onMakeAvailable, onClose } = props;
  // It stays for the next product: what has run out usually takes several dishes with it.
  const [preset, setPreset] = useState<AvailabilityPreset>('FOUR_HOURS');
  // The early return comes after `useState`, so the chosen preset outlives the moments without a
  // product. It would fall back to four hours if the parent unmounted the component instead.
  if (!product) return null;

  return (
    <Sheet
      visible
      title="Mark unavailable"
      subtitle={product.name}
      onClose={onClose}
      closeLabel={null}
      footer={
        <>
          {canMakeProductAvailable(product) && (
            <Button
              variant="secondary"
              icon="check"
              label="Available now"
              onPress={() => onMakeAvailable(product.id)}
            />
          )}
          <Row>
            <Button large variant="secondary" label="Close" onPress={onClose} />
            <Button large label="Apply" onPress={() => onApply(product.id, preset)} style={{ flex: 1 }} />
          </Row>
        </>
      }
    >
      {product.snoozeActiveUntil ? (
        <Notice kind="warning" message={`Currently unavailable until ${product.snoozeActiveUntil}`} />
      ) : null}
      <ChoiceGroup aria-label="Mark unavailable" options={PRESETS} value={preset} onChange={setPreset} />
    </Sheet>
  );
}
