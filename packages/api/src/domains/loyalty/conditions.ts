// No caller in the app.
import { isFiniteNumber } from '@brivel/core/values';

export const loyaltyConditionMetrics = [
  { code: 'TOTAL_SPEND', label: 'Total qualifying spend' },
  { code: 'CURRENT_CYCLE_SPEND', label: 'Spend this climb' },
  { code: 'VISIT_COUNT', label: 'Qualifying orders' },
  { code: 'PRODUCT_SPEND', label: 'Product spend' },
  { code: 'PRODUCT_QUANTITY', label: 'Product quantity' },
  { code: 'CATEGORY_SPEND', label: 'Category spend' },
  { code: 'CATEGORY_QUANTITY', label: 'Category quantity' },
  { code: 'PRODUCT_PREFERENCE', label: 'Product preference' },
] as const;

export const loyaltyConditionScopes = ['TENANT_LIFETIME', 'STORE_LIFETIME', 'CURRENT_CYCLE'] as const;

export type LoyaltyMetric = (typeof loyaltyConditionMetrics)[number]['code'];
export type LoyaltyConditionTarget = 'PRODUCT' | 'CATEGORY';

/** A test on one of a customer's figures, which decides whether a personalised reward is theirs. */
export interface LoyaltyCondition {
  readonly metricType: LoyaltyMetric;
  readonly comparisonOperator: 'GT' | 'GTE' | 'LT' | 'LTE' | 'EQ';
  readonly thresholdValue: number;
  readonly metricScope?: (typeof loyaltyConditionScopes)[number] | null;
  readonly targetType?: LoyaltyConditionTarget | null;
  readonly targetId?: number | null;
}

export function loyaltyConditionTarget(metricType: LoyaltyMetric): LoyaltyConditionTarget | null {
  if (metricType.startsWith('PRODUCT_')) return 'PRODUCT';
  if (metricType.startsWith('CATEGORY_')) return 'CATEGORY';
  return null;
}

/** Names the figure that the condition tests; conditions on the same figure share it. */
export function loyaltyConditionValueKey(
  condition: Omit<LoyaltyCondition, 'comparisonOperator' | 'thresholdValue'>,
): string {
  const { metricType, metricScope, targetType, targetId } = condition;
  return [metricType, metricScope ?? 'TENANT_LIFETIME', targetType ?? '', targetId ?? ''].join(':');
}

export function newLoyaltyCondition(): LoyaltyCondition {
  return { metricType: 'TOTAL_SPEND', comparisonOperator: 'GTE', thresholdValue: 150, metricScope: 'TENANT_LIFETIME' };
}

export function changeLoyaltyConditionMetric(condition: LoyaltyCondition, metricType: LoyaltyMetric): LoyaltyCondition {
  const targetType = loyaltyConditionTarget(metricType);
  return {
    ...condition,
    metricType,
    metricScope: metricType === 'CURRENT_CYCLE_SPEND' ? 'CURRENT_CYCLE' : condition.metricScope,
    targetType,
    targetId: targetType === (condition.targetType ?? null) ? condition.targetId : null,
    thresholdValue: metricType === 'PRODUCT_PREFERENCE' ? 1 : Math.max(0, condition.thresholdValue),
  };
}

export function loyaltyConditionMatches(condition: LoyaltyCondition, value: unknown): boolean {
  const threshold = condition.thresholdValue;
  if (!isFiniteNumber(value) || !isFiniteNumber(threshold)) return false;
  switch (condition.comparisonOperator) {
    case 'GT':
      return value > threshold;
    case 'GTE':
      return value >= threshold;
    case 'LT':
      return value < threshold;
    case 'LTE':
      return value <= threshold;
    case 'EQ':
      return value === threshold;
    default:
      return false;
  }
}
