import { catalogEditRepository, manufacturerOptions } from '@brivel/catalog';
import type { ProductDetail } from '@brivel/records';
import { useEffect, useMemo, useState } from 'react';

/** The manufacturers of a menu, to suggest in a form. None without a menu. */
export function useManufacturers(menuId: number | null) {
  const [loaded, setLoaded] = useState<{ menuId: number | null; products: readonly ProductDetail[] } | null>(null);
  useEffect(() => {
    if (!menuId) return undefined;
    let isWanted = true;
    catalogEditRepository.fetchProductsIncludingInactive(menuId).then(
      (products) => isWanted && setLoaded({ menuId, products }),
      // A name can always be typed, so missing suggestions are worth no message.
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [menuId]);

  return {
    manufacturers: useMemo(
      () => manufacturerOptions(loaded?.menuId === menuId ? loaded.products : []),
      [loaded, menuId],
    ),
    replaceProducts: (products: readonly ProductDetail[]) => setLoaded({ menuId, products }),
  };
}
