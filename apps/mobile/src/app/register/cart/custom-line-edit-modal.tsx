import { useStore } from '@brivel/core';
import { amountAdvice, typedNumber } from '@brivel/sale-rules';
import { Sheet, TextField } from '@brivel/ui';
import { useState } from 'react';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import { SheetButtons } from '../sheet-buttons';

export interface CustomLineEditModalProps {
  readonly visible: boolean;
  readonly lineId: string;
  readonly name: string;
  readonly unitPrice: number;
  readonly onCancel: () => void;
  readonly onConfirm: (lineId: string, name: string, unitPrice: number) => void;
}

export function CustomLineSheet({ sale: { register } }: OfSale) {
  return (
    <CustomLineEditModal
      {...useStore(register, (view) => view.customLineEditModal)}
      onCancel={register.actions.onDismissCustomLineEdit}
      onConfirm={register.actions.onConfirmCustomLineEdit}
    />
  );
}

/** Name and price of a line that was keyed in. Every opening starts from the line's own. */
export function CustomLineEditModal(props: CustomLineEditModalProps) {
  return props.visible ? <OpenSheet key={`${props.unitPrice} ${props.name}`} {...props} /> : null;
}

function OpenSheet({ lineId, name, unitPrice, onCancel, onConfirm }: CustomLineEditModalProps) {
  const [nameText, setNameText] = useState(name);
  const [priceText, setPriceText] = useState(String(unitPrice));

  function confirm() {
    const price = typedNumber(priceText);
    if (price !== null && price >= 0) onConfirm(lineId, nameText.trim() || 'Custom Product', price);
  }

  return (
    <Sheet
      visible
      keepOnTapOutside
      title="Edit Custom Item"
      closeLabel={null}
      onClose={onCancel}
      footer={
        <SheetButtons cancel={{ label: 'Cancel', onPress: onCancel }} main={{ label: 'Update', onPress: confirm }} />
      }
    >
      <TextField label="Name" placeholder="Item name" value={nameText} selectTextOnFocus onChangeText={setNameText} />
      <TextField
        label="Price"
        placeholder="0.00"
        prefix="$"
        inputMode="decimal"
        returnKeyType="done"
        selectTextOnFocus
        value={priceText}
        error={amountAdvice(priceText)}
        onChangeText={setPriceText}
        onSubmit={confirm}
      />
    </Sheet>
  );
}
