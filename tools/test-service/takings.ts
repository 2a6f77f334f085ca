import { demoMoney, type DemoOrder, type DemoPayment } from '@brivel/demo';
import { sumOf } from '@brivel/sale-rules';

export const paymentsOf = (orders: readonly DemoOrder[], type?: string): DemoPayment[] =>
  orders.flatMap(({ orderPayments }) => orderPayments).filter(({ paymentType }) => !type || paymentType === type);

export const takenOf = (payments: readonly DemoPayment[]) => demoMoney(sumOf(payments, ({ amount }) => amount));

export const refundedOf = (payments: readonly DemoPayment[]) =>
  demoMoney(sumOf(payments, ({ refundAmount }) => refundAmount));

export const keptOf = (payments: readonly DemoPayment[]) => demoMoney(takenOf(payments) - refundedOf(payments));
