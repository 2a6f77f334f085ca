import { Sheet, TextField } from '@brivel/ui';
import { SheetButtons } from '../../payments';
import type { OrderView } from './section';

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
        hint={facts.balanceStillOwed ? 'For one guest’s own tip, charge the others first.' : undefined}
        error={message?.isFailure ? message.text : undefined}
        onChangeText={flow.setTipText}
        onSubmit={save}
      />
    </Sheet>
  );
}
