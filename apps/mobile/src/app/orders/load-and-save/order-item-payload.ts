import { isFiniteNumber, numberOr, withoutAbsent } from '@brivel/core/values';
import type { CannabisRecord, CartLineItem, ProductDetail } from '@brivel/records';
import { cartLineToOrderDetailLine, withoutNoise } from '@brivel/sale-rules';

/** One line as the service takes it for an order that is already saved. */
export type OrderItemPayload = {
  productName: string;
  productId: number | null;
  basePrice: number;
  quantity: number;
  productMessage: string;
  lineType: 'PRODUCT' | 'CUSTOM';
  cannabisClassification?: string | null;
  productCannabisModel: CannabisRecord | null;
  orderDetailsVariantModels: {
    childVariantName: string;
    childVariantId: number;
    variantPrice: number;
    groupId?: number;
    defaultSelected: boolean;
  }[];
  orderDetailsAddOnModelList: { addonName: string; addonId: number; addonPrice: number }[];
};

/** An add-on's quantity is dropped. For a line that staff configured, use `orderItemPayloadOf`. */
export function buildOrderItemPayloadFromCartLine(line: CartLineItem): OrderItemPayload {
  return withoutAbsent<OrderItemPayload>({
    productName: line.name,
    productId: line.productId || null,
    basePrice: numberOr(line.basePrice ?? line.unitPrice, 0),
    quantity: numberOr(line.quantity, 0) || 1,
    productMessage: line.lineNote ?? '',
    lineType: line.productId ? 'PRODUCT' : 'CUSTOM',
    cannabisClassification: line.cannabisClassification,
    productCannabisModel: line.productCannabisModel ?? line.productCannabis ?? null,
    orderDetailsVariantModels: (line.variants ?? []).map((variant) => ({
      childVariantName: variant.name,
      childVariantId: variant.variantId,
      variantPrice: variant.price,
      groupId: variant.groupId,
      defaultSelected: variant.defaultSelected ?? false,
    })),
    orderDetailsAddOnModelList: (line.addons ?? []).map((addon) => ({
      addonName: addon.name,
      addonId: addon.addonId,
      addonPrice: addon.unitPrice,
    })),
  });
}

/** The service knows no quantity of an add-on, so three at 0.50 travel as one at 1.50, as on a new order. */
export function orderItemPayloadOf(line: CartLineItem): OrderItemPayload {
  const addons = cartLineToOrderDetailLine(line).orderDetailsAddOnModelList.map((addon) => ({
    addonId: addon.addonId,
    name: addon.addonName,
    unitPrice: withoutNoise(addon.addonPrice),
    quantity: 1,
  }));
  return buildOrderItemPayloadFromCartLine({ ...line, addons });
}

/** A product as it is listed, without options. No caller in the app. */
export function buildOrderItemPayload(product: ProductDetail, quantity: number, note = ''): OrderItemPayload {
  return withoutAbsent<OrderItemPayload>({
    productName: product.name ?? '',
    productId: product.id,
    basePrice: numberOr(product.basePrice, 0),
    quantity: isFiniteNumber(quantity) && quantity > 0 ? quantity : 1,
    productMessage: note.trim(),
    lineType: 'PRODUCT',
    cannabisClassification: product.cannabisClassification,
    productCannabisModel: product.productCannabisModel ?? product.productCannabis ?? null,
    orderDetailsVariantModels: [],
    orderDetailsAddOnModelList: [],
  });
}
