// No caller in the app.
import { useStore } from '@brivel/core';
import type { ProductDetail } from '@brivel/records';
import { useEffect, useState } from 'react';
import { createPriceTierFollower, priceTierStatus, type PriceTierStatus } from './tier-follower';

export function useProductPriceTier(
  product: ProductDetail | null,
  enabled: boolean,
): PriceTierStatus & { readonly retry: () => void } {
  const [follower] = useState(createPriceTierFollower);
  const load = useStore(follower, (state) => state.load);
  useEffect(() => follower.follow(product, enabled), [follower, product, enabled]);
  useEffect(() => follower.stop, [follower]);
  return { ...priceTierStatus(product, load), retry: follower.retry };
}
