/*
 * Draws the sheet that asks for an order type, and for dine-in an optional table, before linked
 * specials are added. The choice lives here until it is confirmed; the caller supplies the lists
 * and the error and does the work in onConfirm. Readiness is worked out at every draw from the
 * current lists, so a choice that has vanished from them can't be confirmed. While the work runs,
 * the choice is frozen.
 */
import { nativeEmailOfferOrderTypeKind } from '@brivel/marketing';
import type { PosOrderType, TableId } from '@brivel/records';
import type { TableView } from '@brivel/register';
import { Button, Notice, Sheet, Stack, Text, useLayout } from '@brivel/ui';
import { useState } from 'react';
import { OrderTypeSelector } from '../order-setup/order-type-selector';
import { TableSelector } from '../order-setup/table-selector';
import { useBusyWork } from '../use-busy-work';
import { SpecialsFooter } from './specials-footer';

export interface EmailOfferFulfillmentModalProps {
  /** Only those that every special allows. */
  readonly orderTypes: readonly PosOrderType[];
  readonly tables: readonly TableView[];
  /**
   * Changes the title and subtitle only. It filters nothing, so the order types passed in must
   * already fit.
   */
  readonly dineInOnly: boolean;
  readonly error: string | null;
  readonly onCancel: () => void;
  /**
   * A null table stands for a skipped table as well as for an order type without one. The result
   * of the promise is not used here.
   */
  readonly onConfirm: (orderTypeId: number, tableId: TableId | null) => Promise<unknown>;
}

/**
 * One record, so that picking another order type drops the table in the same update.
 */
interface Choice {
  readonly orderTypeId: number | null;
  readonly tableId: TableId | null;
}

/** Asks for an order type that suits all linked specials, before any of them is added. */
export function EmailOfferFulfillmentModal(props: EmailOfferFulfillmentModalProps) {
  const { orderTypes, tables, dineInOnly, onCancel } = props;
  const { isShort } = useLayout();
  const [busy, run] = useBusyWork();
  const [{ orderTypeId, tableId }, setChoice] = useState<Choice>({ orderTypeId: null, tableId: null });
  // Does nothing while busy, so the sheet keeps showing the choice that is being confirmed.
  const choose = (choice: Choice) => busy || setChoice(choice);

  // Looked up by id at each draw: if the order type leaves the list, this is undefined and the
  // main button is disabled.
  const chosen = orderTypes.find(({ id }) => id === orderTypeId);
  const isDineIn = chosen !== undefined && nativeEmailOfferOrderTypeKind(chosen) === 'DINE_IN';
  // For dine-in, no table is fine, and table 7 is fine only as long as the list still has it.
  // Other order types skip the table check.
  const isReady = chosen !== undefined && (!isDineIn || tableId === null || tables.some(({ id }) => id === tableId));

  function confirm() {
    // The table is passed on for dine-in only, whatever the choice still holds.
    if (isReady) void run(() => props.onConfirm(chosen.id, isDineIn ? tableId : null));
  }

  return (
    <Sheet
      visible
      eyebrow={
        !isShort && (
          <Text variant="eyebrow" tone="primary">
            YOUR OPTIONS ARE READY
          </Text>
        )
      }
      title={dineInOnly ? 'DINE-IN ONLY' : 'Confirm order type'}
      subtitle={
        dineInOnly
          ? 'To-go, pickup and delivery excluded. Choose Dine In to continue.'
          : 'Choose an eligible order type to add every special together.'
      }
      onClose={busy ? undefined : onCancel}
      closeLabel={null}
      keepOnTapOutside
      footer={
        <SpecialsFooter
          note="Nothing has been added. Cancel keeps your ticket unchanged."
          cancelLabel="Cancel order type selection"
          onCancel={onCancel}
          label="Confirm and add specials"
          aria-label="Confirm order type and add specials"
          busy={busy}
          busyLabel="Checking specials…"
          disabled={!isReady}
          onPress={confirm}
        />
      }
    >
      <Notice kind="error" message={props.error} />
      <Stack gap="md" style={{ pointerEvents: busy ? 'none' : 'auto' }}>
        <OrderTypeSelector
          orderTypes={orderTypes}
          selectedOrderTypeId={orderTypeId}
          onSelect={(id) => choose({ orderTypeId: id, tableId: null })}
        />
        {isDineIn && (
          <>
            <Text tone="muted">Table optional · choose a table or skip.</Text>
            <TableSelector
              serviceMode="dine_in"
              tables={tables}
              selectedTableId={tableId}
              onSelect={(id) => choose({ orderTypeId, tableId: id })}
            />
            <Button
              variant="secondary"
              label="Skip table selection"
              disabled={busy}
              onPress={() => choose({ orderTypeId, tableId: null })}
            />
          </>
        )}
      </Stack>
    </Sheet>
  );
}
