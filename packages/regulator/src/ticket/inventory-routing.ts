import { statedNumber, textOf, trimmedText } from '@brivel/core/values';
import type { CannabisRecord, CartLineItem } from '@brivel/records';
import { withoutNoise } from '@brivel/sale-rules';
import { cannabisRecordOf } from '../inventory/product-stock';
import { hasRldReportingHold } from '../sale-reporting';

export interface CannabisRoutingInput {
  readonly id: string;
  readonly name: string;
  /** Lines of one package share the regulator's stock. */
  readonly inventoryKey: string;
  /** Lines of one product share the store's stock. */
  readonly storeKey: string;
  readonly requestedQuantity: number;
  readonly rldAvailable?: unknown;
  readonly storeAvailable?: unknown;
  readonly reportingHeld?: boolean;
}

/** Which lines are sold from the store's own stock only, and so are not submitted to the regulator. */
export interface CannabisInventoryRouting {
  /** Present only when a line is held. */
  readonly reportingHoldLineNames?: string[];
  readonly cannabisLineCount: number;
  readonly localOnlyLineIds: string[];
  readonly localOnlyLineNames: string[];
  readonly allCannabisLinesLocalOnly: boolean;
  /** Some lines are local-only, but not all. */
  readonly hybrid: boolean;
}

/**
 * Null and a blank text state no figure. Read as 0, a missing regulator stock would make the line local-only, and a
 * failed card payment would then leave its dispense standing.
 */
export function nonNegativeInventoryQuantity(value: unknown): number | null {
  const quantity = statedNumber(value);
  return quantity !== null && quantity >= 0 ? quantity : null;
}

export function requestedCannabisInventoryQuantity(quantity: number, saleUnit: unknown, perUnit: unknown): number {
  const countedInPackages = ['pkg', 'package'].includes(trimmedText(saleUnit).toLowerCase());
  return countedInPackages ? quantity : withoutNoise(quantity * (nonNegativeInventoryQuantity(perUnit) ?? 1));
}

/** The first lines use up the regulator's stock; later ones stay local while the store still holds enough. */
export function routeNormalizedCannabisInventory(inputs: readonly CannabisRoutingInput[]): CannabisInventoryRouting {
  const rldLeft = new Map<string, number>();
  const storeLeft = new Map<string, number>();

  function takeFromStock(input: CannabisRoutingInput): 'regulator' | 'local' {
    const { inventoryKey, storeKey, requestedQuantity } = input;
    const rld = nonNegativeInventoryQuantity(input.rldAvailable);
    const store = nonNegativeInventoryQuantity(input.storeAvailable);
    if (rld === null || store === null || store <= rld) return 'regulator';

    const atRegulator = rldLeft.get(inventoryKey) ?? rld;
    const inStore = storeLeft.get(storeKey) ?? store;
    storeLeft.set(storeKey, Math.max(0, withoutNoise(inStore - requestedQuantity)));
    if (requestedQuantity > atRegulator && requestedQuantity <= inStore) return 'local';
    rldLeft.set(inventoryKey, Math.max(0, withoutNoise(atRegulator - requestedQuantity)));
    return 'regulator';
  }

  const held = inputs.filter((input) => input.reportingHeld);
  const localOnly = inputs.filter((input) => input.reportingHeld || takeFromStock(input) === 'local');
  return {
    ...(held.length > 0 && { reportingHoldLineNames: held.map(({ name }) => name) }),
    cannabisLineCount: inputs.length,
    localOnlyLineIds: localOnly.map(({ id }) => id),
    localOnlyLineNames: localOnly.map(({ name }) => name),
    allCannabisLinesLocalOnly: localOnly.length > 0 && localOnly.length === inputs.length,
    hybrid: localOnly.length > 0 && localOnly.length < inputs.length,
  };
}

const firstStated = (...values: unknown[]) => values.find((value) => trimmedText(value) !== '');

function routingInputOf(line: CartLineItem, model: CannabisRecord): CannabisRoutingInput {
  const packageId = firstStated(model.rldInventoryId, model.providerInventoryId, model.rldBarCode, model.barcodeId);
  const perUnit = firstStated(model.cannabisQuantity, model.rldPackageContentQuantity, model.quantity, model.weight);
  return {
    id: line.lineId,
    name: line.name,
    inventoryKey: textOf(packageId ?? line.productId ?? line.lineId),
    storeKey: textOf(line.productId),
    requestedQuantity: requestedCannabisInventoryQuantity(line.quantity, model.rldSaleUnit ?? line.saleUnit, perUnit),
    rldAvailable: model.rldAvailableQuantity,
    storeAvailable: model.storeAvailableQuantity,
    reportingHeld: hasRldReportingHold(model),
  };
}

export function routeMobileCannabisCartInventory(cart: readonly CartLineItem[]): CannabisInventoryRouting {
  const inputs = cart.flatMap((line) => {
    const model = cannabisRecordOf(line);
    return model && line.lineType !== 'bundle_parent' ? [routingInputOf(line, model)] : [];
  });
  return routeNormalizedCannabisInventory(inputs);
}

export function cannabisInventoryRoutingNotice(routing: CannabisInventoryRouting): string | null {
  if (routing.localOnlyLineNames.length === 0) return null;
  const names = routing.localOnlyLineNames.join(', ');
  if (routing.reportingHoldLineNames?.length) {
    const others = routing.hybrid ? 'Other cannabis items report normally. ' : '';
    return `${names} will be recorded locally, with stock and sales tracked in Gap Orders pending reconciliation. ${others}The customer is charged once for the full cart; held items are not submitted to RLD.`;
  }
  return routing.allCannabisLinesLocalOnly
    ? `${names} exceeds RLD availability. The customer will still be charged the full cart total; this item will be recorded locally and will not be sent to RLD.`
    : `${names} exceeds RLD availability. The customer will still be charged once for the full cart; this item will stay local-only while the other cannabis items are sent to RLD.`;
}
