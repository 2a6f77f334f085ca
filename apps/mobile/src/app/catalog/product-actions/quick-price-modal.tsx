/*
 * Asks for the price of one product and hands it to the parent, together with whether it should be
 * saved to the product. The typed text is validated on each render, and that single result drives
 * the buttons, the error and the submit key. Adding does not close the sheet by itself.
 */
import { validateQuickPriceInput } from '@brivel/sale-rules';
import { Button, Grid, Sheet, Text, TextField } from '@brivel/ui';
import { useState } from 'react';
import type { ProductBrowserItem } from '../browser/browser-props';

interface QuickPriceModalProps {
  readonly product: ProductBrowserItem | null;
  /**
   * `saveToProduct` is true only from "Save & add"; the $0.00 button sends 0 and false whatever
   * the field holds.
   */
  readonly onAdd: (productId: number, price: number, saveToProduct: boolean) => void;
  readonly onClose: () => void;
}

export function QuickPriceModal({ product, onAdd, onClose }: QuickPriceModalProps) {
  // It stays for the next product, selected, so that the first key replaces it.
  const [text, setText] = useState('');
  if (!product) return null;

  const { ok, price, error } = validateQuickPriceInput(text);
  // The check on `ok` is needed besides the disabled buttons, because the keyboard's submit calls
  // this directly.
  const add = (saveToProduct: boolean) => ok && onAdd(product.id, price, saveToProduct);
  return (
    <Sheet
      visible
      title="Add a price"
      subtitle={product.name}
      onClose={onClose}
      footer={
        <>
          <Grid columns={2} gap="sm">
            <Button variant="secondary" label="Add at $0.00" onPress={() => onAdd(product.id, 0, false)} />
            <Button variant="secondary" label="Save & add" disabled={!ok} onPress={() => add(true)} />
          </Grid>
          <Button large label="Add sale" disabled={!ok} onPress={() => add(false)} />
        </>
      }
    >
      <Text>Enter a price for this sale, or save it to the product before adding.</Text>
      <TextField
        large
        hideLabel
        autoFocus
        selectTextOnFocus
        label="Price"
        prefix="$"
        placeholder="0.00"
        inputMode="decimal"
        autoComplete="off"
        value={text}
        error={text.trim() ? error : undefined}
        onChangeText={setText}
        onSubmit={() => add(false)}
      />
    </Sheet>
  );
}
