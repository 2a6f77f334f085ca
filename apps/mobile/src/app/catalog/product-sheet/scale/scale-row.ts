/*
 * Decides what the scale's row says, as a pure function of the scale's state. It first works out
 * whether a real weight lies on a configured scale and whether the product is one to weigh. A
 * weight that may be committed and is not yet decided on becomes an offer; the other cases become
 * a status line, or null.
 */
import { trimmedText } from '@brivel/core/values';
import { shouldCommitScaleWeight, type ScaleWeight } from '@brivel/peripherals';
import { getScaleProductEligibility } from './eligibility';
import { scaleQuantityOf, type ProductScaleState } from './product-scale';

export interface ScaleOffer {
  readonly kind: 'offer';
  /** Something lies on the scale, but the product is not one to weigh. */
  readonly isWarning: boolean;
  readonly reading: string;
  readonly prompt: string;
  readonly quantity: string;
}

export interface ScaleStatus {
  readonly kind: 'status';
  readonly isWarning: boolean;
  readonly text: string;
  readonly explanation: string | null;
  readonly canReview: boolean;
}

/**
 * Keyed by the reasons that getScaleProductEligibility gives.
 */
const EXPLANATIONS = {
  'not-sold-by-weight': 'Automatic weighing is off for this product.',
  'unsupported-sale-unit': 'This product has no supported weight unit.',
};

const asSent = ({ sourceValue, unit }: ScaleWeight) => `${sourceValue} ${unit}`;

/** What the scale's row under the quantity says; null when it has nothing to say. */
export function scaleRowOf(state: ProductScaleState): ScaleOffer | ScaleStatus | null {
  const { product, config, snapshot, choice } = state;
  const { reading, connection } = snapshot;
  const { eligible, reason } = getScaleProductEligibility(product);
  // With false an unsteady reading passes as well, while an empty scale at 0 does not.
  const isLoaded = reading !== null && shouldCommitScaleWeight(reading, false);
  const detected = config?.configured && isLoaded ? reading : null;
  const isWarning = detected !== null && !eligible;
  // A product that is not weighed has no row until something lies on the scale. Once its single
  // reading was applied, the row stays away.
  if (!product || (!eligible && !isWarning) || choice === 'applied') return null;

  const weighed = scaleQuantityOf(state);
  // The product's own sale unit wins over the scale's, as the quantity is counted in it; "EA" is
  // written "ea".
  const unit = trimmedText(product.saleUnit || detected?.unit).toLowerCase();
  const quantity = weighed && `${weighed.formatted} ${unit}`.trim();
  // The quantity is null while the weight may not be committed, as with an unsteady reading in
  // lock mode, and then a status is shown instead.
  if (detected && quantity && choice === 'pending') {
    const prompt = isWarning
      ? `${product.name || 'This product'} is not set to sell by weight. Use this reading anyway?`
      : `Use the scale for ${product.name || 'this item'}? Live stable readings will update the quantity.`;
    return { kind: 'offer', isWarning, reading: asSent(detected), prompt, quantity };
  }

  // The order matters: the unsteady case must come before the live one, or 9 g still settling
  // would read as being in use. An empty scale skips the detected cases and, at 0, asks for an
  // item.
  function statusText(): string {
    // Until then the last steady weight is charged.
    if (detected && choice === 'scale' && config?.lockMode && !detected.stable) {
      return `Wait for a steady weight · ${asSent(detected)} …`;
    }
    if (detected && choice === 'scale') return `Using live scale · ${quantity ?? asSent(detected)}`;
    if (detected && choice === 'manual') return `Manual quantity selected · Scale has ${asSent(detected)}`;
    if (detected && isWarning) return `Scale detected ${asSent(detected)}`;
    if (reading) return isLoaded ? `${asSent(reading)} ${reading.stable ? 'stable' : '…'}` : 'Place item on scale';
    return config?.configured ? `Scale ${connection}` : 'Scale not configured';
  }

  // Reviewing sets the choice back to pending, so the link is given only when there is a quantity
  // to offer again.
  return {
    kind: 'status',
    isWarning,
    text: statusText(),
    explanation: isWarning && reason ? EXPLANATIONS[reason] : null,
    canReview: choice === 'manual' && weighed !== null,
  };
}
