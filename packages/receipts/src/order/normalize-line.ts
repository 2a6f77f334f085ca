import { asRecord, withoutAbsent, type UnknownRecord } from '@brivel/core/values';
import type { AdminOrderCannabisProduct, AdminOrderLine, AdminOrderRestaurantService } from './admin-order';
import { collectAddonRows, collectVariantRows, mergeAddonsDeduped, mergeVariantsDeduped } from './normalize-modifiers';
import {
  asArray,
  asBool,
  asNum,
  asObject,
  asText,
  firstObjectOf,
  firstPresent,
  firstTextOf,
  listOrAbsent,
  numberAt,
  textAt,
  trimmedOrAbsent,
} from './readers';

const PRODUCT_NAME_KEYS = ['name', 'productName', 'product_name'];
const CANNABIS_KEYS = ['productCannabisModel', 'product_cannabis_model', 'productCannabis', 'product_cannabis'];

function readSeats(service: UnknownRecord, seatNumber: number | undefined): number[] {
  const listed = firstPresent(service, 'seatNumbers', 'seat_numbers');
  if (!Array.isArray(listed)) return seatNumber === undefined ? [] : [seatNumber];
  const seats = listed.map((seat) => asNum(seat) ?? 0).filter((seat) => Number.isInteger(seat) && seat > 0);
  return [...new Set(seats)].sort((a, b) => a - b);
}

function readRestaurantService(service: UnknownRecord): AdminOrderRestaurantService {
  const seatNumber = numberAt(service, 'seatNumber', 'seat_number');
  const stations = asArray(service.stations).map((station) => ({
    stationId: numberAt(station, 'stationId', 'station_id') ?? 0,
    state: asText(station.state) ?? 'NOT_STARTED',
  }));
  return withoutAbsent({
    seatNumber,
    seatNumbers: readSeats(service, seatNumber),
    courseNumber: numberAt(service, 'courseNumber', 'course_number'),
    held: asBool(service.held) === true,
    allergyNote: textAt(service, 'allergyNote', 'allergy_note')?.trim(),
    allergyAcknowledgedAt: numberAt(service, 'allergyAcknowledgedAt', 'allergy_acknowledged_at'),
    stations: stations.filter((station) => station.stationId > 0),
  });
}

function readCatalogProduct(catalog: UnknownRecord): AdminOrderLine['productModel'] {
  return withoutAbsent({
    name: firstTextOf(catalog, 'name', 'productName'),
    medicalPrice: numberAt(catalog, 'medicalPrice', 'medical_price'),
    categoryId: numberAt(catalog, 'categoryId', 'category_id'),
  });
}

function readCannabisProduct(cannabis: UnknownRecord): AdminOrderCannabisProduct {
  return withoutAbsent({
    ...cannabis,
    barcodeId: textAt(cannabis, 'barcodeId', 'barcode_id', 'barcode'),
    productId: numberAt(cannabis, 'productId', 'product_id'),
  });
}

export function normalizeOrderLine(entry: unknown): AdminOrderLine {
  const line = asRecord(entry);
  const catalog = firstObjectOf(line, 'productModel', 'product_model');
  const product = asObject(line.product);
  const service = asObject(firstPresent(line, 'restaurantService', 'restaurant_service'));
  const cannabis =
    firstObjectOf(line, ...CANNABIS_KEYS) ??
    firstObjectOf(catalog, ...CANNABIS_KEYS) ??
    firstObjectOf(product, ...CANNABIS_KEYS);
  const ownProductId = firstPresent(line, 'productId', 'product_id', 'productModelId', 'product_model_id');
  const productName =
    firstTextOf(line, 'productName', 'product_name', 'name') ??
    firstTextOf(catalog, ...PRODUCT_NAME_KEYS) ??
    firstTextOf(product, ...PRODUCT_NAME_KEYS);

  return withoutAbsent({
    id: asNum(line.id),
    lineType: trimmedOrAbsent(textAt(line, 'lineType', 'line_type')),
    productId: asNum(ownProductId ?? catalog?.id ?? product?.id),
    productName: trimmedOrAbsent(productName),
    basePrice: numberAt(line, 'basePrice', 'base_price'),
    originalUnitPrice: numberAt(line, 'originalUnitPrice', 'original_unit_price'),
    allocatedUnitPrice: numberAt(line, 'allocatedUnitPrice', 'allocated_unit_price'),
    bundleQuotedTotal: numberAt(line, 'bundleQuotedTotal', 'bundle_quoted_total'),
    quantity: numberAt(line, 'quantity', 'qty') ?? 1,
    discountedPrice: numberAt(line, 'discountedPrice', 'discounted_price'),
    priceAfterCoupon: numberAt(line, 'priceAfterCoupon', 'price_after_coupon'),
    discountAmount: numberAt(line, 'discountAmount', 'discount_amount'),
    discountName: textAt(line, 'discountName', 'discount_name'),
    discountType: textAt(line, 'discountType', 'discount_type'),
    discountValue: numberAt(line, 'discountValue', 'discount_value'),
    productMessage: trimmedOrAbsent(
      firstTextOf(line, 'productMessage', 'product_message', 'lineNote', 'line_note', 'note'),
    ),
    restaurantService: service && readRestaurantService(service),
    splitAllocatedSubtotal: numberAt(line, 'splitAllocatedSubtotal', 'split_allocated_subtotal'),
    barcodeId: textAt(line, 'barcodeId', 'barcode_id'),
    cannabisBarcodeId: textAt(line, 'cannabisBarcodeId', 'cannabis_barcode_id'),
    cannabisQuantityPerUnit: numberAt(line, 'cannabisQuantityPerUnit', 'cannabis_quantity_per_unit'),
    orderDetailsVariantModels: listOrAbsent(mergeVariantsDeduped(collectVariantRows(line))),
    orderDetailsAddOnModelList: listOrAbsent(mergeAddonsDeduped(collectAddonRows(line))),
    categoryId: numberAt(line, 'categoryId', 'category_id'),
    kitchenLineSignature: textAt(line, 'kitchenLineSignature', 'kitchen_line_signature'),
    kitchenSentQuantity: numberAt(line, 'kitchenSentQuantity', 'kitchen_sent_quantity'),
    kitchenLastSentAt: numberAt(line, 'kitchenLastSentAt', 'kitchen_last_sent_at'),
    kitchenAction: textAt(line, 'kitchenAction', 'kitchen_action'),
    kitchenPreviousSentQuantity: numberAt(line, 'kitchenPreviousSentQuantity', 'kitchen_previous_sent_quantity'),
    kitchenCurrentQuantity: numberAt(line, 'kitchenCurrentQuantity', 'kitchen_current_quantity'),
    kitchenSendQuantity: numberAt(line, 'kitchenSendQuantity', 'kitchen_send_quantity'),
    productModel: catalog && readCatalogProduct(catalog),
    productCannabisModel: cannabis && readCannabisProduct(cannabis),
  });
}
