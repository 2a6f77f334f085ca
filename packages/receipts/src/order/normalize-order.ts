import { asList, asRecord, withoutAbsent, type UnknownRecord } from '@brivel/core/values';
import { chargedLines } from '@brivel/sale-rules';
import type {
  AdminOrderCashier,
  AdminOrderCheckoutRow,
  AdminOrderCustomer,
  AdminOrderPayload,
  AdminOrderType,
} from './admin-order';
import { normalizedDeliveryReceiptBreakdown } from './delivery-breakdown';
import { normalizeOrderLine } from './normalize-line';
import { normalizePayment } from './normalize-payment';
import {
  asArray,
  asNum,
  asObject,
  asText,
  firstObjectOf,
  firstPresent,
  flagAt,
  listOrAbsent,
  numberAt,
  textAt,
} from './readers';

const LINE_LIST_KEYS = [
  'orderDetailsModelList',
  'orderDetails',
  'order_details_model_list',
  'order_details',
  'orderDetailModelList',
  'order_detail_model_list',
  'kqOrderDetails',
  'kq_order_details',
  'items',
];
const PAYMENT_LIST_KEYS = [
  'orderPaymentModelList',
  'order_payment_model_list',
  'orderPayments',
  'order_payments',
  'payments',
];

/** The first list that has entries: some writers send an empty list beside the filled one. */
export function pickOrderDetailList(order: UnknownRecord): unknown[] {
  return LINE_LIST_KEYS.map((key) => asList(order[key])).find((list) => list.length > 0) ?? [];
}

export function normalizeCheckoutRow(row: UnknownRecord): AdminOrderCheckoutRow {
  return withoutAbsent({
    fieldName: textAt(row, 'fieldName', 'field_name'),
    fieldValue: textAt(row, 'fieldValue', 'field_value'),
  });
}

function readNames(person: UnknownRecord) {
  return { firstName: textAt(person, 'firstName', 'first_name'), lastName: textAt(person, 'lastName', 'last_name') };
}

function readOrderType(order: UnknownRecord): AdminOrderType | undefined {
  const source = firstObjectOf(order, 'orderTypeModel', 'orderType', 'order_type_model', 'order_type');
  const model =
    source &&
    withoutAbsent({
      id: asNum(source.id),
      orderTypeName: textAt(source, 'orderTypeName', 'order_type_name', 'typeName', 'type_name'),
      type: textAt(source, 'type', 'orderType', 'order_type'),
      kind: asText(source.kind),
    });
  const type = textAt(order, 'orderTypeName', 'order_type_name') ?? textAt(order, 'orderType', 'order_type');
  return type && !model?.type ? { ...model, type } : model;
}

function readTable(order: UnknownRecord): Pick<AdminOrderPayload, 'tableNumber' | 'tableModel'> {
  const given = firstPresent(order, 'tableNumber', 'table_number');
  const table = firstObjectOf(order, 'tableModel', 'table_model');
  const modelNumber = table && textAt(table, 'tableNumber', 'table_number');
  return {
    tableNumber: typeof given === 'number' ? given : asText(given),
    tableModel: modelNumber ? { tableNumber: modelNumber } : undefined,
  };
}

function readCashier(order: UnknownRecord): AdminOrderCashier | undefined {
  const cashier = firstObjectOf(order, 'cashierModel', 'cashier_model');
  if (cashier) {
    const employeeName = textAt(cashier, 'employeeName', 'employee_name');
    return withoutAbsent({ id: asNum(cashier.id), ...readNames(cashier), employeeName });
  }
  const id = numberAt(order, 'cashierId', 'cashier_id');
  const employeeName = textAt(order, 'cashierName', 'cashier_name', 'employeeName', 'employee_name');
  return id === undefined && !employeeName ? undefined : withoutAbsent({ id, employeeName });
}

function readCustomer(customer: UnknownRecord): AdminOrderCustomer {
  const otherInfo = firstObjectOf(customer, 'userOtherInfoModel', 'user_other_info_model');
  return withoutAbsent({
    loyaltyPoints: numberAt(customer, 'loyaltyPoints', 'loyalty_points'),
    ...readNames(customer),
    mobileNumber: textAt(customer, 'mobileNumber', 'mobile_number'),
    phone: asText(customer.phone),
    email: textAt(customer, 'email', 'emailId', 'email_id'),
    accountSetupRequired: flagAt(customer, 'accountSetupRequired', 'account_setup_required'),
    userOtherInfoModel:
      otherInfo && withoutAbsent({ mobileNumber: textAt(otherInfo, 'mobileNumber', 'mobile_number') }),
  });
}

/** Reads an order of the service, one kept on the device, or one already in this shape. Never fails. */
export function normalizeAdminOrderPayload(input: unknown): AdminOrderPayload {
  const order = asRecord(input);
  const id = asNum(order.id);
  const guest = firstObjectOf(order, 'guestModel', 'guest_model');
  const customer = asObject(order.customer);
  const coupon = firstObjectOf(order, 'couponModel', 'coupon_model');
  const couponCode = coupon && textAt(coupon, 'couponCode', 'coupon_code');
  const payments = asArray(firstPresent(order, ...PAYMENT_LIST_KEYS));
  const checkoutRows = asArray(firstPresent(order, 'orderCheckoutDataList', 'order_checkout_data_list'));

  const normalized: AdminOrderPayload = withoutAbsent({
    id,
    deliveryReceiptBreakdown: normalizedDeliveryReceiptBreakdown(order.deliveryReceiptBreakdown, id),
    orderNumber: textAt(order, 'orderNumber', 'order_number'),
    totalAmount: numberAt(order, 'totalAmount', 'total_amount'),
    originalTotalAmount: numberAt(order, 'originalTotalAmount', 'original_total_amount'),
    paid: typeof order.paid === 'boolean' ? order.paid : undefined,
    deleted: flagAt(order, 'deleted', 'isDeleted', 'is_deleted'),
    tax: asNum(order.tax),
    taxExempt: flagAt(order, 'taxExempt', 'tax_exempt'),
    cannabisSaleMode: textAt(order, 'cannabisSaleMode', 'cannabis_sale_mode'),
    tips: numberAt(order, 'tips', 'tip'),
    discount: asNum(order.discount),
    couponModel: couponCode ? { couponCode } : undefined,
    exciseTax: numberAt(order, 'exciseTax', 'excise_tax'),
    ...readTable(order),
    mobileNumber: textAt(order, 'mobileNumber', 'mobile_number'),
    emailId: textAt(order, 'emailId', 'email_id'),
    orderMessage: textAt(order, 'orderMessage', 'order_message'),
    orderDetailsModelList: listOrAbsent(pickOrderDetailList(order).map(normalizeOrderLine)),
    orderPaymentModelList: listOrAbsent(payments.map(normalizePayment)),
    orderTypeModel: readOrderType(order),
    orderCheckoutDataList: listOrAbsent(checkoutRows.map(normalizeCheckoutRow)),
    guestModel: guest && withoutAbsent({ id: asNum(guest.id), ...readNames(guest) }),
    customer: customer && readCustomer(customer),
    customerName: textAt(order, 'customerName', 'customer_name'),
    storeName: textAt(order, 'storeName', 'store_name'),
    orderDate: numberAt(order, 'orderDate', 'order_date'),
    createdAt: textAt(order, 'createdAt', 'created_at'),
    processingFee: numberAt(order, 'processingFee', 'processing_fee'),
    changes: numberAt(order, 'changes', 'change', 'changeDue', 'change_due'),
    cashierModel: readCashier(order),
    kitchenTicketTitle: asText(order.kitchenTicketTitle),
    scheduledPickupAt: asNum(order.scheduledPickupAt),
  });
  const { orderDetailsModelList: lines } = normalized;
  if (!lines) return normalized;
  const taxIncluded = flagAt(order, 'taxIncluded', 'tax_included');
  return { ...normalized, orderDetailsModelList: chargedLines({ ...normalized, taxIncluded }, lines) };
}

/** The name under which the customer receipt print normalises its order. */
export const adminOrderToReceiptPayload = normalizeAdminOrderPayload;
