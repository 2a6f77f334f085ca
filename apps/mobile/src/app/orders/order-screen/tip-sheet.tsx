import { dollarText } from '@brivel/payments';
import { Sheet, TextField } from '@brivel/ui';
import { SheetButtons } from '../../payments';
import { paidTipOf } from '../order-actions/order-money';
import type { OrderView } from './section';

function wholeTipHint(paidTip: number): string {
  const sum = paidTip > 0 ? `, then add it to the ${dollarText(paidTip)} that was paid` : '';
  return `This is the whole order’s tip. For one guest’s own, charge the others first${sum}.`;
}

export function TipSheet({ flow, facts, state: { sheets, busy, tipText, message } }: OrderView) {
  const close = () => flow.closeSheet('tip');
  const save = () => void flow.handleConfirmTip();
  return (
    <Sheet
      visible={sheets.tip === true}
      title="Update Tip"
      onClose={close}
      closeLabel={null}
      footer={
        <SheetButtons
          other={{ label: 'Cancel', disabled: busy, onPress: close }}
          main={{ label: busy ? 'Saving...' : 'Save', disabled: busy, onPress: save }}
        />
      }
    >
      <TextField
        large
        autoFocus
        selectTextOnFocus
        label="Tip amount"
        prefix="$"
        placeholder="0.00"
        inputMode="decimal"
        value={tipText}
        hint={facts.balanceStillOwed ? wholeTipHint(paidTipOf(facts.order)) : undefined}
        error={message?.isFailure ? message.text : undefined}
        onChangeText={flow.setTipText}
        onSubmit={save}
      />
    </Sheet>
  );
}
