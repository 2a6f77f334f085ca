import { isCannabisBusinessType } from '@brivel/core';
import { asList, asRecord, isRecord, textOf, trimmedText } from '@brivel/core/values';

// A payload may be the register's own or one rebuilt from a saved order, which names the same things differently.

const LINE_LISTS = ['orderDetails', 'orderDetailsModelList', 'items', 'cart', 'orderItems'];

function carriesCannabisModel(holder: unknown): boolean {
  const { productCannabisModel, productCannabis } = asRecord(holder);
  return [productCannabisModel, productCannabis].some((model) => isRecord(model) && Object.keys(model).length > 0);
}

export function lineHasCannabisModel(line: unknown): boolean {
  const { productModel, product } = asRecord(line);
  return carriesCannabisModel(line) || carriesCannabisModel(productModel ?? product);
}

export function hasCannabisProductModels(payload: unknown): boolean {
  const holdsCannabisLine = (holder: unknown) =>
    LINE_LISTS.some((name) => asList(asRecord(holder)[name]).some(lineHasCannabisModel));
  return lineHasCannabisModel(payload) || holdsCannabisLine(payload) || holdsCannabisLine(asRecord(payload).order);
}

export function isCannabisSaleEligiblePayload(payload: unknown): boolean {
  const { businessType, order } = asRecord(payload);
  return isCannabisBusinessType(businessType ?? asRecord(order).businessType) && hasCannabisProductModels(payload);
}

/** A stated sale mode outranks the kind of guest: a patient may buy as an adult. */
export function medicalContext(payload: unknown): { medical: boolean; cardId: string } {
  const sale = asRecord(payload);
  const customer = asRecord(sale.customer);
  const info = asRecord(customer.userOtherInfoModel ?? customer.userOtherInfo);
  const customerType = textOf(sale.customerType ?? info.customerType).toLowerCase();
  const medical =
    sale.cannabisSaleMode == null
      ? sale.medicalGuest === true || customerType.includes('medical')
      : textOf(sale.cannabisSaleMode).toUpperCase() === 'MEDICAL';
  return { medical, cardId: trimmedText(sale.mmjStateIDNumber ?? info.mmjStateIDNumber) };
}
