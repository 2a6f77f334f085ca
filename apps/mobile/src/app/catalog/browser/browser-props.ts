import type { CatalogViewMode } from '@brivel/catalog';
import type { AvailabilityPreset, ProductAvailability } from '@brivel/sale-rules';
import type { Amount, PricedProduct } from '../price-label';

/** A product as a card shows it. Keep an unchanged one identical, or its card is drawn again. */
export interface ProductBrowserItem extends Readonly<ProductAvailability>, Omit<PricedProduct, 'basePrice'> {
  readonly id: number;
  readonly name: string;
  readonly description?: string | null;
  readonly categoryId?: number;
  readonly createdDate?: number | string | null;
  readonly price?: Amount;
  readonly stockRoom?: string | null;
  readonly storeAvailableQuantity?: number | null;
  readonly prepStation?: string;
  readonly medicalOnly?: boolean;
  readonly rldProductType?: string;
  readonly rldManufacturer?: string;
  readonly rldBarcode?: string;
  readonly rldStrain?: string;
  readonly rldInventoryId?: string;
  readonly rldAvailableQuantity?: string;
  readonly rldSaleUnit?: string;
  readonly rldPackageContent?: string;
  readonly rldTotalThcPercent?: string;
  readonly rldExpirationDate?: string;
  /** Stands in the price's place. */
  readonly rldPriceLabel?: string;
}

/** The host shows the failures of its own handlers, so the browser reads none of their answers. */
export interface ProductBrowserProps {
  /** The pages loaded so far, already filtered by category and search text. */
  readonly products: readonly ProductBrowserItem[];
  readonly businessType: string | null;
  readonly catalogView?: { readonly view?: CatalogViewMode; readonly alphabetical?: boolean } | null;
  readonly needsPriceView?: boolean;
  readonly selectedCategoryLabel?: string | null;
  readonly searchQuery: string;
  readonly onSearchChange: (text: string) => unknown;
  readonly onOfferScan?: (text: string) => unknown;
  readonly onSelectProduct: (productId: number) => unknown;
  readonly onPrintProductLabel?: (productId: number) => unknown;
  readonly onEditProduct?: (product: ProductBrowserItem) => unknown;
  readonly onApplyProductAvailability: (productId: number, preset: AvailabilityPreset) => unknown;
  readonly onMakeProductAvailable: (productId: number) => unknown;
  readonly onAddProductWithQuickPrice: (productId: number, price: number, saveToProduct: boolean) => unknown;
  readonly onLoadMore: () => unknown;
  /** Awaited after a stock move and after a bulk edit. */
  readonly onRefresh?: () => unknown;
  readonly storeId?: number | null;
  readonly menuId?: number | null;
  readonly canMoveStock?: boolean;
  readonly bulkMode?: boolean;
  readonly onBulkModeChange?: (isOn: boolean) => void;
}
