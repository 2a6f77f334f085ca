import { askToConfirm, tell } from '@brivel/core';
import { dollarText, refuseNewTotalOfPaidOrder } from '@brivel/payments';
import { roundCurrency, typedNumber } from '@brivel/sale-rules';
import { changeTip } from '../order-requests';
import type { ActionContext } from './action-context';
import { paidTipOf } from './order-money';

function readTip(text: string): number | null {
  const tip = typedNumber(text);
  return tip !== null && tip >= 0 ? roundCurrency(tip) : null;
}

export function tipActions(context: ActionContext) {
  const { getState, setState, refuse } = context;

  function handleAddTip(): void {
    if (getState().delivery) {
      return void tell(
        'Confirmed delivery total',
        'This delivery total is fixed. Refresh unconfirmed details, or cancel and reorder to change its amount.',
      );
    }
    setState({ tipText: String(context.facts()?.tip ?? 0), message: null });
    context.openSheet('tip');
  }

  async function confirmLessThanPaid(tip: number, paidTip: number): Promise<boolean> {
    const holds = context.captureOrderAction();
    const paid = dollarText(paidTip);
    const title = `Set the tip to ${dollarText(tip)}?`;
    const message = `Guests have already paid ${paid} in tips. If you set less, the difference pays for other guests’ items. Enter ${paid} plus what others still tip.`;
    return (await askToConfirm({ title, message, confirm: 'Set tip' })) && holds();
  }

  async function handleConfirmTip(): Promise<void> {
    const order = context.idleFacts()?.order;
    if (!order) return;
    const { delivery, tipText } = getState();
    if (delivery) return refuse('This confirmed delivery total is fixed. Cancel and reorder to change tip amounts.');
    const tip = readTip(tipText);
    if (tip === null) return refuse('Enter a valid tip amount.');
    const paidTip = order.paid ? 0 : paidTipOf(order);
    if (tip < paidTip && !(await confirmLessThanPaid(tip, paidTip))) return;
    await context.run('Failed to update tip.', async () => {
      await context.stopUnlessAsShown();
      await refuseNewTotalOfPaidOrder(order.id);
      await changeTip(order, tip);
      context.closeSheet('tip');
      await context.finish('Tip updated.');
    });
  }

  return { handleAddTip, handleConfirmTip, setTipText: (tipText: string) => setState({ tipText }) };
}
